// What the game does when the engine sets up, activates, resets or removes a game, or streams a part of its level.
#include "ActionHelper_G.h"
#include "CameraMove_G.h"
#include "ChangeLevelVolumeAgent_G.h"
#include "ClassManager_Z.h"
#include "ConditionVolumeAgent_G.h"
#include "EnemyGenerator_G.h"
#include "EvenementVolAgent_G.h"
#include "FootPrints_G.h"
#include "GameManager_Z.h"
#include "GameParticleMgr_G.h"
#include "Game_SoundMgr.h"
#include "GlobalInGameDatas_G.h"
#include "IT_Break.h"
#include "IT_Carrying.h"
#include "IT_Condition.h"
#include "IT_Switch.h"
#include "ItemMgr_G.h"
#include "LevelAgent_G.h"
#include "LiquidFlow_G.h"
#include "Message_G.h"
#include "Message_Z.h"
#include "MissionManager_G.h"
#include "MissionVolumeAgent_G.h"
#include "MusicManager_G.h"
#include "Omni_Z.h"
#include "PLTF02_GROUP.h"
#include "PhysicWorld_G.h"
#include "PointJump_G.h"
#include "Renderer_Z.h"
#include "Ropes_G.h"
#include "RtcScriptAgent_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "Smell_G.h"
#include "TextGameDraw_G.h"
#include "ThingTools_G.h"
#include "WanderingPath_G.h"

namespace {

// The bits choose which calls a service gets in GameSet, ActivateGame and RemoveGame.
// SharedDataInit, StreamDone and StreamRemoving don't depend on them: every service gets these.
enum ServiceStep : u32 {
    IsReset = 1,     ///< reset when a game is set up
    IsDrawn = 2,     ///< drawn together with the game's world
    IsActivated = 4, ///< activated together with the game
    IsMinimised = 8, ///< emptied when the game is removed
    AllSteps = 15
};

// Holds the class name twice: as a Name_Z, which RowOf can compare during compilation, and as
// text, which Need takes to create the service.
struct ServiceRow {
    Name_Z name;
    const char* cls;
    u32 steps;
    constexpr ServiceRow(const char* newClass, u32 newSteps) : name(newClass), cls(newClass), steps(newSteps) {}
};

/// In the order in which they are drawn.
constexpr ServiceRow Services[] = {
    {"TextGameDraw_G", AllSteps},
    {"ActionHelper_G", AllSteps},
    {"FootPrints_G", AllSteps},
    {"Ropes_G", AllSteps},
    {"InGameFX_G", IsDrawn | IsActivated},
    {"Smell_G", AllSteps},
    {"PointJump_G", IsReset | IsActivated | IsMinimised},
    {"IT_Condition", IsReset | IsActivated | IsMinimised},
    {"LiquidFlow_G", AllSteps},
    {"WanderingPath_G", IsMinimised},
};

// Gives the row of a class, which is also its index in LevelServices: "Ropes_G" gives 3. It is
// evaluated during compilation, so a class that isn't in the table is a compile error, as the loop
// would read past the end.
consteval s32 RowOf(const char* cls) {
    s32 row = 0;
    while (Services[row].name != Name_Z(cls)) ++row;
    return row;
}

World_Z* WorldOf(const Game_ZHdl& game) { return game.IsValid() ? game.Get()->GetWorld().Get() : nullptr; }

Game_Z* GameOn(const World_ZHdl& world) { return gData.GameMgr->GetGame(gData.GameMgr->GetGameIdByWorld(world)); }

/// Creates a manager of that class, which the game keeps alive and activates.
BaseObject_ZHdl Declare(Game_Z& game, const char* cls) {
    const Handle_Z<ObjectGame_Z> manager(gData.ClassMgr->NewObject(cls));
    // When the creation fails, the game gets nothing and the caller an invalid handle. That is why
    // GetEnemyGenerator can give null and its callers test it.
    if (manager.IsValid()) game.DeclareObjectGame(manager);
    return manager;
}

void MarkAllForVision(Node_Z& top) {
    // Walks through everything below `top`, but starts with the node after it, so `top` itself
    // isn't marked. Nodes without an object are skipped.
    for (Node_Z* node = top.GetFollowing(&top); node; node = node->GetFollowing(&top))
        if (node->GetObject()) MarkForVision(*node, node->GetUserDefine());
}

} // namespace

void ScriptManager_G::CreateLevelServices() {
    static_assert(std::size(Services) == NbLevelServices);
    // Service i must be the one of row i: the getters, and the loops that read the steps, use the
    // same index for both arrays. Need ends in a fatal error if a service is missing, so the
    // entries aren't tested later.
    for (s32 i = 0; i < NbLevelServices; ++i) LevelServices[i] = static_cast<LevelService_G*>(Need(Services[i].cls));
}

