// What is done only for those who are played.
#include "AnimTools_G.h"
#include "Bones_G.h"
#include "CreaturesMove_G.h"
#include "DVXGameMgr_G.h"
#include "DialogGroup_G.h"
#include "Flags_G.h"
#include "GameParticleMgr_G.h"
#include "LevelAgent_G.h"
#include "MotionTools_G.h"
#include "PhysicWorld_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "SoundManager_Z.h"
#include "SpokenLine_G.h"
#include "Springboards_G.h"
#include "Trigo_Z.h"

#include <algorithm>

/// Before his state runs.
void CreaturesMove_G::Update_Runner(f32 dt, PCommand_Z& command) {
    UpdateFlashing(dt);
    if (GroundMarkOf(GroundFlags) == GroundMark::Wets)
        SurfaceTime = 0;
    else if (SurfaceTime >= 0)
        SurfaceTime += dt;
    RescueIfStuck(dt);
    PST_TOOLS_ManagePlatForm(this);
    CatchSpringboard(this, command);
    if (RopeCatchTimer > 0) RopeCatchTimer -= dt;
    if (PointJumpCatchTimer > 0) PointJumpCatchTimer -= dt;
    ReleaseStaleHolds();
    CatchHolds(command);
    KeepApartOnRope(dt);
}

/// After it.
void CreaturesMove_G::EndPlayerFrame(f32 dt) {
    UpdateWaterEffects();
    UpdateDebugJumpLength();
    if (Player_G* player = AsPlayer())
        for (f32& timer : player->PowerUpTimers) timer -= dt;
}

/// Who falls and gets nowhere is wedged: he flails, and then jumps free.
void CreaturesMove_G::RescueIfStuck(f32 dt) {
    constexpr f32 FlailsAfter = 0.2f, JumpsAfter = 0.5f;
    const Vec3f here = GetPos();
    const f32 height = Agent->GetPersoHeight();
    const bool falling = speed.y < -0.5f * height && !IsInState(SP_ROPE | SP_POLE) && !IsWallClimbing() &&
                         CurrentState != State::FLY && CurrentState != State::FLYLAND;
    if (!falling || (here - FallStartPos).GetNorm2() > 0.05f * height * height) {
        FallStartPos = here;
        FallStuckTime = 0;
        StopAnimBlindageIfNeeded();
        return;
    }
    FallStuckTime += dt;
    if (IsOnGround() || IsInState(SP_NOUNSTICK)) return;
    if (FallStuckTime > FlailsAfter) StartAnimBlindageIfNeeded();
    if (FallStuckTime > JumpsAfter) {
        ForceCurrentState(State::DEGAGJUMP);
        FallStartPos = here;
        FallStuckTime = 0;
    }
}

void CreaturesMove_G::StartAnimBlindageIfNeeded() {
    if (!std::exchange(FallGuardAnim, true)) Agent->SetAnim(Anim::Teeter, OverlayLayer);
}

void CreaturesMove_G::StopAnimBlindageIfNeeded() {
    if (std::exchange(FallGuardAnim, false)) Agent->ClearAnim(OverlayLayer, true);
}

/// And not on his way out of it, on a raft, or in somebody's hand.
bool CreaturesMove_G::IsInDeepWater() const {
    constexpr f32 Sinking = -0.05f;
    if (GroundKindOf(GroundFlags) != GroundKind::DeepWater || DepthValue <= 0 || IsInState(SP_NOCONTROL) ||
        ScriptMgr().GetLevelAgent().PlayerInteractionsFreezed())
        return false;
    switch (CurrentState) {
    case State::CAUGHTBYHUMAN:
    case State::RAFT:
    case State::RAFT_FRAPPE: return false;
    case State::RAFTEXITJUMP:
    case State::RAFTEXITDOUBLEJUMP: return TotalSpeed.y < Sinking;
    case State::IMPACTWATER: return JumpDescending;
    default: return true;
    }
}

/// His weight, and the force of a landing, on what he stands on.
void CreaturesMove_G::PressOnPhysics(f32 dt) {
    constexpr f32 Mass = 1.5f, Gravity = 9.81f, Reach = 0.05f;
    constexpr u32 FieldFlags = FieldFlag::Impact | FieldFlag::OfCreature;
    const f32 braking = dt > 0.001f ? Max((EffectiveSpeed.y - PreviousEffectiveSpeed.y) / dt, 0.0f) : 0;
    if (PhysicWorld_G* physics = ScriptMgr().GetPhysicWorld())
        physics->AddForceField(Node, GetPos(), VEC3F_DOWN, Mass * (Gravity + braking), 0, Reach, FieldFlags);
}

void CreaturesMove_G::StartDebugJumpLength() {
    DebugJumpLength = DebugJumpRising = true;
    DebugJumpStart = GetPos();
}

void CreaturesMove_G::UpdateDebugJumpLength() {
    if (!DebugJumpLength) return;
    if (!DebugJumpRising && GetPos().y - DebugJumpStart.y < 0.001f) DebugJumpLength = false;
    if (TotalSpeed.y < 0) DebugJumpRising = false;
}

// ---- Effects -------------------------------------------------------------------------------------------------------

constexpr Name_Z Burn("FX_Burn"), BurnStop("FX_Burn_Stop"), Boost("FX_Boost");
constexpr Name_Z SwimmingWake("FX_PWATER01"), WadingWake("FX_RWATER01");

void CreaturesMove_G::PlayEffect(const Name_Z& effect, const Vec3f* position) {
    if (GameParticleMgr_G* effects = ScriptMgr().GetParticleMgr(); effects && isPlayer)
        effects->PlayParticle(effect, GetNode().Get(), false, position);
}

