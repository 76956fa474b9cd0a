// What follows a win or a loss: movies and cutscenes, the menu, and the way to another place.
#include "ChampionshipToBePlayed.h"
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "GameLogicAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionInfo_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "Missions_G.h"
#include "MusicManager_G.h"
#include "Phrase.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "UnLockEvents_G.h"

namespace {

const MissionOptions& OptionsOf(const MissionTemplate_G& mission) {
    static const MissionOptions None{};
    return mission.Volume ? mission.Volume->Options : None;
}

s32 RecordOf(const MissionTemplate_G& mission) { return mission.MissionDef ? mission.MissionDef->GetNumber() : 0; }

/// Plays a cutscene, even if the level doesn't declare it.
void PlayClosingCutscene(const MissionOptions::Cutscene& cutscene, bool fadesIn) {
    if (!MissionManager_G::LaunchInLevelRTC(cutscene.name, cutscene.father, fadesIn))
        MissionManager_G::PlayCutscene(cutscene, fadesIn);
}

/// Queues the menu after a win. True if it is the menu for a won level or a won game.
bool PushSuccessMenu(s32 record, MENU_TYPE kind) {
    if (kind == MENU_TYPE::LevelSuccess) return PushLine("AskMenuSave %d MENU_LEVELSUCCESS", record);
    if (kind == MENU_TYPE::GameWon) return PushLine("AskMenuSave %d MENU_GAMEWON", record);
    PushLine("AskMenuSave %d", record);
    return false;
}

/// Praises the player for a win without a menu, and gives him the points for it. The last station of a heist isn't
/// praised: it wins the heist, too, and the praise for that is on the screen already.
void Praise(const MissionTemplate_G& mission) {
    constexpr f32 Time = 3; // seconds for which the praise is shown
    const s32 points = mission.MissionDef ? mission.MissionDef->CountWin() : 0;
    const MissionTemplate_G* heist = Missions().GetActiveMission(MISSION_TYPE::HEIST);
    if (heist && heist != &mission && heist->Won) return;
    mission.Announce(Phrase::WellDone, Time, points);
}

/// Plays the movies and the cutscene that come after the menu. If the hero is going to be moved, the screen stays black
/// after them.
void PlayAfterClose(const MissionTemplate_G& mission) {
    const MissionOptions& options = OptionsOf(mission);
    const bool movesHero = mission.MovesHeroAtEnd();
    if (!options.MovieAfterClose.IsEmpty()) {
        if (movesHero) RunLine("StartFadeToBlack");
        RunLine("ChoosePlayMovie %s", options.MovieAfterClose.Get());
    }
    if (mission.Won) PlayClosingCutscene(options.RtcAfterClose, !movesHero);
    if (!options.MovieAfterRtcAfterClose.IsEmpty()) {
        if (movesHero) PushLine("StartFadeToBlack 0");
        PushLine("ChoosePlayMovie %s", options.MovieAfterRtcAfterClose.Get());
    }
    if (!options.MovieNextLevel.IsEmpty()) LevelAgent().movie.StrCpy(options.MovieNextLevel);
}

} // namespace

static void PutHeroAt(PlayerMove_G& hero, const Vec3f& position, const Quat& rotation) {
    hero.PutAt(position, rotation);
    ResetHeroCamera();
    BlackOut();
    FadeIn(UsualFadeTime);
}

/// Called when the player has won the mission, tried it again, and not won this time. The earlier win still counts. If
/// its closing cutscene has taken the hero elsewhere, this function puts him back there.
static void ReturnToEarlierWin(MissionTemplate_G& mission) {
    mission.Won = true;
    mission.GivenUp = false;
    PlayerMove_G* hero = MissionTemplate_G::HeroMove();
    if (!hero || !mission.TakenAway) return;
    const HeroPlace_G& end = Profile().GetFirmPlace();
    PutHeroAt(*hero, end.position, end.rotation);
    hero->GetPlayer()->SetLastCheckPointPosAndRot(end.position, end.rotation);
}

