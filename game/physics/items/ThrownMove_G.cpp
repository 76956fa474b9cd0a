/*
 * Moves a thrown body and decides when its flight ends. ThrowObject sets the position, the speeds
 * and the clock. After that, GetForces pushes the body, AfterUpdate tests the way from
 * `previousPosition` to the new position against the player and breaks what was touched, and
 * PermanentUpdate runs the clock and fades the body out. A flight ends in SleepItem.
 * LinkedThrownMove_G hangs on a spring while its `holder` is valid, and otherwise behaves like any
 * thrown body.
 */
#include "ThrownMove_G.h"
#include "Creatures_G.h"
#include "Game_Z.h"
#include "IT_Break.h"
#include "IT_Stone_G.h"
#include "LevelAgent_G.h"
#include "OverlapTests.h"
#include "PhysicWorld_G.h"
#include "PlayerMove_G.h"
#include "RtcScriptAgent_G.h"
#include "Skel_Z.h"
#include "ThingTools_G.h"
#include "Trigo_Z.h"
#include "Vectors_G.h"

ThrownMove_G* ThrownMove_G::Of(Agent_Z* agent) {
    // The cast relies on IT_Stone_G::Init, which gives a stone a ThrownMove_G or, in a subclass,
    // must give it a class derived from that.
    const IT_Stone_G* stone = AgentCast<IT_Stone_G>(agent);
    return stone ? static_cast<ThrownMove_G*>(stone->GetBody()) : nullptr;
}

void ThrownMove_G::Start() {
    Density = 5000;
    HeightStabilized = GroundAlwaysValid = true;
    ActSetNear = ActSetB = false;
    DisableFlag(ActiveFlags);
    SleepTimer = 0;
    dragFactor = UsualDrag;
    flightTime = 0;
    shownAlpha = -1;
    followsPlayer = false;
    previousPosition = VEC3F_NULL;
}

void ThrownMove_G::Init() {
    PhysicObj_G::Init();
    Start();
}

void ThrownMove_G::Reset() {
    PhysicObj_G::Reset();
    Start();
    InitSleepItem();
    HadBodyContact = true;
}

CreaturesMove_G* ThrownMove_G::GetPlayer() const {
    const Agent_Z* item = GetAgent().Get();
    const Game_Z* played = item ? item->GetGame().Get() : nullptr;
    return played ? FirstPlayerOf(*played) : nullptr;
}

void ThrownMove_G::ThrowObject(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin) {
    // The angle is measured from the z axis: a throw along z gives 0, a throw along x a quarter
    // turn. The vertical speed has no influence.
    SetPosAndRot(position, Quat(O_Atan2(velocity.x, velocity.z), VEC3F_UP));
    UpdateNode();
    InvalidatePosition();
    State.Speed = velocity, State.RotSpeed = spin;
    flightTime = 0;
    // The first test against the player starts at this point. With the old value, the tested line
    // would run from the end of the last flight to here and could hit a player far from the throw.
    previousPosition = position;
    // Keeps the body awake during the launch; AfterUpdate clears it after a tenth of a second.
    NeverSleep = true;
    // A body from the pool still has the values of its last flight.
    followsPlayer = false;
    NeedsRegroup = true;
}

void ThrownMove_G::ThrowObjectFollowPlayer(const Vec3f& position, const Vec3f& velocity, const Vec3f& spin) {
    ThrowObject(position, velocity, spin);
    if (const CreaturesMove_G* player = GetPlayer()) {
        // Must come after ThrowObject, which clears the flag. Without a player, the body flies as
        // in a usual throw.
        followsPlayer = true;
        lastPlayerPosition = player->GetPos();
    }
}

void ThrownMove_G::GetForces() {
    constexpr f32 MaxFieldAcceleration = 100;
    AddWeight();
    AirFriction(dragFactor, 0);
    Damping();
    AddWaterForces();
    ComputeForceFieldsMax(MaxFieldAcceleration * Mass, FieldFlag::OfCreature);
}

/// Hurts the player if the body has flown through him since the last step. False if it hasn't.
bool ThrownMove_G::HitPlayer() const {
    constexpr f32 Chest = 0.2f, TargetRadius = 0.15f;
    CreaturesMove_G* player = GetPlayer();
    const Creatures_G* creature = player ? AgentCast<Creatures_G>(player->GetAgent().Get()) : nullptr;
    if (!creature || !creature->HasPelo() || LevelAgent().PlayerInteractionsFreezed()) return false;
    const Vec3f back = previousPosition - State.Pos;
    const Sphere_Z target(player->GetPos() + VEC3F_UP * Chest, TargetRadius);
    // Testing the whole way of the step, not just its end, catches a fast body that would jump
    // over the small sphere. A body that has hardly moved hits nobody.
    if (back.GetNorm() < NoLength || !SegmentVsSphere(Segment_Z(previousPosition, State.Pos), target)) return false;

    player->ImpactDamage = 1;
    // Points horizontally from the player back to where the body came from.
    player->ImpactVector = Unit(Level(back));
    player->EventFlags |= CreatureEvent::ThrownHit;
    return true;
}

