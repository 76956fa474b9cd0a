/*
 * Ties class names to the functions that create the objects, so that other code can ask the class
 * manager for an object by name. A row of the table gives a name, the name of the parent and a
 * creating function, and RegisterGameClasses passes the whole table on in one call. Agents take
 * another path: InitGameScriptClasses registers them by type, partly through functions that cover
 * a whole family. Both kinds must be known before ScriptManager_G::Init creates the level agent
 * and the services, because it asks for them by name.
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
#include "GroupClasses_G.h"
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
#include "TextReaders_G.h"
#include "ThrownMove_G.h"
#include "V_RaftMove.h"
#include "VibrationManager_C.h"
#include "VolumeClasses_G.h"
#include "VolumeDelayedStart_G.h"
#include "WanderingPath_G.h"

/// The game's classes that are created by name, except for agents. Some parents are registered without the ending of
/// their class, such as "Manipulator" for Manipulator_Z. These names must stay as they are.
static constexpr ClassEntry_Z Classes[] = {
    // What scripts define
    {"LevelData_G", "BaseObject_Z", NewObject_Z<LevelData_G>},
    {"LogicLevel_G", "BaseObject_Z", NewObject_Z<LogicLevel_G>},
    {"CharsData_G", "BaseObject_Z", NewObject_Z<CharsData_G>},
    {"DialogGroup_G", "BaseObject_Z", NewObject_Z<DialogGroup_G>},

    // Services that exist for the whole run
    {"LevelManipulator_G", "Manipulator", NewObject_Z<LevelManipulator_G>},
    {"MissionManager_G", "Manipulator", NewObject_Z<MissionManager_G>},
    {"MemoryCardManager_C", "Manipulator", NewObject_Z<MemoryCardManager_C>},
    {"PaddleChecker_G", "Manipulator", NewObject_Z<PaddleChecker_G>},
    {"VibrationManager_C", "Manipulator", NewObject_Z<VibrationManager_C>},
    {"MusicManager_G", "Manipulator", NewObject_Z<MusicManager_G>},
    {"PersoLight_G", "Manipulator", NewObject_Z<PersoLight_G>},

    // Services that exist for the whole run and get each new level
    {"TextGameDraw_G", "ManipulatorSceneDraw_Z", NewObject_Z<TextGameDraw_G>},
    {"ActionHelper_G", "ManipulatorSceneDraw_Z", NewObject_Z<ActionHelper_G>},
    {"FootPrints_G", "ManipulatorSceneDraw_Z", NewObject_Z<FootPrints_G>},
    {"Ropes_G", "ManipulatorSceneDraw_Z", NewObject_Z<Ropes_G>},
    {"InGameFX_G", "ManipulatorSceneDraw_Z", NewObject_Z<InGameFX_G>},
    {"Smell_G", "ManipulatorSceneDraw_Z", NewObject_Z<Smell_G>},
    {"PointJump_G", "Manipulator_Z", NewObject_Z<PointJump_G>},
    {"IT_Condition", "Manipulator_Z", NewObject_Z<IT_Condition>},
    {"LiquidFlow_G", "ManipulatorSceneDraw_Z", NewObject_Z<LiquidFlow_G>},
    {"WanderingPath_G", "BaseObject_Z", NewObject_Z<WanderingPath_G>},

    // Services that are created for each level
    {"PhysicWorld_G", "ObjectGame_Z", NewObject_Z<PhysicWorld_G>},
    {"Game_SoundMgr", "ObjectGame_Z", NewObject_Z<Game_SoundMgr>},
    {"ProGroundMgr_G", "ObjectGame_Z", NewObject_Z<ProGroundMgr_G>},
    {"GameParticleMgr_G", "ObjectGame_Z", NewObject_Z<GameParticleMgr_G>},
    {"ItemMgr_G", "ObjectGame_Z", NewObject_Z<ItemMgr_G>},
    {"CreaturesMgr_G", "ObjectGame_Z", NewObject_Z<CreaturesMgr_G>},
    {"EnemyGenerator_G", "ObjectGame_Z", NewObject_Z<EnemyGenerator_G>},

    // What moves creatures
    {"CreaturesMove_G", "LodMove_Z", NewObject_Z<CreaturesMove_G>},
    {"FriendsMove_G", "CreaturesMove_G", NewObject_Z<FriendsMove_G>},
    {"EnemiesMove_G", "FriendsMove_G", NewObject_Z<FriendsMove_G>},
    {"PlayerMove_G", "FriendsMove_G", NewObject_Z<PlayerMove_G>},
    {"CreaturesBoneManip", "Manipulator", NewObject_Z<CreaturesBoneManip>},
    {"CreaturesGroupMove_G", "ObjectMove_Z", NewObject_Z<CreaturesGroupMove_G>},
    {"GuardMove_G", "Manipulator", NewObject_Z<GuardMove_G>},
    {"MavironMove", "LodMove_Z", NewObject_Z<MavironMove>},

    // What moves rigid bodies, the ball that the hero walks on, and fish
    {"PhysicObj_G", "LodMove_Z", NewObject_Z<PhysicObj_G>},
    {"ThrownMove_G", "PhysicObj_G", NewObject_Z<ThrownMove_G>},
    {"LinkedThrownMove_G", "ThrownMove_G", NewObject_Z<LinkedThrownMove_G>},
    {"IT_LinkObjMove", "PhysicObj_G", NewObject_Z<IT_LinkObjMove>},
    {"IT_LinkHameconMove", "IT_LinkObjMove", NewObject_Z<IT_LinkHameconMove>},
    {"IT_BallMove_G", "PhysicObj_G", NewObject_Z<IT_BallMove_G>},
    {"IT_BallWalkMove_G", "LodMove_Z", NewObject_Z<IT_BallWalkMove_G>},
    {"IT_DYNOBJMove_G", "PhysicObj_G", NewObject_Z<IT_DYNOBJMove_G>},
    {"IT_FishMove_G", "IT_DYNOBJMove_G", NewObject_Z<IT_FishMove_G>},
    {"V_RaftMove", "PhysicObj_G", NewObject_Z<V_RaftMove>},

    // What moves things and updates volumes
    {"IT_CarryingMove", "ObjectThrow_Z", NewObject_Z<IT_CarryingMove>},
    {"IT_COLLECTMove_G", "ObjectMove", NewObject_Z<IT_COLLECTMove_G>},
    {"IT_BreakMove", "Manipulator", NewObject_Z<IT_BreakMove>},
    {"VolumeDelayedStartMove_G", "Manipulator", NewObject_Z<VolumeDelayedStartMove_G>},

    // Cameras and cutscenes
    {"CameraMove_G", "CameraEngineZone", NewObject_Z<CameraMove_G>},
    {"CameraUser_Z", "Manipulator_Z", NewObject_Z<CameraUser_C>},
    {"RtcScripted_G", "RtcPlayer", NewObject_Z<RtcScripted_G>},

    // Drawn over the scene
    {"GlobalInGameDatas_G", "BaseInGameDatas_G", NewObject_Z<GlobalInGameDatas_G>},
    {"InGamePlayer_G", "BaseInGameDatas_G", NewObject_Z<InGamePlayer_G>},
    {"InGameCreatures_G", "InGameDatas", NewObject_Z<InGameCreatures_G>},
    {"MenuManager_G", "BaseInGameDatas_G", NewObject_Z<MenuManager_G>},
    {"LoadingDraw_C", "ManipulatorDraw", NewObject_Z<LoadingDraw_C>},
    {"PermanentDraw", "ManipulatorDraw", NewObject_Z<PermanentDraw>},
};

// Needs gData.ClassMgr to exist. The first string of a row must equal the text passed to
// NewObject, Keep or Need, since the compiler doesn't compare them. Callers static_cast the
// result, so the creating function must also make the class they expect: ScriptManager_G casts the
// object named "MusicManager_G" to MusicManager_G without a test. The name and the class created
// may differ, though: "EnemiesMove_G" creates a FriendsMove_G, and "CameraUser_Z" creates a
// CameraUser_C.
void RegisterGameClasses() { gData.ClassMgr->RegisterClasses(Classes); }

// ScriptManager_G::Init calls this right after its base class is set up and before
// NewAgent("LevelAgent_G"), which depends on it. The call also comes before Init tests for a
// renderer, so a tool that only checks scripts knows the same agents as the game. The classes are
// template arguments here, so a misspelt one doesn't compile, whereas a misspelt name in the table
// above would only show when an object is created.
void InitGameScriptClasses() {
    // The flow of the game
    RegisterGameAgents<LevelAgent_G, LogicAgent_G, MenuLogicAgent_G, GameLogicAgent_G, StreamGameAgent_G,
                       BaseAgent_G>();

    // Creatures
    RegisterGameAgents<Creatures_G, Friends_G, Player_G, Enemies_G, GuardAgent_G>();
    // Comes after the general creature classes, so these are already registered when the
    // characters follow. Take care when renaming a creature's class: ScriptManager_G::RetrieveNode
    // compares the class names of the Friends_G instances with the name it is given.
    RegisterCharacters();

    // Rigid bodies, and the ball that the hero walks on
    RegisterGameAgents<IT_DYNBASE_G, IT_BALL, IT_DYNOBJ_G>();
    // Only the agents are registered here. The objects that move such bodies are separate classes
    // with rows of their own in the table, such as IT_LinkObjMove, so a new kind of body that has
    // its own movement needs an entry in both places.
    RegisterGameAgents<IT_Stone_G, IT_LinkObj, IT_LinkHamecon, IT_BallWalk_G>();

    // In the water
    RegisterGameAgents<V_RAFT, V_RAFTM, V_Book, IT_FISH_G>();

    // The companion, and sounds that follow things
    RegisterGameAgents<MavironAgent, IT_SOUND>();

    // Things to take, carry, break and step on
    RegisterGameAgents<ObjectAgent_G, IT_COLLECT_G, IT_Carrying, IT_Break, IT_BREAKBASE_G>();
    // PLTF02_GROUP shares state with the script manager: its static animDefaultDuration is the
    // length of the round after which ScriptManager_G::Update wraps PlatformClock. IT_Switch is
    // one of the classes whose objects GameReseted puts back through a static ResetAll.
    RegisterGameAgents<IT_TIMED_PLATFORM_G, PLTF02_GROUP, IT_Switch, LightVolAnimatedAgent_Z, IT_Bumper>();

    // Volumes and groups
    RegisterVolumes();
    // Like the volumes just before, the groups have a registering function of their own, so their
    // classes aren't listed here.
    RegisterGroups();

    // Cameras and cutscenes
    RegisterGameAgents<CameraAgent_G, RtcScriptAgent_G>();
}
