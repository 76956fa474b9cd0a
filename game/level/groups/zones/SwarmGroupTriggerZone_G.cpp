/*
 * Switches a swarm by its distance from the player, and keeps its members apart. CheckPlayerDist
 * runs on a tick message and orders the next one itself. UpdateLigne refreshes the measured pairs
 * and lists who is crowded; GetSeparation then turns that list into a velocity, so it depends on
 * UpdateLigne having run. Once pairsUpdated is set, UpdateLigne does nothing until the flag is
 * cleared.
 */
#include "SwarmGroupTriggerZone_G.h"
#include "Game_Z.h"
#include "LodMove_Z.h"
#include "Message_G.h"
#include "NodeTools_G.h"
#include "Random_Z.h"

static constexpr f32 Elbowroom = 0.2f;

void SwarmGroupTriggerZone_G::RegisterWithGame(const Game_ZHdl& newGame) {
    GroupTriggerZone_G::RegisterWithGame(newGame);
    instances.Add(this);
}

void SwarmGroupTriggerZone_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    // Leaves the list first, so that nobody finds this zone there while its members are being
    // removed.
    instances.Remove(this);
    GroupTriggerZone_G::UnRegisterFromGame(oldGame);
}

bool SwarmGroupTriggerZone_G::BitesAt(const Vec3f& point) const {
    return MembersBite() && IsShown(this) && !IsHiddenByOwner() && GetBox().Inside(point);
}

void SwarmGroupTriggerZone_G::FormGroup() {
    GroupTriggerZone_G::FormGroup();
    centre.reset();
    for (const Node_Z* son = GetNode().Get()->GetHeadSon(); son && !centre; son = son->GetNext())
        if (!son->GetObject()) centre = son->GetWorldTranslation();
}

void SwarmGroupTriggerZone_G::InitialParameters() {
    const s32 count = GetMembers().GetSize();
    pairs.Empty();
    // Each pair is stored once: 4 members make 6 pairs, and 1000 make 499500. If the pairs can't
    // be allocated, neighbours gets size 0, and then UpdateLigne and GetSeparation do nothing.
    neighbours.SetSize(pairs.SetSize(count * (count - 1) / 2) ? count : 0);
    pairsUpdated = false;
    // A new pair has a countdown of 0, so even a step of 0 seconds measures it. The flag must be
    // cleared first, or this call would return at once.
    UpdateLigne(0);
    Send(msg_tick, this);
    ActivateBehavior(&SwarmGroupTriggerZone_G::CheckPlayerDist);
}

void SwarmGroupTriggerZone_G::SetNodePosition(Node_Z& member, s32 index) const {
    constexpr f32 Inner = 0.9f;
    const Quat heading(2 * Pi * Random(), VEC3F_UP);
    // The box reaches from -0.5 to 0.5, so these values, from -0.45 to 0.45, keep a margin at its
    // sides.
    const f32 x = Inner * (Random() - 0.5f), z = Inner * (Random() - 0.5f);
    member.SetFromWorldTransRot(GetPointOnGround(x, z), heading);
    member.Update();
}

void SwarmGroupTriggerZone_G::CheckPlayerDist() {
    constexpr f32 Rarely = 1, Often = 0.3f; // seconds until the player's distance is checked again
    if (!Message(msg_tick) || !GetGame().IsValid()) return;
    const LodMove_Z* player = GetGame().Get()->GetPlayerMove(0).Get();
    if (!player) return SendTimed(msg_tick, this, Rarely);

    const f32 distance2 = (player->GetPos() - GetPosition()).GetNorm2();
    const bool far = distance2 > hideDistance * hideDistance;
    // With distances 6 and 3, the group is hidden and still at 8, visible but still at 4, and
    // moves at 2. Far implies still, so a hidden group is also marked as deactivated, and
    // ActivateGroupMove can thaw it later.
    far ? HideGroupMove() : UnHideGroupMove();
    const bool still = far || distance2 > deactivateDistance * deactivateDistance;
    still ? DeactivateGroupMove() : ActivateGroupMove();
    SendTimed(msg_tick, this, far ? Rarely : Often);
}

// ---- Keeping apart

void SwarmGroupTriggerZone_G::Measure(TestDist_G& pair, s32 first, s32 second) const {
    constexpr f32 Soonest = 0.2f; // the least number of seconds until the next measurement
    const auto nodeOf = [this](s32 index) {
        const GroupAgent_G* member = GetMembers()[index].Get();
        return member ? member->GetNode().Get() : nullptr;
    };
    const Node_Z *one = nodeOf(first), *other = nodeOf(second);
    const f32 before = pair.distance2;
    // If a member is gone, the distance becomes 0, and NoteCrowded ignores such a pair.
    pair.difference = one && other ? one->GetWorldTranslation() - other->GetWorldTranslation() : VEC3F_NULL;
    pair.distance2 = pair.difference.GetNorm2();
    // Measure again soon if the two members are close to each other, later if they are far apart or moving apart.
    pair.countdown = Max(pair.distance2 > before ? 2 * pair.distance2 : pair.distance2, Soonest);
}

void SwarmGroupTriggerZone_G::NoteCrowded(const TestDist_G& pair, s32 first, s32 second) {
    const f32 distance = std::sqrt(pair.distance2);
    if (distance == 0) return; // both are at the same point: no direction is better than another
    // At a distance of 0.15 the overlap is 0.05. Both members get the same overlap, with opposite
    // directions.
    neighbours[first].Add({pair.difference / distance, Elbowroom - distance});
    neighbours[second].Add({pair.difference / -distance, Elbowroom - distance});
}

void SwarmGroupTriggerZone_G::UpdateLigne(f32 dt) {
    if (std::exchange(pairsUpdated, true)) return;
    for (auto& near : neighbours) near.Empty();
    const s32 count = neighbours.GetSize();
    // Advances with the inner loop, in the order in which pairs is laid out. Skipping a step would
    // assign measurements to the wrong members.
    TestDist_G* pair = pairs.begin();
    for (s32 first = 0; first < count; ++first)
        for (s32 second = first + 1; second < count; ++second, ++pair) {
            pair->countdown -= dt;
            if (pair->countdown <= 0) Measure(*pair, first, second);
            // Uses the last measurement, even if it wasn't renewed in this frame, because the
            // lists were emptied above.
            if (pair->distance2 < Elbowroom * Elbowroom) NoteCrowded(*pair, first, second);
        }
}

Vec3f SwarmGroupTriggerZone_G::GetSeparation(s32 index, f32 limit) const {
    Vec3f push = VEC3F_NULL;
    if (index >= neighbours.GetSize()) return push;
    for (const Neighbour& near : neighbours[index]) push += near.away * Min(near.overlap, limit);
    return push;
}
