/// Builds a mesh out of panels and simple solids: both its visible faces and its solid shapes.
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
    /// Adds a rectangle. `right` and `down` lead from its top left corner along its edges, as seen from the front.
    void AddPanel(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture);
    struct Faces {
        const Picture *sides, *front, *top;
    };
    /// Adds a box around the thing's place, with its front towards -Z.
    void AddBox(const Vec3f& size, const Faces& faces);
    /// Adds a ramp that rises towards +Z, like a box that was cut in half diagonally. `front` is the picture on the
    /// high end.
    void AddRamp(const Vec3f& size, const Faces& faces);
    /// Adds an upright star with five points, which is thickest in the middle. `front` is the picture on its side
    /// towards -Z, and `sides` the one on its other side. `top` is the picture of the glow around the star; if it is
    /// the same as `sides`, there is no glow.
    void AddStar(const Vec3f& size, const Faces& faces);
    // These add a solid shape. A box is invisible. A cylinder or a sphere is visible if it has a picture.
    void AddSolid(const MeshWriter::Box& box);
    void AddSolid(const MeshWriter::Cylinder& cylinder, const Picture* picture);
    void AddSolid(const MeshWriter::Sphere& sphere, const Picture* picture);
    /// Makes all faces that have been added so far passable.
    void MakeThin() { mesh.triangles.clear(); }
    /// A corner of a flat, convex piece that is visible, but not solid. The corners run clockwise, as seen from the
    /// front.
    struct Corner {
        Vec3f place;
        Vec2f coordinate; ///< in the picture
    };
    void AddPiece(const std::vector<Corner>& corners, const Vec3f& normal, const Picture& picture);

    /// Adds the mesh to the disc as "group>name_OBJECT". Its materials and the data "group>MESH_DATA" must be there.
    void AddTo(DiscContents& disc, const std::string& archive, const std::string& group, const std::string& name) const;
    /// A picture that would have to repeat more often than a mesh allows; null when there is none.
    const Picture* GetTooSmall() const { return tooSmall; }
    Sphere_Z GetSphere() const;
    /// The centre of the box around the mesh. The sides of the box are parallel to the axes.
    Vec3f GetCentre() const { return (min + max) * 0.5f; }
    Vec3f GetHalfExtents() const { return (max - min) * 0.5f; }
    const MeshWriter& GetMesh() const { return mesh; }
    /// A face of a panel, box or ramp, with its corners clockwise.
    struct Face {
        std::vector<Vec3f> corners;
        const Picture* picture;
    };
    const std::vector<Face>& GetFaces() const { return faces; }

private:
    u32 UsePicture(const Picture& picture);
    void Enclose(const Vec3f& centre, const Vec3f& halfExtents);
    /// The place and the normal of each point of a face, from (0, 0) at the top left to (1, 1).
    using Sheet = std::function<std::pair<Vec3f, Vec3f>(f32 u, f32 v)>;
    /// Adds a face that is visible, but not solid, and answers its first vertex. The others follow row by row.
    u16 AddSheet(s32 nbAcross, s32 nbDown, const Vec2f& size, const Picture& picture, const Sheet& sheet);
    /// Adds a panel that may have a slanted top: `leftHeight` and `rightHeight` say how high it is at its left and
    /// right edges, as fractions of `down`.
    void AddFace(const Vec3f& topLeft, const Vec3f& right, const Vec3f& down, const Picture& picture, f32 leftHeight,
                 f32 rightHeight);

    MeshWriter mesh;
    MeshDrawingWriter drawing;
    std::vector<const Picture*> pictures; ///< each picture of the mesh; its material has the same index
    std::vector<Face> faces;
    const Picture* tooSmall = nullptr;
    Vec3f min = VEC3F_NULL, max = VEC3F_NULL;
};