/// Puts the hero back at the mission's start if the player has given up a ride on a raft, even if he has left the raft.
/// The ride may have taken him far from there. False when he isn't moved.
static bool PutRafterBackAtStart(const MissionTemplate_G& mission) {
    const Node_Z* start = mission.Volume ? mission.Volume->GetStartNode() : nullptr;
    PlayerMove_G* hero = MissionTemplate_G::HeroMove();
    if (mission.Type != MISSION_TYPE::RAFT || !mission.GivenUp || !start || !hero) return false;
    PutHeroAt(*hero, start->GetWorldTranslation(), start->GetWorldRotation());
    return true;
}

bool MissionManager_G::WinMission(MissionDef_G* record) {
    MissionTemplate_G* mission = record ? GetMissionTemplate(record) : GetHighestPriorityMission();
    if (mission) mission->MissionSuccess();
    return mission != nullptr;
}

void MissionManager_G::LoseMission() {
    MissionTemplate_G* mission = GetHighestPriorityMission();
    if (!mission) mission = GetActiveMission(MISSION_TYPE::GLOBAL);
    if (mission) mission->MissionFailure(true);
}

// ---- Up to the menu

void MissionManager_G::MissionSuccess(MissionTemplate_G& mission) {
    interactionsFrozen = true;
    const MissionOptions& options = OptionsOf(mission);
    // Count the win now, because the player may save in the menu.
    if (!std::exchange(mission.WinCounted, true) && options.IfWonIncrease)
        options.IfWonIncrease->NbTimesPlayed += options.PlaysToAdd;
    MusicMgr().PlayJingle(Jingle_Z::Success);
    if (IsPlayedInLevel()) return SucceedInLevel(mission);
    PushLine("MissionSoonToBeCleaned %d", RecordOf(mission));
    if (launcher == LAUNCHER::Menu) {
        PushLine("AskMenuSave %d MENU_MINIGAMESUCCESS", RecordOf(mission));
        return;
    }
    PushLine("StartFadeFromBlack");
    if (ChampionshipToBePlayed* championship = ChampionshipToBePlayed::Get())
        championship->UpdateTimesForCurrentRound(mission.GetMissionRunningTime());
    PushLine("AskMenuSave %d MENU_CHAMPNEXTPLAYER", RecordOf(mission));
}

void MissionManager_G::SucceedInLevel(MissionTemplate_G& mission) {
    const MissionOptions& options = OptionsOf(mission);
    mission.WonFrom = Profile().GetFirmPlace().position;
    if (!options.MovieBeforeClose.IsEmpty()) RunLine("ChoosePlayMovie %s", options.MovieBeforeClose.Get());
    PlayClosingCutscene(options.RtcBeforeClose, true);
    PushLine("MissionSoonToBeCleaned %d", RecordOf(mission));
    KeepEndForSaves(mission);

    const bool withMenu = (MissionInfo_G::Of(mission.Type).SuccessMenu || options.AskForSave) &&
                          !options.AskForSaveAfter && !options.DontAskForSave;
    if (withMenu && !PushSuccessMenu(RecordOf(mission), mission.GetMissionSuccessMenu()))
        if (PlayerMove_G* hero = MissionTemplate_G::HeroMove()) hero->WantGroupDialog(Name_Z("AFTER_REWARD"));
    // A container's menu praises the player. So don't show the praise for the container's last mission after it.
    const bool praisesAgain = withMenu && mission.Type == MISSION_TYPE::CONTAINER;
    if (GlobalInGameDatas_G* hud = praisesAgain ? Hud() : nullptr) hud->Announce("", 0);
    if (mission.Volume) {
        mission.Volume->AbandonMission();
        mission.Volume->StartVolumeWin(false);
    }
    if (!withMenu) PushLine("ContinueAfterMission %d", RecordOf(mission));
    if (!withMenu && !options.AskForSaveAfter) Praise(mission);
}

