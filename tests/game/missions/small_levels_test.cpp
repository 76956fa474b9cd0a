// Missions in small levels, such as a level author might write.
#include "Anim_G.h"
#include "CameraMove_G.h"
#include "Flags_G.h"
#include "HFog_Z.h"
#include "IT_BallWalk_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "MissionPlay.h"
#include "NodeTools_G.h"
#include "OwnShed.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "States_G.h"

namespace {

constexpr char Ground[] = R"(level SHED
light SUN towards 0 1 0
  node SUB_ROOT
    floor FLOOR size 16 16 picture CARD
      solid box size 16 1 16 at 0 -0.5 0
    node Plot1 at 0 0 -3
    node Start_Base at 0 0.5 0
    thing CRATE1 is CRATE at 0 0 -1
    thing YARN1 is YARN at -4 0 -4
)";

/// Declares missions for the small levels, and opens most of them. In the cutscenes, the player keeps control.
constexpr char Rules[] = R"(
AddMISSION SHED MISSION_CHASE1
AddMISSION SHED MISSION_MINIGAME2
AddMISSION SHED MISSION_MINIGAME3
AddMISSION SHED MISSION_MINIGAME4
UnlockNeed MISSION SHED MISSION_CHASE1 ALWAYS
UnlockNeed MISSION SHED MISSION_MINIGAME2 ALWAYS
AddMISSION SHED MISSION_TIMECOUNT1
AddMISSION SHED MISSION_TIMECOUNT2
AddMISSION SHED MISSION_TIMECOUNT3
AddMISSION SHED MISSION_HEIST1
AddMISSION SHED MISSION_CONTAINER1
AddMISSION SHED MISSION_CONTAINER2
AddMISSION SHED MISSION_GOTO1
AddMISSION SHED MISSION_CHECK1
UnlockNeed MISSION SHED MISSION_TIMECOUNT1 ALWAYS
UnlockNeed MISSION SHED MISSION_TIMECOUNT2 ALWAYS
UnlockNeed MISSION SHED MISSION_TIMECOUNT3 ALWAYS
UnlockNeed MISSION SHED MISSION_HEIST1 ALWAYS
UnlockNeed MISSION SHED MISSION_MINIGAME3 MISSION SHED MISSION_HEIST1
UnlockNeed MISSION SHED MISSION_MINIGAME4 MISSION SHED MISSION_CONTAINER1
UnlockNeed MISSION SHED MISSION_CONTAINER1 ALWAYS
UnlockNeed MISSION SHED MISSION_CONTAINER2 ALWAYS
AddRTC SHED ADVICE INGAMEACTIVPLAYER NOCHECK
AddRTC SHED ONWARDS INGAMEACTIVPLAYER NOCHECK
)";

struct Case {
    const char* name;
    const char* mission;
    const char* lines; ///< added to the scene after the mission's volume
    bool (*isPlayed)(MissionPlay&);
};
void PrintTo(const Case& row, std::ostream* out) { *out << row.name; }

bool Win(MissionPlay& mission) { return mission.play.Run(std::string("WinCurrentMission ") + mission.missionName); }
MissionDef_G& Other(const char* mission) { return *ScriptMgr().GetMission("SHED", mission); }
bool IsUp(const char* gate) { return Place(gate).Where().y > 0.99f; }
bool IsFilmedAsEver() { return MissionTemplate_G::HeroCamera()->GetMode() == CameraCommand::BackToGame; }

/// Walks him into that volume, or onto that thing.
bool GoTo(MissionPlay& mission, const char* place) {
    mission.nib.PutAt(Place(place) + Vec3f(0.4f, -0.1f, 0), VEC3F_LEFT);
    mission.nib.SteerTo(place);
    return mission.play.Seconds(1) && mission.GoOn();
}
bool IsCutscenePlaying() { return RtcScriptAgent_G::IsPlayingRtc; }
bool IsFilmedFrom(const Vec3f& place) { return (MissionTemplate_G::HeroCamera()->GetEye() - place).GetNorm() < 0.1f; }

/// Wins the mission, whose only part is MISSION_MINIGAME1, and finds the hero at the START of the one that it opens.
bool StartsTheNextAtItsEnd(MissionPlay& mission) {
    const auto isNext = [](const MissionTemplate_G* each) {
        return each->Started && each->Volume && each->Volume->Options.AutoStart;
    };
    return mission.Start() && GoTo(mission, "MISSION_MINIGAME1") &&
           mission.play.Run("WinCurrentMission MISSION_MINIGAME1") && mission.UntilMenu(MENU_TYPE::MissionSuccess) &&
           mission.GoOn() && mission.play.Seconds(1) && std::ranges::any_of(Missions().GetMissions(), isNext) &&
           mission.nib.IsNear("START")();
}

