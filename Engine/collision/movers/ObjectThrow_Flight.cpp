// The flight of a thrown object until it rests, and the messages about its contacts.
#include "Agent_Z.h"
#include "ObjectMoveSphereColl_Z.h"
#include "ObjectThrow_Z.h"
#include "QueryMasks.h"

using Sweep = ObjectMoveSphereColl_Z;

// ---- Beginning and end

void ObjectThrow_Z::UnLinkThrow(const ObjectMoveData_Z& data) {
    target = data.target;
    thrower = data.thrower;
    floorFactor = data.floorFactor;
    wallFactor = data.wallFactor;
    stopSpeed = data.stopSpeed;
    liveTime = data.liveTime;
    speed = data.velocity;
    LimitSpeed(speed);
    acceleration = VEC3F_UP * data.gravity;
    nbBounces = 0;

    EnableFlag(MoverFlag::Thrown);
    // Needs the new `thrower` from above. Until the two have parted, UpdateCollision also won't
    // let the object come to rest.
    SetOwnerNoCollision(thrower);
    SetCarrier({});
    EndCollisionNode(true);
    SlerpToUp(VEC3F_UP);
}

void ObjectThrow_Z::FatherUnLinked() {
    ObjectMove_Z::FatherUnLinked();
    const ObjectMoveData_Z usual;
    // With a factor of 0, Damp reports the end at the first floor, so a thing that loses its
    // ground drops and stays there without bouncing.
    floorFactor = 0;
    wallFactor = usual.wallFactor;
    stopSpeed = usual.stopSpeed;
    liveTime = usual.liveTime;
}

void ObjectThrow_Z::Abort() {
    ObjectMove_Z::Abort();
    orientationTime = TurnTime;
    thrower = target = {};
}

void ObjectThrow_Z::Update(f32 dt) {
    if (HasFlag(MoverFlag::Thrown) && liveTime > 0) {
        // A `liveTime` of 0 or less means no limit. From 0.03 with a `dt` of 0.02 it goes to 0.01
        // and then to -0.01, which ends it once, as the outer test fails from then on unless a new
        // time is set.
        liveTime -= dt;
        if (liveTime <= 0) EndLiveTimeObject();
    }
    // The base class would set the speed to 0 in its Update; a flight needs it kept from frame to
    // frame.
    speed += acceleration * dt;
}

// ---- A step

ColMasks ObjectThrow_Z::GetBodyMasks() const {
    const ColMasks scenery = HasFlag(MoverFlag::HitsWalls) ? SceneryQuery.With(ColKind::Walls) : SceneryQuery;
    return HasFlag(MoverFlag::HitsThings) ? scenery.With(ColKind::Lod) : scenery.Without(ColKind::Lod);
}

void ObjectThrow_Z::UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt) {
    if (!HasFlag(MoverFlag::HitsThings | MoverFlag::HitsWorld)) return EndUpdateCollision(zone, step, step.wanted);
    const World_Z* world = GetWorld();
    Sphere_Z body;
    if (!world || !GetSphere(body, BodySphere)) return;
    // From here on the centre is relative to the position, as UpdateCollisionNode expects it.
    body.Centre -= step.previous;

    const Vec3f carriedBy = GetCollisionNodeDepl(step.previous, step);
    SetNodeDepl(carriedBy, dt);
    Sweep sweep(body, step.previous, step.wanted, carriedBy);
    const auto respond = [&](const ColLineResult_Z& hit) { return UpdateCollision(hit, sweep, dt); };
    if (sweep.length > Sweep::NoMotion) step.wanted = sweep.Fly(*world, zone, GetBodyMasks(), respond);

    UpdateCollisionNode(zone, step, body);
    EndUpdateCollision(zone, step, step.previous + carriedBy);
}

void ObjectThrow_Z::EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start) {
    ObjectMove_Z::EndUpdateCollision(zone, step, start);
    if (HasFlag(MoverFlag::PicksUp)) UpdateCollisionCarrying(zone, start, step.wanted);
}

// ---- Contacts

