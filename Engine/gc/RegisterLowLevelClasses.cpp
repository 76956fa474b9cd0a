/*
 * Fills the class manager's table for drawing, sound and movies. Each row ties a class name to the
 * name of its parent and to the function that makes an object, so code that asks for a class by
 * name needs no knowledge of the console's own types.
 */
#include "ClassManager_Z.h"
#include "FlareGC_Z.h"
#include "GCMovieManipulator_Z.h"
#include "Globals_Z.h"
#include "InGameObjectsGC_Z.h"
#include "LodGC_Z.h"
#include "Material_Z.h"
#include "MeshGC_Z.h"
#include "ParticlesGCData_Z.h"
#include "RotShapeGC_Z.h"
#include "SkinGC_Z.h"
#include "Sound_Z.h"
#include "SurfaceGC_Z.h"
#include "WarpGC_Z.h"

/// Registers the classes for drawing, sound and movies. A class made for the console, such as MeshGC_Z, is registered
/// under the name of its generic class ("Mesh_Z").
void RegisterLowLevelClasses() {
    // Parents are given by their generic names as well: MeshGC_Z stands under Mesh_Z with the
    // parent Points_Z. Classes without a console variant, such as Material_Z and Sound_Z, are
    // entered under their own names. The table is handed over whole, so gData.ClassMgr must be set
    // before this runs.
    constexpr ClassEntry_Z Rows[] = {
        {"Material_Z", "BaseObject_Z", NewObject_Z<Material_Z>},
        {"Particles_Z", "Object_Z", NewObject_Z<Particles_Z>},
        {"ParticlesData_Z", "ObjectData_Z", NewObject_Z<ParticlesGCData_Z>},
        {"InGameObjects_Z", "Manipulator_Z", NewObject_Z<InGameObjectsGC_Z>},
        {"Mesh_Z", "Points_Z", NewObject_Z<MeshGC_Z>},
        {"MeshData_Z", "ObjectData_Z", NewObject_Z<MeshDataGC_Z>},
        {"Skin_Z", "Object_Z", NewObject_Z<SkinGC_Z>},
        {"Skel_Z", "PointsData_Z", NewObject_Z<SkelGC_Z>},
        {"Lod_Z", "Object_Z", NewObject_Z<LodGC_Z>},
        {"LodData_Z", "ObjectData_Z", NewObject_Z<LodGCData_Z>},
        {"RotShape_Z", "Points_Z", NewObject_Z<RotShapeGC_Z>},
        {"RotShapeData_Z", "ObjectData_Z", NewObject_Z<RotShapeGCData_Z>},
        {"Surface_Z", "Points_Z", NewObject_Z<SurfaceGC_Z>},
        {"SurfaceDatas_Z", "PointsData_Z", NewObject_Z<SurfaceDatas_Z>},
        {"Warp_Z", "BaseObject_Z", NewObject_Z<WarpGC_Z>},
        {"Flare_Z", "Object_Z", NewObject_Z<FlareGC_Z>},
        {"FlareData_Z", "ObjectData_Z", NewObject_Z<FlareDataGC_Z>},
        {"Sound_Z", "ResourceObject_Z", NewObject_Z<Sound_Z>},
        {"MovieManipulator_Z", "ManipulatorDraw_Z", NewObject_Z<GCMovieManipulator_Z>},
    };
    gData.ClassMgr->RegisterClasses(Rows);
    // Uses the generic name, as in the row above, and not MeshGC_Z.
    gData.ClassMgr->RegisterClassType("Mesh_Z", ClassFlag::DataInXRam, 0);
}