constexpr Case Cases[] = {
    {"CutscenesThatLeaveTheirStrips", "MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;RTCSTART THIRST;RTCBEFORECLOSE THIRST;RTCAFTERCLOSE THIRST)",
     [](MissionPlay& mission) {
         return mission.Start() && mission.play.Until([&] { return mission.IsHandedBack(); }, 60) && Win(mission) &&
                mission.GoOn(10);
     }},
    {"AStartForAHeroWhoCarriesAThing", "MISSION_MINIGAME1", R"(
      node START at 2 -0.1 0)",
     [](MissionPlay& mission) {
         constexpr f32 Lies = 0.03f;
         mission.nib.PutAt(Place("CRATE1") + Vec3f(0, 0, -0.15f));
         mission.nib.Press(Pad::X);
         if (!mission.play.Until(mission.nib.Carries("CRATE1"))) return false;
         mission.nib.SteerTo(mission.missionName);
         if (!mission.play.Until([&] { return mission.IsActive(); })) return false;
         mission.nib.PutAt(Place("CRATE1") + Vec3f(0, 0, -1)); // the crate falls in front of him
         return mission.play.Seconds(1) && Abs(Place("CRATE1").Where().y) < Lies;
     }},
    {"AStartForAHeroOnABall", "MISSION_MINIGAME1", R"(
      node START at 2 -0.1 0)",
     [](MissionPlay& mission) {
         const IT_BallWalk_G* ball = mission.nib.Mover().ForcePlayerOnNearestBall();
         if (!ball || !mission.play.Until(mission.nib.IsIn(State::BALLWALKING)) || !mission.play.Frames(3))
             return false;
         mission.Volume().StartMission(true);
         return mission.UntilStarted() && mission.play.Until([=] { return ball->GetMover()->IsFree(); });
     }},
    {"AStartForAHeroWhoIsDying", "MISSION_MINIGAME1", R"(
      node START at 2 -0.1 0)",
     [](MissionPlay& mission) {
         const PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
         const s32 lives = hero.Lives;
         ScriptMgr().PlayerSave.Health = 0;
         mission.nib.Mover().ForceCurrentState(State::IMPACTFALL);
         mission.Volume().StartMission(true);
         return mission.UntilStarted() && mission.play.Until([&] { return hero.Lives < lives; }) && mission.GoOn() &&
                hero.IsPlayerFullHealth() && mission.nib.Mover().DeathCause != DeathCause::Drowned;
     }},
    {"AVolumeIntoWhichAHitThrowsADyingHero", "MISSION_MINIGAME1", "",
     [](MissionPlay& mission) {
         PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
         const s32 lives = hero.Lives;
         hero.Health = 1;
         mission.nib.PutAt(Place(mission.missionName) + Vec3f(0.4f, -0.1f, 0), VEC3F_RIGHT);
         mission.nib.Mover().EventFlags |= CreatureEvent::Blow;
         mission.nib.Mover().ImpactDamage = 1;
         mission.nib.Mover().ImpactVector = VEC3F_RIGHT;
         if (!mission.play.Until([&] { return mission.nib.DistanceTo(mission.missionName) < 0.1f; })) return false;
         if (hero.Health > 0 || !mission.play.Until([&] { return hero.Lives < lives; }) || !mission.GoOn())
             return false;
         return mission.Record().NbTimesPlayed == 0 && mission.Start();
     }},
    {"AStartInItsOwnVolume", "MISSION_TIMECOUNT1", R"(
      node START at 0 -0.1 0
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         return mission.Start() && mission.play.Seconds(2) && mission.Running()->GetMissionRunningTime() > 1;
     }},
    {"ACourseFarFromItsStart", "MISSION_TIMECOUNT1", R"(
      text AUTOSTART;ENDSOUTSIDE COURSE
      volume COURSE size 6 2 2 agent VolumeAgent_Z
      volume FINISH at 2 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         if (!mission.UntilStarted() || !mission.play.Seconds(2) || mission.Record().NbTimesPlayed != 1) return false;
         mission.nib.PutAt({0, 0, 0});
         return mission.nib.WalkTo({0, 0, -2}) &&
                mission.play.Until([&] { return mission.Record().NbTimesPlayed == 2; });
     }},
    {"AHeistThatRunsOutOfTime", "MISSION_HEIST1", R"( float 0 1
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         if (!mission.Start() || !mission.UntilLost(30) || !mission.GoOn()) return false;
         mission.nib.Press(Pad::Start);
         return mission.UntilMenu(MENU_TYPE::Pause) && mission.menu.Choose("Resume") && mission.GoOn() &&
                mission.Start();
     }},
    {"ALossThatIsFollowedByAQuestion", "MISSION_MINIGAME1", R"(
      text ASKFORSAVEAFTER)",
     [](MissionPlay& mission) {
         return mission.Start() && mission.play.Run("LoseCurrentMission") && mission.UntilLost() &&
                mission.menu.Choose("Continue") && mission.play.Until([&] { return mission.IsHandedBack(); }) &&
                !mission.play.Until(MenuPlayer::IsOpen, 60);
     }},
    {"AFixedCamera", "MISSION_MINIGAME1", R"(
      node CAMERA_POS at 0 1 -2
      node CAMERA_TARGET at 0 0 0)",
     [](MissionPlay& mission) {
         for (const char* end : {"LoseCurrentMission", "WinCurrentMission"}) {
             if (!mission.Start() || !mission.play.Frames(3) || IsFilmedAsEver()) return false;
             if (!mission.play.Run(end) || !mission.play.Until(MenuPlayer::IsOpen) || !mission.GoOn()) return false;
             if (!IsFilmedAsEver()) return false;
         }
         return true;
     }},
    {"ThingsThatAreAlreadyCollected", "MISSION_COLLECT1", R"(
      thing PEA1 is PEA at 2 0 0
      thing PEA2 is PEA at 3 0 0)",
     [](MissionPlay& mission) {
         for (const char* prize : {"PEA1", "PEA2"}) {
             mission.nib.PutAt(Place(prize) + Vec3f(0, -0.1f, 0));
             if (!mission.play.Until([=] { return IT_COLLECT_G::GetCollect(FindNode(prize))->IsCollected(); }))
                 return false;
         }
         return mission.WalkIn() && mission.UntilWon();
     }},
    {"AHeistThatRestartsAfterAThingWasCollected", "MISSION_HEIST1", R"(
      volume MISSION_COLLECT1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        thing PEA1 is PEA at 1 0 0
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         const auto collect = [&] { return GoTo(mission, "MISSION_COLLECT1") && GoTo(mission, "PEA1"); };
         if (!mission.Start() || !collect() || !mission.Die() || !mission.Settle() || !collect()) return false;
         if (!mission.play.Run("LoseCurrentMission") || !mission.UntilLost() || !mission.menu.Choose("Again"))
             return false;
         return mission.Settle() && collect() && GoTo(mission, "MISSION_GOTO1") && GoTo(mission, "THERE") &&
                mission.UntilWon();
     }},
    {"AMissionThatWaitsForAnother", "MISSION_MINIGAME1", R"(
      text PREVENTSTART MISSION_COLLECT1
    volume MISSION_COLLECT1 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      thing PEA1 is PEA at 1 0 0)",
     [](MissionPlay& mission) {
         const auto waits = [&] { return mission.Volume().IsPrevented(); };
         if (!GoTo(mission, "MISSION_COLLECT1") || !waits()) return false;
         if (!mission.play.Run("LoseCurrentMission") || !mission.UntilLost() || !mission.menu.Choose("Again"))
             return false;
         if (mission.play.Until([&] { return !waits(); }, 60)) return false;
         if (!mission.play.Run("LoseCurrentMission") || !mission.UntilLost() || !mission.GoOn() || waits())
             return false;
         return GoTo(mission, "PEA1") && !waits() && mission.Start();
     }},
    {"AMissionWithinAnotherBothWithCameras", "MISSION_MINIGAME1", R"(
      node CAMERA_POS at 0 1 -2
      node CAMERA_TARGET at 0 0 0
    volume MISSION_MINIGAME2 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      node CAMERA_POS#2 at 0 1 -3
      node CAMERA_TARGET#2 at 0 0 0)",
     [](MissionPlay& mission) {
         const Vec3f own(0, 1.1f, -2), others(2, 1.1f, -3);
         return mission.Start() && mission.play.Frames(3) && IsFilmedFrom(own) && GoTo(mission, "MISSION_MINIGAME2") &&
                IsFilmedFrom(others) && mission.play.Run("WinCurrentMission MISSION_MINIGAME2") &&
                mission.play.Frames(3) && mission.GoOn() && mission.play.Frames(3) && IsFilmedFrom(own) &&
                Win(mission) && mission.GoOn() && IsFilmedAsEver();
     }},
    {"AMissionWithACameraThatRestartsWhileALaterOneRuns", "MISSION_MINIGAME1", R"(
      node CAMERA_POS at 0 1 -2
      node CAMERA_TARGET at 0 0 0
    volume MISSION_MINIGAME2 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      node CAMERA_POS#2 at 0 1 -3
      node CAMERA_TARGET#2 at 0 0 0)",
     [](MissionPlay& mission) {
         const Vec3f own(0, 1.1f, -2), others(2, 1.1f, -3);
         if (!mission.Start() || !GoTo(mission, "MISSION_MINIGAME2") || !IsFilmedFrom(others)) return false;
         mission.Running()->MissionFailure(true);
         return mission.UntilLost() && mission.menu.Choose("Again") && mission.play.Seconds(1) && IsFilmedFrom(own) &&
                Win(mission) && mission.play.Frames(3) && mission.GoOn() && mission.play.Frames(3) &&
                IsFilmedFrom(others);
     }},
    {"ACollectingMissionThatHidesThings", "MISSION_COLLECT1", R"(
      volume MISSIONHIDE size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 CRATE1
      thing PEA1 is PEA at 2 0 0)",
     [](MissionPlay& mission) {
         return mission.Start() && IsHidden("CRATE1") && GoTo(mission, "PEA1") && !IsHidden("CRATE1");
     }},
    {"AChaseThatHidesThings", "MISSION_CHASE1", R"(
      text RTCSTART THIRST
      volume MISSIONHIDE size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 CRATE1
      volume HIDEBYRTC size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 YARN1
      volume HOME at 2 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         return mission.Start() && IsHidden("CRATE1") && IsHidden("YARN1") && GoTo(mission, "HOME") &&
                !IsHidden("CRATE1") && !IsHidden("YARN1");
     }},
    {"AMissionThatStartsByItselfAndIsGivenUp", "MISSION_MINIGAME1", R"(
      text AUTOSTART)",
     [](MissionPlay& mission) {
         if (!mission.UntilStarted()) return false;
         mission.Running()->GiveUp();
         return mission.GoOn() && mission.play.Seconds(1) && !mission.Running() && mission.play.GoTo("SHED") &&
                mission.UntilStarted();
     }},
    {"AThingThatComesBackWhenTheMissionRestarts", "MISSION_SWITCH1", R"(
      text DONTASKFORSAVE;STARTEVENIFWON;SWITCH_CARRYOBJECT;HIDECARRYINGWHENSUCCESS
      volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
      node TURNED at -2 -0.1 0 turned 0 90 0
        thing CRATE2 is CRATE
          text FLY)",
     [](MissionPlay& mission) {
         Node_Z& crate = *FindNode("CRATE2");
         const Vec3f place = crate.GetWorldTranslation(), front = crate.GetWorldRotation() * VEC3F_FRONT;
         if (!mission.Start()) return false;
         mission.nib.PutAt(Place("CRATE2") + Vec3f(0, 0, -0.15f));
         mission.nib.Press(Pad::X);
         if (!mission.play.Until(mission.nib.Carries("CRATE2"))) return false;
         mission.nib.SteerTo("THERE");
         if (!mission.UntilWon() || !mission.GoOn() || !mission.play.Seconds(2) || !mission.Start()) return false;
         return IsShown(&crate) && crate.GetObjectDatas()->GetDfltColor().a == 1 &&
                (crate.GetWorldTranslation() - place).GetNorm() < 0.01f &&
                crate.GetWorldRotation() * VEC3F_FRONT * front > 0.99f;
     }},
    {"PartsOfAContainerThatWaitInSight", "MISSION_CONTAINER1", R"(
      text DONTASKFORSAVE;STARTEVENIFWON
      volume MISSION_GOTO1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
      volume MISSION_COLLECT1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        thing PEA1 is PEA at -1 0 0)",
     [](MissionPlay& mission) {
         for (s32 time = 0; time < 2; ++time) {
             if (!mission.Start()) return false;
             for (const char* place : {"MISSION_GOTO1", "THERE", "MISSION_COLLECT1", "PEA1"}) {
                 if (!GoTo(mission, place)) return false;
             }
             if (!mission.play.Until([&] { return !mission.Running(); })) return false;
         }
         return true;
     }},
    {"APlaceToSeeBeforeTheNextMission", "MISSION_CONTAINER1", R"(
      text DONTASKFORSAVE;SUCCESSIVEOPEN
      volume MISSION_CHECK1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at -1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         if (!mission.Start()) return false;
         for (const char* place : {"MISSION_CHECK1", "MISSION_GOTO1", "THERE"}) {
             mission.nib.PutAt(Place(place) + Vec3f(0.4f, -0.1f, 0), VEC3F_LEFT);
             mission.nib.SteerTo(place);
             if (!mission.play.Seconds(1) || !mission.GoOn()) return false;
         }
         return mission.Record().IsWon();
     }},
    {"APartOfAContainerThatStartsByItselfAndIsLost", "MISSION_CONTAINER1", R"(
      text AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE)",
     [](MissionPlay& mission) {
         const auto isLostAndBeginsAgain = [&] {
             return mission.play.Run("LoseCurrentMission") && mission.UntilLost() && mission.GoOn() &&
                    mission.play.Until([] { return IsMissionActive(Other("MISSION_MINIGAME1")); });
         };
         return mission.Start() && isLostAndBeginsAgain() && isLostAndBeginsAgain();
     }},
    {"ARaceBesideTwoThatStartByThemselves", "MISSION_TIMECOUNT1", R"(
      text ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_TIMECOUNT2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTART;ENDSOUTSIDE COURSE
      volume COURSE#2 size 20 2 20 agent VolumeAgent_Z
      volume FINISH#2 at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_TIMECOUNT3 at 3 0.1 -3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTARTIFNOTWON;ENDSOUTSIDE COURSE
      volume COURSE#3 size 20 2 20 agent VolumeAgent_Z
      volume FINISH#3 at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         const MissionDef_G &second = Other("MISSION_TIMECOUNT2"), &third = Other("MISSION_TIMECOUNT3");
         if (!mission.play.Seconds(2) || second.NbTimesPlayed != 1 || third.NbTimesPlayed != 1) return false;
         if (!mission.Start() || !mission.play.Seconds(2) || !mission.Running()) return false;
         return mission.Running()->GetMissionRunningTime() > 1 && IsMissionActive(second) && IsMissionActive(third);
     }},
    {"ARaceThatStartsAnotherMission", "MISSION_TIMECOUNT1", R"(
      text STARTMISSION MISSION_MINIGAME2;ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_MINIGAME2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
    volume MISSION_MINIGAME1 at 3 0.1 -3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         if (!mission.Start() || !mission.play.Seconds(1) || !mission.Running()) return false;
         return IsMissionActive(Other("MISSION_MINIGAME2")) && GoTo(mission, "MISSION_MINIGAME1") && !mission.Running();
     }},
    {"ARaceThatStartsAnotherWhichTheHeroThenStartsHimself", "MISSION_TIMECOUNT1", R"(
      text STARTMISSION MISSION_TIMECOUNT2;ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_TIMECOUNT2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      volume FINISH#2 at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         if (!mission.Start() || !mission.play.Seconds(1) || !mission.Running()) return false;
         return IsMissionActive(Other("MISSION_TIMECOUNT2")) && GoTo(mission, "MISSION_TIMECOUNT2") &&
                !mission.Running();
     }},
    {"ARaceBesideAMissionWhoseWinStartsTheNext", "MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;IFWONSTARTMISSION SHED MISSION_MINIGAME2
    volume MISSION_MINIGAME2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
    volume MISSION_TIMECOUNT1 at -2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 2 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         return mission.Start() && GoTo(mission, "MISSION_TIMECOUNT1") && Win(mission) && mission.GoOn() &&
                mission.play.Seconds(1) && IsMissionActive(Other("MISSION_MINIGAME2")) &&
                IsMissionActive(Other("MISSION_TIMECOUNT1"));
     }},
    {"ARaceBesideAContainerThatIsWon", "MISSION_TIMECOUNT1", R"(
      text ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_CONTAINER1 at -2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text DONTASKFORSAVE;SUCCESSIVEOPEN;AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME1 at 0 0 2 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
      volume MISSION_COLLECT1 at 0 0 -2 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        thing PEA1 is PEA at -1 0 0)",
     [](MissionPlay& mission) {
         return GoTo(mission, "MISSION_CONTAINER1") && mission.Start() &&
                mission.play.Run("WinCurrentMission MISSION_MINIGAME1") && mission.GoOn() && GoTo(mission, "PEA1") &&
                Other("MISSION_CONTAINER1").IsWon() && mission.play.Seconds(1) && mission.Running();
     }},
    {"ALostPartOfTheSecondOfTwoContainers", "MISSION_CONTAINER1", R"(
      text AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
    volume MISSION_CONTAINER2 at -2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME2 at 0 0 2 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE)",
     [](MissionPlay& mission) {
         const auto isActive = [] { return IsMissionActive(Other("MISSION_MINIGAME2")); };
         return mission.Start() && GoTo(mission, "MISSION_CONTAINER2") && isActive() &&
                mission.play.Run("LoseCurrentMission") && mission.UntilLost() && mission.GoOn() &&
                mission.play.Until(isActive);
     }},
    {"ASwitchOfAHeistWhoseEndHeIsInWhenItStarts", "MISSION_HEIST1", R"(
      text DONTASKFORSAVE
      volume MISSION_SWITCH1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text SWITCH_ENTER;DONTASKFORSAVE
        volume THERE size 1.4 0.2 1.4 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) { return mission.Start() && GoTo(mission, "MISSION_SWITCH1") && mission.UntilWon(); }},
    {"ACollectingStationOfAHeistThatWasWonBeforeADeath", "MISSION_HEIST1", R"(
      text DONTASKFORSAVE
      volume MISSION_COLLECT1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE;RTCAFTERCLOSE THIRST
        thing PEA1 is PEA at 1 0 0
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    thing PEA2 is PEA at 0 0 3)",
     [](MissionPlay& mission) {
         const auto collect = [&] { return GoTo(mission, "MISSION_COLLECT1") && GoTo(mission, "PEA1"); };
         if (!mission.Start() || !collect() || !mission.Die()) return false;
         if (mission.play.Until(IsCutscenePlaying, 300)) return ADD_FAILURE() << "after the death", false;
         if (!mission.Settle() || !collect()) return false;
         if (!GoTo(mission, "MISSION_GOTO1") || !GoTo(mission, "THERE") || !mission.Record().IsWon()) return false;
         return GoTo(mission, "PEA2") && !Other("MISSION_COLLECT1").IsWon();
     }},
    {"ACollectingMissionWhoseWinIsForgottenWhenTheLevelIsReset", "MISSION_COLLECT1", R"(
      text DONTASKFORSAVE;RESETMISSIONNOTWON MISSION_CHECK1
      thing PEA1 is PEA at 1 0 0)",
     [](MissionPlay& mission) {
         if (!mission.Start() || !GoTo(mission, "PEA1") || !mission.Record().IsWon()) return false;
         if (!mission.ResetGame() || !mission.Settle() || mission.Record().IsWon()) return false;
         return GoTo(mission, "PEA1") && mission.Record().IsWon();
     }},
    {"ACounterThatStartsAgainWhenTheLevelIsReset", "MISSION_COLLECT1", R"(
      thing PEA1 is PEA at 1 0 0
      thing PEA2 is PEA at 2 0 0)",
     [](MissionPlay& mission) {
         const auto shows = [](const std::string& count) {
             return MissionTemplate_G::HeroHud()->collect.GetText() == count;
         };
         return mission.Start() && GoTo(mission, "PEA1") && shows("1/2") && mission.ResetGame() && mission.Settle() &&
                shows("0/2");
     }},
    {"AMissionThatWaitsForAWinThatIsSavedAndRepeated", "MISSION_TIMECOUNT1", R"(
      text ASKFORSAVE;IFWONINCREASEMISSIONNBTIME 2 SHED MISSION_MINIGAME2
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_MINIGAME2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text STARTWHENNBTIME 2)",
     [](MissionPlay& mission) {
         const auto isIdle = [] { return !MemoryCard().IsBusy(); };
         const auto winsAndChooses = [&](const char* line) {
             return Win(mission) && mission.UntilMenu(MENU_TYPE::MissionSuccess) && mission.menu.Choose(line);
         };
         if (!mission.Start() || !winsAndChooses("Save") || !mission.play.Until(isIdle)) return false;
         if (!mission.menu.UntilOpen() || !mission.menu.Choose("Back") || !mission.menu.Choose("Again")) return false;
         if (!mission.UntilStarted() || !winsAndChooses("Again") || !mission.UntilStarted()) return false;
         mission.Running()->GiveUp();
         if (!mission.GoOn() || Other("MISSION_MINIGAME2").NbTimesPlayed != 2) return false;
         if (!mission.play.Run("Load") || !mission.play.Until(isIdle) || !mission.GoOn()) return false;
         return GoTo(mission, "MISSION_MINIGAME2") && IsMissionActive(Other("MISSION_MINIGAME2"));
     }},
    {"AHeistThatMovesHimBeforeTheNextMissionStarts", "MISSION_HEIST1", R"(
      text DUMMYEND AWAY
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
    node AWAY at -3 0 3
    volume MISSION_MINIGAME3 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTART
      node START at 0 -0.1 0)",
     StartsTheNextAtItsEnd},
    {"AHeistThatSaysInTheNextLevelWhatItHasOpened", "MISSION_HEIST1", R"(
      text ASKFORSAVEAFTER;DESTINATIONLEVEL GARDEN NIB SHED
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE)",
     [](MissionPlay& mission) {
         for (const char* line :
              {"UnlockNeed MISSION SHED MISSION_GOTO1 MISSION SHED MISSION_HEIST1",
               "UnlockTT 650 MISSION SHED MISSION_GOTO1", "UnlockNeed MISSION SHED MISSION_CHECK1 LEVEL GARDEN",
               "UnlockTT 929 MISSION SHED MISSION_CHECK1"})
             if (!mission.play.Run(line)) return false;
         if (!mission.Start() || !GoTo(mission, "MISSION_MINIGAME1")) return false;
         if (!mission.play.Run("WinCurrentMission MISSION_MINIGAME1")) return false;
         if (!mission.UntilMenu(MENU_TYPE::MissionSuccess)) return false;
         mission.play.Look("heist_saves");
         return CurrentLevel()->LevelName.Get() == std::string("GARDEN") && mission.menu.Choose("Continue") &&
                mission.UntilMenu(MENU_TYPE::TextInfos) && mission.menu.GoAhead() &&
                !mission.play.Until(MenuPlayer::IsOpen, 60);
     }},
    {"AContainerThatMovesHimBeforeTheNextMissionStarts", "MISSION_CONTAINER1", R"(
      text DUMMYEND AWAY
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
    node AWAY at -3 0 3
    volume MISSION_MINIGAME4 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTART
      node START at 0 -0.1 0)",
     StartsTheNextAtItsEnd},
    {"AHeistWhoseSecondMissionEndsWithADeath", "MISSION_HEIST1", R"(
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         if (!mission.Start() || !GoTo(mission, "MISSION_MINIGAME1")) return false;
         if (!mission.play.Run("WinCurrentMission MISSION_MINIGAME1") || !GoTo(mission, "MISSION_GOTO1")) return false;
         return IsMissionActive(Other("MISSION_GOTO1")) && mission.Die() && mission.Settle() &&
                GoTo(mission, "THERE") && !Other("MISSION_GOTO1").IsWon() && mission.IsActive();
     }},
    {"AChaseWithoutAStart", "MISSION_CHASE1", R"(
      node KILL at 0 0 -1
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)",
     [](MissionPlay& mission) {
         const s32 lives = ScriptMgr().PlayerSave.Lives;
         if (!mission.Start()) return false;
         mission.nib.PutAt(Place("KILL") + Vec3f(0, 0.1f, -0.5f));
         return mission.play.Until([=] { return ScriptMgr().PlayerSave.Lives < lives; }) && mission.Settle() &&
                mission.play.Seconds(3) && ScriptMgr().PlayerSave.Lives == lives - 1 &&
                mission.nib.IsNear(mission.missionName, 0.3f)() && GoTo(mission, "HOME") && mission.Record().IsWon();
     }},
    {"AChaseWhoseCutsceneEndsWhileHeHangsFromATrapeze", "MISSION_CHASE1", R"(
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    box STEP at 2 0.2 0 size 0.4 0.4 0.4 picture CARD
    pole TRAPEZE at 2.65 0.65 0 from 0 0 -0.3 to 0 0 0.3 radius 0.008 picture CARD)",
     [](MissionPlay& mission) {
         if (!mission.Start()) return false;
         mission.nib.PutAt(Place("STEP") + Vec3f(0, 0.2f, 0), VEC3F_RIGHT);
         mission.nib.Steer(VEC3F_RIGHT);
         mission.nib.Press(Pad::A);
         mission.play.Seconds(0.2f);
         mission.nib.Hold(Pad::X);
         if (!mission.play.Until(mission.nib.IsIn(State::POLELOOP), 60)) return ADD_FAILURE() << "not caught", false;
         mission.nib.LetGo();
         if (!mission.play.Run("StackPlayRtc SHED ONWARDS") || !mission.play.Until(RtcScriptAgent_G::GetPlaying))
             return false;
         mission.nib.Agent().SetAnim(Anim::Idle, 0); // as if the cutscene had posed him
         RtcScriptAgent_G::GetPlaying()->End();
         mission.nib.Press(Pad::A);
         return mission.play.Until(mission.nib.IsIn(State::POLEJUMP), 60) && mission.nib.Rest() &&
                GoTo(mission, "HOME") && mission.Record().IsWon();
     }},
    {"AnEndThatTurnsHimWhileHeRuns", "MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;DUMMYEND TURNED
    node TURNED at -3 0 3 turned 0 90 0)",
     [](MissionPlay& mission) {
         if (!mission.Start()) return false;
         mission.nib.Steer(VEC3F_FRONT);
         if (!mission.play.Seconds(0.5f)) return false;
         mission.nib.LetGo();
         if (!mission.play.Frames(2) || !Win(mission) || !mission.GoOn() || !mission.play.Seconds(1)) return false;
         const Vec3f front = FindNode("TURNED")->GetWorldRotation() * VEC3F_FRONT;
         return mission.nib.IsNear("TURNED")() && mission.nib.Front() * front > 0.99f;
     }},
    {"AMissionThatEndsDuringACutsceneThatHidesThings", "MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;RTCBEFORECLOSE ADVICE
      volume HIDEBYRTC size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 CRATE1 link 1 YARN1
      volume MISSIONUNHIDE size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 YARN1)",
     [](MissionPlay& mission) {
         if (!mission.Start() || !Win(mission) || !mission.play.Until(IsCutscenePlaying)) return false;
         if (!mission.play.Until([&] { return !mission.Running(); }, 20) || !IsHidden("CRATE1")) return false;
         return mission.play.Until([] { return !IsCutscenePlaying(); }) && mission.play.Frames(3) &&
                !IsHidden("CRATE1") && IsHidden("YARN1");
     }},
    {"AGateThatRisesWithTheMission", "MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;STARTEVENIFWON
    box GATE at 3 0 3 size 0.1 0.1 0.1 picture CARD
      text CONDITION_OBJECT;STARTANIM_M_RUNNING MISSION_MINIGAME1
      animation 0.5 once
        key 0.5 moved 0 1 0)",
     [](MissionPlay& mission) {
         for (s32 time = 0; time < 2; ++time) {
             if (!mission.Start() || !mission.play.Until([] { return !IsUp("GATE"); }) || !mission.play.Seconds(1))
                 return false;
             if (mission.play.Until([] { return !IsUp("GATE"); }, 60) || !Win(mission) || !mission.GoOn()) return false;
         }
         return true;
     }},
    {"AResetThatLeavesTheGatesAsTheyWere", "MISSION_MINIGAME1", R"(
      volume START at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts STARTED
      volume MISSIONHIDE at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z link 0 CRATE1
    volume MISSION_CHECK1 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G starts PASSED
    volume ATTIC at 6 0.1 6 size 0.3 0.2 0.3 agent ChangeLevelVolumeAgent_G
      volume OPEN at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts VISITED
    volume ONCE_THERE at 6 0.1 -6 size 0.3 0.2 0.3 agent ConditionVolumeAgent_G
      text OK MISSION SHED MISSION_CHECK1
      volume OK_START at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts ALLOWED
      volume OK_UNHIDE at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z link 0 CRATE1
    node STARTED at -6 0 0
      animation 0.1 once
        key 0.1 moved 0 1 0
    node PASSED at -6 0 1
      animation 0.1 once
        key 0.1 moved 0 1 0
    node VISITED at -6 0 2
      animation 0.1 once
        key 0.1 moved 0 1 0
    node ALLOWED at -6 0 3
      animation 0.1 once
        key 0.1 moved 0 1 0
    node WON at -6 0 4
      text CONDITION_OBJECT;STARTANIM_M_END MISSION_CHECK1
      animation 0.1 once
        key 0.1 moved 0 1 0
    node SHUT at -6 0 5
      text CONDITION_OBJECT;STARTANIM_M_END MISSION_CHECK1;RESET_M_START MISSION_MINIGAME1
      animation 0.1 once
        key 0.1 moved 0 1 0)",
     [](MissionPlay& mission) {
         ScriptMgr().GetLevelData("ATTIC")->Advancement.LevelOpened = true;
         mission.nib.PutAt(Place("MISSION_CHECK1") + Vec3f(0.4f, -0.1f, 0), VEC3F_LEFT);
         mission.nib.SteerTo("MISSION_CHECK1");
         if (!mission.play.Until([] { return Other("MISSION_CHECK1").IsWon(); }) || !mission.Start()) return false;
         if (!mission.ResetGame() || !mission.play.Seconds(1)) return false;
         for (const char* gate : {"STARTED", "PASSED", "VISITED", "ALLOWED", "WON"})
             if (!IsUp(gate)) return ADD_FAILURE() << gate, false;
         return !IsUp("SHUT") && IsHidden("CRATE1");
     }},
};

