// How a mission starts, from the hero's entry into its volume to the moment when it is running.
#include "ActiveMissions_G.h"
#include "ChampionshipToBePlayed.h"
#include "CharsData_G.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "CutsceneLines_G.h"
#include "IT_Condition.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "MissionInfo_G.h"
#include "MissionManager_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"

namespace {

String_Z<48> StartLine(const MissionTemplate_G& mission) {
    String_Z<48> line;
    line.Sprintf("StartMission %d FALSE", mission.MissionDef->GetNumber());
    return line;
}

/// Makes the screen black while the hero's character changes, because he is missing for a moment. Unless the mission
/// wants this at once, the screen goes black only after the lines that are already queued, so that a cutscene at the
/// start can still be seen.
void CoverChange(const MissionTemplate_G& mission) {
    if (mission.ChangePersoForMissionImmediateFade())
        BlackOut();
    else
        PushLine("StartFadeToBlack 0.f");
}

/// Whether the mission is for another character than the one who is played now.
bool IsForAnother(const MissionTemplate_G& mission) {
    const char* name = mission.Volume->Options.ChangePerso;
    const Player_G* player = MainPlayer();
    return *name && !(player && gData.ClassMgr->GetClassName(player->GetHandle()) == Name_Z(name));
}

bool ChangePersoForMission(const MissionTemplate_G& mission) {
    if (!IsForAnother(mission)) return false;
    String_Z<32> name = mission.Volume->Options.ChangePerso;
    UpperCase(name.Get());
    if (ScriptMgr().GetIdCharacter(Name_Z(name)) >= 0) CoverChange(mission);
    return ScriptMgr().ChangePerso(name);
}

void PushChampionshipStart(const MissionTemplate_G& mission) {
    const ChampionshipToBePlayed* championship = ChampionshipToBePlayed::Get();
    PushLine("StartFadeFromBlack");
    if (championship && championship->GetCurrentPlayer() == 0 && mission.TutorialInExtraMode())
        PushLine("StartTUTORIAL %d", mission.GetNumber());
    else
        PushLine("AskMenuSave 0 MENU_STARTCHAMPIONSHIP");
}

} // namespace

bool MissionManager_G::IgnoresEntry(const MissionVolumeAgent_G& volume) const {
    constexpr f32 FirstMoment = 0.5f; // seconds for which the volume ignores the hero after its mission has started
    const MissionTemplate_G* running = GetMissionOn(volume);
    const bool hasJustBegun = running && running->Started && running->GetMissionRunningTime() < FirstMoment;
    return running && (hasJustBegun || !MissionInfo_G::Of(volume.GetMissionType()).RestartOnReenter);
}

void MissionManager_G::AddMission(MissionVolumeAgent_G& volume) {
    if (!volume.GetMissionDef() || IgnoresEntry(volume)) return;
    // The mission may already be running, started from another volume or in another level.
    if (MissionTemplate_G* running = GetMissionTemplate(volume.GetMissionDef()))
        PrepareMission(*running, volume, true);
    else if (MissionTemplate_G* made = AllocMission(volume.GetMissionType()))
        PrepareMission(*made, volume, false);
    ScriptMgr().UpdateInterfaceToBeDrawn();
}

void MissionManager_G::PrepareMission(MissionTemplate_G& mission, MissionVolumeAgent_G& volume, bool reused) {
    const MISSION_TYPE madeAs = mission.Type;
    mission.SetMissionVolume(&volume);
    // Keep the type with which the object was made: other code uses it to find out the object's class.
    mission.Type = madeAs;
    if (mission.MissionCantBeStarted()) {
        RemoveMission(&mission, !reused); // without a clean-up if the mission is new: it hasn't changed anything yet
        return;
    }

    if (PlayerMove_G* hero = MissionTemplate_G::HeroMove(); hero && volume.Options.FreezePlayerWhenStart)
        hero->SetCurrentState(State::INIT);
    MissionDef_G& record = *mission.MissionDef;
    record.Now().Running = true;
    mission.StartedByAnother = mission.LeftBehind = false;
    const bool isNewPlay =
        record.Id.type == MISSION_TYPE::FENNIMARMAKING ? !IsMissionActive(MISSION_TYPE::FENNIMARMAKING) : !reused;
    if (isNewPlay && !volume.Options.DontCountPlay) ++record.NbTimesPlayed;

    if (!mission.Started) return PushStart(mission);
    if (!gData.Cons->IsCommand(Name_Z(StartLine(mission)))) gData.Cons->PushCommand(StartLine(mission));
}