// The class name is turned into text to find its row. The cast is right because
// CreateLevelServices has created the service of that row from the same name. A new service needs
// a row, a larger NbLevelServices and, if others are to reach it, a line below.
#define LEVEL_SERVICE(Class, Getter)                                                                                   \
    Class& ScriptManager_G::Getter() const { return *static_cast<Class*>(LevelServices[RowOf(#Class)]); }
LEVEL_SERVICE(TextGameDraw_G, GetTextGameDraw)
LEVEL_SERVICE(ActionHelper_G, GetActionHelper)
LEVEL_SERVICE(FootPrints_G, GetFootPrints)
LEVEL_SERVICE(Ropes_G, GetRopes)
LEVEL_SERVICE(Smell_G, GetSmell)
LEVEL_SERVICE(PointJump_G, GetPointJump)
LEVEL_SERVICE(IT_Condition, GetConditions)
LEVEL_SERVICE(LiquidFlow_G, GetLiquidFlow)
LEVEL_SERVICE(WanderingPath_G, GetWanderingPath)

PhysicWorld_G* ScriptManager_G::GetPhysicWorld() const { return PhysicWorld.Get(); }
EnemyGenerator_G* ScriptManager_G::GetEnemyGenerator() const { return EnemyGenerator.Get(); }

/// Adds a lamp for effects to the level, switched off. No effect uses it at present.
void ScriptManager_G::CreateOmniForFX(const Game_ZHdl& game) {
    constexpr f32 FullReach = 2, Reach = 5;
    // There is one lamp at a time. RemoveGame deletes it, so that the next level gets its own.
    if (EffectOmniNode.IsValid()) return;
    // The world isn't tested here, so the caller must have done so, as GameSet does.
    Node_Z* root = WorldOf(game)->GetRoot().Get();
    Omni_Z* light = Handle_Z<Omni_Z>(gData.ClassMgr->NewObject("Omni_Z")).Get();
    EffectOmniNode = Node_ZHdl(gData.ClassMgr->NewObject("Node_Z"));
    Node_Z* node = EffectOmniNode.Get();
    if (!root || !light || !node) return;
    light->DisableFlag(ObjectFlag::SwitchedOn);
    light->SetStart(FullReach);
    light->SetEnd(Reach);
    root->AddSon(EffectOmniNode, false);
    node->SetObject(light);
    node->Changed();
    node->Update();
}

// Prepares what a level needs before its agents are there: the clock of the platforms, the lamp,
// the physics and the level services. Without a world, nothing is changed.
void ScriptManager_G::GameSet(const Game_ZHdl& game) {
    World_Z* world = WorldOf(game);
    if (!world) return;
    GetLevelAgent().LevelComes();
    PLTF02_GROUP::animDefaultDuration = -1; // unknown until the level's first PLTF02_GROUP sets it
    PlatformClock = 0;
    CreateOmniForFX(game);
    // Only created here. GameAgentSet hands it to the game, so it must run after this function.
    PhysicWorld = Handle_Z<PhysicWorld_G>(gData.ClassMgr->NewObject(Name_Z("PhysicWorld_G"), Name_Z("PhysicWorld_G")));
    // The order of the rows matters here: services are added to the world one by one, and this
    // sets the order in which they are drawn. Each is reset before it is added.
    for (s32 i = 0; i < NbLevelServices; ++i) {
        LevelService_G& service = *LevelServices[i];
        if (Services[i].steps & IsReset) service.Reset();
        if (Services[i].steps & IsDrawn) world->AddManipulatorSceneDraw(ManipulatorSceneDraw_ZHdl(service.GetHandle()));
    }
}

void ScriptManager_G::GameAgentSet(const Game_ZHdl& handle) {
    Game_Z* game = handle.Get();
    if (!game) return;
    if (PhysicWorld.IsValid()) game->DeclareObjectGame(PhysicWorld);
    // Handles are stored only for the managers that this class gives out or uses later. The ground
    // and creature managers are left to the game alone.
    SoundMgr = Handle_Z<Game_SoundMgr>(Declare(*game, "Game_SoundMgr"));
    Declare(*game, "ProGroundMgr_G");
    ParticleMgr = Handle_Z<GameParticleMgr_G>(Declare(*game, "GameParticleMgr_G"));
    ItemMgr = Handle_Z<ItemMgr_G>(Declare(*game, "ItemMgr_G"));
    Declare(*game, "CreaturesMgr_G");
    EnemyGenerator = Handle_Z<EnemyGenerator_G>(Declare(*game, "EnemyGenerator_G"));
}

void ScriptManager_G::ActivateGame(const Game_ZHdl& game) {
    const World_Z* world = WorldOf(game);
    if (!world) return;
    if (InGameDatas) InGameDatas->ActivateDatas(GlobalInGameDatas_G::FullScreen);
    for (s32 i = 0; i < NbLevelServices; ++i) {
        // Each service is activated, if its row says so, just before it gets the game's shared
        // data. WanderingPath_G has no IsActivated bit, so it gets the data only.
        if (Services[i].steps & IsActivated) LevelServices[i]->Activate();
        LevelServices[i]->SharedDataInit(game);
    }
    MissionMgr->Activate();

    if (Node_Z* root = world->GetRoot().Get()) {
        // The generator reads the whole level from its root. Parts that are streamed in later go
        // through StreamDone, which does the same for them.
        if (EnemyGenerator_G* generator = GetEnemyGenerator()) generator->ParseHierarchy(root);
        MarkAllForVision(*root);
    }
    MissionVolumeAgent_G::ReportWonMissions();
    // The saved state is applied once the services are active and the won missions have been
    // reported. The level agent may wake the hero only after that.
    SetLevelObjectsFromSave();
    GetLevelAgent().LetHimWake();
}

// The game passed in isn't used: the static calls below aren't limited to one game.
void ScriptManager_G::GameReseted(const Game_ZHdl&) {
    // Things are reset first, so that events and missions can then hide them again.
    IT_Carrying::ResetAll();
    IT_Break::ResetAll();
    IT_Switch::ResetAll();
    EvenementVolAgent_G::MoveAllAgain();
    // Then apply the progress again: conditions, open doors, and the missions that are won or running.
    ConditionVolumeAgent_G::CheckAllConditions();
    // The reset above may have changed what the doors show, so each one checks again whether its
    // level has been opened.
    for (const ChangeLevelVolumeAgent_G* door : ChangeLevelVolumeAgent_G::instances) door->OpenIfLevelOpened();
    MissionVolumeAgent_G::ReportWonMissions();
    MissionVolumeAgent_G::InitAllVolumes();
    MissionVolumeAgent_G::MoveForRunningMissions();
}

void ScriptManager_G::RemoveGame(const Game_ZHdl& game) {
    // Cutscenes of other games are counted too, but only those of this game are abandoned. The
    // loop ends at the first index without a cutscene.
    for (s32 i = 0; RtcScriptAgent_G* cutscene = GetRtcScriptAgent(i); ++i)
        if (cutscene->GetGame() == game) cutscene->Abandon();
    // The music of a cutscene that has already ended may still be playing.
    if (GetMusicMgr().IsPlayingRtcMusic() && !RtcScriptAgent_G::IsPlayingRtc) GetMusicMgr().SkipRtcMusic();
    // Must be done for each level: while the old node is still valid, CreateOmniForFX returns at
    // once, and the next level would get no lamp.
    DeleteOmniForFX();
    RemoveLogicAgent(game);
    for (s32 i = 0; i < NbLevelServices; ++i)
        if (Services[i].steps & IsMinimised) LevelServices[i]->Minimize();
}

void ScriptManager_G::StreamDone(const Game_ZHdl& game, const Node_ZHdl& part) {
    Node_Z* top = part.Get();
    if (!top) return;
    // All services are told, whatever their steps. Each one gets the top node of the new part,
    // which must still be valid; otherwise nothing happens.
    for (LevelService_G* service : LevelServices) service->StreamDone(game, *top);
    // The generator starts at the first child of the part, whereas ActivateGame gives it the root
    // itself.
    if (EnemyGenerator_G* generator = GetEnemyGenerator()) generator->ParseHierarchy(top->GetHeadSon());
    MarkAllForVision(*top);
}

// The counterpart of StreamDone. It uses the nodes of the part, so it has to run while they still
// exist.
void ScriptManager_G::StreamRemoving(const Game_ZHdl& game, const Node_ZHdl& part) {
    Node_Z* top = part.Get();
    if (!top) return;
    for (LevelService_G* service : LevelServices) service->StreamRemoving(game, *top);
    if (EnemyGenerator_G* generator = GetEnemyGenerator()) generator->StreamRemoving(*top);
}

void ScriptManager_G::InterpKeyframeMsg(const RegMessage_Z& message) {
    constexpr f32 FadeTime = 0.5f;
    switch (message.id) {
    case msg_shake_camera: {
        const World_Z* world = message.node.IsValid() ? message.node.Get()->GetWorld() : nullptr;
        // The message names no game, so the camera is found through the world of the message's
        // node. Without a node or a world, no game is looked up; without a camera, the message has
        // no effect.
        CameraMove_G* camera = CameraMove_G::Of(world ? GameOn(World_ZHdl(world->GetHandle())) : nullptr);
        if (camera) camera->SendCAMCommand(CameraCommand::Shake);
        break;
    }
    case msg_fade_from_black: FadeIn(FadeTime); break;
    case msg_fade_to_black: FadeOut(FadeTime); break;
    // The value is a switch: 1 turns the effect on, and any other value turns it off. It stays on
    // until such a message comes, as nothing here ends it after a time.
    case msg_black_and_white:
        if (message.value == 1)
            gData.MainRdr->EnableEffectFlag(EffectFlag::BlackAndWhite);
        else
            gData.MainRdr->DisableEffectFlag(EffectFlag::BlackAndWhite);
        break;
    }
}