struct SmallLevel : OwnShed {
    explicit SmallLevel(const Case& row) {
        Write("sample/pictures/all.txt", "picture CARD 4 4\n  fill #D2A268\n");
        Write("sample/things/crate.model", "model CRATE\n"
                                           "sphere DURL at 0 0.06 0 radius 0.05\n"
                                           "sphere ACTION at 0 0.08 0 radius 0.1\n"
                                           "sphere COLLECT at 0 0.06 0 radius 0.06\n"
                                           "box at 0 0.06 0 size 0.12 0.12 0.12 picture CARD\n");
        Write("sample/things/yarn.model", "model YARN\n"
                                          "sphere DURL at 0 0.1325 0 radius 0.12 solid\n"
                                          "bone TREE at 0 0.1325 0\n"
                                          "  ball radius 0.128 picture CARD\n");
        Write("sample/things/pea.model", "model PEA\nsphere TOUCH radius 0.06 carry\nball radius 0.03 picture CARD\n");
        Write("sample/scenes/thirst.cut", "cutscene THIRST 1 in SHED\ncamera UP at 0 1 -2 sees 0 0 0\n");
        Write("sample/scenes/advice.cut", "cutscene ADVICE 1 in SHED\ncamera UP at 0 1 -2 sees 0 0 0\n");
        Write("sample/scenes/onwards.cut", "cutscene ONWARDS 9 in SHED\nat 0 wait 8  end\n");
        Build(std::string(Ground) + "    volume " + row.mission +
                  " at 0 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G" + row.lines + "\n",
              "CloneClass CRATE IT_Carrying\nCloneClass YARN IT_BallWalk_G\nCloneClass PEA IT_COLLECT_G\n");
    }
};

