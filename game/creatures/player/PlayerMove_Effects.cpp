// What a player shows and says in any state: fire, wakes, blinking and remarks.
#include "Bones_G.h"
#include "Creatures_G.h"
#include "DVXGameMgr_G.h"
#include "DialogGroup_G.h"
#include "Flags_G.h"
#include "GameParticleMgr_G.h"
#include "LevelAgent_G.h"
#include "MotionTools_G.h"
#include "PlayerMove_G.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "SoundManager_Z.h"
#include "SpokenLine_G.h"
#include "States_G.h"
#include "Trigo_Z.h"
#include <algorithm>

// ---- Particles

constexpr Name_Z Burn("FX_Burn"), BurnStop("FX_Burn_Stop"), Boost("FX_Boost");
constexpr Name_Z SwimmingWake("FX_PWATER01"), WadingWake("FX_RWATER01");

void PlayerMove_G::KeepHeroEffect(const Name_Z& effect, const Vec3f* position) {
    if (GameParticleMgr_G* effects = ParticleMgr()) effects->PlayParticle(effect, GetNode().Get(), false, position);
}

void PlayerMove_G::StopHeroEffect(const Name_Z& effect) {
    if (GameParticleMgr_G* effects = ParticleMgr()) effects->StopParticle(effect, GetNode().Get());
}

void PlayerMove_G::SetFireRunTime(f32 seconds) {
    if (std::exchange(FireRunTime, seconds) <= 0) return;
    StopHeroEffect(Burn);
    KeepHeroEffect(BurnStop);
}

void PlayerMove_G::UpdateFire(f32 dt) {
    if (FireRunTime <= 0) return;
    if (FireRunTime <= dt) return SetFireRunTime(0);
    FireRunTime -= dt;
    KeepHeroEffect(Burn);
}

void PlayerMove_G::UpdateWaterEffects() {
    constexpr f32 Moving = 0.25f, AboveSurface = 0.05f;
    const bool moving = SmoothSpeedNorm > Moving;
    const bool swims = moving && PST_TOOLS_GetWaterDepth(this) > 0;
    const bool wades = moving && !swims && GroundMaterialOf(GroundFlags) == GroundMaterial::Water;
    const Vec3f surface = GetPos() + VEC3F_UP * (AboveSurface + PST_TOOLS_GetRealWaterDepth(this));
    swims ? KeepHeroEffect(SwimmingWake, &surface) : StopHeroEffect(SwimmingWake);
    wades ? KeepHeroEffect(WadingWake, &surface) : StopHeroEffect(WadingWake);
}

void PlayerMove_G::StopSpeeded() {
    Speeded = false;
    StopHeroEffect(Boost);
}

// ---- Blinking

void PlayerMove_G::StartFlashing(f32 seconds) {
    Flashing = true;
    FlashTime = seconds;
    FlashPhase = 0;
}

void PlayerMove_G::StopFlashing() {
    JustHurt = Flashing = false;
    FlashTime = -1;
    ShowHideableMeshes(true);
}

/// After the hero has lost health, makes his figure disappear and reappear for a while, faster and faster.
void PlayerMove_G::UpdateFlashing(f32 dt) {
    constexpr f32 LongestShown = 0.1f; // seconds
    // The blinking follows the cosine of Sweep / (the time left + Soonest), which swings faster and faster. A larger
    // Sweep makes him blink faster. A larger Soonest makes him blink slower, above all at the end.
    constexpr f32 Sweep = 100, Soonest = 0.2f;
    constexpr f32 SparedFor = 2; // seconds for which he blinks, and most hits have no effect on him
    if (JustHurt && !IsInState(SP_HURT | SP_NOCONTROL)) {
        JustHurt = false;
        StartFlashing(SparedFor);
    }
    if (!Flashing) return;
    FlashTime -= dt;
    if (FlashTime <= 0) return StopFlashing();
    FlashHidden = O_Cos(Sweep / (Soonest + FlashTime)) > 0 || FlashPhase + dt > LongestShown;
    FlashPhase = FlashHidden ? 0 : FlashPhase + dt;
    ShowHideableMeshes(!FlashHidden);
}

/// Shows or hides the parts of his figure. Parts that other code has hidden stay hidden.
void PlayerMove_G::ShowHideableMeshes(bool shown) {
    Skel_Z* skel = Skel_Z::Of(GetNode().Get());
    for (s32 i = 0; skel && !shown && i < skel->GetNbOtherDatas(); ++i) {
        const ObjectDatas_Z* mesh = skel->GetOtherDatas(i);
        if (!mesh || mesh->HasFlag(ObjectDataFlag::Hidden)) continue;
        skel->HideObjectNamed(mesh->GetName(), true);
        FlashedParts.Add(Handle_Z<ObjectDatas_Z>(mesh->GetHandle()));
    }
    if (!shown) return;
    for (const Handle_Z<ObjectDatas_Z>& part : FlashedParts) {
        ObjectDatas_Z* mesh = part.Get();
        if (!skel || !mesh) continue;
        skel->UnhideObjectNamed(mesh->GetName(), true);
        mesh->DisableFlag(ObjectDataFlag::VisibilityLocked);
    }
    FlashedParts.Flush();
}

// ---- What he says

void PlayerMove_G::WantGroupDialog(const Name_Z& name) {
    // A line is waiting only while DialogDelay runs. After that, DialogToPlay is still set if he couldn't say the line.
    const DialogGroup_G* waiting = DialogDelay > 0 ? DialogToPlay.Get() : nullptr;
    if (!Agent || !Agent->HasPelo() || ScriptMgr().GetNbPlayer() > 1 || (waiting && waiting->Urgent)) return;
    for (const DialogGroup_G* group : ScriptMgr().GetDialogGroups()) {
        if (group->Name != name) continue;
        if (group->Timer > 0 || Random() > group->Probability || (!group->Urgent && group->Delay < DialogCooldown))
            return;
        DialogToPlay = Handle_Z<DialogGroup_G>(group->GetHandle());
        DialogDelay = group->Delay;
    }
}

void PlayerMove_G::UpdateDialog(f32 dt) {
    if (LevelAgent().PlayerInteractionsFreezed()) return;
    DialogCooldown = Max(DialogCooldown - dt, 0.0f);
    if (DialogDelay <= 0) return;
    DialogDelay -= dt;
    if (DialogDelay <= 0) PlayDialog();
}

void PlayerMove_G::PlayDialog() {
    // Texts that he says only if the companion is available.
    constexpr s32 LinesToCompanion[] = {4461, 4463, 4491, 4515, 4520, 4526};
    constexpr f32 LeastFadeVolume = 0.95f;
    DialogGroup_G* group = DialogToPlay.Get();
    if (!group || CurrentState == State::IMPACT || DialogCooldown > 0 || Profile().GetFadeVolume() < LeastFadeVolume)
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

void PlayerMove_G::StopLastDialog() {
    if (const DialogGroup_G* group = LastDialog.Get()) gData.SoundMgr->StopStreamSound(SpokenLine(group->GetLastTT()));
}
