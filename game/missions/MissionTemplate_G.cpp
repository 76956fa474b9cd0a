/*
 * Carries a mission from its volume to its end, with the behaviour that mission types share.
 * SetMissionVolume comes first, because the later steps read Volume, Type and MissionDef from it.
 * SetUpMission places the hero and clears the result, StartMission starts the clock and whatever
 * the volume names, and Update advances the time or a delayed win. MissionSuccess and
 * MissionFailure pass the result to the mission manager, and CleanMission undoes what the mission
 * changed in the level.
 */
#include "MissionTemplate_G.h"
#include "ActiveMissions_G.h"
#include "AnimTools_G.h"
#include "CarryRules_G.h"
#include "Console_Z.h"
#include "DebugSwitches_G.h"
#include "EditorText_G.h"
#include "GlobalInGameDatas_G.h"
#include "IT_BallWalkMove_G.h"
#include "IT_Condition.h"
#include "LevelData_G.h"
#include "LevelManipulator_G.h"
#include "Log_Z.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "Mission_Heist.h"
#include "Phrase.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"

namespace {

using StateVolume = MissionVolumeAgent_G::StateVolume;

// Goes through the missions of all levels, so a win in one level counts for the type everywhere.
bool IsAnyWon(MISSION_TYPE type) {
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        for (const MissionDef_G* mission : level->Advancement.GetMissions())
            if (mission->Id.type == type && mission->IsWon()) return true;
    return false;
}

/// Finds the line ADDTUTORIAL of that page. Pages for a motion controller don't count.
std::optional<EditorLine> FindTutorial(const Node_Z* node, s32 page) {
    // `page` is counted down only on lines that pass the tests before it. For page 1, the first
    // fitting line lowers it to 0 and the second is returned.
    for (const EditorLine& line : EditorLines(node ? node->GetUserDefine() : nullptr))
        if (line.Is(MissionTemplate_G::CommonWords["ADDTUTORIAL"]) && fstricmp(line.Word(3), "WII") && page-- == 0)
            return line;
    return {};
}

/// Makes the hero drop what he carries, and leave the ball that he rides and the volumes that he is in. The reset that
/// follows doesn't do this. The things would then count as in use for ever, and the volumes would believe that he is
/// still inside. Also ends his lean, which would go on after he has left the rope.
void LeaveBehind(PlayerMove_G& hero) {
    DropLoad(&hero);
    hero.LeaveVolumes();
    ClearMixAnim(&hero);
    // The cast holds only while he is on a ball. The handle may be empty even then, hence the test
    // below.
    auto* ball = hero.IsOnBall() ? static_cast<IT_BallWalkMove_G*>(hero.RiddenBall.Get()) : nullptr;
    if (ball) ball->UnSetCreature();
}

} // namespace

// ---- Before it starts

void MissionTemplate_G::SetMissionVolume(MissionVolumeAgent_G* volume) {
    Volume = volume;
    // Without a volume, Type and MissionDef keep their values.
    if (!volume) return;
    Type = volume->GetMissionType();
    // The type always comes from the volume. A definition of another type is logged but still
    // used.
    MissionDef = volume->GetMissionDef();
    if (MissionDef && MissionDef->Id.type != Type)
        LogLine("Type de missions incompatibles entre volume et originmission %s", MissionDef->GetDebugText().Get());
}

bool MissionTemplate_G::MissionCantBeStarted() const {
    // If the mission changes the level, the things that it needs are in that level, and can't be checked here.
    if (!Volume || ScriptMgr().GetLevelData(Volume->Options.ChangeLevel)) return false;
    // HasWhatItNeeds must have a volume; the test above sees to that.
    return !HasWhatItNeeds(*this);
}

// Asks for page 0, 1, 2 and so on until one is missing: with two pages, the search for page 2
// fails and the answer is 2.
s32 MissionTemplate_G::GetNbTutorial() const {
    s32 count = 0;
    while (FindTutorial(GetVolumeNode(), count)) ++count;
    return count;
}

s32 MissionTemplate_G::GetTutorial(s32 page) const {
    const std::optional<EditorLine> line = FindTutorial(GetVolumeNode(), page);
    return line ? line->Int(1) : -1;
}

