/*
 * Works out the speed of a ball that a creature walks on, and rolls its model to match. The
 * collision callbacks record in `touch` what the ball hits, and trade speed at once if it is
 * another ball. The next Update turns the record into bounces and grip, adds gravity, drag and the
 * rider's stick to `speed`, and clears the record. Without a walking rider, it calls Rest in place
 * of Roll. Place then measures the speed from the step, turns the rolling bone and moves the rider
 * to the top.
 */
#include "IT_BallWalkMove_G.h"
#include "Contact_G.h"
#include "Creatures_G.h"
#include "IT_BallWalk_G.h"
#include "LevelAgent_G.h"
#include "ParkedCollision.h"
#include "PlayerMove_G.h"
#include "QueryMasks.h"
#include "ReturnToStart_G.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "Smooth_Z.h"
#include "States_G.h"
#include "ThingTools_G.h"
#include "Vectors_G.h"
#include "World_Z.h"

constexpr f32 TurboPause = 1.3f, TurboDuration = 0.3f; // seconds from one push to the next, and of the push itself
constexpr f32 TurboPush = 15;                          // units a second, per second
constexpr f32 Briskness = 1.2f;                        // rate of Smooth, for the measured speed, the lean and the sound
constexpr f32 Tiny = 1e-6f;

/// Reflects a velocity off a surface, unless it already leads away from the surface.
static Vec3f Reflected(const Vec3f& velocity, const Vec3f& normal) {
    // With the velocity (1, -2, 0) and the normal (0, 1, 0), the product is -2, so 4 is added
    // along the normal and the result is (1, 2, 0). A positive product is cut to 0, which leaves
    // the velocity as it is.
    return velocity - normal * (2 * Min(velocity * normal, 0.0f));
}

static bool PlaysAlone() { return ScriptMgr().GetNbPlayer() == 1; }

void IT_BallWalkMove_G::Start() {
    rider = {};
    touch = {};
    ride = {};
    BrakeTime = GlideTime = BoostTime = 0;
    EnableFlag(MoverFlag::HitsWorld);
}

void IT_BallWalkMove_G::Init() {
    LodMove_Z::Init();
    Start();
}

void IT_BallWalkMove_G::Reset() {
    LodMove_Z::Reset();
    Start();
}

bool IT_BallWalkMove_G::HasBody() const {
    Sphere_Z body;
    return GetSphere(body, BodySphere);
}

// ---- Its rider

void IT_BallWalkMove_G::SetCreature(CreaturesMove_G* creature) {
    rider = Handle_Z<CreaturesMove_G>(creature->GetHandle());
    // Cancels a burst that is still waiting, or the next update would blow up the ball under its
    // new rider.
    ride.bursts = false;
    ShowMarkerOf(GetNode().Get(), false);
    if (Agent_Z* ball = GetAgent().Get()) ball->EnableFlag(AgentFlag::KeptBySuspend);
    EnableFlag(MoverFlag::Collects);
    if (PlaysAlone()) DisableNodeFlag(NodeFlag::Collides);
    Activate();
}

void IT_BallWalkMove_G::UnSetCreature() {
    rider = {};
    ignoredNode = {};
    ride.smoothedAcceleration = VEC3F_NULL;
    // The burst itself waits for the next Update. Until then IsFree is false, so nobody else can
    // get on.
    ride.bursts = true;
    DisableFlag(MoverFlag::Collects);
    if (Agent_Z* ball = GetAgent().Get()) ball->StopSound(Sound::BallRolls);
}

// Between SetCreature and the moment the creature's state is BALLWALKING, this is null although
// there is a rider, and Update lets the ball rest.
CreaturesMove_G* IT_BallWalkMove_G::GetWalker() const {
    CreaturesMove_G* creature = rider.Get();
    return creature && creature->CurrentState == State::BALLWALKING ? creature : nullptr;
}

