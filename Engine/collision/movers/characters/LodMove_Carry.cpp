// How a character takes a thing, carries it and throws it.
#include "ABC_Message_Engine.h"
#include "LodMove_Z.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"
#include "Skel_Z.h"
#include "Throwable_Z.h"
#include "Trigo_Z.h"
#include "World_Z.h"

// ---- Taking

/// Finds the nearest thing within a sphere that has an agent and can be picked up; null when there is none.
static Node_Z* FindNearestHandle(World_Z& world, SeadZone_Z& zone, const Sphere_Z& reach) {
    const Vec2f centre(reach.Centre.x, reach.Centre.z), extent = VEC2F_ONE * reach.Radius;
    zone.ValidZone(world.GetCollisionGrid(), centre - extent, centre + extent);
    Node_Z* nearest = nullptr;
    f32 distance = 0;
    ColSphereResults contacts;
    for (const SeadZoneData_Z& near : zone) {
        Object_Z* object = near.node->GetAgent().IsValid() ? near.node->UseObject() : nullptr;
        contacts.Empty();
        if (object) object->GetCollisionSphere(near.node, near.objectDatas, reach, contacts, CarryQuery);
        if (contacts.GetSize() == 0 || (nearest && contacts[0].Dist >= distance)) continue;
        nearest = near.node;
        distance = contacts[0].Dist;
    }
    return nearest;
}

/// Whether `other` carries the character, directly or through others.
bool LodMove_Z::IsCarriedBy(const ObjectThrow_Z& other) const {
    for (const ObjectThrow_Z* below = GetCarrier().Get(); below; below = below->GetCarrier().Get())
        if (below == &other) return true;
    return false;
}

void LodMove_Z::UpdateCollisionCarrying(SeadZone_Z& zone, const Vec3f& start, const Vec3f& wanted) {
    constexpr f32 Stretch = 1.1f;
    World_Z* world = GetWorld();
    Agent_Z* taker = GetAgent().Get();
    Sphere_Z reach;
    if (!world || !taker || !GetSphere(reach, ReachSphere)) return;
    const Node_Z* found = FindNearestHandle(*world, zone, {reach.Centre, reach.Radius * Stretch});
    if (!found) return;

    Agent_Z& thing = *found->GetAgent().Get();
    if (taker->AuthorizeInteractionWith(found->GetAgent(), Agent_Z::Take) == Agent_Z::Refused ||
        thing.AuthorizeInteractionWith(GetAgent(), Agent_Z::BeTaken) == Agent_Z::Refused)
        return;
    if (GetCarried().IsValid() || found->GetHeadSon()) return;
    ObjectMove_Z* mover = MovingAgent_Z::MoverOf(&thing);
    const ObjectThrow_Z* load = mover ? mover->AsThrowable() : nullptr;
    if (!load || load == this || IsCarriedBy(*load)) return;
    const bool lies = !load->GetCarrier().IsValid() && load->IsOwnerCollisionRestored();
    if (lies || load->HasFlag(MoverFlag::Character)) SetCarrying(ObjectThrow_ZHdl(load->GetHandle()));
}

// ---- Carrying

/// Sends a message from one mover's agent to another's.
static void Tell(const ObjectMove_Z& from, s32 message, const ObjectMove_Z& to) {
    if (const Agent_Z* sender = from.GetAgent().Get()) sender->Send(message, to.GetAgent().Get());
}

void LodMove_Z::BeginCarrying(ObjectThrow_Z& load, const Vec3f& position, const Quat& rotation, const Vec3f& hand) {
    Tell(load, msg_carries, *this);
    Tell(*this, msg_taken, load);
    const Quat back = rotation.Conjugate();
    taken.position = back * (load.ObjectMove_Z::GetPos() - position);
    taken.rotation = back * load.GetRot();
    const Vec3f front = taken.rotation * VEC3F_FRONT;
    taken.heading = Quat(O_Atan2(front.x, front.z), VEC3F_UP);
    taken.hand = hand;
    carryTime = 0;
}

