#include "MavironMove.h"
#include "GameLogicAgent_G.h"
#include "Game_Z.h"
#include "LodData_Z.h"
#include "MavironAgent.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "Trigo_Z.h"

namespace {

// Its circle around the hero's feet; rates are in radians per second.
constexpr f32 HoverRadius = 0.15f, HoverRate = 1.3f;
constexpr f32 HoverHeight = 0.1f, BobHeight = 0.05f, BobRate = 1.7f;
/// The fraction of the remaining distance that it flies in each frame.
constexpr f32 Approach = 0.05f;
constexpr f32 Brightness = 0.95f, FullAlpha = 0.75f, FadeAlpha = 0.5f;

const Node_Z* FindEye() {
    const GameLogicAgent_G* logic = ScriptMgr().GetGameLogicAgent();
    const Game_Z* game = logic ? logic->GetServedGame().Get() : nullptr;
    return game ? game->GetCameraNode(0).Get() : nullptr;
}

} // namespace

MavironMove* ScriptManager_G::GetMavironMove() const {
    const GameLogicAgent_G* logic = GetGameLogicAgent();
    const MavironAgent* companion = logic ? AgentCast<MavironAgent>(logic->GetMavironAgentHdl().Get()) : nullptr;
    return static_cast<MavironMove*>(MovingAgent_Z::MoverOf(companion));
}

void MavironMove::Init() {
    LodMove_Z::Init();
    SetGroup(GroupMenu);
}

void MavironMove::SetMavironActivFlag(bool on) {
    if (on && !Active) {
        SnapToCamera = true;
        SetAgentAwake(true);
    }
    Active = on;
    FadingOut = false;
}

/// Activates the companion, or deactivates it. Also sets flags that keep the game from changing this when it suspends
/// or restores its agents.
void MavironMove::SetAgentAwake(bool awake) {
    awake ? Activate() : Deactivate();
    AnimatedAgent_Z* ghost = AgentCast<AnimatedAgent_Z>(GetAgent().Get());
    if (!ghost) return;
    ghost->DisableFlag(AgentFlag::KeptBySuspend | AgentFlag::StaysSuspended);
    if (awake) {
        ghost->EnableFlag(AgentFlag::KeptBySuspend);
        ghost->Restore();
    } else {
        ghost->EnableFlag(AgentFlag::StaysSuspended);
        ghost->Deactivate();
        ghost->Suspend();
    }
}

void MavironMove::Update(f32 dt) {
    LodMove_Z::Update(dt);
    Node_Z* own = GetNode().Get();
    if (!own) return;
    if (!Active) {
        SetAgentAwake(false);
        return own->Hide(false);
    }
    own->UnHide(false);
    HoverPhase += dt;
    const Player_G* hero = MainPlayer();
    if (Node_Z* heroNode = hero ? hero->GetNode().Get() : nullptr) Hover(*own, *heroNode, dt);
    own->Changed();
    own->Update();
}

void MavironMove::Hover(Node_Z& own, Node_Z& hero, f32 dt) {
    const Vec3f centre = hero.GetWorldTranslation();
    const Node_Z* eyeNode = FindEye();
    const Vec3f eye = eyeNode ? eyeNode->GetWorldTranslation() : centre;

    // It glides towards its position on the circle, and looks at the hero.
    const f32 angle = HoverRate * HoverPhase;
    const Vec3f goal = centre + Vec3f(HoverRadius * O_Cos(angle), HoverHeight + BobHeight * O_Sin(BobRate * HoverPhase),
                                      HoverRadius * O_Sin(angle));
    LastPos = LastPos * (1 - Approach) + goal * Approach;
    Vec3f facing = centre - LastPos;
    const Quat rotation = facing.CHNormalize() ? Quat(VEC3F_FRONT, facing) : QUAT_NULL;
    if (std::exchange(SnapToCamera, false)) LastPos = eye;
    SetPosAndRot(LastPos, rotation);

    // When it is closer to the camera than the hero is, it gets more and more transparent as it approaches.
    const f32 toHero = (centre - eye).GetNorm2(), toGhost = (LastPos - eye).GetNorm2();
    const f32 alpha = Min(toGhost < toHero ? FullAlpha * toGhost / toHero : FullAlpha, StepFade(dt));
    own.SetLight(hero.GetLight());
    if (const LodData_Z* lit = LodData_Z::Of(&hero)) lit->CopyLightningData(&hero, &own);
    if (ObjectDatas_Z* data = own.GetObjectDatas()) data->SetDfltColor({Brightness, Brightness, Brightness, alpha});
}

f32 MavironMove::StepFade(f32 dt) {
    if (!FadingOut) return 1;
    FadeTime += dt;
    if (FadeTime < FadeDuration) return FadeAlpha * (1 - FadeTime / FadeDuration);
    FadingOut = Active = false;
    return 0;
}
