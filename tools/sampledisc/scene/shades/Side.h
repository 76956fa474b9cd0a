/// A flat, convex face. Soft shadows ("shades") fall on such faces, and are cast by them.
#pragma once

#include "Scene.h"

/// Whether a thing is always where it was built. Things that stay share a few meshes for their shades. A thing that can
/// be hidden has its shades in its own mesh, and one that can leave has none.
enum class Stay {
    Put,
    Hides, ///< is hidden at times, but always in the same place
    Leaves
};

/// Positions on the face are measured along `across` and `ahead`, from its first corner.
struct Side {
    static constexpr f32 Touching = 0.02f; ///< a gap too small to be seen

    const SceneNode* node;
    Stay stay;
    bool darkens;          ///< whether it darkens the faces that it meets
    bool isPanel;          ///< part of a wall or floor, which may continue with another panel
    bool isCarpet = false; ///< something thin on the ground, such as moss; darkened like the ground
    f32 breadth;           ///< width of the box or panel that has this face; a narrow one casts short shades
    std::vector<Vec3f> corners;
    Vec3f normal, across, ahead, min, max;
    std::vector<Vec2f> outline{};
    std::vector<Vec3f> lifts{}; ///< for each corner, the direction in which shades are raised above the face

    Side(const SceneNode& newNode, Stay newStay, const std::vector<Vec3f>& newCorners);
    Vec2f On(const Vec3f& place) const { return {(place - corners[0]) * across, (place - corners[0]) * ahead}; }
    Vec3f At(const Vec2f& place) const { return corners[0] + across * place.x + ahead * place.y; }
    f32 HeightOf(const Vec3f& place) const { return (place - corners[0]) * normal; }
    /// The place on the face's plane that is straight above or below this one.
    Vec3f Below(const Vec3f& place) const { return place - VEC3F_UP * (HeightOf(place) / normal.y); }
    /// Only for ground: whether the place is straight above or below the face, not beside it.
    bool Covers(const Vec3f& place) const;
    /// How far the face extends from a place on it, in the direction within the face that is closest to `towards`.
    f32 GetRise(const Vec3f& from, const Vec3f& towards) const;
    /// The direction in which shades are raised above the face at that place. Where a surface bends, neighbouring faces
    /// have the same direction at their common edge.
    Vec3f GetLift(const Vec2f& place) const;
    bool IsGround() const { return normal.y > Steepest; }
    bool IsUpright() const { return Abs(normal.y) <= Steepest; }

private:
    static constexpr f32 Steepest = 0.5f; ///< a face is ground if its normal points up more than this
};