void MissionTemplate_G::PushTutorial() const {
    // This also holds back TextAfterStart, not just the tutorial pages.
    if (!TutorialInExtraMode() && IsMissionLaunchedFrom() == LAUNCHER::Menu) return;
    if (GetNbTutorial() > 0 && !IsAnyWon(Type)) {
        PushLine("StartFadeFromBlack");
        PushLine("StartTUTORIAL %d", GetNumber());
    }
    // Doesn't depend on earlier wins, unlike the tutorial. Text 0 is valid; only a negative number
    // means none.
    if (Volume && Volume->Options.TextAfterStart >= 0) {
        PushLine("StartFadeFromBlack");
        MissionVolumeAgent_G::PushText(Volume->Options.TextAfterStart);
    }
}

// ---- Lifecycle

void MissionTemplate_G::SetUpMission(bool) {
    PutHeroAtStart();
    Won = SoonToBeCleaned = delayedSuccessStarted = false;
    // Update counts down only a positive time, so -1 means that no win is pending.
    delayedSuccessTime = -1;
    // Comes after PutHeroAtStart, which resets the hero's camera.
    SetFixCamera(0);
}

void MissionTemplate_G::PutHeroAtStart() const {
    const Node_Z* start = Volume ? Volume->GetStartNode() : nullptr;
    PlayerMove_G* mover = HeroMove();
    // Without a start node the hero stays where he is, and keeps what he carries.
    if (!start || !mover) return;
    // Must come before Reset, which would leave the load, the ball and the volumes marked as in
    // use.
    LeaveBehind(*mover);
    mover->Reset();
    mover->PutAt(start->GetWorldTranslation(), start->GetWorldRotation());
    ResetHeroCamera();
    // Makes the start the last checkpoint, so that one from before the mission no longer counts.
    Hero()->SetLastCheckPointPosAndRot(start->GetWorldTranslation(), start->GetWorldRotation());
    // Volume can't be null here, because `start` was taken from it.
    if (Volume->Options.CanTalk) mover->WantGroupDialog(Name_Z("AFTER_START"));
}

void MissionTemplate_G::StartMission() {
    Started = true;
    Won = SoonToBeCleaned = FailureShown = false;
    RunningTime = 0;
    // A mission that isn't played within the level, other than a GLOBAL one, begins with the
    // highest maximum and full health. The maximum is set first, because the health is copied from
    // it.
    if (Type != MISSION_TYPE::GLOBAL && !Missions().IsPlayedInLevel()) {
        PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
        hero.SetHealthMax(PlayerSaveStruct_G::MostHealth);
        hero.Health = hero.HealthMax;
    }
    if (Volume) {
        Volume->ShowStart();
        StartWhatVolumeNames();
    }
    // Called last, so that a type's own code finds the flags, the clock and the missions started
    // along with this one already in place.
    MissionStarted();
}

void MissionTemplate_G::StartWhatVolumeNames() const {
    const Node_Z* node = GetVolumeNode();
    if (!node) return;
    for (const EditorLine& line : EditorLines(node->GetUserDefine())) {
        const MissionDef_G* other =
            line.Is(CommonWords["STARTMISSION"]) ? ScriptMgr().GetMission(nullptr, line.Word(1)) : nullptr;
        MissionVolumeAgent_G* volume = other ? MissionVolumeAgent_G::GetVolumeForMissionDef(*other) : nullptr;
        if (!volume) continue;
        // The mission must be added before it can be looked up. GetMissionOn may still answer
        // null, and then nothing is marked.
        Missions().AddMission(*volume);
        if (MissionTemplate_G* started = Missions().GetMissionOn(*volume)) started->StartedByAnother = true;
    }
    // Only direct children get the message; those without an agent are passed over.
    for (const Node_Z* son = node->GetHeadSon(); son; son = son->GetNext())
        if (Agent_Z* agent = son->GetAgent().Get()) agent->Send(msg_mission_started, agent);
    Volume->HideGroups(false);
}

void MissionTemplate_G::RestartMission() {
    LeftBehind = false;
    // Pushes a command such as "StartMission 7 TRUE" instead of restarting here. A mission without
    // a definition has no number to name, so nothing is pushed.
    if (MissionDef) PushLine("StartMission %d TRUE", MissionDef->GetNumber());
}