void MissionManager_G::MissionFailure(MissionTemplate_G& mission, bool withMenu) {
    MusicMgr().PlayJingle(Jingle_Z::Failed);
    GameLogicAgent_G* level = ScriptMgr().GetGameLogicAgent();
    if (!level) return;
    const MenuParams params = {.about = RecordOf(mission)};
    mission.FailureShown = withMenu && !OptionsOf(mission).FailureAfterContinue;
    if (mission.FailureShown)
        level->PauseGame(mission.GetMissionFailureMenu(), &params);
    else
        PushLine("ContinueAfterMission %d", RecordOf(mission));
}

void MissionManager_G::AfterMenu() {
    UnfreezeInteractions();
    if (MissionTemplate_G* mission = GetMissionTemplate(std::exchange(toRestart, nullptr))) mission->RestartMission();
}

void MissionManager_G::KeepEndForSaves(MissionTemplate_G& mission) {
    constexpr f32 Above = 0.1f, Depth = 10; // where to look for the ground at the place where he is going to be put
    constexpr f32 Far = 1;                  // a closing cutscene has taken him away if he is farther than this
    const MissionOptions& options = OptionsOf(mission);
    const MissionDestination_G to = mission.GetDestination();
    const LevelData_G* level = ScriptMgr().GetLevelData(to.level);
    Player_G* hero = MissionTemplate_G::Hero();
    PlayerMove_G* mover = MissionTemplate_G::HeroMove();
    if (!hero || !mover) return;
    if (level && level != CurrentLevel()) {
        if (!level->MenuLevel) Profile().NoteNextLevel(ScriptMgr().GetLevelDataId(level), to.startBase);
        return;
    }

    String_Z<64> place = options.EndNode;
    if (!to.level.IsEmpty()) place.Sprintf("Plot1%s", to.startBase.Get());
    if (const Node_Z* end = place.IsEmpty() ? nullptr : mission.GetNodeInMap(Name_Z(place))) {
        ColLineResult_Z ground;
        Vec3f position = end->GetWorldTranslation();
        const Segment_Z down = Segment_Z::Along(position + VEC3F_UP * Above, VEC3F_DOWN, Depth);
        if (mover->GetCollisionLinesGround(down, &ground)) position = Vec3f(ground.Point);
        Profile().NoteFirmPlace(position, end->GetWorldRotation()); // GotoDummyName moves his checkpoint, too
    } else if (!options.RtcBeforeClose.name.IsEmpty()) {
        const auto feet = mover->FindFirmPlace(mover->GetPos());
        if (!feet || (!mission.TakenAway && (*feet - mission.WonFrom).GetNorm() <= Far)) return;
        mission.TakenAway = true;
        Profile().NoteFirmPlace(*feet, mover->GetRot());
        if (mission.Type == MISSION_TYPE::CHASE || !Missions().GetActiveMission(MISSION_TYPE::CHASE))
            hero->SetLastCheckPointPosAndRot(*feet, mover->GetRot());
    }
}

// ---- After the menu

void MissionManager_G::ContinueAfterMission(MissionDef_G& record) {
    MissionTemplate_G* mission = GetMissionTemplate(&record);
    if (!mission) return;
    UnfreezeInteractions();
    if (mission->WinCounted && !mission->Won) ReturnToEarlierWin(*mission);
    const MissionOptions& options = OptionsOf(*mission);
    if (options.BackToMenuInReplay && launcher == LAUNCHER::Tutorial) {
        PushLine("BackToMenu");
        RemoveMission(mission, false);
        return;
    }

    PlayAfterClose(*mission);
    const bool leavesLevel = mission->Volume && GoToDestination(*mission);
    if (const MissionDef_G* next = options.StartAfterwards) {
        String_Z<48> start;
        start.Sprintf("StartMissionVolume %d", next->GetNumber());
        if (leavesLevel && !MissionVolumeAgent_G::GetVolumeForMissionDef(*next))
            LevelAgent().afterActivation.Add(start);
        else
            gData.Cons->PushCommand(start);
    }
    if (options.AskForSaveAfter) KeepMenuForLater(*mission);
    if (!leavesLevel) PushLine("CheckAutoStart");

    if (launcher != LAUNCHER::Level) record.UpdateBestScore();
    // A lost mission that keeps others from starting, or holds the camera, would do so for ever. So it is removed,
    // unless a menu is still going to ask about it.
    const bool isAskedAbout = waiting.failure == &record;
    const bool isInTheWay = (mission->InputForbidden() || mission->HasFixCamera()) && !isAskedAbout;
    const bool isOver =
        mission->Won ? mission->MissionRemovedAfterSuccess() : options.DontAskForSave || mission->GivenUp || isInTheWay;
    if (isOver) {
        RemoveMission(mission, false);
        return;
    }
    mission->LeftBehind = !isAskedAbout;
    // After a win, undo what MISSIONHIDE and MISSIONUNHIDE did at the start. After a loss, leave everything as it is:
    // the mission can still be won.
    if (!mission->Won) return;
    mission->PutLinksBack();
    mission->WinCounted = mission->TakenAway = false; // if the win is forgotten, the next one counts, too
}

