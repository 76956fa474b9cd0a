/// Things that are thrown. They come from the pool of items, and go back there when they hit the player, touch the
/// scenery or have flown for too long. They are in nobody's way.
///
///     if (ThrownMove_G* stone = ThrownMove_G::Of(items.UseItem(Name_Z("IT_PROJECTILE01")).Get()))
///         stone->ThrowObject(hand, velocity, spin);
#pragma once

#include "PhysicObj_G.h"

class CreaturesMove_G;

class ThrownMove_G : public PhysicObj_G {
public:
    static constexpr f32 UsualDrag = 0.01f;

    /// Null when the agent is no stone.
    static ThrownMove_G* Of(Agent_Z* agent);

    void Init() override;
    /// It waits, hidden.
    void Reset() override;

    /// It faces where it flies.
    void ThrowObject(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin);
    /// Its whole path moves with the first player, so that running doesn't save him.
    void ThrowObjectFollowPlayer(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin);

    void GetForces() override;
    void AfterUpdate(f32 dt) override;
    void PermanentUpdate(f32 dt) override;

    // Who throws it may change these afterwards.
    f32 lifetime = 6; ///< seconds; it fades in the last one
    f32 dragFactor = UsualDrag;

private:
    void Start();
    CreaturesMove_G* GetPlayer() const;
    bool HitPlayer() const;
    void HitBreakable(const Node_Z& touched) const;

    f32 flightTime = 0;
    f32 shownAlpha = -1;
    bool followsPlayer = false;
    Vec3f lastPlayerPosition = VEC3F_NULL, previousPosition = VEC3F_NULL;
};

/// Until it is thrown it dangles from a creature's bone, on a stiff spring.
class LinkedThrownMove_G : public ThrownMove_G {
public:
    void Init() override;
    void Reset() override;
    void GetForces() override;
    void PermanentUpdate(f32 dt) override;

    Handle_Z<CreaturesMove_G> holder; ///< null: it is free
    s32 bone = 0;                     ///< its id; without such a bone it hangs from the creature's origin
    f32 attachHeight = 0;             ///< where the spring holds it, above its centre
    f32 hangLength = 0;               ///< where the spring pulls that point to, below the bone

private:
    void Start();
};
