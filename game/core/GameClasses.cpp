/*
 * Makes the game's classes known to the engine, by two routes. Movers, managers, drawings and data
 * objects are rows of the table Classes, which RegisterGameClasses hands to the class manager in
 * one call. Agents are listed as types in InitGameScriptClasses and have no row, because an agent
 * class names its parent and its handler itself, as BaseAgent_G does with AGENT_Z. A creature can
 * need both routes: Player_G is registered as an agent, and the PlayerMove_G that moves it has a
 * row in the table.
 */
#include "GameClasses.h"
#include "ActionHelper_G.h"
#include "BaseAgent_G.h"
#include "CameraAgent_G.h"
#include "CameraMove_G.h"
#include "CameraUser_C.h"
#include "Characters_G.h"
#include "CharsData_G.h"
#include "ClassManager_Z.h"
#include "CreaturesBoneManip.h"
#include "CreaturesGroupMove_G.h"
#include "CreaturesMgr_G.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "DialogGroup_G.h"
#include "Enemies_G.h"
#include "EnemyGenerator_G.h"
#include "FootPrints_G.h"
#include "Friends_G.h"
#include "GameHooks.h"
#include "GameLogicAgent_G.h"
#include "GameParticleMgr_G.h"
#include "Game_SoundMgr.h"
#include "GlobalInGameDatas_G.h"
#include "Globals_Z.h"
#include "GuardAgent_G.h"
#include "GuardMove_G.h"
#include "IT_BALL.h"
#include "IT_BREAKBASE_G.h"
#include "IT_BallWalk_G.h"
#include "IT_Break.h"
#include "IT_Bumper.h"
#include "IT_COLLECTMove_G.h"
#include "IT_COLLECT_G.h"
#include "IT_Carrying.h"
#include "IT_CarryingMove.h"
#include "IT_Condition.h"
#include "IT_DYNOBJ_G.h"
#include "IT_FISH_G.h"
#include "IT_LinkObj.h"
#include "IT_SOUND.h"
#include "IT_Stone_G.h"
#include "IT_Switch.h"
#include "IT_TIMED_PLATFORM_G.h"
#include "InGameCreatures_G.h"
#include "InGameFX_G.h"
#include "InGamePlayer_G.h"
#include "ItemMgr_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "LevelManipulator_G.h"
#include "LiquidFlow_G.h"
#include "LoadingDraw_C.h"
#include "LogicAgent_G.h"
#include "LogicLevel_G.h"
#include "MavironAgent.h"
#include "MavironMove.h"
#include "MemoryCardManager_C.h"
#include "MenuLogicAgent_G.h"
#include "MenuManager_G.h"
#include "MissionManager_G.h"
#include "MusicManager_G.h"
#include "PLTF02_GROUP.h"
#include "PaddleChecker_G.h"
#include "PermanentDraw.h"
#include "PersoLight_G.h"
#include "PhysicWorld_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "PointJump_G.h"
#include "ProGroundMgr_G.h"
#include "Ropes_G.h"
#include "RtcScriptAgent_G.h"
#include "RtcScripted_G.h"
#include "Smell_G.h"
#include "StreamGameAgent_G.h"
#include "TextGameDraw_G.h"
#include "ThrownMove_G.h"
#include "V_RaftMove.h"
#include "VibrationManager_C.h"
#include "VolumeClasses_G.h"
#include "GroupClasses_G.h"
#include "VolumeDelayedStart_G.h"
#include "WanderingPath_G.h"

// To build: the rows of the classes that aren't there yet, in both tables.