void IT_BallWalkMove_G::SetTurbo() {
    // This asks `wasGrounded` because Update clears `grounded` at its end. Between two frames,
    // only `wasGrounded` still tells whether the ball was on the ground.
    if (!touch.wasGrounded || ride.turboTime > 0 || !rider.IsValid()) return;
    ride.turboDirection = rider.Get()->GetRot() * VEC3F_FRONT;
    ride.turboTime = TurboPause;
}

Vec3f IT_BallWalkMove_G::GetTopPoint() const {
    // The rider leans in the direction in which he steers, farther on a fast ball than on a slow one.
    constexpr f32 MostLean = 0.01f, LeanPerSpeed = 3;
    // At a rolling speed of 0.1 the lean is 0.01 * 0.3 = 0.003 for each unit of acceleration. From
    // a speed of 1/3 on, it stays at 0.01.
    const f32 lean = MostLean * Clamp(LeanPerSpeed * ride.rollingSpeed, 0.0f, 1.0f);
    return GetCentre() + Shortened(VEC3F_UP * (Height / 2) + ride.smoothedAcceleration * lean, Height / 2);
}

// ---- A frame

void IT_BallWalkMove_G::Update(f32 dt) {
    LodMove_Z::Update(dt);
    for (f32* timer : {&ride.turboTime, &ride.bumpTime, &BrakeTime, &GlideTime, &BoostTime})
        *timer = Max(*timer - dt, 0.0f);
    // This comes before the ball moves, so that a rider who no longer exists is dropped before
    // GetWalker asks for him.
    Burst();

    if (LevelAgent().PlayerInteractionsFreezed())
        speed = VEC3F_NULL;
    else if (const CreaturesMove_G* walker = GetWalker())
        Roll(*walker, dt);
    else
        Rest(dt);
    // Without collision or a body, nothing would stop the ball, and the gravity in Rest would make
    // it fall faster and faster.
    if (!HasFlag(MoverFlag::HitsWorld) || !HasBody()) speed = VEC3F_NULL;

    if (touch.grounded && speed.GetNorm() >= Tiny) KnockOver();
    PlayRolling(dt);
    // The record is kept for one frame as `wasGrounded` and then cleared, so that the callbacks of
    // the next step start afresh and can tell a landing from rolling on.
    touch.wasGrounded = touch.grounded;
    touch.wall = touch.grounded = touch.landed = false;
}

/// Bursts the ball if its rider has left it or the game. With several players, the ball doesn't burst.
void IT_BallWalkMove_G::Burst() {
    IT_BallWalk_G* ball = AgentCast<IT_BallWalk_G>(GetAgent().Get());
    if (!ball) return;
    // A handle that is set but no longer valid means that the rider was deleted; one without a
    // node means that he has left the game. UnSetCreature sets `bursts`, so the line below acts on
    // it in the same frame.
    if (!rider.IsNull() && !(rider.IsValid() && rider.Get()->GetNode().IsValid())) UnSetCreature();
    if (std::exchange(ride.bursts, false)) {
        ball->EnableFlag(AgentFlag::KeptBySuspend);
        if (PlaysAlone()) ball->Explode();
    } else if (rider.IsNull()) {
        ball->DisableFlag(AgentFlag::KeptBySuspend);
    }
}

bool IT_BallWalkMove_G::FindGround(const Segment_Z& line, ColLineResult_Z& ground) const {
    const World_Z* world = GetWorld();
    // Both objects must live until the search has returned. They have no other use here than to
    // keep the ball and the creature out of it.
    const ParkedCollision_Z own(GetNode().Get()), creature(ignoredNode.Get());
    return world && world->GetCollisionLines(line, ground, SolidQuery);
}