void LodMove_Z::LinkCarrying(const Vec3f& position, const Quat& rotation) {
    constexpr f32 LiftTime = 0.2f, FollowFrom = 0.1f;
    ObjectThrow_Z* load = GetCarried().Get();
    Node_Z* loadNode = load ? load->GetNode().Get() : nullptr;
    if (!loadNode) return;
    const Skel_Z* bones = GetSkel().Get();
    const BoneNode_Z* bone = bones ? bones->GetBoneNode(BoneId::Link) : nullptr;
    if (!bone) {
        carried = {};
        return;
    }
    const Vec3f hand = bone->GetWorldTranslation();
    if (carryTime < 0) BeginCarrying(*load, position, rotation, hand);

    // The load glides from where it lay to where the hand was when it took the load, slowly at the start and the end.
    // It also follows the hand's movement since then: at first not at all, in the end fully.
    const f32 s = Min(carryTime, LiftTime) / LiftTime;
    Vec3f place = hand;
    if (carryTime < LiftTime)
        place = taken.position + (taken.hand - taken.position) * (s * s * (3 - 2 * s)) +
                (hand - taken.hand) * Max(s - FollowFrom, 0.0f);
    const Quat held = bone->GetWorldRotation();
    const Quat goal = load->HasFlag(MoverFlag::TurnsWithHand) ? held : held * taken.heading;
    const Vec3f worldPlace = position + rotation * place;
    Quat worldTurn = rotation * Slerp(taken.rotation, goal, s);
    worldTurn.Normalize();
    load->SetOrientation(worldTurn);
    loadNode->SetFromWorldTransRot(worldPlace, worldTurn);
    loadNode->Update();

    if (carryTime > LiftTime && !load->HasFlag(MoverFlag::InHand)) {
        load->EnableFlag(MoverFlag::InHand);
        Tell(*this, msg_in_hand, *load);
    }
    if (load->HasFlag(MoverFlag::Character)) static_cast<LodMove_Z*>(load)->LinkCarrying(worldPlace, worldTurn);
}

// ---- Throwing

/// Moves a load into free space before it is thrown: the hands may hold it inside a wall, the floor or the ceiling.
void LodMove_Z::FreeLoad(ObjectThrow_Z& load) const {
    constexpr f32 FromWall = 0.02f;
    const World_Z* world = GetWorld();
    Node_Z* loadNode = load.GetNode().Get();
    Sphere_Z own, held;
    if (!world || !loadNode || !GetSphere(own, BodySphere) || !load.GetSphere(held, BodySphere)) return;
    const ParkedCollision_Z parkedSelf(GetNode().Get()), parkedLoad(loadNode);
    WorldZone_Z zone(*world);

    Vec3f place = load.GetPos();
    const Vec3f offset = held.Centre - place;
    ColLineResult_Z hit;
    if (world->GetCollisionMovingSphere(zone, Capsule_Z(own.Centre, held.Centre, held.Radius), hit, BodyQuery))
        place = Vec3f(hit.Point) - offset + Vec3f(hit.Normal) * FromWall;
    if (offset.y > 0 &&
        world->GetCollisionLines(zone, Segment_Z::Along(place + offset, VEC3F_DOWN, offset.y), hit, BodyQuery))
        place.y = hit.Point.y;
    const f32 height = offset.y + held.Radius;
    if (height > 0 && world->GetCollisionLines(zone, Segment_Z::Along(place, VEC3F_UP, height), hit, BodyQuery))
        place.y -= height - hit.Dist;
    load.SetPos(place);
    loadNode->Update();
}

void LodMove_Z::ThrowCarrying(ObjectMoveData_Z& data) {
    ObjectThrow_Z* load = GetCarried().Get();
    if (!load) return;
    FreeLoad(*load);
    data.velocity = GetRot() * (Quat(data.angle, VEC3F_RIGHT) * (VEC3F_FRONT * data.speed));
    data.thrower = ObjectMove_ZHdl(GetHandle());
    load->UnLinkThrow(data);

    if (Agent_Z* thing = load->GetAgent().Get()) {
        if (Throwable_Z* thrown = AgentCast<Throwable_Z>(thing)) thrown->UnLinked();
        Send(msg_thrown, thing);
        // If the thing was caught in flight, the check for the earlier throw is still running. Start it again for this
        // throw.
        thing->DeactivateCategory(cat_check_thrown);
        thing->ActivateCategory(cat_check_thrown);
    }
    SetOwnerNoCollision(ObjectMove_ZHdl(load->GetHandle()));
    SetCarrying({});
}