static constexpr ClassEntry_Z Classes[] = {
    {"CameraMove_G", "CameraEngineZone_Z", NewObject_Z<CameraMove_G>},
    {"RtcScripted_G", "RtcPlayer", NewObject_Z<RtcScripted_G>},
    {"CameraUser_Z", "Manipulator_Z", NewObject_Z<CameraUser_C>},
    {"IT_CarryingMove", "ObjectThrow_Z", NewObject_Z<IT_CarryingMove>},
    {"PhysicWorld_G", "ObjectGame_Z", NewObject_Z<PhysicWorld_G>},
    {"PhysicObj_G", "LodMove_Z", NewObject_Z<PhysicObj_G>},
    {"ThrownMove_G", "PhysicObj_G", NewObject_Z<ThrownMove_G>},
    {"LinkedThrownMove_G", "ThrownMove_G", NewObject_Z<LinkedThrownMove_G>},
    {"IT_LinkObjMove", "PhysicObj_G", NewObject_Z<IT_LinkObjMove>},
    {"IT_LinkHameconMove", "IT_LinkObjMove", NewObject_Z<IT_LinkHameconMove>},
    {"IT_BallWalkMove_G", "LodMove_Z", NewObject_Z<IT_BallWalkMove_G>},
    {"IT_BallMove_G", "PhysicObj_G", NewObject_Z<IT_BallMove_G>},
    {"IT_DYNOBJMove_G", "PhysicObj_G", NewObject_Z<IT_DYNOBJMove_G>},
    {"V_RaftMove", "PhysicObj_G", NewObject_Z<V_RaftMove>},
    {"IT_FishMove_G", "IT_DYNOBJMove_G", NewObject_Z<IT_FishMove_G>},
    {"ProGroundMgr_G", "ObjectGame_Z", NewObject_Z<ProGroundMgr_G>},
    {"Game_SoundMgr", "ObjectGame_Z", NewObject_Z<Game_SoundMgr>},
    {"GameParticleMgr_G", "ObjectGame_Z", NewObject_Z<GameParticleMgr_G>},
    {"CreaturesMgr_G", "ObjectGame_Z", NewObject_Z<CreaturesMgr_G>},
    {"CreaturesMove_G", "LodMove_Z", NewObject_Z<CreaturesMove_G>},
    {"FriendsMove_G", "CreaturesMove_G", NewObject_Z<FriendsMove_G>},
    {"EnemiesMove_G", "CreaturesMove_G", NewObject_Z<FriendsMove_G>},
    {"PlayerMove_G", "FriendsMove_G", NewObject_Z<PlayerMove_G>},
    {"GuardMove_G", "Manipulator_Z", NewObject_Z<GuardMove_G>},
    {"CreaturesBoneManip", "Manipulator_Z", NewObject_Z<CreaturesBoneManip>},
    {"GlobalInGameDatas_G", "BaseInGameDatas_G", NewObject_Z<GlobalInGameDatas_G>},
    {"InGamePlayer_G", "BaseInGameDatas_G", NewObject_Z<InGamePlayer_G>},
    {"MenuManager_G", "BaseInGameDatas_G", NewObject_Z<MenuManager_G>},
    {"LoadingDraw_C", "ManipulatorDraw", NewObject_Z<LoadingDraw_C>},
    {"PermanentDraw", "ManipulatorDraw", NewObject_Z<PermanentDraw>},
    {"InGameCreatures_G", "InGameDatas", NewObject_Z<InGameCreatures_G>},
    {"IT_COLLECTMove_G", "ObjectMove", NewObject_Z<IT_COLLECTMove_G>},
    {"IT_BreakMove", "Manipulator", NewObject_Z<IT_BreakMove>},
    {"MavironMove", "LodMove_Z", NewObject_Z<MavironMove>},
    {"CreaturesGroupMove_G", "ObjectMove_Z", NewObject_Z<CreaturesGroupMove_G>},
    {"TextGameDraw_G", "ManipulatorSceneDraw_Z", NewObject_Z<TextGameDraw_G>},
    {"ActionHelper_G", "ManipulatorSceneDraw_Z", NewObject_Z<ActionHelper_G>},
    {"FootPrints_G", "ManipulatorSceneDraw_Z", NewObject_Z<FootPrints_G>},
    {"Ropes_G", "ManipulatorSceneDraw_Z", NewObject_Z<Ropes_G>},
    {"PointJump_G", "Manipulator_Z", NewObject_Z<PointJump_G>},
    {"Smell_G", "ManipulatorSceneDraw_Z", NewObject_Z<Smell_G>},
    {"IT_Condition", "Manipulator_Z", NewObject_Z<IT_Condition>},
    {"LiquidFlow_G", "ManipulatorSceneDraw_Z", NewObject_Z<LiquidFlow_G>},
    {"PaddleChecker_G", "Manipulator", NewObject_Z<PaddleChecker_G>},
    {"MemoryCardManager_C", "Manipulator", NewObject_Z<MemoryCardManager_C>},
    {"VibrationManager_C", "Manipulator", NewObject_Z<VibrationManager_C>},
    {"MusicManager_G", "Manipulator", NewObject_Z<MusicManager_G>},
    {"ItemMgr_G", "ObjectGame_Z", NewObject_Z<ItemMgr_G>},
    {"EnemyGenerator_G", "ObjectGame_Z", NewObject_Z<EnemyGenerator_G>},
    {"LevelData_G", "BaseObject_Z", NewObject_Z<LevelData_G>},
    {"CharsData_G", "BaseObject_Z", NewObject_Z<CharsData_G>},
    {"LogicLevel_G", "BaseObject_Z", NewObject_Z<LogicLevel_G>},
    {"InGameFX_G", "ManipulatorSceneDraw_Z", NewObject_Z<InGameFX_G>},
    {"PersoLight_G", "Manipulator", NewObject_Z<PersoLight_G>},
    {"MissionManager_G", "Manipulator", NewObject_Z<MissionManager_G>},
    {"LevelManipulator_G", "Manipulator", NewObject_Z<LevelManipulator_G>},
    {"VolumeDelayedStartMove_G", "Manipulator_Z", NewObject_Z<VolumeDelayedStartMove_G>},
    {"WanderingPath_G", "BaseObject_Z", NewObject_Z<WanderingPath_G>},
    {"DialogGroup_G", "BaseObject_Z", NewObject_Z<DialogGroup_G>},
};