bool MissionManager_G::GoToDestination(const MissionTemplate_G& mission) {
    ScriptManager_G& scripts = ScriptMgr();
    const MissionOptions& options = OptionsOf(mission);
    const MissionDestination_G to = mission.GetDestination();
    if (to.level.IsEmpty()) {
        if (options.EndNode.IsEmpty() || PutRafterBackAtStart(mission)) return false;
        RunLine("StartFadeToBlack 0");
        PushLine("GotoDummyName %s", options.EndNode.Get());
        return false;
    }

    interactionsFrozen = true;
    if (const LevelData_G* level = scripts.GetLevelData(to.level); level && level != CurrentLevel()) {
        if (!options.MovieBetweenLevels.IsEmpty()) scripts.StartMovie.StrCpy(options.MovieBetweenLevels);
        PushLine("StartFadeToBlack 0");
        PushLine("PlayLevel %s %s %s", to.level.Get(), WhoGoesOn(to.character), to.startBase.Get());
        changesLevel = mission.MissionDef;
        return true;
    }
    RunLine("StartFadeToBlack 0");
    if (!to.character.IsEmpty() && !scripts.IsCurrentPerso(to.character) &&
        scripts.ChangePerso(to.character, to.startBase))
        LevelAgent().fadeOnRegister = true;
    else
        PushLine("GotoDummyName Plot1%s", to.startBase.Get());
    return false;
}

void MissionManager_G::KeepMenuForLater(MissionTemplate_G& mission) {
    if (mission.Won) {
        waiting.successKind = mission.GetMissionSuccessMenu();
        const bool isGameWon = waiting.successKind == MENU_TYPE::GameWon;
        (isGameWon ? waiting.gameWon : waiting.success) = mission.MissionDef;
        if (isGameWon) waiting.noLoadingScreen = true;
    } else {
        if (mission.GivenUp || mission.PreventMenuWhenLose() || mission.FailureShown) return;
        mission.FailureShown = true;
        waiting.failure = mission.MissionDef;
    }
    PushLine("UpdateInterfaceToBeDraw");
}

void MissionManager_G::AnnounceUnlocked() {
    UnLockEvents_G& events = UnlockEvents();
    for (const UnlockRule_G& rule : events.GetRules()) {
        if (!rule.JustUnlocked) continue;
        MissionVolumeAgent_G::PushText(rule.TextId);
        if (ScriptMgr().GetLevelRtc(rule.RtcName)) PlayCutscene({.name = rule.RtcName, .father = {}});
        if (rule.PlayMission && MissionVolumeAgent_G::GetVolumeForMissionDef(*rule.PlayMission))
            PushLine("StartMissionVolume %d", rule.PlayMission->GetNumber());
    }
    events.ResetJustUnlocked();
}

void MissionManager_G::PushWaitingMenus() {
    if (const MissionDef_G* won = std::exchange(waiting.success, nullptr))
        PushSuccessMenu(won->GetNumber(), std::exchange(waiting.successKind, MENU_TYPE::MissionSuccess));
    if (const MissionDef_G* lost = std::exchange(waiting.failure, nullptr))
        PushLine("AskFailureMenu %d", lost->GetNumber());
}
