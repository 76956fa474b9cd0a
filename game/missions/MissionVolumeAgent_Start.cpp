// When a volume starts its mission.
#include "ActiveMissions_G.h"
#include "ClassManager_Z.h"
#include "CollisionVol_Z.h"
#include "Console_Z.h"
#include "Game_Z.h"
#include "HitTests_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionInfo_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "Mission_Container.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"
#include "Visitors_G.h"
#include <algorithm>

// Decides when a mission may start, and starts it. StartMission is reached when the level starts,
// when an animation asks for it, or through EnteringNOPIF, which handles both missions that start
// by themselves and a hero who comes in or lands on a perch. From there the mission goes to the
// mission manager, the player is asked first, or a checkpoint is passed at once. Tests are spread
// over these steps, and a forced start skips those for open, won and asking, so its caller must
// make them itself.
void MissionVolumeAgent_G::PushText(s32 text) {
    PushTextInfos(text);
    PushLine("VOID");
}

bool MissionVolumeAgent_G::HasAutoStart() const {
    return Options.AutoStart || (Options.AutoStartInAutoPlay && PlaysByItself());
}

bool MissionVolumeAgent_G::CanStartWhenWon() const {
    return Options.StartEvenIfWon || MissionInfo_G::Of(id.type).StartableIfWon;
}

bool MissionVolumeAgent_G::IsPrevented() const {
    return std::ranges::any_of(Options.PreventStart, [](const MissionDef_G* other) {
        const MissionTemplate_G* running = Missions().GetMissionTemplate(other);
        // A mission that is won but not yet left behind still keeps this one from starting.
        return running && !running->LeftBehind;
    });
}

// ---- Missions that start by themselves

bool MissionVolumeAgent_G::StartsByItself() const {
    const auto startsIt = [&](const MissionTemplate_G* running) {
        // The type is compared before the cast, which is valid for a Mission_Container only.
        // `mission` isn't null here, because the caller below tests it before it uses this
        // function.
        return running->Started && running->Type == Mission_Container::OwnType &&
               static_cast<const Mission_Container*>(running)->Starts(*mission);
    };
    return HasAutoStart() || Options.AutoStartIfNotWon ||
           (mission && std::ranges::any_of(Missions().GetMissions(), startsIt));
}

void MissionVolumeAgent_G::StartWithLevel() {
    const LAUNCHER launcher = GetMissionLaunchedFrom();
    // AutoStartForReplay has no effect when the mission was launched from the level itself.
    const bool forReplay = Options.AutoStartForReplay && launcher != LAUNCHER::Level;
    if (!MissionInfo_G::Of(id.type).AutoStart && !HasAutoStart() && !forReplay && !Options.AutoStartIfNotWon) {
        // A mission that has come from another level continues here.
        if (Missions().GetMissionTemplate(mission)) StartMission(true);
        return;
    }
    if (gData.ClassMgr->IsBigFileWrite || !CurrentLevel()) return;
    // The forced start below doesn't test whether the mission is open, so this is done here. A
    // CHECK volume passes, because it may have no mission at all.
    if (id.type != MISSION_TYPE::CHECK && !(mission && mission->IsOpened())) return;
    // AutoStartIfNotWon outweighs the rest: with it, a won mission doesn't start, even with
    // StartEvenIfWon or in a championship.
    const bool startsWhenWon =
        (CanStartWhenWon() || launcher == LAUNCHER::Championship || forReplay) && !Options.AutoStartIfNotWon;
    if (startsWhenWon || !mission || !mission->IsWon()) StartMission(true);
}

void MissionVolumeAgent_G::CheckAutostartMissions() {
    // A won mission may still take the hero away. At its end, it queues another check.
    const auto isEnding = [](const MissionTemplate_G* each) { return each->Won && !each->LeftBehind; };
    if (std::ranges::any_of(Missions().GetMissions(), isEnding)) return;
    const Player_G* player = MainPlayer();
    // Goes past MayStart, so a hero who can't interact doesn't hold up these missions.
    // AutoStartBlocked keeps a mission that the player has given up from coming back at every
    // check.
    for (MissionVolumeAgent_G* volume : instances)
        if (player && volume->StartsByItself() && volume->IsToBeWon() && !volume->AutoStartBlocked &&
            !IsMissionActive(*volume))
            volume->EnteringNOPIF(Agent_ZHdl(player->GetHandle()));
}

void MissionVolumeAgent_G::StartFromAnimation(const Name_Z& name) {
    for (MissionVolumeAgent_G* volume : instances) {
        const Node_Z* own = volume->GetNode().Get();
        if (!own || own->GetName() != name || !volume->mission || volume->mission->IsRunning()) continue;
        // Both values must be set before StartMission, which refuses a closed or won mission when
        // it isn't forced. Since it isn't forced, the player is still asked if the volume wants
        // that.
        volume->mission->Now().Opened = true;
        volume->mission->Now().Won = false;
        volume->StartMission(false);
    }
}

// ---- When the hero comes in

void MissionVolumeAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    if (mission && !mission->IsMissionOnCurrentPlateform()) return;
    const Player_G* player = PlayerOf(agent);
    // Noted before the tests below, because StartMission and CheckPlayerPointJump need to know it
    // even if nothing starts now.
    if (player) playerInside = true;
    // A hit may throw a dying hero into the volume. If the mission held him, he would go on without health.
    if (player && IsDying(*player->GetMover())) return WaitFor(*player);
    // With PointJump, entering only notes that the hero is inside. The start comes from
    // CheckPlayerPointJump.
    if (!Options.PointJump && MayStart()) EnteringNOPIF(agent);
}