// gData.ClassMgr must exist before this call. A row holds the name of a class, the name of its
// parent and the function that creates an object. The names are plain strings that the compiler
// doesn't compare with the types, so a misspelt one still compiles. The name may also differ from
// the type on purpose: the row CameraUser_Z creates a CameraUser_C. A parent that has a row itself
// stands above its children, as PhysicObj_G, ThrownMove_G and LinkedThrownMove_G show; keep to
// that order when you add a row.
void RegisterGameClasses() { gData.ClassMgr->RegisterClasses(Classes); }

// The agents are given as template arguments, so each class needs its header among the includes
// above, and a misspelt name doesn't compile, unlike one in the table. The calls are grouped by
// what the agents are for. A new agent that has a mover of its own also needs a row for that mover
// in Classes.
void InitGameScriptClasses() {
    // The flow of the game
    RegisterAgents<LevelAgent_G, LogicAgent_G, MenuLogicAgent_G, GameLogicAgent_G, StreamGameAgent_G, BaseAgent_G>();

    // Creatures
    RegisterAgents<Creatures_G, Friends_G, Player_G, Enemies_G, GuardAgent_G>();
    RegisterAgents<Creatures_G, Friends_G, Player_G>();
    // The classes of the characters are registered by a function of their own, so a new one
    // doesn't have to be added to the lists here.
    RegisterCharacters();

    // Rigid bodies
    RegisterAgents<IT_DYNBASE_G, IT_BALL, IT_DYNOBJ_G>();
    RegisterAgents<IT_Stone_G, IT_LinkObj, IT_LinkHamecon, IT_BallWalk_G>();

    // In the water
    RegisterAgents<V_RAFT, V_RAFTM, V_Book, IT_FISH_G>();

    // What serves them
    RegisterAgents<MavironAgent, IT_SOUND>();

    // Things to take, break and step on
    RegisterAgents<ObjectAgent_G, IT_COLLECT_G, IT_Break, IT_BREAKBASE_G>();
    RegisterAgents<IT_TIMED_PLATFORM_G, PLTF02_GROUP, IT_Switch, LightVolAnimatedAgent_Z, IT_Bumper>();

    // Volumes and groups have their own functions too, as the characters do.
    RegisterVolumes();
    RegisterGroups();
    // Things to carry
    RegisterAgents<IT_Carrying>();

    // Cameras and cutscenes
    RegisterAgents<CameraAgent_G, RtcScriptAgent_G>();
}
