/*
 * Carries a creature through the phases of a jump or drop, with the progress kept in the creature
 * itself. A state calls BeginDrop when it starts and WatchDrop in its later frames, since
 * WatchDrop relies on the StateCount that BeginDrop sets. The checks ask for another state and
 * answer true if the request is accepted, so the caller must then return at once. AwaitLanding
 * prepares the landing animation while the creature is still in the air, and EndJump clears what
 * would otherwise leak into the next state.
 */
#include "AirSteps_G.h"
#include "BonePlace.h"
#include "Bones_G.h"
#include "DVXGameMgr_G.h"
#include "Message_G.h"
#include "Random_Z.h"
#include "StateTools_G.h"

void BeginDrop(CreaturesMove_G* c) {
    InitAirborneState(c);
    c->JumpTopHeight = c->Position.y;
    c->EventFlags &= ~CreatureEvent::FallsFromJump;
    // Marks that the flailing hasn't begun. WatchDrop starts it only while this value is here, so
    // it starts once per drop.
    c->StateCount = Anim::Stopped;
}

void SoundJump(CreaturesMove_G* c, s32 sound, f32 lowestPitch, f32 pitchRange) {
    PlaySound(c, sound);
    // With the default values, a Random() of 0.5 gives 0.9 + 0.2 * 0.5 = 1.0, the normal pitch.
    c->Agent->SetSoundPitchRatio(sound, lowestPitch + pitchRange * Random());
}

void SoundTakeOff(CreaturesMove_G* c) {
    SoundJump(c, Sound::Jump);
    if (c->AsPlayer() && Profile().IsCheatActive(Cheat::Fart)) SoundJump(c, Sound::Puff, 0.7f, 0.5f);
}

void WatchDrop(CreaturesMove_G* c) {
    WatchJumpTop(c);
    if (c->StateCount != Anim::Stopped || !PST_DoesImpactHeight(c)) return;
    c->StateCount = Anim::HighFall;
    c->EventFlags |= CreatureEvent::FallsFromJump;
    PST_TOOLS_SetMixAnim(c, Anim::HighFall);
}

bool EndJump(CreaturesMove_G* c) {
    // Without this, the mover could still start the landing animation after the jump's state has
    // ended.
    c->LandAnim = Anim::None;
    c->JumpDescending = false;
    c->DisableFlag(MoverFlag::CatchesEdges);
    ClearMixAnim(c);
    return false;
}

void ReachForEdges(PlayerMove_G* c, s32 landing) {
    // The flag is cleared here as well as set below, so a state has to call this again as the jump
    // goes on.
    if (c->CurrentAnim == landing || !c->JumpDescending) return c->DisableFlag(MoverFlag::CatchesEdges);
    c->clingBones[0] = Bone::RightArm;
    c->clingBones[1] = Bone::LeftArm;
    c->EnableFlag(MoverFlag::CatchesEdges);
}

bool HasRoomForDoubleJump(const CreaturesMove_G* c, f32 heightAboveGround) {
    constexpr f32 LeastRoom = 0.3f; // a double jump needs this much room below, as a fraction of the hero's height
    // A drop that is already deep enough to hurt rules out the double jump. Otherwise, a hero 1.8
    // tall must be more than 0.54 above the ground.
    return c->Agent->HasDoubleJump() && !PST_DoesImpactHeight(c) &&
           heightAboveGround > LeastRoom * c->Agent->GetPersoHeight();
}

void SparkAtSpine(CreaturesMove_G* c) {
    if (const auto spine = GetBonePlace(*c->Node, Bone::Spine)) PlayEffect(c, DoubleJumpSparks, &*spine);
}

bool CheckGrab(CreaturesMove_G* c) { return PST_TOOLS_DoesGrab(c) && c->Request(State::GRAB); }

bool CheckCaughtInChase(CreaturesMove_G* c) {
    return c->HasEvent(CreatureEvent::CaughtInChase) && c->Request(State::IMPACT);
}

bool CheckBall(CreaturesMove_G* c, PCommand_Z& command) {
    return PST_DoesLandBall(c, command) && c->Request(State::LANDBALL);
}

bool CheckPole(PlayerMove_G* c, PCommand_Z& command) {
    constexpr f32 PressCounts = 0.3f; // seconds for which a press of Button::Context counts
    return PST_TOOLS_CanGrabPole(c, command, PressCounts) && c->Request(State::POLEGRAB);
}

bool AwaitLanding(CreaturesMove_G* c, s32 landing) {
    // Just after the start, the creature still touches the ground. Without the test of
    // HasTakenOff, it would land before it had left.
    if (!HasTakenOff(c) || c->CurrentAnim == landing) return false;
    c->LandAnim = landing;
    return c->IsOnGround() && PST_TOOLS_SwitchAnimSmoothNoLag(c, landing, LandingBlend);
}

bool CheckWhereItLands(CreaturesMove_G* c) { return CheckHardLanding(c) || CheckSurfaces(c, false); }

void SoundLanding(CreaturesMove_G* c) {
    PlaySound(c, Sound::Land);
    c->Agent->Send(msg_landed, c->Agent);
}

// A creature that slips off an edge while landing is done too, or it would play the landing in the
// air.
bool IsLandingOver(const CreaturesMove_G* c, s32 landing) { return HasAnimEnded(c, landing) || !c->IsOnGround(); }