bool ObjectThrow_Z::UpdateCollision(const ColLineResult_Z& hit, Sweep& sweep, f32 dt) {
    EnableFlag(Sweep::GetContactFlags(hit, GetSLidingSlopeAngle()));
    sweep.StopAt(hit);
    UpdateCollisionLineFlag(hit, sweep.end);
    sweep.Reflect(speed, hit);
    LimitSpeed(speed);
    orientationTime = TurnTime;

    // The object can't come to rest inside its thrower.
    if (!IsOwnerCollisionRestored()) return false;
    if (!Damp(hit, sweep)) return !Bounce(hit) || sweep.length < Sweep::NoMotion;

    // Abort forgets the thrower and the target, so it must follow UpdateCollisionLineFlag, whose
    // messages still need them.
    Abort();
    if (!HasFlag(MoverFlag::Character) && Sweep::CanHold(hit)) ChangeLink(GetNode(), hit.Node, false);
    SlerpToUp(Vec3f(hit.Normal));
    return true;
}

bool ObjectThrow_Z::Damp(const ColLineResult_Z& hit, Sweep& sweep) {
    constexpr u32 MostBounces = 10;
    constexpr f32 BouncesForEver = 0.99f;
    const bool isFloor = Sweep::IsFloor(hit);
    // `before` is the speed before damping, and it is the one compared with `stopSpeed`. With a
    // factor of 0.5, a speed of 8 becomes 4, and 2 units left to fly become 1.
    const f32 factor = isFloor ? floorFactor : wallFactor, before = speed.GetNorm();
    speed *= factor;
    LimitSpeed(speed);
    sweep.length *= factor;
    // Walls don't count as bounces, and they stop the object only with a factor of 0.
    if (!isFloor) return factor == 0;
    ++nbBounces;
    // From the eleventh floor contact on, any factor below 0.99 ends the flight.
    return factor == 0 || before < stopSpeed || (nbBounces > MostBounces && factor < BouncesForEver);
}

bool ObjectThrow_Z::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) {
    constexpr f32 MostTilt = 0.34906584f, MostTiltCosine = 0.9396926f; // 20 degrees
    const bool isGround = ObjectMove_Z::UpdateCollisionLineFlag(hit, position);
    if (hit.Flags & PrimitiveFlag::Liquid) return isGround;

    tiltedUp = groundNormal = Vec3f(hit.Normal);
    // On ground that faces upwards, the object tilts by at most 20 degrees. A slope of 45 degrees
    // with the normal (0.707, 0.707, 0) gives a `tiltedUp` of (0.342, 0.940, 0). A slope below 20
    // degrees keeps its own normal, and so does a surface that doesn't face upwards.
    if (groundNormal.y > 0 && groundNormal.y < MostTiltCosine) {
        Vec3f axis = VEC3F_UP ^ groundNormal;
        axis.Normalize();
        tiltedUp = Quat(MostTilt, axis) * VEC3F_UP;
    }
    // The normal's y is the cosine of the slope, so the limit is used as a cosine, not as an
    // angle.
    if (groundNormal.y < GetSLidingSlopeAngle()) EnableFlag(MoverFlag::OnSlope);
    return isGround;
}

static void Tell(const BaseObject_Z* sender, s32 message, Agent_Z* receiver) {
    if (sender) sender->Send(message, receiver);
}

void ObjectThrow_Z::UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags) {
    if (!touched) return;
    Agent_Z *own = AgentOf(GetNode().Get()), *other = AgentOf(touched), *throwing = AgentOf(NodeOf(thrower));
    // Without the first test, a touched node that has no agent would match a missing target.
    const bool isTarget = other && other == AgentOf(NodeOf(target));
    // Touching a liquid doesn't count as being struck: message 0 replaces msg_struck and msg_throw_struck. It has no
    // meaning, and only wakes an agent that sleeps.
    const bool isLiquid = hitFlags & PrimitiveFlag::Liquid;
    const auto tellBoth = [&](const BaseObject_Z* sender, s32 message) {
        Tell(sender, message, own);
        Tell(sender, message, throwing);
    };

    if (other) {
        s32 message = 0;
        // The thrower is the sender where there is one, so the touched agent can tell who caused
        // the hit.
        if (own && own->GetCollisionMessageContactActive(message)) Tell(throwing ? throwing : own, message, other);
        if (other->GetCollisionMessageContactPassive(message)) Tell(other, message, own);
    }
    Tell(other ? other : own, isLiquid ? 0 : msg_struck, own);
    if (touched->HasFlag(NodeFlag::MovedByAnimation) && !touched->HasFlag(NodeFlag::MovesItself))
        Tell(own, msg_struck_by_throw, other);
    if (isTarget) tellBoth(other, msg_struck_target);
    Tell(own, isLiquid ? 0 : msg_throw_struck, throwing);
    if (isTarget) tellBoth(this, msg_struck_partner);
}
