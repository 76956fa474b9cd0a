/// A group that starts on the ground. It stands still beyond DEACTIVATE_DIST from the player, vanishes beyond
/// HIDE_DIST, and knows how far its members are from each other.
#pragma once

#include "GroupTriggerZone_G.h"
#include "InstanceList.h"
#include <optional>

/// What was last measured between two members.
struct TestDist_G {
    f32 distance2 = 0;
    f32 countdown = 0;             ///< seconds until they are measured again
    Vec3f difference = VEC3F_NULL; ///< from the later of the list to the earlier
};

class SwarmGroupTriggerZone_G : public GroupTriggerZone_G {
    AGENT_Z(SwarmGroupTriggerZone_G, GroupTriggerZone_G, {&SwarmGroupTriggerZone_G::CheckPlayerDist, OnDemand});

public:
    static inline constinit InstanceList<SwarmGroupTriggerZone_G> instances;

    ~SwarmGroupTriggerZone_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Whether its members would bite who stands there.
    bool BitesAt(const Vec3f& point) const;

    /// Anywhere on the ground of its box, facing anywhere.
    void SetNodePosition(Node_Z& member, s32 index) const override;
    /// Of its first son without an object: who is bitten is thrown towards it.
    const std::optional<Vec3f>& GetCentre() const { return centre; }

    /// Measures the pairs that are due; near ones often, far ones rarely. Only the first call of a frame counts.
    void UpdateLigne(f32 dt);
    /// The speed that takes a member away from those that crowd it, at most `limit` for each.
    Vec3f GetSeparation(s32 index, f32 limit) const;

    virtual void CheckPlayerDist();

protected:
    void FormGroup() override;
    void InitialParameters() override;

private:
    virtual bool MembersBite() const { return true; }

    struct Neighbour {
        Vec3f away; ///< 1 long
        f32 overlap;
    };
    void NoteCrowded(const TestDist_G& pair, s32 first, s32 second);
    void Measure(TestDist_G& pair, s32 first, s32 second) const;

    std::optional<Vec3f> centre;
    DynArray_Z<TestDist_G> pairs; ///< 0 with 1, 0 with 2, ..., 1 with 2, ...
    /// For each member, the few that push it.
    DynArray_Z<DynArray_Z<Neighbour, 8>> neighbours;
};
