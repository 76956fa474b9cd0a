/// Things that are thrown. They come from the pool of items, and go back there when they hit the player, touch the
/// scenery or have flown for too long, or when a cutscene is playing. Nothing but other rigid bodies collides with
/// them.
///
///     if (ThrownMove_G* stone = ThrownMove_G::Of(items.UseItem(Name_Z("IT_PROJECTILE01")).Get()))
///         stone->ThrowObject(hand, velocity, spin);
#pragma once

#include "PhysicObj_G.h"

class CreaturesMove_G;

class ThrownMove_G : public PhysicObj_G {
public:
    static constexpr f32 UsualDrag = 0.01f;

    /// The body of a stone; null when the agent isn't a stone.
    static ThrownMove_G* Of(Agent_Z* agent);

    void Init() override;
    /// Hides the body until it is used again.
    void Reset() override;

    /// Throws the body. At first it faces in the horizontal direction of its flight.
    void ThrowObject(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin);
    /// The same, but the body's whole path moves along with the first player, so that he can't escape by running.
    void ThrowObjectFollowPlayer(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin);

    void GetForces() override;
    void AfterUpdate(f32 dt) override;
    void PermanentUpdate(f32 dt) override;

    // The thrower may change these after the throw.
    f32 lifetime = 6; ///< seconds; during the last one, the body fades out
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

/// A thing that hangs from a creature's bone, on a stiff spring, until it is thrown.
class LinkedThrownMove_G : public ThrownMove_G {
public:
    void Init() override;
    void Reset() override;
    void GetForces() override;
    void PermanentUpdate(f32 dt) override;

    Handle_Z<CreaturesMove_G> holder; ///< null when the thing is free
    s32 bone = 0;                     ///< the bone's id; without such a bone the thing hangs from the creature's origin
    f32 attachHeight = 0;             ///< how far above the thing's centre the spring is attached
    f32 hangLength = 0;               ///< how far below the bone the spring holds the thing

private:
    void Start();
};
