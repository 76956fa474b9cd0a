/*
 * Sorts the zone's child volumes into a danger area and barriers, and answers from them what
 * frightens the members and where they may flee. Without a danger area, the zone's own box and its
 * own visitors take its place.
 */
#include "SwarmMeanGroupTriggerZone_G.h"
#include "CollisionVol_Z.h"
#include "CreaturesGroupMove_G.h"
#include <algorithm>

void SwarmMeanGroupTriggerZone_G::FormGroup() {
    SwarmGroupTriggerZone_G::FormGroup();
    barriers.Empty();
    dangerVolume = {};
    dangerBox = GetBox();
    for (const Node_Z* son = GetNode().Get()->GetHeadSon(); son; son = son->GetNext()) {
        const CollisionVol_Z* volume = CollisionVol_Z::Of(son);
        Box_Z box = {};
        // A child without a volume or without a box is neither a danger area nor a barrier.
        if (!volume || volume->GetVolumeBox(son, 0, box) <= 0) continue;
        if (const auto* limit = AgentOf<FleeCollisionVolumeAgent_G>(son)) {
            // If several children are danger areas, the last one counts.
            dangerVolume = Handle_Z<FleeCollisionVolumeAgent_G>(limit->GetHandle());
            dangerBox = box;
        } else {
            barriers.Add(box);
        }
    }
}

void SwarmMeanGroupTriggerZone_G::InitialParameters() {
    SwarmGroupTriggerZone_G::InitialParameters();
    StartEach(GetMembers(), [](CreaturesGroupMove_G& member) { member.BeginSwarming(); });
}

Agent_ZHdl SwarmMeanGroupTriggerZone_G::GetDangerFlee() const {
    const FleeCollisionVolumeAgent_G* volume = dangerVolume.Get();
    return volume ? volume->GetInside().FindDanger() : GetDangerIn();
}

bool SwarmMeanGroupTriggerZone_G::IsBarred(const Vec3f& from, const Vec3f& to) const {
    // Raise both points a little. One on the ground could otherwise be just below a barrier that begins there.
    constexpr Vec3f Lift(0, 0.05f, 0);
    // Only a step from outside to inside is barred, so a member that is already in a barrier can
    // still move and get out.
    return std::ranges::any_of(barriers,
                               [&](const Box_Z& box) { return box.Inside(to + Lift) && !box.Inside(from + Lift); });
}
