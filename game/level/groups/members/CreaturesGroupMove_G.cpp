/*
 * Carries a group member from joining its zone through each frame until it leaves. A Begin
 * operation supplies a speed rule and a behaviour; until then the member has no speed of its own
 * and is placed by the base class. In a frame, Update asks the rule for a velocity, ComputeNewPos
 * may cancel the resulting step, and Place hands it to the behaviour. The behaviour then sets the
 * state, pace and destination that steer the next Update. Start clears both functions, so a member
 * needs a new Begin after Reset.
 */
#include "CreaturesGroupMove_G.h"
#include "Game_Z.h"
#include "LightVolAnimatedAgent_Z.h"
#include "Random_Z.h"
#include "SwarmMeanGroupTriggerZone_G.h"
#include "Visitors_G.h"

// ---- Lifecycle

void CreaturesGroupMove_G::Init() {
    ObjectMove_Z::Init();
    // A random first interval keeps the members from changing their turning speed in step.
    redrawAfter = Random();
    Activate();
    Start();
}

void CreaturesGroupMove_G::Reset() {
    RestoreStartingPos();
    moves = true;
    destination = VEC3F_NULL;
    duration = 0;
    SetState(MemberState::Initial);
    scale = Small.Draw();
    Start();
}

void CreaturesGroupMove_G::Start() {
    speed = VEC3F_NULL;
    behaviour = nullptr;
    speedRule = nullptr;
    keepBox.reset();
    lightPending = true;
    animFollowsTravel = false;
    anim = Anim::None;
    DisableFlag(MoverFlag::NeedsZone);
}

// Position the member before this call, because Reset brings it back to where it is now.
void CreaturesGroupMove_G::Join(const GroupTriggerZone_G& group, s32 index) {
    zone = Handle_Z<GroupTriggerZone_G>(group.GetHandle());
    memberIndex = index;
    StoreStartingPos();
}

void CreaturesGroupMove_G::Leave() {
    zone = {};
    memberIndex = -1;
    // Drops the behaviour along with the zone, which behaviours use without testing for null.
    Start();
}

// Leaves the state alone, so the caller must set one: in Initial the member would count as
// crushed.
void CreaturesGroupMove_G::Begin(Behaviour newBehaviour, SpeedRule newRule, const Range& size) {
    behaviour = newBehaviour;
    speedRule = newRule;
    moves = true;
    scale = size.Draw();
}

void CreaturesGroupMove_G::SetState(MemberState newState) {
    state = newState;
    stateTime = courseTime = 0;
}

void CreaturesGroupMove_G::DeactivateObject() {
    moves = false;
    speed = VEC3F_NULL;
}

// ---- Its zone, its agent and the hero

GroupTriggerZone_G* CreaturesGroupMove_G::GetZone() const { return zone.Get(); }

GroupAgent_G* CreaturesGroupMove_G::GetMember() const { return static_cast<GroupAgent_G*>(GetAgent().Get()); }

// Call this only while the member has a zone, as behaviours do.
CreaturesMove_G* CreaturesGroupMove_G::GetHero() const {
    const Game_Z* game = GetZone()->GetGame().Get();
    return game ? PlayerMoveOf(game->GetPlayer(0)) : nullptr;
}

void CreaturesGroupMove_G::PlayAnim(s32 number, s32 then) {
    // Remembers the animation that lasts, even without an agent to play it. For a landing followed
    // by Idle, ReplayAnim restarts Idle.
    anim = then != Anim::None ? then : number;
    GroupAgent_G* member = GetMember();
    if (!member) return;
    member->SetAnim(number, 0);
    if (then != Anim::None) member->AddAnim(then);
}

void CreaturesGroupMove_G::SetPlaySpeed(f32 factor) const {
    const GroupAgent_G* member = GetMember();
    if (PlayAnim_Z* animation = member ? member->GetPlayer().Get() : nullptr) animation->SetSpeed(factor);
}

// ---- A frame

void CreaturesGroupMove_G::Update(f32 dt) {
    constexpr f32 SlowestTurn = 1.05f;
    if (factorRedraw && redrawTime > redrawAfter) {
        redrawAfter = Random();
        // Gives 1.05 to 1.25, replacing the rate that the Begin operation set.
        speedFactor = SlowestTurn + Random() / 5;
        redrawTime = 0;
    } else if (factorRedraw) {
        redrawTime += dt;
    }

    GroupTriggerZone_G* group = GetZone();
    speed = group && speedRule && moves ? (this->*speedRule)() : VEC3F_NULL;
    if (group) group->pairsUpdated = false;
}

void CreaturesGroupMove_G::ComputeNewPos(MoveStep_Z& step, f32 dt) {
    ObjectMove_Z::ComputeNewPos(step, dt);
    // Cancels only a step from inside to outside. A member that is already outside may move
    // freely, or it could never get back in.
    if (keepBox && !keepBox->Inside(step.wanted) && keepBox->Inside(step.previous)) step.wanted = step.previous;
    // Only the dangerous swarm ever enters Fleeing, so the cast fits its zone.
    if (TestState(MemberState::Fleeing) && GetZone() &&
        ZoneAs<SwarmMeanGroupTriggerZone_G>().IsBarred(step.previous, step.wanted))
        step.wanted = step.previous;
}

void CreaturesGroupMove_G::Place(const MoveStep_Z& step, f32 dt) {
    // The base class isn't called in this case, so the behaviour itself must apply the step, by
    // Stay or by one of the moving functions.
    if (behaviour && GetZone())
        (this->*behaviour)({step.previous, step.wanted, dt});
    else
        ObjectMove_Z::Place(step, dt);
}

void CreaturesGroupMove_G::UpdateShadow(SeadZone_Z& near, const ColLineResult_Z& ground, f32 dt) {
    // The request is cleared even if there is no node to light.
    if (std::exchange(lightPending, false) && GetNode().IsValid()) TakeVolumeLight(*GetNode().Get());
}
