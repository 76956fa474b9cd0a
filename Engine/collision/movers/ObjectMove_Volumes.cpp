// How trigger volumes notice a mover.
#include "CollisionVol_Z.h"
#include "ObjectMove_Z.h"
#include "QueryMasks.h"
#include "VolumeAgent_Z.h"
#include "World_Z.h"
#include <algorithm>

/// Sends the visitor's own message, `answer`, to the agents of the volume and of all nodes in its subtree, except other
/// volumes.
static void AnswerAll(Agent_Z& visitor, VolumeAgent_Z& volume, s32 answer) {
    visitor.Send(answer, &volume, 0);
    visitor.RecurseMsg(volume.GetNode().Get(), answer, 0, 1 << COLLISIONVOL_Z, false);
}

static void Enter(VolumeAgent_Z& volume, Agent_Z& visitor) {
    volume.Entering(Agent_ZHdl(visitor.GetHandle()));
    // The default message stands unless the volume writes its own over it. `answer` has no value
    // until GetCollisionMessageIn fills it, so it may be read only when that call succeeds.
    s32 message = msg_entered_volume, answer;
    if (const CollisionVol_Z* boxes = volume.GetVolume()) boxes->GetInMessage(message);
    volume.Send(message, &visitor, 0);
    if (visitor.GetCollisionMessageIn(answer)) AnswerAll(visitor, volume, answer);
}

static void Leave(VolumeAgent_Z& volume, Agent_Z& visitor) {
    volume.Exiting(Agent_ZHdl(visitor.GetHandle()));
    s32 message = msg_left_volume, answer;
    if (const CollisionVol_Z* boxes = volume.GetVolume()) boxes->GetOutMessage(message);
    volume.Send(message, &visitor, 0);
    if (visitor.GetCollisionMessageOut(answer)) AnswerAll(visitor, volume, answer);
}

// Unlike on entering, the visitor answers only if the volume has an in-message of its own, and
// only the volume gets the answer, not the agents in its subtree.
static void BeInside(VolumeAgent_Z& volume, Agent_Z& visitor) {
    volume.Inside(Agent_ZHdl(visitor.GetHandle()));
    s32 message = msg_is_in_volume, answer;
    const CollisionVol_Z* boxes = volume.GetVolume();
    const bool hasMessage = boxes && boxes->GetInMessage(message);
    volume.Send(message, &visitor, 0);
    if (hasMessage && visitor.GetCollisionMessageIn(answer)) visitor.Send(answer, &volume, 0);
}

void ObjectMove_Z::UpdateVolume(SeadZone_Z& zone, bool initial) {
    const World_Z* world = GetWorld();
    Agent_Z* visitor = agent.Get();
    Sphere_Z sphere;
    if (!world || !visitor || !GetSphere(sphere, ReachSphere)) return;
    ColLineResult_Z hits[MaxVolumes];
    const s32 nbHits = world->GetCollisions(zone, sphere, VEC3F_DOWN, 1, hits, MaxVolumes, VolumeQuery);

    // Update the list of volumes before telling any agent, because an agent may reset the game.
    const auto isIn = [](const VolumeMemory& list, const Node_ZHdl& volume) {
        return std::ranges::find(list, volume) != list.end();
    };
    // The list ends up with the volumes still touched, in their old order, followed by the new
    // ones: {A, B, C} before and {D, C, A} touched gives {A, C, D}.
    const VolumeMemory before = volumes;
    VolumeMemory touched;
    for (s32 i = 0; i < nbHits; ++i) touched.Add(Node_ZHdl(hits[i].Node->GetHandle()));
    volumes.Empty();
    for (const Node_ZHdl& volume : before)
        if (isIn(touched, volume)) volumes.Add(volume);
    for (const Node_ZHdl& volume : touched)
        if (!isIn(before, volume)) volumes.Add(volume);

    // Backwards, so that the volume entered last is left first: when B and C of {A, B, C} are
    // left, C is told before B.
    for (s32 i = before.GetSize() - 1; i >= 0; --i) {
        VolumeAgent_Z* told = AgentOf<VolumeAgent_Z>(before[i].Get());
        if (!told) continue;
        if (isIn(touched, before[i]))
            told->Staying(agent);
        else
            Leave(*told, *visitor);
    }
    for (const Node_ZHdl& volume : touched) {
        VolumeAgent_Z* told = AgentOf<VolumeAgent_Z>(volume.Get());
        if (!told) continue;
        // With `initial`, even a volume that was already in the list is told this, after its
        // Staying call above.
        if (initial)
            BeInside(*told, *visitor);
        else if (!isIn(before, volume))
            Enter(*told, *visitor);
    }
}

void ObjectMove_Z::LeaveVolumes() {
    // The loop runs on a copy, with the member already empty, so an agent that reacts to the
    // leaving finds no volumes remembered here. The volumes are told in the order of the list.
    const VolumeMemory left = volumes;
    volumes.Empty();
    Agent_Z* visitor = agent.Get();
    for (const Node_ZHdl& volume : left)
        if (VolumeAgent_Z* told = AgentOf<VolumeAgent_Z>(volume.Get()); told && visitor) Leave(*told, *visitor);
}

void ObjectMove_Z::UpdateCollisionVolume(const World_Z& world) {
    // Outside of a step there is no zone to share, so the query gets one of its own.
    WorldZone_Z zone(world);
    UpdateVolume(zone, true);
}
