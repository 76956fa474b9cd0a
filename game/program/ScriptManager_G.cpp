/*
 * Creates the objects that serve the whole run, keeps them alive and advances them in each update.
 * Init registers the agent classes first, then creates the level agent and the managers by name;
 * Keep and Need store their handles in one list, which MarkHandles reports to the class manager.
 * The searches for players, logic agents and cutscenes walk through the running games by number
 * and give null when nothing fits. Menu sounds depend on InGameDatas, which is created later than
 * the rest, and stay silent until then.
 */
#include "ScriptManager_G.h"
#include "AnimationManager_Z.h"
#include "Bones_G.h"
#include "ClassManager_Z.h"
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "DialogGroup_G.h"
#include "Friends_G.h"
#include "GameClasses.h"
#include "GameCommands.h"
#include "GameLogicAgent_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "LoadingDraw_C.h"
#include "MemoryCardManager_C.h"
#include "MenuDefinitions_G.h"
#include "MenuManager_G.h"
#include "MissionManager_G.h"
#include "MusicManager_G.h"
#include "PLTF02_GROUP.h"
#include "PaddleChecker_G.h"
#include "PermanentDraw.h"
#include "PersoLight_G.h"
#include "Phrase.h"
#include "Player_G.h"
#include "Program_Z.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "SoundManager_Z.h"
#include "TextGameDraw_G.h"
#include "UnLockEvents_G.h"
#include "VibrationManager_C.h"

static void NameBonesAndMaterials(AnimationManager_Z& animations) {
    // The ids count up from Bone::Spine in the order of Names: the first name gets Spine, the
    // second Spine + 1. So the order of the names must match that of the ids. The same holds for
    // the materials below.
    for (s32 id = Bone::Spine; const char* name : Bone::Names) animations.SetNodeId(Name_Z(name), id++);
    for (s32 id = MaterialId::Clothes1; const char* name : MaterialId::Names)
        animations.SetMaterialId(Name_Z(name), id++);
}

/// Sets the colours that are used while the hero sniffs: the world is dim and violet, and the things that he smells
/// shine.
static void ChooseSniffingColors(Renderer_Z& renderer) {
    constexpr Vec3f Violet(0.4f, 0.1f, 0.5f), Grey(0.4f, 0.4f, 0.4f), Yellow(1, 1, 0);
    renderer.SetSpecialVisionColor(Violet, Grey, Yellow, Yellow);
}

ScriptManager_G::ScriptManager_G()
    : DVXGameMgr(new DVXGameMgr_G), UnlockEvents(new UnLockEvents_G), MenuDefinitions(new MenuDefinitions_G) {
    if (!DVXGameMgr || !UnlockEvents || !MenuDefinitions) FatalError("ScriptManager_G");
    gDebug = {};
    RegisterCheatCommands();
}

ScriptManager_G::~ScriptManager_G() {
    delete MenuDefinitions;
    delete UnlockEvents;
    delete DVXGameMgr;
}

// Gives null when the object couldn't be created or when the list didn't take it (Add gave a
// negative index). An object that isn't in the list isn't marked by MarkHandles, so callers must
// not go on using it.
BaseObject_Z* ScriptManager_G::Keep(const BaseObject_ZHdl& object) {
    return object.IsValid() && kept.Add(object) >= 0 ? object.Get() : nullptr;
}

BaseObject_Z* ScriptManager_G::Keep(const char* cls) { return Keep(gData.ClassMgr->NewObject(cls)); }

// For objects that the game can't do without. The callers in Init cast and use the result without
// a test, so a failure is reported here, with the name of the class.
BaseObject_Z* ScriptManager_G::Need(const char* cls) {
    BaseObject_Z* object = Keep(gData.ClassMgr->NewObject(Name_Z(cls), Name_Z(cls)));
    if (!object) FatalError(cls);
    return object;
}

