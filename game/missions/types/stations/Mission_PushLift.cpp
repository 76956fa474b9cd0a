/*
 * Measures how fast the player presses by counting the presses in a sliding window of time, and
 * moves through the phases when the full rate is held long enough. StartMission asks for the
 * character change, and Update does nothing until RegisterPlayer has received the new character.
 * CleanMission undoes the change and the camera, except when LeaveLevel has noted that the level
 * ends.
 */
#include "Mission_PushLift.h"
#include "CameraMove_G.h"
#include "Game_Z.h"
#include "InputPlatForm_Z.h"
#include "LevelAgent_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"

namespace {

struct Phase {
    f32 targetRate; ///< presses a second
    f32 holdNeeded; ///< seconds at that rate
    f32 window;     ///< seconds over which the presses are counted
};
// The full rate takes 15 presses within 5 seconds in the first phase, 4 within 2 in the second and
// 19 within 5 in the third.
constexpr Phase Phases[] = {{3, 0.5f, 5}, {2, 2, 2}, {3.8f, 1, 5}};
constexpr s32 LastPhase = 2;
constexpr f32 Patience = 1; // seconds for which the rate must stay at 0 before the hero lets go

constexpr const char *Puppet = "P_P_BUT", *Walker = "P_Pelo";

/// Changes the hero's character behind a black screen, which fades in when the new one is there.
void ChangeTo(const char* character) {
    // When the change is refused, the screen must not go black, because the fade waits for a new
    // character to register.
    if (!ScriptMgr().ChangePerso(character, "_lift")) return;
    BlackOut();
    LevelAgent().fadeOnRegister = true;
}

} // namespace

void Mission_PushLift::CheckNeeds(MissionNeeds_G& needs) {
    for (const char* character : {Puppet, Walker}) needs.That(needs.IsDeclared(character), "the character", character);
}

void Mission_PushLift::StartMission() {
    MissionTemplate_G::StartMission();
    pusher = {};
    presses.Empty();
    rate = holdTime = idleTime = 0;
    phasesPassed = 0;
    letGo = false;
    ChangeTo(Puppet);
}

void Mission_PushLift::RegisterPlayer(Player_G& player) {
    PlayerMove_G* move = player.GetPlayerMove();
    if (!move) return;
    pusher = Handle_Z<Player_G>(player.GetHandle());
    move->SetCurrentState(State::PUSHLIFTSTART);

    const CAM_COMMUNICATION shot{.Focus = ScriptMgr().RetrieveNode(Name_Z("LIFT_TARGET")),
                                 .TalkingTo = ScriptMgr().RetrieveNode(Name_Z("LIFT_CAMERA"))};
    if (CameraMove_G* camera = CameraMove_G::Of(player.GetGame().Get());
        camera && shot.Focus.IsValid() && shot.TalkingTo.IsValid())
        camera->SendCAMCommand(CameraCommand::Forced, &shot);
}

void Mission_PushLift::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    const Player_G* player = pusher.Get();
    if (interactionsFrozen || Won || !player) return;

    while (presses.GetSize() > 0 && presses[0] < RunningTime - Phases[phasesPassed].window) presses.Remove(0);
    // Set by an earlier update, so HasLetGo can be seen as true before the phases go back to 0.
    if (letGo) {
        phasesPassed = 0;
        presses.Empty();
    }
    if (const PlayerMove_G* move = player->GetPlayerMove(); move && move->CurrentState == State::PUSHLIFTCURRENT)
        CountPresses(dt, player->GetAction(Action::Jump).justPressed);
    else
        presses.Empty();
}

void Mission_PushLift::CountPresses(f32 dt, bool pressed) {
    const Phase& phase = Phases[phasesPassed];
    if (pressed) presses.Add(RunningTime);
    rate = Min(f32(presses.GetSize()) / (phase.window * phase.targetRate), 1.0f);
    // Comparing with exactly 1 works because Min caps the rate there. A single frame below the
    // full rate starts the holding time again.
    holdTime = rate == 1 ? holdTime + dt : 0;
    idleTime = rate == 0 ? idleTime + dt : 0;

    if (holdTime > phase.holdNeeded) {
        if (phasesPassed == LastPhase) return MissionSuccess();
        ++phasesPassed;
        // The next phase counts from nothing. The rate then drops, which also sets holdTime back
        // to 0.
        presses.Empty();
    }
    // The rate is 0 only once the window is empty. In the third phase, the hero thus lets go about
    // 6 seconds after the last press: 5 for the window and 1 of patience. The first phase has
    // nothing to lose.
    letGo = phasesPassed > 0 && idleTime > Patience;
}

bool Mission_PushLift::LeaveLevel(const MissionDef_G*) {
    levelEnds = true;
    return true;
}

void Mission_PushLift::CleanMission() {
    MissionTemplate_G::CleanMission();
    presses.Empty();
    if (levelEnds) return;
    // Without a registered pusher, this mission has not taken the camera.
    if (pusher.IsValid()) ReleaseHeroCamera();
    ChangeTo(Walker);
}