void MissionTemplate_G::Update(f32 dt, bool interactionsFrozen) {
    // The clock stands still while a win is pending. With 0.8 seconds left and steps of 0.5, the
    // rest is 0.3 and then -0.2, at which point the win is carried out. As the rest is then no
    // longer positive, this happens once.
    if (delayedSuccessTime > 0) {
        delayedSuccessTime -= dt;
        if (delayedSuccessTime <= 0) MissionSuccess();
    } else if (!interactionsFrozen && !RunningTimePaused && !Missions().RunningTimeFrozen) {
        RunningTime += dt;
        if (MissionDef) MissionDef->CurrentTime = RunningTime;
    }
}

void MissionTemplate_G::MissionSuccess() {
    // Used for both the fade and the delay, so that the win follows when the fade has run its
    // time.
    constexpr f32 FadeTime = 0.8f;
    // This may be called again after the win, because the condition for it may stay true until the mission is removed.
    if (Won && (!MissionDef || MissionDef->IsWon())) return;
    // The first call only starts the fade and returns. When Update calls again after the delay,
    // delayedSuccessStarted lets it pass; without that flag the fade would start over each time.
    if (DelayedSuccess() && !delayedSuccessStarted && Missions().IsPlayedInLevel()) {
        delayedSuccessTime = FadeTime;
        delayedSuccessStarted = true;
        return FadeOut(FadeTime);
    }
    Won = true;
    if (MissionDef) {
        // Recorded before MissionJustWon and CheckUnlock, so that both find the mission already
        // won.
        MissionDef->Now().Won = true;
        Missions().MissionJustWon(*MissionDef);
        ScriptMgr().CheckUnlock(false);
    }
    Missions().MissionSuccess(*this);
}

void MissionTemplate_G::GiveUp() {
    // Set before MissionFailure, so that whatever handles the failure can tell that the player
    // gave up.
    GivenUp = true;
    if (Volume) Volume->AutoStartBlocked = true;
    if (GlobalInGameDatas_G* hud = Hud()) hud->Announce("", 0); // removes the mission's own text from the screen
    MissionFailure(false);
}

void MissionTemplate_G::MissionFailure(bool withMenu) {
    Missions().MissionFailure(*this, withMenu);
    // Giving up counts as a setback, too, since GiveUp comes through here. GetEditedTotalTime
    // reads the difficulty of the same kind, Setback::Mission.
    LevelManipulator_G::Get().AddNewDifficultyEvent(Setback::Mission, GetDifficultyEventValue(),
                                                    GetDifficultyEventTime());
}

void MissionTemplate_G::Announce(Phrase verdict, f32 seconds, s32 points) const {
    const char* name = MissionDef ? MissionDef->GetShownName() : "";
    String_Z<48> pay;
    // The phrase is itself the format for the points, so it is filled in separately and bounded by
    // the size of `pay`.
    if (points > 0) FormatText(pay.Get(), pay.Capacity(), Say(Phrase::PointsWon), points);
    String_Z<192> text;
    // The parts are joined by "~": name, verdict, time, points. Without a name the text begins
    // with the verdict; the time is added only after a win, and the points only if there are some.
    text.Sprintf("%s%s%s", name, *name ? "~" : "", Say(verdict));
    if (Won && GetTimeOfRun() > 0) text.SprintfCat("~%s", MissionDef_G::DisplayTime(GetTimeOfRun()).Get());
    if (points > 0) text.SprintfCat("~%s", pay.Get());
    if (GlobalInGameDatas_G* hud = Hud()) hud->Announce(text, seconds);
}

String_Z<32> MissionTemplate_G::GetFailureCutscene() const {
    // If there is no line RTCFAIL, an empty EditorLine takes its place, so that there is still
    // something to take word 1 from.
    return String_Z<32>(EXT_Getparameter(GetVolumeNode(), CommonWords["RTCFAIL"]).value_or(EditorLine()).Word(1));
}

bool MissionTemplate_G::PlayFailureCutscene() const {
    MissionOptions::Cutscene cutscene;
    cutscene.name.StrCpy(GetFailureCutscene());
    // The cutscene must be declared before it is played. False tells the caller that none is
    // playing, be it because of the debug switch, a missing declaration or a failed start.
    return !gDebug.CheatNoRtc && ScriptMgr().GetLevelRtc(cutscene.name) && MissionManager_G::PlayCutscene(cutscene);
}

