/// A flat face, without dents: what soft shades lie on, and what casts them.
#pragma once

#include "Scene.h"

/// Whether something is always where it was built. All that stays shares a few meshes for its shades. What can be
/// hidden has its shades in its own mesh, and what can leave has none.
enum class Stay {
    Put,
    Hides, ///< and appears, always in the same place
    Leaves
};

/// Places on it count along `across` and `ahead`.
struct Side {
    static constexpr f32 Touching = 0.02f; ///< a gap that nobody sees

    const SceneNode* node;
    Stay stay;
    bool darkens;          ///< what it meets
    bool isPanel;          ///< one of several may go on where it ends
    bool isCarpet = false; ///< lies on ground, with which it is darkened
    f32 breadth;           ///< of what it belongs to
    std::vector<Vec3f> corners;
    Vec3f normal, across, ahead, min, max;
    std::vector<Vec2f> outline{};
    std::vector<Vec3f> lifts{}; ///< of its corners: which way a shade is lifted there

    Side(const SceneNode& newNode, Stay newStay, const std::vector<Vec3f>& newCorners);
    Vec2f On(const Vec3f& place) const { return {(place - corners[0]) * across, (place - corners[0]) * ahead}; }
    Vec3f At(const Vec2f& place) const { return corners[0] + across * place.x + ahead * place.y; }
    f32 HeightOf(const Vec3f& place) const { return (place - corners[0]) * normal; }
    /// Straight above or below the place.
    Vec3f Below(const Vec3f& place) const { return place - VEC3F_UP * (HeightOf(place) / normal.y); }
    /// Of ground: whether the place is above or below it.
    bool Covers(const Vec3f& place) const;
    /// How far it rises from one of its places, as nearly that way as it goes.
    f32 GetRise(const Vec3f& from, const Vec3f& towards) const;
    /// Which way a shade is lifted from that place. Where a surface bends, both neighbours say the same of their edge.
    Vec3f GetLift(const Vec2f& place) const;
    bool IsGround() const { return normal.y > Steepest; }
    bool IsUpright() const { return Abs(normal.y) <= Steepest; }

private:
    static constexpr f32 Steepest = 0.5f; ///< ground's normal rises more than this
};