void IT_BallWalkMove_G::GetNormGround(f32 dt) {
    constexpr f32 Rate = 1.05f, SteepestFloor = 0.1f, Behind = 0.2f, Length = 1;
    ColLineResult_Z ground;
    const bool found = FindGround(Segment_Z::Along(GetPos() - touch.probe * Behind, touch.probe, Length), ground);
    // The search starts 0.2 behind the ball's origin and is 1 long, so it reaches 0.8 past the
    // origin. If it finds nothing, the normal eases back to upright instead of jumping.
    touch.normal = found ? Vec3f(ground.Normal) : Smooth(touch.normal, VEC3F_UP, Rate, dt);
    // The probe turns against the ground it has found, which keeps the ball in touch with slopes.
    // If the normal is more than about 84 degrees from upright (y below 0.1), the surface isn't
    // followed and the probe swings back down.
    touch.probe = found && touch.normal.y >= SteepestFloor ? -touch.normal : Smooth(touch.probe, VEC3F_DOWN, Rate, dt);
}

void IT_BallWalkMove_G::PlayBounce(f32 volume) const {
    Agent_Z* ball = GetAgent().Get();
    // While the sound still plays, another bounce neither restarts it nor changes its volume.
    if (!ball || ball->GetSoundIsPlaying(Sound::BallBounces)) return;
    ball->SetSound(Sound::BallBounces);
    ball->SetSoundVolumeFactor(Sound::BallBounces, Min(volume, 1.0f));
}

void IT_BallWalkMove_G::BounceOff(const CreaturesMove_G& walker) {
    constexpr f32 SquaredHeardSpeed = 0.1f, LeastFall = 0.2f;
    if (touch.wall) {
        // The limit is a squared speed: below about 0.32 units a second along the ground, the ball
        // bounces off the wall without a sound.
        if (Level(speed).GetNorm2() > SquaredHeardSpeed) PlayBounce(0.5f * ride.rollingSpeed);
        speed = Reflected(speed, touch.wallNormal) * walker.GetPlayerPP(Slot::BallWallBounce);
    }
    // Falls slower than 0.2 don't bounce, so that a series of ever smaller hops comes to an end.
    if (touch.landed && speed.y < -LeastFall) {
        PlayBounce(-speed.y);
        speed = Reflected(speed, touch.smoothedNormal) * walker.GetPlayerPP(Slot::BallLandBounce);
    }
}

/// The acceleration that the rider's stick asks for: along the ground, but never upwards.
Vec3f IT_BallWalkMove_G::GetDrive(const CreaturesMove_G& walker) const {
    constexpr f32 DeadZone = 0.2f;
    const Vec3f& wanted = walker.LastCommand.WantedMove;
    // In the air against a wall the stick does nothing, so the rider can't press the ball to the
    // wall and hang there.
    if (wanted.GetNorm() < DeadZone || (touch.wall && !touch.grounded)) return VEC3F_NULL;
    const Vec3f ahead = Unit(Level(GetRot() * VEC3F_FRONT)), aside(ahead.z, 0, -ahead.x);
    // The stick is split into a part along the rider's view and a part across it, because each has
    // its own tuning. The sum is level, and the rotation from upright to the ground's normal then
    // tilts it onto the slope.
    Vec3f drive =
        Quat(VEC3F_UP, touch.smoothedNormal) * (ahead * (wanted * ahead * walker.GetPlayerPP(Slot::BallAcceleration)) +
                                                aside * (wanted * aside * walker.GetPlayerPP(Slot::BallSteer)));
    drive.y = Min(drive.y, 0.0f);
    return drive;
}