void MissionTemplate_G::CleanMission() {
    // This and the next two steps also apply to a mission without a volume, so they stand before
    // the test.
    Conditions().CheckOneCondition({ConditionEvent::MissionEnds, MissionDef});
    // The freeze is one flag for all missions. If it stayed set, the clocks of the others would
    // stand still after this one has ended.
    FreezeAllMissionsRunningTime(false);
    DestroySoundAgent();
    if (!Volume) return;
    ReleaseFixCamera();
    Volume->StartVolumeWin(false);
    PutLinksBack();
}

void MissionTemplate_G::PutLinksBack() const {
    if (!Volume) return;
    // Reverses the state during the mission: links that it had shown are hidden again, and those
    // that it had hidden are shown.
    Volume->HideLinksOf(StateVolume::MissionUnHide, true);
    Volume->HideLinksOf(StateVolume::MissionHide, false);
}

// ---- After its end

MENU_TYPE MissionTemplate_G::GetMissionSuccessMenu() const {
    // NbTimesWon must not yet include this win, or the first win would go unnoticed. If both
    // options are set, LevelSuccess comes before GameWon.
    const bool isFirstWin = Volume && MissionDef && MissionDef->NbTimesWon == 0;
    if (isFirstWin && Volume->Options.LevelSuccess) return MENU_TYPE::LevelSuccess;
    return isFirstWin && Volume->Options.GameWon ? MENU_TYPE::GameWon : MENU_TYPE::MissionSuccess;
}

MissionDef_G* MissionTemplate_G::GetIfItHasStart() const {
    return Volume && Volume->GetStartNode() ? MissionDef : nullptr;
}

MissionDestination_G MissionTemplate_G::GetDestination() const {
    if (!Volume) return {};
    const MissionOptions& options = Volume->Options;
    // After a win, the success destination counts only if it names a level; otherwise the ordinary
    // destination is used, as after a failure.
    return (Won || WinCounted) && !options.SuccessDestination.level.IsEmpty() ? options.SuccessDestination
                                                                              : options.Destination;
}

bool MissionTemplate_G::MovesHeroAtEnd() const {
    return !GetDestination().level.IsEmpty() || (Volume && !Volume->Options.EndNode.IsEmpty());
}

// ---- Events and questions

void MissionTemplate_G::RtcStarted(const Name_Z&) {
    // The cutscene's name doesn't matter: the links are hidden for each one, and RtcShut shows
    // them again.
    if (!Volume) return;
    Volume->HideLinksOf(StateVolume::HideByRtc, true);
    MissionVolumeAgent_G::CheckAnims();
}

void MissionTemplate_G::RtcShut(const Name_Z&) {
    if (!Volume) return;
    Volume->HideLinksOf(StateVolume::HideByRtc, false);
    MissionVolumeAgent_G::CheckAnims();
}

bool MissionTemplate_G::IsMissionSmello() const { return Volume && Volume->Options.MissionInSmello; }

// The answer for a mission without a goal. `out` is set to zero even so, but means nothing when
// the result is false.
bool MissionTemplate_G::GetMissionSmelloObjectif(Vec3f& out) const {
    out = VEC3F_NULL;
    return false;
}

LAUNCHER MissionTemplate_G::IsMissionLaunchedFrom() { return GetMissionLaunchedFrom(); }

// ---- Time

f32 MissionTemplate_G::GetEditedTotalTime() const {
    constexpr f32 TimeWithoutVolume = 60, SetbackThatDoubles = 200;
    const f32 allowed = Volume ? Volume->GetTotalTime() : TimeWithoutVolume;
    // The allowed time grows with the difficulty measured from failed missions: from 60, a
    // difficulty of 100 makes 90, and 200 makes 120.
    return allowed * (1 + LevelManipulator_G::Get().GetDifficulty(Setback::Mission) / SetbackThatDoubles);
}

// Answers 0 if the volume sets no time. Without a volume, the default of GetEditedTotalTime
// applies instead.
f32 MissionTemplate_G::GetTimeLimit() const { return Volume && !Volume->SetsTime() ? 0 : GetEditedTotalTime(); }

void MissionTemplate_G::FreezeAllMissionsRunningTime(bool freeze) { Missions().RunningTimeFrozen = freeze; }

void MissionTemplate_G::AddTimeToHeist() const {
    // Does nothing unless a heist is active and this mission has a volume to take the time from.
    if (Mission_Heist* heist = Missions().GetActive<Mission_Heist>(); heist && Volume)
        heist->AddTime(Volume->GetAddedTime());
}
