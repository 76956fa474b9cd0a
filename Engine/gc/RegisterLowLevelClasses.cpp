#include "ClassManager_Z.h"

/// What is drawn is created as its console subclass, under the name of the generic class.
void RegisterLowLevelClasses() {
    // To build: the rows of Material_Z, Skin_Z, Skel_Z, Lod_Z, LodData_Z, Mesh_Z (data in auxiliary RAM), MeshData_Z,
    // RotShape_Z, RotShapeData_Z, Surface_Z, SurfaceDatas_Z, Particles_Z, ParticlesData_Z, Warp_Z, InGameObjects_Z,
    // Sound_Z, Flare_Z, FlareData_Z, MovieManipulator_Z.
}
