/*
 * Holds the fixed properties of each type of mission in a table built at compile time, and finds
 * the row for a type. Row takes the properties in which a type differs from the defaults, and adds
 * what follows from the mission's class, such as how to create it. MissionInfo_G::Of then uses the
 * type's value as the index, so the rows must stay in step with MISSION_TYPE.
 */
#include "MissionInfo_G.h"
#include "Mission_Chase.h"
#include "Mission_Check.h"
#include "Mission_Collect.h"
#include "Mission_CollectTrigger.h"
#include "Mission_Colony.h"
#include "Mission_Container.h"
#include "Mission_ControlPanel.h"
#include "Mission_Dream.h"
#include "Mission_Global.h"
#include "Mission_Goto.h"
#include "Mission_Heist.h"
#include "Mission_MiniGame.h"
#include "Mission_Multi_Race.h"
#include "Mission_PushButton.h"
#include "Mission_PushLift.h"
#include "Mission_Raft.h"
#include "Mission_Semaphore.h"
#include "Mission_ShootTarget.h"
#include "Mission_Switch.h"
#include "Mission_TimeCount.h"
#include "Mission_Tutorial.h"
#include "Mission_WireConnect.h"
#include "Mission_WithoutRules.h"

namespace {

// `info` is a copy, so several rows can start from the same preset and still get their own Name
// and Make. The class must have a default constructor and offer TellWords and CheckNeeds, which it
// may inherit.
template <class Mission>
constexpr MissionInfo_G Row(const char* name, MissionInfo_G info = {}) {
    info.Name = name;
    // Captures nothing, so it can be stored in a constexpr table. Each call creates a new mission
    // and keeps no pointer to it, so deleting it is left to others.
    info.Make = []() -> MissionTemplate_G* { return new Mission; };
    info.TellWords = Mission::TellWords;
    info.CheckNeeds = Mission::CheckNeeds;
    // Also false for a class that derives from Mission_WithoutRules through another class.
    info.HasRules = !std::is_base_of_v<Mission_WithoutRules, Mission>;
    return info;
}

// The presets name only what differs from the defaults of MissionInfo_G; Row fills in the rest.
constexpr MissionInfo_G InSight{.HideSonsAtInit = false};
constexpr MissionInfo_G Collecting{.Priority = 0, .HideSonsAtInit = false, .StartableIfWon = true};
constexpr MissionInfo_G PartyGame{
    .AutoStart = true, .HideSonsAtInit = false, .StartableIfWon = true, .AutoPlay = false};
/// These types have a higher priority than a heist, because they can be its steps.
constexpr MissionInfo_G Station{.Priority = 2}, StationInSight{.Priority = 2, .HideSonsAtInit = false};

/// In the order of MISSION_TYPE.
constexpr MissionInfo_G Types[] = {
    Row<Mission_Global>("GLOBAL", {.Priority = 0, .GlobalStart = true}),
    Row<Mission_Tutorial>("TUTORIAL", {.KeepsHighScores = false}),
    Row<Mission_MiniGame>("MINIGAME"),
    Row<Mission_Check>("CHECK", {.Priority = 0,
                                 .KeepOpenedOnReset = true,
                                 .AutoPlay = false,
                                 .CountsForAllMissions = false,
                                 .KeepsHighScores = false}),
    Row<Mission_Colony>("COLONY", Collecting),
    Row<Mission_Collect>("COLLECT", Collecting),
    Row<Mission_CollectTrigger>("COLLECTTRIGGER"),
    Row<Mission_Goto>("GOTO", InSight),
    Row<Mission_Chase>("CHASE"),
    Row<Mission_TimeCount>("TIMECOUNT", {.KeepOpenedOnReset = true, .SuccessMenu = false, .RestartOnReenter = true}),
    Row<Mission_Switch>("SWITCH", {.KeepsHighScores = false}),
    Row<Mission_Container>("CONTAINER"),
    Row<Mission_Raft>("RAFT", InSight),
    Row<Mission_Dream>("DREAM", InSight),
    Row<Mission_Glissade>("GLISSADE", {.HideSonsAtInit = false, .SuccessMenu = false}),
    Row<Mission_Multi_Race>("MULTI_RACE", PartyGame),
    Row<Mission_Multi_Collect>("MULTI_COLLECT", PartyGame),
    Row<Mission_Multi_Ball>("MULTI_BALL", PartyGame),
    Row<Mission_Multi_Rope>("MULTI_ROPE", PartyGame),
    Row<Mission_Wii_Fish>("WII_FISH", InSight),
    Row<Mission_Wii_Wash>("WII_WASH", InSight),
    Row<Mission_Wii_Crepe>("WII_CREPE", InSight),
    Row<Mission_Heist>("HEIST"),
    Row<Mission_CookingCake>("COOKINGCAKE", Station),
    Row<Mission_CookingSoup>("COOKINGSOUP", Station),
    Row<Mission_CookingSoupYesNo>("COOKINGSOUPYESNO", Station),
    Row<Mission_PushLift>("PUSHLIFT"),
    Row<Mission_PushButton>("PUSHBUTTON", Station),
    Row<Mission_Semaphore>("SEMAPHORE"),
    Row<Mission_ShootTarget>("SHOOTTARGET", Station),
    Row<Mission_ControlPanel>("CONTROLPANEL", StationInSight),
    Row<Mission_WireConnect>("WIRECONNECT", StationInSight),
    Row<Mission_CuttingPotatoes>("CUTTINGPOTATOES", Station),
    Row<Mission_CookingFennimar>("COOKINGFENNIMAR", InSight),
    Row<Mission_FennimarMaking>("FENNIMARMAKING", InSight),
    Row<Mission_PreFennimarMaking>("PREFENNIMARMAKING", InSight),
    Row<Mission_CookingPlate>("COOKINGPLATE", StationInSight),
};
// This checks only the number of rows. Two rows in the wrong order would still compile, and each
// type would then get the other's class and properties.
static_assert(std::size(Types) == NbMissionTypes, "each type has a row");

} // namespace

// The result refers to static data, so it stays valid and may be kept.
const MissionInfo_G& MissionInfo_G::Of(MISSION_TYPE type) {
    static constexpr MissionInfo_G None;
    // As a size_t, a negative value becomes huge, so this one comparison catches values on both
    // sides of the table. They get None, which has just the defaults, without anything that Row
    // adds.
    return size_t(type) < std::size(Types) ? Types[size_t(type)] : None;
}
