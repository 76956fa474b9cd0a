/// A small level such as an author might write, with one mission. Nib plays it like one of the sample disc's.
///     MissionInASmallLevel mission("MISSION_SWITCH1", R"(
///       text SWITCH_ENTER
///       volume GOAL at 2 0 0 size 0.3 0.3 0.3 agent EndMissionVolumeAgent_G)");
///     ASSERT_TRUE(mission.Start() && GoTo(mission, "GOAL"));
#pragma once

#include "MissionPlay.h"
#include "OwnShed.h"
#include <iostream>

inline constexpr char Ground[] = R"(level SHED
light SUN towards 0 1 0
  node SUB_ROOT
    floor FLOOR size 16 16 picture CARD
      solid box size 16 1 16 at 0 -0.5 0
    node Plot1 at 0 0 -3
    node Start_Base at 0 0.5 0
    thing CRATE1 is CRATE at 0 0 -1
    thing YARN1 is YARN at -4 0 -4
)";

/// Declares missions for the small levels, and opens most of them. The player keeps control in the
/// cutscenes, except in UPWARDS, which takes the hero to another place.
inline constexpr char Rules[] = R"(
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
AddRTC SHED UPWARDS INGAME NOCHECK
)";

inline bool Win(MissionPlay& mission) {
    return mission.play.Run(std::string("WinCurrentMission ") + mission.missionName);
}
inline bool Lose(MissionPlay& mission) { return mission.play.Run("LoseCurrentMission") && mission.UntilLost(); }

/// Walks him into that volume, or onto that thing.
inline bool GoTo(MissionPlay& mission, const char* place) {
    mission.nib.PutAt(Place(place) + Vec3f(0.4f, -0.1f, 0), VEC3F_LEFT);
    mission.nib.SteerTo(place);
    return mission.play.Seconds(1) && mission.GoOn();
}
/// Lets him pick up that thing.
inline bool PickUp(MissionPlay& mission, const char* thing) {
    mission.nib.PutAt(Place(thing) + Vec3f(0, 0, -0.15f));
    mission.nib.Press(Pad::X);
    return mission.play.Until(mission.nib.Carries(thing));
}

struct SmallLevel : OwnShed {
    SmallLevel(const std::string& mission, const std::string& lines, const std::string& thirst) {
        Write("sample/pictures/all.txt", "picture CARD 4 4\n  fill #D2A268\n"
                                         "picture POOL 4 4 is liquid is deep\n  fill #4080C0\n");
        Write("sample/things/bark.model", "model BARK\ntext MASSEVOLUMIQUE 100\n"
                                          "block BODY at 0 0 0 size 0.3 0.12 0.4 solid\n"
                                          "sphere COLLECT at 0 0 0 radius 0.15\n"
                                          "box at 0 0 0 size 0.3 0.04 0.4 picture CARD\n");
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
        Write("sample/things/peg.model", "model PEG\nsphere DURL at 0 0.07 0 radius 0.05 solid\n"
                                         "bone HIPS at 0 0.14 0\n"
                                         "  ball radius 0.05 picture CARD\n");
        // Only the builder needs these: the game takes the sample's.
        Write("sample/things/duster.model", "model DUSTER\nlibrary SHARED\nsphere DURL radius 0.1 solid\n"
                                            "ball radius 0.1 picture CARD\n");
        Write("sample/things/fluff.model", "model FLUFF\nlibrary SHARED\nsphere DURL radius 0.1 solid\n"
                                           "ball radius 0.1 picture CARD\n");
        Write("sample/things/nib.model", "model NIB\nlibrary NIB\nbox size 0.1 0.2 0.1 picture CARD\n");
        Write("sample/scenes/thirst.cut", thirst);
        Write("sample/scenes/advice.cut", "cutscene ADVICE 1 in SHED\ncamera UP at 0 1 -2 sees 0 0 0\n");
        Write("sample/scenes/onwards.cut", "cutscene ONWARDS 9 in SHED\nat 0 wait 8  end\n");
        Write("sample/scenes/upwards.cut", "cutscene UPWARDS 9 in SHED\nnode THERE at 6 0 6\n"
                                           "at 0 place NIB on THERE  wait 0.5  end\n");
        Build(std::string(Ground) + "    volume " + mission +
                  " at 0 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G" + lines + "\n",
              "CloneClass CRATE IT_Carrying\nCloneClass YARN IT_BallWalk_G\nCloneClass PEA IT_COLLECT_G\n"
              "CloneClass BARK V_RAFT\nCloneClass DUSTER Enemies_G\nCloneClass PEG Friends_G\n"
              "CloneClass FLUFF Friends_G\n");
    }
};

/// A mission in a small level. `lines` are added to the scene after the mission's volume, and `rules` to the commands
/// that declare the missions. `thirst` is the cutscene THIRST. When the test ends with a failure, it also shows the
/// state of the mission, the menus and the hero.
struct MissionInASmallLevel : private SmallLevel, MissionPlay {
    explicit MissionInASmallLevel(
        const char* mission, const std::string& lines = "", const std::string& rules = "",
        const std::string& thirst = "cutscene THIRST 1 in SHED\ncamera UP at 0 1 -2 sees 0 0 0\n")
        : SmallLevel(mission, lines, thirst), MissionPlay("SHED", mission, Rules + rules) {
        Replace();
        Replace("RTC/THIRST.DGC");
        Replace("RTC/ADVICE.DGC");
        Replace("RTC/ONWARDS.DGC");
        Replace("RTC/UPWARDS.DGC");
        EXPECT_TRUE(play.GoTo("SHED"));
    }
    ~MissionInASmallLevel() {
        if (testing::Test::HasFailure()) std::cout << *this << std::endl;
    }
};