void ScriptManager_G::Init() {
    ABC_ScriptManager::Init();
    InitGameScriptClasses();
    if (!gData.MainRdr) { // a tool that checks scripts: it defines levels and missions, but never plays them
        MusicMgr = static_cast<MusicManager_G*>(Need("MusicManager_G"));
        MissionMgr = static_cast<MissionManager_G*>(Need("MissionManager_G"));
        return;
    }
    // From here on, the game is really going to be played. Update uses LevelAgent, MemoryCardMgr
    // and MissionMgr without testing them, so it relies on this part of Init having run to its
    // end.
    LevelAgent = static_cast<LevelAgent_G*>(Keep(NewAgent("LevelAgent_G")));
    if (!LevelAgent) FatalError("LevelAgent_G");
    DVXGameMgr->InitConfiguration();
    NameBonesAndMaterials(*gData.AnimMgr);

    MemoryCardMgr = static_cast<MemoryCardManager_C*>(Need("MemoryCardManager_C"));
    MemoryCardMgr->Activate();
    PaddleChecker = static_cast<PaddleChecker_G*>(Need("PaddleChecker_G"));
    PaddleChecker->Activate();
    VibrationMgr = static_cast<VibrationManager_C*>(Need("VibrationManager_C"));
    MusicMgr = static_cast<MusicManager_G*>(Need("MusicManager_G"));
    MusicMgr->Activate();
    LoadingDraw = static_cast<LoadingDraw_C*>(Need("LoadingDraw_C"));
    Permanent = static_cast<PermanentDraw*>(Need("PermanentDraw"));
    // Fills the array behind getters such as GetTextGameDraw, which don't test for null. Nothing
    // may call them, or Minimize, before this.
    CreateLevelServices();
    MissionMgr = static_cast<MissionManager_G*>(Need("MissionManager_G"));
    PersoLight = static_cast<PersoLight_G*>(Need("PersoLight_G"));

    ResetAdvancement();
    ChooseSniffingColors(*gData.MainRdr);
}

void ScriptManager_G::CreatGlobalInGameDatas() {
    // Created only once; later calls just initialise the existing object again. Keep is used
    // instead of Need, so a failure leaves InGameDatas null, which the menu sounds and
    // ActivateGame test for.
    if (!InGameDatas) InGameDatas = static_cast<GlobalInGameDatas_G*>(Keep("GlobalInGameDatas_G"));
    if (InGameDatas) InGameDatas->InitAfterSharedLoad();
}

void ScriptManager_G::Update(f32 dt) {
    ABC_ScriptManager::Update(dt);
    if (!IsPaused()) {
        // GameSet sets the duration to -1, so the clock stands still at 0 until a PLTF02_GROUP has
        // given the real one.
        if (const f32 round = PLTF02_GROUP::animDefaultDuration; round > 0) {
            PlatformClock += dt;
            // Subtracting keeps the remainder, so no time is lost at the wrap: with a round of 4
            // s, a clock of 3.99 and a step of 0.03, it goes to 4.02 and then to 0.02. One
            // subtraction is enough as long as a step is shorter than a round.
            if (PlatformClock > round) PlatformClock -= round;
        }
        DVXGameMgr->AddTime(dt);
    }
    // The dialogs' countdowns and the level agent's time get dt even during a pause, unlike the
    // platform clock and the time of DVXGameMgr.
    for (DialogGroup_G* group : DialogGroups) group->CountDown(dt);
    LevelAgent->AddTime(dt);
    NameProgram(GetShownTitle()); // the language may have changed
    // A closed window ends the program at once if no progress would be lost. Otherwise, a menu asks the player first.
    if (IsWindowClosed() && !MemoryCardMgr->IsBusy() && !MissionMgr->IsAboutToWin() && MemoryCardMgr->HoldsAll())
        ProgramEnd();
}

void ScriptManager_G::MarkHandles() {
    ABC_ScriptManager::MarkHandles();
    for (const BaseObject_ZHdl& object : kept) gData.ClassMgr->MarkHandles(object);
    for (const BaseObject_ZHdl& agent : LogicAgents) gData.ClassMgr->MarkHandles(agent);
    gData.ClassMgr->MarkHandles(EffectOmniNode);
}

void ScriptManager_G::Minimize() { GetTextGameDraw().Minimize(); }

// ---- Who is playing

s32 ScriptManager_G::GetNbPlayer() const {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    return game ? game->GetNbPlayers() : 0;
}

Player_G* ScriptManager_G::GetMainPlayer(s32 slot) const {
    // The range comes from game 0, but the player may be in another game: the loop tries this slot
    // in one game after the other, up to the first number without a game.
    if (slot < 0 || slot >= GetNbPlayer()) return nullptr;
    for (s32 id = 0; const Game_Z* game = gData.GameMgr->GetGame(id); ++id)
        if (Player_G* player = AgentCast<Player_G>(game->GetPlayer(slot).Get())) return player;
    return nullptr;
}

void ScriptManager_G::UpdateInterfaceToBeDrawn() {
    for (s32 slot = 0; slot < GetNbPlayer(); ++slot)
        if (Player_G* player = GetMainPlayer(slot)) player->UpdateNeedToBeDrawn();
}