bool MissionVolumeAgent_G::MayStart() const {
    // EvenIfPersoFrozen lifts the second test only. Forbidden input stops the start in any case.
    return !Missions().InputForbidden() && (Options.EvenIfPersoFrozen || !LevelAgent().PlayerInteractionsFreezed());
}

void MissionVolumeAgent_G::Exiting(const Agent_ZHdl& agent) {
    VolumeDelayedStart_G::Exiting(agent);
    if (PlayerOf(agent)) playerInside = false;
}

void MissionVolumeAgent_G::CheckPlayerPointJump(Player_G* player) {
    // The exchange comes last, so the note that he is inside is used up only if the volume may
    // start. Otherwise the next landing tries again. Once used, he has to enter the volume anew.
    for (MissionVolumeAgent_G* volume : instances)
        if (player && volume->Options.PointJump && volume->MayStart() && std::exchange(volume->playerInside, false))
            volume->EnteringNOPIF(Agent_ZHdl(player->GetHandle()));
}

bool MissionVolumeAgent_G::IsItsTurn() const {
    // The number must match exactly: with 2, the mission starts after two plays, but not after one
    // or three.
    if (Options.StartWhenNbTime && mission && mission->NbTimesPlayed != *Options.StartWhenNbTime) return false;
    return !Options.CanStartIfWon || Options.CanStartIfWon->IsWon();
}

void MissionVolumeAgent_G::EnteringNOPIF(const Agent_ZHdl& agent) {
    if (!PlayerOf(agent) || !GetNode().IsValid()) return;
    // From an advancement of 1 on, such a volume hides its node instead of starting.
    if (Options.OnlyGameNotFinished && ScriptMgr().GetLogicAdvancement() >= 1) return GetNode().Get()->Hide(true);
    if (Options.OnlyStart && !Missions().GetMissionTemplate(Options.OnlyStart)) return;
    // Another mission keeps this one from starting. As soon as the hero stands, Ask shows the text that says so, if
    // there is one.
    if (IsPrevented()) return AskWhenHeStands();
    if (!IsItsTurn()) return;
    // A checkpoint that was already passed doesn't show its text again, which would pause the game
    // at each visit.
    const bool isPassed = mission && mission->Id.type == MISSION_TYPE::CHECK && mission->IsWon();
    // The text's number is stored as a float and rounded: 41.9999 gives 42, and 0 means no text.
    // It is queued before the mission starts.
    if (const s32 text = GetIntParam(EntryTextParam); text != 0 && !isPassed && (!mission || mission->IsOpened()))
        PushText(text);
    if (const Game_Z* played = GetGame().Get(); played && played->GetPlayerMove(0).IsValid()) StartMission(false);
}

void MissionVolumeAgent_G::StartMission(bool force) {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    if (Options.OnlyInStoryMode && GetMissionLaunchedFrom() != LAUNCHER::Level) return own->Hide(true);
    // Has to come before the test for a mission, since a checkpoint also works without one.
    if (id.type == MISSION_TYPE::CHECK) return PassCheckPoint();
    if (!mission) return;
    if (!force && (!mission->IsOpened() || (mission->IsWon() && !CanStartWhenWon()))) return;
    if (force || !Options.AskBeforeLaunch) return Missions().AddMission(*this);
    // A hero in the volume is asked once he stands. If the mission starts by itself while he is
    // elsewhere, he is asked right away.
    if (playerInside) return AskWhenHeStands();
    if (Player_G* player = MainPlayer()) Ask(*player);
}

bool MissionVolumeAgent_G::Ask(Player_G& player) {
    // Tested again, because another mission may have started or ended since the hero came in. The
    // result true means that there is nothing left to ask.
    if (IsPrevented()) {
        if (Options.TextPrevented > 0) Player_G::AddTextInfos(Options.TextPrevented);
        return true;
    }
    // The player isn't asked about a mission that he is playing already.
    if (!Options.AskBeforeLaunch || Missions().IgnoresEntry(*this)) return true;
    const MenuParams question = {.about = GetNumber(), .text = *Options.AskBeforeLaunch};
    // False when input is forbidden or CallMenuPause reports false, which means that the question
    // hasn't been put.
    return !Missions().InputForbidden() && player.CallMenuPause(MENU_TYPE::Question, &question);
}

void MissionVolumeAgent_G::PassCheckPoint() {
    BringBack();
    // The animations, the cutscene and the movie belong to the first visit, unless the checkpoint
    // can start when won. This must read the win before it is set below.
    if (!mission || !mission->IsWon() || CanStartWhenWon()) {
        if (CollisionVol_Z* volume = GetVolume()) volume->StartNodeAnims();
        // Remembered for InitLooks after a reset of the level. A checkpoint without a mission, or
        // one that can repeat, never sets it.
        passed = mission && !CanStartWhenWon();
        MissionManager_G::PlayCutscene(Options.RtcStart);
        if (!Options.MovieStart.IsEmpty()) RunLine("ChoosePlayMovie %s", Options.MovieStart.Get());
    }
    // Sets the win and learns whether it is new, so that it is counted and reported once however
    // often the hero passes.
    if (mission && !std::exchange(mission->Now().Won, true)) {
        mission->CountWin();
        Missions().MissionJustWon(*mission);
        UnlockEvents().CheckUnlock(false);
        // Queued after CheckUnlock, so that the check finds the missions that this win has opened.
        PushLine("CheckAutoStart");
    }
    // Comes last, so that the volumes show the new win and whatever it has unlocked.
    CheckAnims();
}
