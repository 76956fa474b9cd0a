#include "VolumeDelayedStart_G.h"
#include "ClassManager_Z.h"
#include "EditorText_G.h"
#include "HitTests_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "Visitors_G.h"

bool VolumeDelayedStart_G::MarkHandles() {
    if (!VolumeAgent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(watcher);
    return true;
}

void VolumeDelayedStart_G::Reset() {
    VolumeAgent_Z::Reset();
    pending.reset();
    question = Question::None;
}

void VolumeDelayedStart_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeAgent_Z::RegisterWithGame(newGame);
    inactiveWhileJumping = EXT_Getparameter(GetNode().Get(), "INACTIVEWHILEJUMPING").has_value();
}

void VolumeDelayedStart_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    pending.reset();
    question = Question::None;
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

void VolumeDelayedStart_G::Watch() {
    if (!watcher.IsValid()) {
        const Handle_Z<VolumeDelayedStartMove_G> made(gData.ClassMgr->NewObject("VolumeDelayedStartMove_G"));
        if (made.IsValid()) made.Get()->volume = Handle_Z<VolumeDelayedStart_G>(GetHandle());
        watcher = Manipulator_ZHdl(made);
    }
    if (watcher.IsValid()) watcher.Get()->Activate();
}

void VolumeDelayedStart_G::SetPending(const Player_G& player, bool waits) {
    if (const size_t slot = size_t(player.GetPlayerId()); slot < MaxPlayers) pending[slot] = waits;
}

void VolumeDelayedStart_G::Entering(const Agent_ZHdl& agent) {
    const Player_G* player = PlayerOf(agent);
    if (!player) return DelayedEntering(agent);
    if (!player->GetMover()) return;
    if (!inactiveWhileJumping) return DelayedEntering(agent);
    SetPending(*player, true);
    Watch();
}

void VolumeDelayedStart_G::Exiting(const Agent_ZHdl& agent) {
    if (const Player_G* player = PlayerOf(agent)) SetPending(*player, false);
}

// ---- Questions

void VolumeDelayedStart_G::AskWhenHeStands() {
    if (question == Question::Asked) return;
    question = Question::Waits;
    Watch();
    if (Player_G* player = MainPlayer(); player && !player->IsInTheAir() && Ask(*player)) question = Question::Asked;
}

void VolumeDelayedStart_G::UpdateQuestion() {
    Player_G* player = MainPlayer();
    if (!player || player->IsInTheAir()) return;
    if (!IsVisitorOf(Agent_ZHdl(player->GetHandle()), GetNode()))
        question = Question::None;
    else if (question == Question::Waits && Ask(*player))
        question = Question::Asked;
}

void VolumeDelayedStartMove_G::Update(f32) {
    VolumeDelayedStart_G* served = volume.Get();
    if (!served) return Deactivate();
    served->UpdateQuestion();
    if (served->pending.none() && served->question == VolumeDelayedStart_G::Question::None) return Deactivate();
    for (size_t slot = 0; slot < served->pending.size(); ++slot) {
        if (!served->pending[slot]) continue;
        if (const Player_G* player = MainPlayer(s32(slot))) {
            if (!TestDelayedStart(*player)) continue;
            served->DelayedEntering(Agent_ZHdl(player->GetHandle()));
        }
        served->pending[slot] = false;
    }
}

bool VolumeDelayedStartMove_G::TestDelayedStart(const Player_G& player) {
    const CreaturesMove_G* mover = player.GetMover();
    if (!mover || mover->IsInState(SP_HURT) || ScriptMgr().PlayerSave.IsPlayerDead() ||
        mover->CurrentState == State::CHECKPOINT)
        return false;
    return !mover->IsInState(SP_JUMP) ||
           (!PST_DoesImpactHeight(mover) && mover->HeightAboveGround < player.GetPersoHeight() / 2);
}
