/*
 * Looks up the panel's places and switches by index, and works out the speed that carries the hero
 * between two places.
 */
#include "Mission_ControlPanel.h"
#include "IT_Switch.h"
#include "Node_Z.h"

static Node_Z* NodeAt(const MissionTemplate_G::Nodes& nodes, s32 index) {
    return index >= 0 && index < nodes.GetSize() ? nodes[index].Get() : nullptr;
}

Node_Z* Mission_ControlPanel::GetPlace(s32 index) const { return NodeAt(places, index); }

IT_Switch* Mission_ControlPanel::GetSwitch(s32 index) const {
    const Node_Z* node = NodeAt(switches, index);
    return node ? AgentCast<IT_Switch>(node->GetAgent().Get()) : nullptr;
}

Vec3f Mission_ControlPanel::GetStrafSpeed(s32 place, f32 seconds) const {
    const Node_Z *from = GetPlace(CurrentPlace), *to = GetPlace(place);
    if (!from || !to || seconds <= 0) return VEC3F_NULL;
    const Vec3f way = to->GetWorldTranslation() - from->GetWorldTranslation();
    // The height difference is dropped: a way of (4, 1, 2) in 2 seconds gives (2, 0, 1).
    return {way.x / seconds, 0, way.z / seconds};
}
