/// A group that stands still when the player is farther away than DEACTIVATE_DIST, and is hidden beyond HIDE_DIST. The
/// subclass for pigeons has distances of its own. The zone also measures how far its members are from each other.
#pragma once

#include "GroupTriggerZone_G.h"
#include "InstanceList.h"
#include <optional>

/// What was last measured between two members.
struct TestDist_G {
    f32 distance2 = 0;
    f32 countdown = 0;             ///< seconds until the distance is measured again
    Vec3f difference = VEC3F_NULL; ///< from the second member of the pair to the first
};

class SwarmGroupTriggerZone_G : public GroupTriggerZone_G {
    AGENT_Z(SwarmGroupTriggerZone_G, GroupTriggerZone_G, {&SwarmGroupTriggerZone_G::CheckPlayerDist, OnDemand});

public:
    static inline constinit InstanceList<SwarmGroupTriggerZone_G> instances;

    ~SwarmGroupTriggerZone_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Whether the zone's members would bite a hero at `point`.
    bool BitesAt(const Vec3f& point) const;

    /// Puts the member somewhere in the box, at the height of the zone's node, facing in a random direction.
    void SetNodePosition(Node_Z& member, s32 index) const override;
    /// The position of the zone's first child without an object. A hero who is bitten is thrown towards it.
    const std::optional<Vec3f>& GetCentre() const { return centre; }

    /// Measures the distances that are due: short ones often, long ones rarely. Only the first call in a frame does
    /// anything.
    void UpdateLigne(f32 dt);
    /// The velocity that takes a member away from neighbours that are too close. Each of them adds at most `limit`.
    Vec3f GetSeparation(s32 index, f32 limit) const;

    virtual void CheckPlayerDist();

protected:
    void FormGroup() override;
    void InitialParameters() override;

private:
    virtual bool MembersBite() const { return true; }

    struct Neighbour {
        Vec3f away; ///< the direction away from the neighbour, as a unit vector
        f32 overlap;
    };
    void NoteCrowded(const TestDist_G& pair, s32 first, s32 second);
    void Measure(TestDist_G& pair, s32 first, s32 second) const;

    std::optional<Vec3f> centre;
    DynArray_Z<TestDist_G> pairs; ///< 0 with 1, 0 with 2, ..., 1 with 2, ...
    /// For each member, the neighbours that are too close to it.
    DynArray_Z<DynArray_Z<Neighbour, 8>> neighbours;
};