void MissionManager_G::PushStart(MissionTemplate_G& mission) {
    const MissionOptions& options = mission.Volume->Options;
    if (!options.MovieStart.IsEmpty() && IsPlayedInLevel()) PushLine("ChoosePlayMovie %s", options.MovieStart.Get());
    // A change of level or character fades the screen in by itself.
    const bool changesHero = IsForAnother(mission) && ScriptMgr().GetIdCharacter(Name_Z(options.ChangePerso)) >= 0;
    const bool fadesIn = options.ChangeLevel.IsEmpty() && !changesHero;
    if (LaunchInLevelRTC(options.RtcStart.name, options.RtcStart.father, fadesIn, options.PreRtcStart.name) &&
        fadesIn && mission.LaunchInLevelRTCBlindageFadeAfterRTC())
        fadeInAtActivation = false;

    if (ChangeLevelForMission(mission)) return BlackOut();
    if (ChangePersoForMission(mission))
        PushStartAsOtherCharacter(mission);
    else
        gData.Cons->PushCommand(StartLine(mission));

    if (launcher == LAUNCHER::Championship)
        PushChampionshipStart(mission);
    else if (!mission.MissionForbidTutorial())
        mission.PushTutorial();
}

bool MissionManager_G::ChangeLevelForMission(const MissionTemplate_G& mission) {
    const MissionOptions& options = mission.Volume->Options;
    if (options.ChangeLevel.IsEmpty()) return false;
    if (!ScriptMgr().GetLevelData(options.ChangeLevel))
        return LogLine("Niveau non valid %s", options.ChangeLevel.Get()), false;

    changesLevel = mission.MissionDef;
    const CharsData_G* played = GetPlayedCharacter();
    if (!options.ChangePerso.IsEmpty())
        return PushLine("PlayLevel %s %s", options.ChangeLevel.Get(), WhoGoesOn(options.ChangePerso));
    if (played) return PushLine("PlayLevel %s %s", options.ChangeLevel.Get(), played->CharName.Get());
    return PushLine("PlayLevel %s", options.ChangeLevel.Get());
}

void MissionManager_G::PushStartAsOtherCharacter(const MissionTemplate_G& mission) {
    LevelAgent_G& level = LevelAgent();
    gData.Cons->PushCommand(StartLine(mission));
    const bool staysBlack = level.keepBlackScreen && mission.WantToKeepBlackScreenBetweenHeistChase();
    if (!staysBlack && !mission.MissionWillUnfade()) PushLine("StartFadeFromBlack");
    level.fadeAfterRtc = fadeInAtActivation = false;
}

void MissionManager_G::StartMission(MissionDef_G& record, bool restart) {
    MissionTemplate_G* mission = GetMissionTemplate(&record);
    if (!mission) return;
    Conditions().CheckOneCondition({ConditionEvent::MissionStarts, &record});
    if (mission->Volume) mission->Volume->BringBack();
    mission->SetUpMission(restart);
    mission->StartMission();
    ScriptMgr().UpdateInterfaceToBeDrawn();
}

// ---- Cutscenes

bool MissionManager_G::LaunchInLevelRTC(const char* cutscene, const char* father, bool fadesIn, const char* before) {
    const LevelData_G* level = CurrentLevel();
    const LevelRtc* declared = *cutscene && level ? level->GetRtc(Name_Z(cutscene)) : nullptr;
    if (!declared) return false;
    const bool hasStrips = declared->kind == LevelRtc::InGame;
    if (hasStrips) PushLine("StartSTRIP"); // the hero can't act while the black bars are there
    if (*before) EXT_NoStackLoadAndPlayRtc(before, level->LevelName, nullptr); // the next cutscene fades in, if need be
    EXT_NoStackLoadAndPlayRtc(cutscene, level->LevelName, father, fadesIn);
    if (hasStrips) PushLine("EndSTRIP"); // not every cutscene removes them
    return true;
}

bool MissionManager_G::PlayCutscene(const MissionOptions::Cutscene& cutscene, bool fadesIn) {
    const LevelData_G* level = CurrentLevel();
    if (cutscene.name.IsEmpty() || !level) return false;
    EXT_NoStackLoadAndPlayRtc(cutscene.name, level->LevelName, cutscene.father, fadesIn);
    return true;
}