void CreaturesMove_G::StopEffect(const Name_Z& effect) {
    if (GameParticleMgr_G* effects = ScriptMgr().GetParticleMgr(); effects && isPlayer)
        effects->StopParticle(effect, GetNode().Get());
}

void CreaturesMove_G::SetFireRunTime(f32 seconds) {
    if (std::exchange(FireRunTime, seconds) <= 0) return;
    StopEffect(Burn);
    PlayEffect(BurnStop);
}

void CreaturesMove_G::UpdateFire(f32 dt) {
    if (FireRunTime <= 0) return;
    if (FireRunTime <= dt) return SetFireRunTime(0);
    FireRunTime -= dt;
    PlayEffect(Burn);
}

void CreaturesMove_G::UpdateWaterEffects() {
    constexpr f32 Moving = 0.25f, AboveSurface = 0.05f;
    const bool moving = SmoothSpeedNorm > Moving;
    const bool swims = moving && PST_TOOLS_GetWaterDepth(this) > 0;
    const bool wades = moving && !swims && GroundMaterialOf(GroundFlags) == GroundMaterial::Water;
    const Vec3f surface = GetPos() + VEC3F_UP * (AboveSurface + PST_TOOLS_GetRealWaterDepth(this));
    swims ? PlayEffect(SwimmingWake, &surface) : StopEffect(SwimmingWake);
    wades ? PlayEffect(WadingWake, &surface) : StopEffect(WadingWake);
}

void CreaturesMove_G::StopSpeeded() {
    if (!isPlayer) return;
    Speeded = false;
    SpeededTime = -1;
    StopEffect(Boost);
}

// ---- Blinking ------------------------------------------------------------------------------------------------------

void CreaturesMove_G::StartFlashing(f32 seconds) {
    if (!isPlayer) return;
    Flashing = true;
    FlashTime = seconds;
    FlashPhase = 0;
}

void CreaturesMove_G::StopFlashing() {
    Flashing = false;
    FlashTime = -1;
    if (isPlayer) ShowHideableMeshes(true);
}

/// Ever faster, and never visible for long.
void CreaturesMove_G::UpdateFlashing(f32 dt) {
    constexpr f32 LongestShown = 0.1f;
    if (!Flashing) return;
    FlashTime -= dt;
    if (FlashTime <= 0) return StopFlashing();
    FlashHidden = O_Cos(100 / (0.2f + FlashTime)) > 0 || FlashPhase + dt > LongestShown;
    FlashPhase = FlashHidden ? 0 : FlashPhase + dt;
    ShowHideableMeshes(!FlashHidden);
}

void CreaturesMove_G::ShowHideableMeshes(bool shown) {
    Skel_Z* skel = Skel_Z::Of(GetNode().Get());
    for (s32 i = 0; skel && i < skel->GetNbOtherDatas(); ++i)
        if (const ObjectDatas_Z* mesh = skel->GetOtherDatas(i))
            shown ? skel->UnhideObjectNamed(mesh->GetName(), true) : skel->HideObjectNamed(mesh->GetName(), true);
}

// ---- What he says --------------------------------------------------------------------------------------------------

void CreaturesMove_G::WantGroupDialog(const Name_Z& name) {
    const DialogGroup_G* waiting = DialogToPlay.Get();
    if (!Agent || !Agent->HasPelo() || ScriptMgr().GetNbPlayer() > 1 || (waiting && waiting->Urgent)) return;
    for (const DialogGroup_G* group : ScriptMgr().GetDialogGroups()) {
        if (group->Name != name) continue;
        if (group->Timer > 0 || Random() > group->Probability || (!group->Urgent && group->Delay < DialogCooldown))
            return;
        DialogToPlay = Handle_Z<DialogGroup_G>(group->GetHandle());
        DialogDelay = group->Delay;
    }
}

void CreaturesMove_G::UpdateDialog(f32 dt) {
    if (ScriptMgr().GetLevelAgent().PlayerInteractionsFreezed()) return;
    DialogCooldown = Max(DialogCooldown - dt, 0.0f);
    if (DialogDelay <= 0) return;
    DialogDelay -= dt;
    if (DialogDelay <= 0) PlayDialog();
}

void CreaturesMove_G::PlayDialog() {
    constexpr s32 LinesToCompanion[] = {4461, 4463, 4491, 4515, 4520, 4526};
    constexpr f32 Unfaded = 0.95f;
    DialogGroup_G* group = DialogToPlay.Get();
    if (!group || CurrentState == State::IMPACT || DialogCooldown > 0 ||
        ScriptMgr().GetDVXGameMgr().GetFadeVolume() < Unfaded)
        return;

    const s32 text = group->GetTT();
    const Skel_Z* skel = Skel_Z::Of(Node);
    BoneNode_Z* head = skel ? skel->GetBoneNode(Bone::Head) : nullptr;
    if (head && text != DialogGroup_G::NoText &&
        (std::ranges::count(LinesToCompanion, text) == 0 || ScriptMgr().IsMavironAvailable()))
        gData.SoundMgr->PlayStreamSound(SpokenLine(text), PlayFlag::Pan | PlayFlag::Attenuate, GetNode(), head);
    DialogCooldown = group->Cooldown;
    group->RestartTimer();
    LastDialog = std::exchange(DialogToPlay, {});
}

void CreaturesMove_G::StopLastDialog() {
    if (const DialogGroup_G* group = LastDialog.Get()) gData.SoundMgr->StopStreamSound(SpokenLine(group->GetLastTT()));
}
