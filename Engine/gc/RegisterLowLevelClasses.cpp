#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "LodGC_Z.h"
#include "Material_Z.h"
#include "MeshGC_Z.h"
#include "ParticlesGCData_Z.h"
#include "SkinGC_Z.h"
#include "Sound_Z.h"

/// What is drawn is created as its console subclass, under the name of the generic class.
void RegisterLowLevelClasses() {
    struct Row {
        const char* name;
        const char* parent;
        Factory_Z factory;
    };
    constexpr Row Rows[] = {
        {"Material_Z", "BaseObject_Z", NewObject_Z<Material_Z>},
        {"Particles_Z", "Object_Z", NewObject_Z<Particles_Z>},
        {"ParticlesData_Z", "ObjectData_Z", NewObject_Z<ParticlesGCData_Z>},
        {"Mesh_Z", "Points_Z", NewObject_Z<MeshGC_Z>},
        {"MeshData_Z", "ObjectData_Z", NewObject_Z<MeshDataGC_Z>},
        {"Skin_Z", "Object_Z", NewObject_Z<SkinGC_Z>},
        {"Skel_Z", "PointsData_Z", NewObject_Z<SkelGC_Z>},
        {"Lod_Z", "Object_Z", NewObject_Z<LodGC_Z>},
        {"LodData_Z", "ObjectData_Z", NewObject_Z<LodGCData_Z>},
        {"Sound_Z", "ResourceObject_Z", NewObject_Z<Sound_Z>},
    };
    for (const Row& row : Rows) gData.ClassMgr->RegisterClass(row.name, row.parent, row.factory);
    gData.ClassMgr->RegisterClassType("Mesh_Z", ClassFlag::DataInXRam, 0);
    // To build: the rows of RotShape_Z,
    // RotShapeData_Z, Surface_Z, SurfaceDatas_Z, Warp_Z, InGameObjects_Z,
    // Flare_Z, FlareData_Z, MovieManipulator_Z.
}