void ThrownMove_G::HitBreakable(const Node_Z& touched) const {
    IT_Break* thing = AgentOf<IT_Break>(&touched);
    if (!thing) return;
    // Both answers are read before OnHit and Break run, so that neither call can change what
    // follows. A thing that only reports hits also breaks, but without the effect.
    const bool shatters = thing->BreaksBy(BreakBy::Stone), isReported = thing->BreaksBy(BreakBy::ReportedHit);
    if (isReported) thing->OnHit();
    if (shatters || isReported) thing->Break(false);
    if (shatters) PlayEffectOn(GetNode().Get(), Name_Z("FX_VIN"));
}

void ThrownMove_G::AfterUpdate(f32 dt) {
    constexpr f32 LaunchTime = 0.1f;
    // Adds only the player's movement since the last step: if he went from x = 2 to x = 2.1, the
    // body moves by 0.1. This comes before HitPlayer, which needs the final position.
    if (const CreaturesMove_G* player = followsPlayer ? GetPlayer() : nullptr)
        State.Pos += player->GetPos() - std::exchange(lastPlayerPosition, player->GetPos());
    if (RtcScriptAgent_G::IsPlayingRtc) return SleepItem();

    const bool hitPlayer = HitPlayer();
    if (flightTime > LaunchTime) NeverSleep = false;
    const Node_Z* touched = GroundNode.Get();
    if (touched) HitBreakable(*touched);
    if (hitPlayer || touched) SleepItem();
    // Must stay behind HitPlayer, which still needs the position of the step before.
    previousPosition = State.Pos;
}

void ThrownMove_G::PermanentUpdate(f32 dt) {
    constexpr f32 FadeSteps = 10;
    flightTime += dt;
    if (flightTime > lifetime) return SleepItem();

    // Rounding to tenths means that the colour is set at most about ten times during the fade, not
    // in each frame. With a lifetime of 6 and a flightTime of 5.63, 0.37 is left and alpha becomes
    // 0.4.
    const f32 alpha = std::round(Clamp(lifetime - flightTime, 0.0f, 1.0f) * FadeSteps) / FadeSteps;
    ObjectDatas_Z* look = LookOf(GetNode().Get());
    if (std::exchange(shownAlpha, alpha) != alpha && look) look->SetDfltColor({1, 1, 1, alpha});
    LeaveCollisions();
    if (IT_Stone_G* stone = AgentCast<IT_Stone_G>(GetAgent().Get())) stone->ManageParticles(State.Speed.GetNorm());
}

// ---- On a bone

constexpr f32 LinkedLifetime = 10;

void LinkedThrownMove_G::Start() {
    holder = {};
    lifetime = LinkedLifetime;
    attachHeight = hangLength = 0;
    NeverSleep = true;
}

void LinkedThrownMove_G::Init() {
    // The base class calls its own Start, because Start isn't virtual. This class's Start follows
    // and replaces the lifetime.
    ThrownMove_G::Init();
    Start();
}

void LinkedThrownMove_G::Reset() {
    ThrownMove_G::Reset();
    Start();
}

void LinkedThrownMove_G::PermanentUpdate(f32 dt) {
    if (holder.IsValid()) {
        // While the thing is held, `flightTime` stands still and the lifetime is renewed, so it
        // neither fades nor runs out of time.
        lifetime = LinkedLifetime;
        LeaveCollisions();
    } else {
        ThrownMove_G::PermanentUpdate(dt);
        // Has to follow the base class's update, which calls LeaveCollisions during the flight.
        EnableNodeFlag(NodeFlag::Collides);
    }
}

void LinkedThrownMove_G::GetForces() {
    constexpr f32 Stiffness = 2000, MaxStretch = 0.2f, Friction = 10, MaxFrictionSpeed = 10;
    const Node_Z* creature = holder.IsValid() ? holder.Get()->GetNode().Get() : nullptr;
    if (!creature) return ThrownMove_G::GetForces();
    const Skel_Z* skeleton = Skel_Z::Of(creature);
    const BoneNode_Z* hand = skeleton ? skeleton->GetBoneNode(bone) : nullptr;
    const Vec3f anchor =
        creature->GetWorldMatrix() * (hand ? hand->GetWorldTranslation() : VEC3F_NULL) + VEC3F_DOWN * hangLength;

    AddWeight();
    AirFriction(5, 0.01f);
    Damping();
    // The point turns with the body. Because the forces act here and not at the centre, the thing
    // can swing and tilt below the bone.
    const Vec3f held = State.Pos + State.Rot * (VEC3F_UP * attachHeight);
    AddForce(held, Shortened(anchor - held, MaxStretch) * (Stiffness * Mass));
    // Brakes the held point, so that the spring doesn't keep bouncing. Like the spring's force, it
    // is multiplied by the mass, so light and heavy things move alike.
    AddForce(held, Shortened(-GetLocalSpeed3(held), MaxFrictionSpeed) * (Friction * Mass));
}
