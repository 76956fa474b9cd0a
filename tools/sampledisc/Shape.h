/// Builds a mesh out of rectangles: what one sees, and what one bumps into.
///
///     Shape box;
///     box.AddBox({0.4f, 0.4f, 0.4f}, {&card, &card, &tape});
///     box.AddTo(disc, "WORLD/ATTIC.DGC", "ATTIC", "BOX");
#pragma once

#include "DisplayListWriter.h"
#include "MeshWriter.h"
#include "Picture.h"
#include "Sphere_Z.h"

class Shape {
public:
    /// As whoever looks at it sees it: the corner at the top left, the way to the right and the way down.
    void AddPanel(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture);
    struct Faces {
        const Picture *sides, *front, *top;
    };
    /// Around its place; the front looks along -Z.
    void AddBox(const Vec3f& size, const Faces& faces);
    /// Nobody bumps into it.
    void MakeThin() { mesh.triangles.clear(); }

    /// The whole mesh, as "group>name_OBJECT"; its materials and the data "group>MESH_DATA" must be there.
    void AddTo(DiscContents& disc, const std::string& archive, const std::string& group, const std::string& name) const;
    Sphere_Z GetSphere() const;

private:
    /// What the record of each place has; the box lies along the axes.
    Vec3f GetCentre() const { return (min + max) * 0.5f; }
    Vec3f GetHalfExtents() const { return (max - min) * 0.5f; }
    u32 UsePicture(const Picture& picture);

    MeshWriter mesh;
    MeshDrawingWriter drawing;
    std::vector<const Picture*> pictures; ///< a material and a display list for each
    Vec3f min = VEC3F_NULL, max = VEC3F_NULL;
};
