/*
 * Runs a cutscene for its game: the agent suspends what its flags call for, lets its RtcPlayer_Z
 * play, and restores the same things at the end. Start has the player bind the nodes on the first
 * run and activates cat_running_rtc, whose behaviour waits for msg_rtc_ended. End serves both a
 * cutscene that has run out and one that is cut short. It reads the same flags and `viewport` as
 * Start, so these must not change in between. Shut also releases the nodes.
 */
#include "RtcAgent_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "LodMove_Z.h"
#include "RtcPlayer_Z.h"

// ---- Lifecycle

void RtcAgent_Z::Init() {
    AnimatedMsgAgent_Z::Init();
    if (HasFlag(AgentFlag::Cutscene))
        SetPlayer(RtcPlayer_ZHdl(gData.ClassMgr->NewObject(Name_Z("RtcPlayer_Z"), Name_Z("RtcPlayer"))));
}

bool RtcAgent_Z::MarkHandles() {
    if (!AnimatedMsgAgent_Z::MarkHandles()) return false;
    MarkLink(player);
    MarkLink(cutscene);
    return true;
}

void RtcAgent_Z::UnRegisterFromGame(const Game_ZHdl&) {
    RtcAgent_Z::RegisterWithGame({});
    FlushAllMessages(true);
}

void RtcAgent_Z::Reset() {
    // Asked first, because the answer depends on the active behaviour and the player's state,
    // which the base class's Reset could change.
    const bool underWay = IsUnderWay();
    AnimatedMsgAgent_Z::Reset();
    if (underWay)
        End();
    else if (RtcPlayer_Z* own = player.Get())
        own->Reset();
}

void RtcAgent_Z::Suspend() {
    if (RtcPlayer_Z* own = player.Get()) own->Deactivate();
}

void RtcAgent_Z::Restore() {
    // After Suspend, the behaviour alone still tells that a cutscene is under way. Without it, the
    // player stays inactive.
    if (RtcPlayer_Z* own = player.Get(); own && IsBehaviorActive(&RtcAgent_Z::RtcEnd)) own->Activate();
}

// ---- Playing

void RtcAgent_Z::ShowFinest(const Node_Z* node, bool on) {
    if (ObjectDatas_Z* data = node ? node->GetObjectDatas() : nullptr)
        on ? data->EnableFlag(ObjectDataFlag::FinestLevel) : data->DisableFlag(ObjectDataFlag::FinestLevel);
}

static void ShowPlayersFinest(const Game_Z& game, bool on) {
    for (s32 slot = 0; slot < game.GetNbPlayers(); ++slot)
        if (const LodMove_Z* mover = game.GetPlayerMove(slot).Get()) RtcAgent_Z::ShowFinest(mover->GetNode().Get(), on);
}

void RtcAgent_Z::Start(s32 onViewport) {
    viewport = onViewport;
    Game_Z* played = GetGame().Get();
    RtcPlayer_Z* own = player.Get();
    if (!played || !own) return;
    // Must come before the flags are tested: for a cutscene without camera tracks, InitRtc sets
    // AgentFlag::KeepsCamera.
    if (!HasFlag(AgentFlag::CutsceneReady))
        own->InitRtc(played->GetWorld(), cutscene, RtcAgent_ZHdl(GetHandle()), {}, viewport);

    if (HasFlag(AgentFlag::SuspendsGame))
        played->Suspend();
    else if (!HasFlag(AgentFlag::KeepsCamera))
        played->SuspendVpCamera(viewport);
    own->Start(GetGame());
    EnableFlag(AgentFlag::CutsceneReady);
    ShowPlayersFinest(*played, true);
    ActivateCategory(cat_running_rtc);
}

void RtcAgent_Z::End() {
    if (RtcPlayer_Z* own = player.Get()) {
        own->EndPlayRtc();
        own->DeactivateRtc();
    }
    if (Game_Z* played = GetGame().Get()) {
        if (HasFlag(AgentFlag::SuspendsGame))
            played->Restore();
        else if (!HasFlag(AgentFlag::KeepsCamera))
            played->RestoreVpCamera(viewport);
        ShowPlayersFinest(*played, false);
    }
    DeactivateCategory(cat_running_rtc);
    // Sent last, when the game or its camera has been restored. Cutscenes are left out, so this
    // doesn't trigger RtcEnd in another one.
    SendMessageToGame(msg_rtc_ended, f32(viewport));
}

void RtcAgent_Z::Shut() {
    if (IsUnderWay()) End();
    // ShutRtc empties the list of nodes, so the next Start must call InitRtc again.
    DisableFlag(AgentFlag::CutsceneReady);
    if (RtcPlayer_Z* own = player.Get()) own->ShutRtc();
    DeactivateCategory(cat_running_rtc);
}

void RtcAgent_Z::RtcEnd() {
    if (Message(msg_rtc_ended)) End();
}

bool RtcAgent_Z::IsPlaying() const { return player.IsValid() && player.Get()->IsActive(); }

void RtcAgent_Z::SendMessageToGame(s32 id, f32 param) {
    if (Game_Z* played = GetGame().Get()) played->SendMessage(GameGroup::AllButCutscenes, *this, id, param);
}

// ---- Information from the player and the cutscene

Name_Z RtcAgent_Z::GetRtcName() const { return cutscene.IsValid() ? cutscene.Get()->GetName() : Name_Z(); }

f32 RtcAgent_Z::GetCurTime() const { return player.IsValid() ? player.Get()->GetCurTime() : 0; }

void RtcAgent_Z::SetSpeed(f32 factor) {
    if (RtcPlayer_Z* own = player.Get()) own->SetSpeed(factor);
}

s32 RtcAgent_Z::GetNbNode() const { return player.IsValid() ? player.Get()->GetNbNode() : 0; }

Node_ZHdl RtcAgent_Z::GetNode(s32 index) const { return player.IsValid() ? player.Get()->GetNode(index) : Node_ZHdl(); }

Animation_ZHdl RtcAgent_Z::GetAnimation(s32 index) const {
    const Rtc_Z* rtc = cutscene.Get();
    // The cast turns a negative index into a huge one, so a single comparison rejects both ends:
    // -1 becomes 4,294,967,295.
    return rtc && u32(index) < u32(rtc->animations.GetSize()) ? rtc->animations[index].GetHandle() : Animation_ZHdl();
}
