#include "RtcScripted_G.h"
#include "CInputDef_G.h"
#include "Camera_Z.h"
#include "CreaturesMove_G.h"
#include "GlobalInGameDatas_G.h"
#include "Globals_Z.h"
#include "Message_G.h"
#include "PaddleChecker_G.h"
#include "PersoLight_G.h"
#include "ProgramControl_Z.h"
#include "RtcScriptAgent_G.h"
#include "World_Z.h"

void RtcScripted_G::Reset() {
    RtcPlayer_Z::Reset();
    RemoveAllGotoPlayer();
    fog.Reset();
}

void RtcScripted_G::Start(const Game_ZHdl& game) {
    RtcPlayer_Z::Start(game);
    fog.SetGame(game);
    lips.Empty();
    lips.SetSize(GetActors().GetSize());
    for (LipSynchData& lip : lips) lip.GetLipParam();
}

// Seconds.
// - AlwaysShown: the cutscene can't be skipped before this time.
// - HeldToSkip: how long the player must hold the button to skip.
// - OfferedFor: how long the hint about skipping stays after he has released the button.
static constexpr f32 AlwaysShown = 1, HeldToSkip = 1, OfferedFor = 3;

void RtcScripted_G::Update(f32 dt) {
    RtcPlayer_Z::Update(dt);
    RtcScriptAgent_G* owner = Owner.Get();
    if (!owner || !IsActive()) return;

    for (s32 i = 0; i < walkers.GetSize(); ++i)
        if (HasArrived(walkers[i])) Send(msg_rtc_goto_ended, owner, f32(i));
    ReadSkipButton(dt);
    // The game can't pause while a cutscene holds the players, and so it couldn't offer to save.
    if (IsWindowClosed() && owner->HoldsPlayers()) Send(msg_rtc_skip, owner);
    if (owner->MayBeSkippedNow()) {
        if (skipHeldFor > 0 && Hud()) Hud()->OfferSkip(OfferedFor);
        if (IsSkipWanted()) Send(msg_rtc_skip, owner);
    }

    for (s32 i = 0; i < Min(lips.GetSize(), GetActors().GetSize()); ++i)
        if (const PlayAnim_Z* figure = GetActors()[i].player.Get()) lips[i].DoLip(*figure, dt);
    UpdateCamera(dt);
}

/// Measures how long the skip button is held. A short press only shows how to skip: elsewhere it turns a text's page,
/// so it mustn't end the cutscene.
/// In the first second (AlwaysShown), every press counts, even one that began before the cutscene. Later, a press that
/// began during a pause doesn't count, because it was for the pause menu.
void RtcScripted_G::ReadSkipButton(f32 dt) {
    const InputAction_Z& button = GetAction(PaddleChecker().GetPlayerContext(0), Action::MenuValid);
    const bool isMeant = skipHeldFor > 0 || button.justPressed || GetCurTime() <= AlwaysShown;
    skipHeldFor = button.pressed && isMeant ? skipHeldFor + dt : 0;
}

bool RtcScripted_G::IsSkipWanted() const {
    // In frames. The automatic play-through (AutoCompletion_G) skips cutscenes for this long, then lets them play for
    // as long, and so on.
    constexpr u32 AutoPlayTurn = 0x40;
    if (GetCurTime() <= AlwaysShown) return false;
    const GlobalInGameDatas_G* hud = Hud();
    return skipHeldFor >= HeldToSkip || (hud && hud->autoCompletion.IsActive() && gData.FrameCount & AutoPlayTurn);
}

void RtcScripted_G::UpdateCamera(f32 dt) {
    constexpr f32 ReferenceAngle = 1.36135685f; // 78 degrees, the field of view for which levels of detail are chosen
    const Node_Z* node = GetCameraNode().Get();
    Camera_Z* lens = Camera_Z::Of(node);
    if (!lens) return;
    lens->SetReferenceFov(ReferenceAngle);
    if (const World_Z* stage = node->GetWorld()) fog.Ray(*stage, node->GetWorldTranslation());
    fog.Update(GetCameraNode(), dt);
    PersoLight().Update(dt);
}

// ---- Actors on their way

void RtcScripted_G::RemoveGotoPlayer(const CreaturesMove_GHdl& walker) {
    if (const s32 index = walkers.Contains(walker); index >= 0) walkers.Remove(index);
}

CreaturesMove_GHdl RtcScripted_G::GetGotoPlayer(s32 index) const {
    return u32(index) < u32(walkers.GetSize()) ? walkers[index] : CreaturesMove_GHdl();
}

/// Whether the actor has arrived at his mark. The order to go there never ends, because it also keeps him there. So
/// this measures how far he is from his goal.
bool RtcScripted_G::HasArrived(const CreaturesMove_GHdl& handle) {
    const CreaturesMove_G* walker = handle.Get();
    if (!walker) return false;
    if (walker->GetCommandType() != CommandType::GotoAbsPos) return walker->GetCommandType() == CommandType::WaitFor;
    const PCom_Z& order = walker->CommandStack[walker->CurrentCommand];
    return (order.pos - walker->GetPos()).HGetNorm() <= order.radius;
}
