/*
 * Remembers whether the hero is inside and which carried thing came in last. Movers report
 * visitors to Inside and Exiting, and the getters read the two fields that these set. Staying
 * isn't overridden, so a thing counts only if a player is carrying it when it comes in.
 */
#include "DetectVolumeAgent_G.h"
#include "IT_Carrying.h"
#include "Visitors_G.h"

static bool IsHero(const Agent_ZHdl& agent) { return PlayerOf(agent) && PlayerOf(agent)->HasPelo(); }

/// Whoever carries the thing; null when nobody does.
static const ObjectThrow_Z* CarrierOf(const Agent_ZHdl& agent) {
    ObjectMove_Z* mover = MovingAgent_Z::MoverOf(agent.Get());
    const ObjectThrow_Z* load = mover ? mover->AsThrowable() : nullptr;
    return load ? load->GetCarrier().Get() : nullptr;
}

DetectVolumeAgent_G* DetectVolumeAgent_G::Of(const Node_Z* watcher) {
    return AgentOf<DetectVolumeAgent_G>(watcher ? watcher->GetHeadSon() : nullptr);
}

void DetectVolumeAgent_G::Reset() {
    VolumeAgent_Z::Reset();
    playerInside = false;
    lastCarried = {};
    for (const Player_G* player : Player_G::instances)
        if (const Agent_ZHdl visitor(player->GetHandle()); IsVisitorOf(visitor, GetNode())) Inside(visitor);
}

void DetectVolumeAgent_G::Inside(const Agent_ZHdl& agent) {
    if (IsHero(agent)) playerInside = true;
    const ObjectThrow_Z* carrier = IsOfKind(agent, AgentKind::Carryable) ? CarrierOf(agent) : nullptr;
    if (carrier && PlayerOf(carrier->GetAgent())) lastCarried = agent;
}

void DetectVolumeAgent_G::Exiting(const Agent_ZHdl& agent) {
    if (IsHero(agent)) playerInside = false;
    // Only the remembered thing clears the field; an older one that leaves changes nothing.
    if (agent == lastCarried) lastCarried = {};
}

IT_Carrying* DetectVolumeAgent_G::GetLastCarryingObject() const { return AgentCast<IT_Carrying>(lastCarried.Get()); }

bool DetectVolumeAgent_G::GetLastCarryingObjectPos(Vec3f& position) const {
    const Node_Z* place = lastCarried.IsValid() ? lastCarried.Get()->GetNode().Get() : nullptr;
    const ObjectThrow_Z* carrier = CarrierOf(lastCarried);
    // A thing that lies there without a carrier still gives its position, as does one in a
    // player's hands.
    if (!place || (carrier && !PlayerOf(carrier->GetAgent()))) return false;
    position = place->GetWorldTranslation();
    return true;
}
