/*
 * Gives each pigeon a roost of its own, so the node tree decides the size of the group. The roosts
 * must be collected before the base class forms the group from memberCount. From then on, a
 * member's index is also the index of its roost.
 */
#include "PigeonGroupTriggerZone_G.h"
#include "CreaturesGroupMove_G.h"

void PigeonGroupTriggerZone_G::FormGroup() {
    constexpr f32 SeenWithin = 10, MoveWithin = 9.5f; // used instead of the distances in the zone's text
    hideDistance = SeenWithin;
    deactivateDistance = MoveWithin;
    roosts.Empty();
    for (const Node_Z* son = GetNode().Get()->GetHeadSon(); son; son = son->GetNext())
        if (const Node_Z* refuge = son->GetHeadSon())
            roosts.Add({Node_ZHdl(son->GetHandle()), Node_ZHdl(refuge->GetHandle())});
    if (roosts.IsEmpty()) return Complain("it has no perch with a refuge below it");
    // Three roosts give link 0 and two copies.
    memberCount = roosts.GetSize();
    SwarmGroupTriggerZone_G::FormGroup();
}

void PigeonGroupTriggerZone_G::InitialParameters() {
    SwarmGroupTriggerZone_G::InitialParameters();
    StartEach(GetMembers(), [this](CreaturesGroupMove_G& pigeon) {
        pigeon.BeginPigeon();
        // Replaces the random place from SetNodePosition, but keeps the rotation.
        pigeon.ResetPosAndRot(GetPerch(pigeon.GetMemberIndex()), pigeon.GetRot());
        pigeon.RedrawSpeedFactor();
    });
}

Vec3f PigeonGroupTriggerZone_G::PlaceOf(const Node_ZHdl& spot) const {
    return spot.IsValid() ? spot.Get()->GetWorldTranslation() : GetPosition();
}