void IT_BallWalkMove_G::Roll(const CreaturesMove_G& walker, f32 dt) {
    GetNormGround(dt);
    // Bounces come before gravity and drive, so that they reflect the speed with which the ball
    // struck.
    BounceOff(walker);

    const Vec3f drive = ride.bumpTime > 0 ? VEC3F_NULL : GetDrive(walker);
    // The drag grows with speed. With tunings of, say, 0.5 and 0.1, a speed of 2 gives a drag of
    // 0.7 and slows the ball by 1.4 units a second, per second.
    const f32 drag = walker.GetPlayerPP(Slot::BallDrag) + speed.GetNorm() * walker.GetPlayerPP(Slot::BallSpeedDrag);
    Vec3f push = VEC3F_DOWN * walker.GetPlayerPP(Slot::BallGravity) - speed * drag + drive;
    // The timer starts at 1.3 and the push lasts while it is above 1.0. That is 0.3 seconds, which
    // add about 4.5 units a second before drag. For the rest of the time, the timer only holds
    // back the next push.
    if (ride.turboTime > TurboPause - TurboDuration) push += ride.turboDirection * TurboPush;
    speed += push * dt;
    // Takes away the part of the speed that leads into the ground, or gravity would build it up
    // while the ball rolls. After a landing this is left out, because BounceOff has just dealt
    // with that speed.
    if (touch.grounded && !touch.landed) speed -= touch.smoothedNormal * Min(speed * touch.smoothedNormal, 0.0f);

    ride.smoothedAcceleration = Smooth(ride.smoothedAcceleration, Level(drive), Briskness, dt);
    ignoredNode = walker.GetNode();
}

void IT_BallWalkMove_G::Rest(f32 dt) {
    constexpr f32 Gravity = 10;
    speed = touch.grounded ? VEC3F_NULL : speed + VEC3F_DOWN * (Gravity * dt);
    touch.probe = VEC3F_DOWN;
    ride.smoothedAcceleration = VEC3F_NULL;
    // A unit quaternion whose w is 1 or -1 is no rotation. So the ball takes over the bone's
    // rotation only while it has none of its own.
    if (const BoneNode_Z* bone = GetRollingBone(); bone && Abs(ride.rolled.w) == 1) ride.rolled = bone->GetRotation();
}

void IT_BallWalkMove_G::KnockOver() const {
    constexpr f32 Reach = 0.15f;
    for (const Creatures_G* creature : Creatures_G::instances) {
        CreaturesMove_G* victim = creature->GetMover();
        if (!victim || !creature->HasBallImpactable() || !IsShown(creature->GetNode().Get())) continue;
        const Vec3f away = victim->GetPos() - GetPos();
        // The lower limit keeps out a distance near zero, which has no direction for Unit.
        if (away.GetNorm2() <= Tiny || away.GetNorm2() >= Reach * Reach) continue;
        // The victim is only marked here. It isn't moved or hurt by this method, and nothing here
        // takes the mark back.
        victim->ImpactDamage = 1;
        victim->ImpactVector = Unit(away);
        victim->EventFlags |= CreatureEvent::BallHit;
    }
}

void IT_BallWalkMove_G::PlayRolling(f32 dt) {
    // A speed of 1 gives half the volume, and about 1.41 or more gives all of it.
    const f32 wanted = touch.grounded ? Min(0.5f * Level(speed).GetNorm2(), 1.0f) : 0;
    ride.rollingVolume = Smooth(ride.rollingVolume, wanted, Briskness, dt);
    Agent_Z* ball = GetAgent().Get();
    if (!ball) return;
    if (rider.IsNull())
        ball->StopSound(Sound::BallRolls);
    else if (ride.rollingVolume > Tiny)
        ball->SetSound(Sound::BallRolls);
    ball->SetSoundVolumeFactor(Sound::BallRolls, ride.rollingVolume);
}

// ---- The engine's step

void IT_BallWalkMove_G::UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) {
    if (CreaturesMove_G* creature = rider.Get(); creature && creature->AsPlayer())
        creature->UpdateSphereCollisionCollectable(zone, reach);
}

bool IT_BallWalkMove_G::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) {
    constexpr f32 Flat = 0.95f;
    LodMove_Z::UpdateCollisionLineFlag(hit, position);
    // Only ground within about 18 degrees of level counts as a landing. On steeper ground the ball
    // is grounded at once, and Roll removes the speed into the slope instead of letting it bounce.
    if (!touch.wasGrounded && hit.Normal.y > Flat) touch.landed = true;
    touch.grounded = true;
    return true;
}