struct MissionInASmallLevel : testing::TestWithParam<Case>, private SmallLevel, MissionPlay {
    MissionInASmallLevel() : SmallLevel(GetParam()), MissionPlay("SHED", GetParam().mission, Rules) {
        Replace();
        Replace("RTC/THIRST.DGC");
        Replace("RTC/ADVICE.DGC");
        Replace("RTC/ONWARDS.DGC");
        EXPECT_TRUE(play.GoTo("SHED"));
    }
};

TEST_P(MissionInASmallLevel, CanBeWonAndLetsTheHeroGo) { EXPECT_TRUE(GetParam().isPlayed(*this)) << *this; }

INSTANTIATE_TEST_SUITE_P(With, MissionInASmallLevel, testing::ValuesIn(Cases),
                         [](const auto& row) { return std::string(row.param.name); });

constexpr Case Things[] = {
    {"ACrateThatLiesInAVolumeDuringAReset", "MISSION_MINIGAME1", R"(
    volume PLATE at 0 0.1 -1 size 0.3 0.2 0.3 agent VolumeAgent_Z starts GATE
    node GATE at -6 0 0
      animation 0.1 once
        key 0.1 moved 0 1 0)",
     [](MissionPlay& mission) {
         if (!mission.ResetGame()) return false;
         ObjectMove_Z& crate = *MovingAgent_Z::MoverOf(FindNode("CRATE1")->GetAgent().Get());
         const Vec3f onPlate = crate.GetPos();
         for (const Vec3f& place : {onPlate, onPlate + Vec3f(1, 0, 0), onPlate}) {
             if (IsUp("GATE")) return false;
             crate.ResetPosAndRot(place, QUAT_NULL);
             crate.Activate();
             if (!mission.play.Seconds(0.5f)) return false;
         }
         return IsUp("GATE");
     }},
    {"AnAbyssIntoWhichHeFallsWhenACutsceneBegins", "MISSION_MINIGAME1", R"(
    volume PIT at 3 0.1 0 size 0.6 0.2 0.6 agent FallVolumeAgent_G)",
     [](MissionPlay& mission) {
         const auto falls = [&] {
             mission.nib.PutAt(Place("PIT") + Vec3f(0.5f, -0.1f, 0), VEC3F_LEFT);
             mission.nib.SteerTo("PIT");
             const bool hasFallen = mission.play.Until(mission.nib.IsIn(State::TELEPORTFALL));
             mission.nib.LetGo();
             return hasFallen;
         };
         if (!falls() || !mission.play.Run("StackPlayRtc SHED THIRST")) return false;
         if (!mission.play.Until(mission.nib.IsIn(State::WAITRTC), Play::FramesIn(1))) return false;
         if (!mission.GoOn() || !mission.play.Until(mission.nib.IsNear("Plot1")) || !mission.GoOn()) return false;

         // If his checkpoint is in the abyss, too, he comes back only once.
         mission.nib.Agent().SetLastCheckPointPosAndRot(Place("PIT").Where(), QUAT_NULL);
         return falls() && mission.play.Seconds(3) && mission.nib.Rest() && mission.play.Seconds(1) &&
                mission.nib.IsNear("PIT")() && mission.nib.Stands()();
     }},
    {"AnAbyssIntoWhichHeFallsWhenACutsceneEnds", "MISSION_MINIGAME1", R"(
    floor DEPTH at 10 -8 0 size 4 4 picture CARD
      solid box size 4 1 4 at 0 -0.5 0
    volume PIT at 10 -3 0 size 3 0.4 4 agent FallVolumeAgent_G
      text PIPE)",
     [](MissionPlay& mission) {
         const s32 health = ScriptMgr().PlayerSave.Health = 6;
         mission.nib.PutAt({7.5f, 0, 0}, VEC3F_RIGHT);
         mission.nib.Steer(VEC3F_RIGHT);
         if (!mission.play.Until(mission.nib.IsIn(State::TELEPORTFALL)) || !mission.play.Frames(3)) return false;
         if (mission.nib.Mover().EffectiveSpeed.y < -1) return ADD_FAILURE() << "he isn't stopped", false;
         if (!mission.play.Run("StackPlayRtc SHED ONWARDS") || !mission.play.Until(RtcScriptAgent_G::GetPlaying))
             return false;
         RtcScriptAgent_G::GetPlaying()->End();
         return mission.play.Until(mission.nib.IsNear("Plot1")) && mission.GoOn() &&
                ScriptMgr().PlayerSave.Health == health - s32(Profile().GetDifficulty());
     }},
    {"FogThatReachesBehindTheCamera", "MISSION_MINIGAME1", R"(
fog MIST depth 10 color #28324E
  text DELTAFOG 0.5
  light MOON towards 0 1 0)",
     [](MissionPlay&) { return Abs(HFog_Z::Of(FindNode("MIST"))->GetScale().x - 15) < 0.1f; }},
    {"APeaThatGrowsAndShrinks", "MISSION_MINIGAME1", R"(
    volume BELL at 1 0.1 -3 size 0.3 0.2 0.3 agent VolumeAgent_Z starts PEA1 after 1 starts SHRINK after 2
    thing PEA1 is PEA at 0 0.1 -2
      animation 1 once running
        key 0 scaled 0.1
        key 1 scaled 1
      animation 1 once named SHRINK
        key 1 scaled 0.5)",
     [](MissionPlay& mission) {
         constexpr f32 Pulse = 0.11f;
         const auto size = [] { return FindNode("PEA1")->GetWorldScale(); };
         const auto isAbout = [=](f32 wanted) { return std::abs(size() / wanted - 1) < Pulse; };
         if (!mission.ResetGame() || size() > 0.3f || !mission.play.Seconds(1) || !isAbout(1)) return false;
         mission.nib.PutAt("BELL");
         return mission.play.Seconds(0.7f) && isAbout(1) && mission.play.Seconds(2.5f) && isAbout(0.5f);
     }},
};

struct ThingInASmallLevel : MissionInASmallLevel {};

TEST_P(ThingInASmallLevel, DoesWhatItsLevelSays) { EXPECT_TRUE(GetParam().isPlayed(*this)) << *this; }

INSTANTIATE_TEST_SUITE_P(With, ThingInASmallLevel, testing::ValuesIn(Things),
                         [](const auto& row) { return std::string(row.param.name); });

} // namespace
