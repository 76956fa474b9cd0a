/// A closed surface that is stretched away from the light to cast the shadow of a mesh.
/// Faces refer to vertices by index, and edges to faces and vertices. Loading checks all indices.
#pragma once

#include "DynArray_Z.h"
#include "Math_Z.h"

class DataReader_Z;
struct DrawInfo_Z;

struct MeshVolume_Z {
    struct Face {
        u32 Vertices[3];
        f32 Facing; ///< set during drawing: positive when the face is turned to the light
    };
    /// Where two faces meet.
    struct Edge {
        u32 Faces[2];
        u32 Vertices[2];
    };

    void Load(DataReader_Z& in);
    /// The direction in which the shadow falls, in the space of the node being drawn. It leads away from the point
    /// lights that were chosen for the node; w is then 0. If there are none, or they cancel each other out, it leads
    /// straight down, and w is 1. The renderer doesn't use w.
    static Vec4f GetExtrusionDir(DrawInfo_Z& info);

    DynArray_Z<Vec4f> Vertices;
    DynArray_Z<Face> Faces;
    DynArray_Z<Edge> Edges;
};
