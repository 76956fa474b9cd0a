/// Adds soft shadows ("shades") to faces, and finds the mesh that shows each shade.
#pragma once

#include "Side.h"

/// A corner of a shade.
struct Spot {
    Vec2f place;  ///< on the darkened face
    f32 along;    ///< 0 where it is darkest, 1 where it ends
    f32 strength; ///< 0 to 1
};
using Piece = std::vector<Spot>;

class Shades {
public:
    static constexpr f32 Farthest = 0.5f; ///< no shade reaches farther
    /// Paints the picture that all shades use.
    static void PaintOn(Picture& picture);

    using NewNode = std::function<SceneNode&(SceneNode& top, const Vec3f& middle)>;
    Shades(const Picture& newPicture, NewNode newMesh) : picture(newPicture), addMesh(std::move(newMesh)) {}
    /// Adds a piece of a shade to the face `onto`. The piece must be convex. What lies beyond the edges of the face is
    /// cut off. With `Stay::Hides`, the piece becomes part of the mesh of `owner`, otherwise of a mesh that many things
    /// share.
    void Lay(const Side& onto, Piece piece, const SceneNode& owner, Stay stay);
    bool IsUsed() const { return isUsed; }

private:
    SceneNode& MeshFor(const SceneNode& owner, const Vec3f& place);

    const Picture& picture;
    bool isUsed = false;
    NewNode addMesh;
    std::map<std::pair<SceneNode*, std::array<s32, 3>>, SceneNode*> meshes;
};
