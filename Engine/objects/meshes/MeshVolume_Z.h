/// A closed surface that is drawn out away from the light to cast the shadow of a mesh.
/// Faces and edges name each other by index; what has loaded names only what is there.
#pragma once

#include "DynArray_Z.h"
#include "Math_Z.h"

class DataReader_Z;
struct DrawInfo_Z;

struct MeshVolume_Z {
    struct Face {
        u32 Vertices[3];
        f32 Facing; ///< scratch of the draw: positive when the face looks at the light
    };
    /// Where two faces meet.
    struct Edge {
        u32 Faces[2];
        u32 Vertices[2];
    };

    void Load(DataReader_Z& in);
    /// The way the shadow falls, in the space of the node being drawn: away from the point lights chosen for the draw,
    /// w 0; without any, straight down, w 1.
    static Vec4f GetExtrusionDir(DrawInfo_Z& info);

    DynArray_Z<Vec4f> Vertices;
    DynArray_Z<Face> Faces;
    DynArray_Z<Edge> Edges;
};