void ScriptManager_G::AddLogicAgent(LogicAgent_G& agent, const Game_ZHdl& game) {
    const LogicAgent_GHdl handle(agent.GetHandle());
    // Contains gives an index, negative when absent. So an agent that is added twice keeps its
    // first entry and its game.
    if (!game.IsValid() || LogicAgents.Contains(handle) >= 0) return;
    agent.SetGame(game);
    LogicAgents.Add(handle);
    game.Get()->DeclareOtherAgent(handle);
}

void ScriptManager_G::RemoveLogicAgent(const Game_ZHdl& game) {
    // Searches again after each removal, because the list has changed. The loop ends only because
    // each pass takes the agent it has found out of the list; that comes last, after his menu is
    // killed and his messages are flushed.
    while (LogicAgent_G* agent = GetLogicAgent(game)) {
        if (MenuManager_G* menus = agent->GetMenuManager()) menus->KillMenu();
        agent->LogicAgentRemoved();
        agent->FlushAllMessages(true);
        LogicAgents.Remove(LogicAgents.Contains(LogicAgent_GHdl(agent->GetHandle())));
    }
}

LogicAgent_G* ScriptManager_G::GetLogicAgent(const Game_ZHdl& game) const {
    for (const LogicAgent_GHdl& handle : LogicAgents)
        if (LogicAgent_G* agent = handle.Get(); agent && agent->GetServedGame() == game) return agent;
    return nullptr;
}

GameLogicAgent_G* ScriptManager_G::GetGameLogicAgent() const {
    for (s32 id = 0; const Game_Z* game = gData.GameMgr->GetGame(id); ++id)
        if (auto* agent = AgentCast<GameLogicAgent_G>(GetLogicAgent(Game_ZHdl(game->GetHandle())))) return agent;
    return nullptr;
}

RtcScriptAgent_G* ScriptManager_G::GetRtcScriptAgent(s32 index) const {
    // The index counts cutscenes across all games, and slots without a RtcScriptAgent_G don't
    // count. With index 1, the first agent found lowers it to 0 and the second is returned.
    // RemoveGame relies on the null after the last one to end its loop.
    for (s32 id = 0; const Game_Z* game = gData.GameMgr->GetGame(id); ++id)
        for (s32 slot = 0; slot < game->GetNbRtc(); ++slot)
            if (auto* agent = AgentCast<RtcScriptAgent_G>(game->GetRtc(slot).Get()); agent && index-- == 0)
                return agent;
    return nullptr;
}

Node_ZHdl ScriptManager_G::RetrieveNode(const Name_Z& name) const {
    for (const Friends_G* known : Friends_G::instances)
        if (gData.ClassMgr->GetClassName(known->GetHandle()) == name && known->GetNode().IsValid())
            return known->GetNode();
    // No creature of that class has a node, so the name is now taken as that of a node. Only the
    // world of the first creature that has one is searched, even if the node isn't found there.
    for (const Friends_G* known : Friends_G::instances) {
        const Game_Z* game = known->GetGame().Get();
        if (game && game->GetWorld().IsValid()) return game->GetWorld().Get()->GetNodeByName(name);
    }
    return {};
}

// ---- What the hero says without being asked

s32 ScriptManager_G::AddInGameDialog(const Name_Z& name, f32 probability, f32 cooldown, bool urgent, f32 delay,
                                     f32 period) {
    auto* group = static_cast<DialogGroup_G*>(Keep("DialogGroup_G"));
    if (!group) return -1;
    group->Define(name, probability, cooldown, urgent, delay, period);
    // The index is what AddTTDialog expects as its group. It ignores numbers out of range, so a
    // script may pass on the -1 of a failure.
    return DialogGroups.Add(group);
}

void ScriptManager_G::AddTTDialog(s32 group, s32 text) {
    if (group >= 0 && group < DialogGroups.GetSize()) DialogGroups[group]->AddTT(text);
}

// ---- The sounds of menus

void ScriptManager_G::PlayMenuSound(HudSound sound) {
    if (InGameDatas) gData.SoundMgr->PlaySound(InGameDatas->GetSound(sound), 0);
}

void ScriptManager_G::PlayMenuSoundNoRepeat(HudSound sound) {
    // FindTrack gives a negative number when the sound isn't playing, and only then is it started.
    if (InGameDatas && gData.SoundMgr->FindTrack(InGameDatas->GetSound(sound), {}, nullptr) < 0) PlayMenuSound(sound);
}

void ScriptManager_G::StopMenuSound(HudSound sound) {
    if (InGameDatas) gData.SoundMgr->StopSound(InGameDatas->GetSound(sound), {});
}