bool IT_BallWalkMove_G::UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position) {
    constexpr f32 Steep = 0.5f;
    ObjectMove_Z::UpdateCollisionSphereFlag(contact, position);
    const Vec3f towards = Unit(contact.Point - (position + VEC3F_UP * (Height / 2)));
    const IT_BallWalk_G* other = AgentOf<IT_BallWalk_G>(contact.Node);
    if (other && other->GetMover()) {
        UpdateCollisionBallWalk(*other->GetMover(), contact.Point, towards);
    } else if (Abs(contact.Normal * touch.probe) <= Steep && speed * towards > 0) {
        touch.wall = true;
        touch.wallNormal = -towards;
    }
    return true;
}

/// Makes two balls bounce off each other. Both have a mass and an inertia of 1.
void IT_BallWalkMove_G::UpdateCollisionBallWalk(IT_BallWalkMove_G& other, const Vec3f& point, const Vec3f& towards) {
    constexpr f32 Restitution = 0.9f;
    if (!rider.IsValid()) return;
    // The same collision is reported several times. Only at the first report are the balls still approaching each
    // other.
    const f32 approach = Max((speed - other.speed) * towards, 0.0f);
    const f32 give = 2 + ((point - GetPos()) ^ towards).GetNorm2() + ((point - other.GetPos()) ^ towards).GetNorm2();
    // If the ball rolls at 2 straight into a still one on the same level, `give` is about 2.035
    // and the impulse is 1.9 * 2 / 2.035, about 1.87. This ball keeps 0.13, and the other leaves
    // at 1.87.
    const Vec3f impulse = towards * ((1 + Restitution) * approach / give);
    speed -= impulse;
    other.speed += impulse;
    if (!other.rider.IsValid()) return;
    // Roll ignores the stick while `bumpTime` runs, so the riders can't cancel the bounce at once.
    // The loop reads both riders, hence the check before it.
    for (IT_BallWalkMove_G* ball : {this, &other})
        ball->ride.bumpTime = ball->rider.Get()->GetPlayerPP(Slot::BallBumpTime);
}

BoneNode_Z* IT_BallWalkMove_G::GetRollingBone() const {
    const Skel_Z* bones = Skel_Z::Of(GetNode().Get());
    return bones ? bones->GetBoneNode(BoneId::RollingBone) : nullptr;
}

/// Rolls the ball's model by turning its bone. The ball's node doesn't roll.
void IT_BallWalkMove_G::TurnBone(f32 dt) {
    // The axis lies level, across the path. For travel along z, (0, 1, 0) ^ (0, 0, 1) is (1, 0,
    // 0), and about it the top of the ball moves forward.
    ride.rolled = Quat(dt * ride.rollingSpeed / Height, Unit(VEC3F_UP ^ speed)) * ride.rolled;
    ride.rolled.Normalize();
    BoneNode_Z* bone = GetRollingBone();
    if (!bone) return;
    // `rolled` is in the world but the bone turns within the node, so the node's own rotation is
    // taken out. Otherwise the model would also swing round whenever the ball changes its heading.
    bone->SetRotation(GetRot().Conjugate() * ride.rolled);
    Skel_Z::Of(GetNode().Get())->Update(bone, true);
}

void IT_BallWalkMove_G::Place(const MoveStep_Z& step, f32 dt) {
    constexpr f32 Standing = 0.01f, NormalRate = 1.1f;
    LodMove_Z::Place(step, dt);
    // With a `dt` of 0 there is no speed to measure, and the division would spoil the smoothed
    // value for good.
    if (dt > 0) ride.smoothedSpeed = Smooth(ride.smoothedSpeed, (step.wanted - step.previous) / dt, Briskness, dt);
    touch.smoothedNormal = Smooth(touch.smoothedNormal, touch.normal, NormalRate, dt);
    UpdateNode();

    const f32 level = ride.smoothedSpeed.HGetNorm();
    ride.rollingSpeed = level < Standing ? 0 : level;
    TurnBone(dt);
    // This comes last because GetTopPoint uses the position and the rolling speed that were set
    // above.
    if (CreaturesMove_G* walker = GetWalker(); walker && walker->AsPlayer()) walker->SetMyFuturePos(GetTopPoint());
}
