/*
 * Holds back DelayedEntering for players until they are fit for it. Entering or AskWhenHeStands
 * records the wait in `entering`, `asks` and `asked`, and Watch activates a manipulator that calls
 * UpdateVisits. That goes through the player slots and lets UpdateVisit deliver the postponed
 * reaction or question. When nothing is left to follow, the manipulator deactivates itself until
 * the next Watch.
 */
#include "VolumeDelayedStart_G.h"
#include "ClassManager_Z.h"
#include "EditorText_G.h"
#include "HitTests_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "Visitors_G.h"

static constexpr Words_G WaitWords({{"INACTIVEWHILEJUMPING"}});

void VolumeDelayedStart_G::TellWords(WordList_G& words) { words.Add(WaitWords); }

bool VolumeDelayedStart_G::MarkHandles() {
    if (!VolumeAgent_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(watcher);
    return true;
}

void VolumeDelayedStart_G::Reset() {
    VolumeAgent_Z::Reset();
    ForgetVisits();
}

void VolumeDelayedStart_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeAgent_Z::RegisterWithGame(newGame);
    inactiveWhileJumping = Says(GetNode().Get(), WaitWords["INACTIVEWHILEJUMPING"]);
}

void VolumeDelayedStart_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    ForgetVisits();
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

void VolumeDelayedStart_G::Watch() {
    // The manipulator is made once and then reused, since a finished wait only deactivates it.
    if (!watcher.IsValid()) {
        const Handle_Z<VolumeDelayedStartMove_G> made(gData.ClassMgr->NewObject("VolumeDelayedStartMove_G"));
        if (made.IsValid()) made.Get()->volume = Handle_Z<VolumeDelayedStart_G>(GetHandle());
        watcher = Manipulator_ZHdl(made);
    }
    if (watcher.IsValid()) watcher.Get()->Activate();
}

void VolumeDelayedStart_G::ForgetVisits() {
    entering.reset();
    asks = asked = false;
}

void VolumeDelayedStart_G::Entering(const Agent_ZHdl& agent) {
    const Player_G* player = PlayerOf(agent);
    if (!player) return DelayedEntering(agent);
    if (!player->GetMover()) return;
    if (inactiveWhileJumping) return WaitFor(*player);
    DelayedEntering(agent);
}

void VolumeDelayedStart_G::WaitFor(const Player_G& player) {
    // A negative id turns into a huge size_t here, so the one comparison rejects it as well as ids
    // of 4 and above.
    if (const size_t slot = size_t(player.GetPlayerId()); slot < entering.size()) entering.set(slot);
    Watch();
}

// Withdraws a postponed reaction only. `asks` and `asked` stay, because a jump can also carry the
// player out for a moment; UpdateVisit ends the visit.
void VolumeDelayedStart_G::Exiting(const Agent_ZHdl& agent) {
    const Player_G* player = PlayerOf(agent);
    const size_t slot = player ? size_t(player->GetPlayerId()) : entering.size();
    if (slot < entering.size()) entering.reset(slot);
}

void VolumeDelayedStart_G::AskWhenHeStands() {
    asks = !asked;
    if (asks) Watch();
}

/// Whether the volume may react to the player: he is neither hurt nor dead nor on his way to a checkpoint, and no more
/// than a hop above the ground.
bool VolumeDelayedStart_G::IsFit(const Player_G& player) {
    const CreaturesMove_G* mover = player.GetMover();
    if (!mover || mover->IsInState(SP_HURT) || ScriptMgr().PlayerSave.IsPlayerDead() ||
        mover->CurrentState == State::CHECKPOINT)
        return false;
    // With a height of 1.8, a player in the air passes while he is less than 0.9 above the ground,
    // provided PST_DoesImpactHeight is false.
    return !player.IsInTheAir() ||
           (!PST_DoesImpactHeight(mover) && mover->HeightAboveGround < player.GetPersoHeight() / 2);
}

void VolumeDelayedStart_G::UpdateVisit(Player_G& player, size_t slot) {
    const Agent_ZHdl agent(player.GetHandle());
    if (entering[slot] && IsFit(player)) {
        entering.reset(slot); // first, because the volume may want to wait once more
        DelayedEntering(agent);
    }
    // Only the main player is asked, and whether he has left is judged only while he is on the
    // ground.
    if (slot != 0 || player.IsInTheAir()) return;
    if (!IsVisitorOf(agent, GetNode())) {
        asks = asked = false;
    } else if (asks && IsFit(player) && Ask(player)) {
        asks = false;
        asked = true;
    }
}

bool VolumeDelayedStart_G::UpdateVisits() {
    for (size_t slot = 0; slot < entering.size(); ++slot)
        if (Player_G* player = MainPlayer(s32(slot)))
            UpdateVisit(*player, slot);
        else
            entering.reset(slot), asked = asked && slot != 0;
    // `asked` keeps the updates going after the question, because they notice that he has left and
    // so allow the next one.
    return entering.any() || asks || asked;
}

void VolumeDelayedStartMove_G::Update(f32) {
    if (VolumeDelayedStart_G* served = volume.Get(); !served || !served->UpdateVisits()) Deactivate();
}
