/// Builds a mesh out of panels and simple solids: what one sees, and what one bumps into.
///
///     Shape box;
///     box.AddBox({0.4f, 0.4f, 0.4f}, {&card, &card, &tape});
///     box.AddTo(disc, "WORLD/ATTIC.DGC", "ATTIC", "BOX");
#pragma once

#include "DisplayListWriter.h"
#include "MeshWriter.h"
#include "Picture.h"
#include "Sphere_Z.h"
#include <functional>

class Shape {
public:
    /// As whoever looks at it sees it: the corner at the top left, the way to the right and the way down.
    void AddPanel(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture);
    struct Faces {
        const Picture *sides, *front, *top;
    };
    /// Around its place; the front looks along -Z.
    void AddBox(const Vec3f& size, const Faces& faces);
    /// The lower half of that box, rising along +Z; `front` is its high end.
    void AddRamp(const Vec3f& size, const Faces& faces);
    /// Five points, upright, and thickest in its middle. The picture lies over each of its two sides; another on top is
    /// the light around it.
    void AddStar(const Vec3f& size, const Faces& faces);
    // Shapes to bump into besides the faces; the round ones are seen when they have a picture.
    void AddSolid(const MeshWriter::Box& box);
    void AddSolid(const MeshWriter::Cylinder& cylinder, const Picture* picture);
    void AddSolid(const MeshWriter::Sphere& sphere, const Picture* picture);
    /// Nobody bumps into its faces.
    void MakeThin() { mesh.triangles.clear(); }
    /// A flat piece without dents that is only seen, its corners clockwise for whoever looks at it.
    struct Corner {
        Vec3f place;
        Vec2f coordinate; ///< in the picture
    };
    void AddPiece(const std::vector<Corner>& corners, const Vec3f& normal, const Picture& picture);

    /// The whole mesh, as "group>name_OBJECT"; its materials and the data "group>MESH_DATA" must be there.
    void AddTo(DiscContents& disc, const std::string& archive, const std::string& group, const std::string& name) const;
    /// A picture that would have to repeat more often than it can; null when all fit.
    const Picture* GetTooSmall() const { return tooSmall; }
    Sphere_Z GetSphere() const;
    /// Of the box around it, along the axes.
    Vec3f GetCentre() const { return (min + max) * 0.5f; }
    Vec3f GetHalfExtents() const { return (max - min) * 0.5f; }
    const MeshWriter& GetMesh() const { return mesh; }
    /// Of panels, boxes and ramps; the corners as above.
    struct Face {
        std::vector<Vec3f> corners;
        const Picture* picture;
    };
    const std::vector<Face>& GetFaces() const { return faces; }

private:
    u32 UsePicture(const Picture& picture);
    void Enclose(const Vec3f& centre, const Vec3f& halfExtents);
    /// Place and normal, for a point from (0, 0) at the top left to (1, 1).
    using Sheet = std::function<std::pair<Vec3f, Vec3f>(f32 u, f32 v)>;
    /// Only to be seen. Answers its first vertex; the others follow row by row.
    u16 AddSheet(s32 nbAcross, s32 nbDown, const Vec2f& size, const Picture& picture, const Sheet& sheet);
    /// A panel whose sides have only a part of their height, from the bottom.
    void AddFace(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture, f32 leftHeight,
                 f32 rightHeight);

    MeshWriter mesh;
    MeshDrawingWriter drawing;
    std::vector<const Picture*> pictures; ///< a material and a display list for each
    std::vector<Face> faces;
    const Picture* tooSmall = nullptr;
    Vec3f min = VEC3F_NULL, max = VEC3F_NULL;
};
