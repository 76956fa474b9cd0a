/// The root of the game: it owns what scripts define (levels, characters, rules), the player's progress and the
/// services. Each service has a short function in its own header, such as `Missions()`, `Hud()` or `MainPlayer()`;
/// ask `ScriptMgr()` for what is left.
///
/// - A level is never loaded by a call. PlayLevel queues console lines, one a frame, that open its archive, set a game
///   on its world, add the players and activate it. Missions, menus and cutscenes steer each other by such lines too.
/// - What is answered as a reference lives for the whole run, but not into destructors at its end.
/// - What is answered as a pointer comes and goes, mostly with the level: test it before you use it, and don't keep it
///   over a frame.
/// - The engine tells it what happens to a game (ScriptManager_Hooks.cpp); it then makes and hands on the services.
///
/// What it can say without knowing the rest of the game stands beside its lists, in levels/ and progress/; all else in
/// game/program. Start reading at PlayLevel (ScriptManager_Loading.cpp), then GameLogicAgent_G::Activated.
#pragma once

#include "ABC_ScriptManager.h"
#include "Globals_Z.h"
#include "Menus_G.h"
#include "PlayerSaveStruct_G.h"
#include "Sound_G.h"
#include "String_Z.h"
#include "TextVariables_G.h"
#include "Words_G.h"
#include <span>

class ActionHelper_G;
class CharsData_G;
class DVXGameMgr_G;
class DialogGroup_G;
class EnemyGenerator_G;
class FootPrints_G;
class GameLogicAgent_G;
class GameParticleMgr_G;
class Game_SoundMgr;
class GlobalInGameDatas_G;
class IT_Condition;
class ItemMgr_G;
class LevelAgent_G;
class LevelData_G;
class LevelService_G;
class LiquidFlow_G;
class LoadingDraw_C;
class LogicAgent_G;
class LogicLevel_G;
class MavironMove;
class MemoryCardManager_C;
class MissionDef_G;
class MissionManager_G;
class MusicManager_G;
class PaddleChecker_G;
class PermanentDraw;
class PersoLight_G;
class PhysicWorld_G;
class Player_G;
class PointJump_G;
class Ropes_G;
class RtcScriptAgent_G;
class Smell_G;
class TextGameDraw_G;
class UnLockEvents_G;
class VibrationManager_C;
class WanderingPath_G;
struct LevelRtc;
struct MenuDefinitions_G;
using Game_ZHdl = Handle_Z<Game_Z>;
using Node_ZHdl = Handle_Z<Node_Z>;

/// Whether the player was told about a kind of thing when he first took one.
struct CloneClassTextInfo {
    Name_Z Class;
    bool Shown = false;
};
using TextInfoList = DynArray_Z<CloneClassTextInfo, 2>;

class ScriptManager_G : public ABC_ScriptManager {
public:
    ScriptManager_G();
    ~ScriptManager_G() override;
    void Init() override;
    void Update(f32 dt) override;
    void MarkHandles() override;
    void Minimize() override;

    // ---- Who is playing
    s32 GetNbPlayer() const;
    Player_G* GetMainPlayer(s32 slot = 0) const;
    /// The pages of every player's HUD decide anew whether they are shown.
    void UpdateInterfaceToBeDrawn();
    void AddLogicAgent(LogicAgent_G& agent, const Game_ZHdl& game);
    LogicAgent_G* GetLogicAgent(const Game_ZHdl& game) const;
    /// Of the first game that is a level and not a menu.
    GameLogicAgent_G* GetGameLogicAgent() const;
    /// The companion of that level; null when the libraries have none.
    MavironMove* GetMavironMove() const;
    /// Counts the scripted cutscenes of all games.
    RtcScriptAgent_G* GetRtcScriptAgent(s32 index = 0) const;
    /// The node of the first friend of that class, else the level's node of that name.
    Node_ZHdl RetrieveNode(const Name_Z& name) const;

    // ---- Levels and chapters, in the order of their definition (levels/ScriptManager_Levels.cpp)
    // Searches that find nothing answer null or -1.
    LevelData_G* AddLevelData();
    s32 GetNbLevels() const { return Levels.GetSize(); }
    std::span<LevelData_G* const> GetLevels() const { return Levels; }
    LevelData_G* GetLevelData(s32 index) const;
    /// By its short code, else by its name.
    LevelData_G* GetLevelData(const char* name) const;
    s32 GetLevelDataId(const LevelData_G* level) const;
    /// The one that is played, or being loaded.
    LevelData_G* GetCurrentLevelData() const { return CurrentLevelData; }
    LevelData_G* GetLevelDataForMission(const MissionDef_G* mission) const;
    /// Without a level: in the current one.
    MissionDef_G* GetMission(const char* level, const char* mission) const;
    const LevelRtc* GetLevelRtc(const char* cutscene, const char* level = nullptr) const;
    void RemoveAllMaterialLib(const Name_Z& key, bool now);

    LogicLevel_G* AddLogicLevel();
    std::span<LogicLevel_G* const> GetLogicLevels() const { return LogicLevels; }
    LogicLevel_G* GetLogicLevel(s32 index) const;
    LogicLevel_G* GetLogicLevel(const Name_Z& name) const;
    s32 GetLogicLevelId(const LogicLevel_G* chapter) const;
    LogicLevel_G* GetNextLogicLevel(const LogicLevel_G* chapter) const;
    LogicLevel_G* GetLogicLevelForLevelData(const LevelData_G* level) const;
    LogicLevel_G* GetLogicLevelForMission(const MissionDef_G* mission) const;
    /// As far as the story has come.
    LogicLevel_G* GetCurrentLogicLevel() const;

    // ---- Characters; their id is their place in the list
    CharsData_G* AddCharacter();
    CharsData_G* GetCharacter(s32 id) const;
    s32 GetNbCharacters() const { return Characters.GetSize(); }
    s32 GetIdCharacter(const Name_Z& name) const;

    // ---- Loading (ScriptManager_Loading.cpp): all of it queues console lines
    /// One character for each player; without any, the first. False, and the level goes on, when level or character is
    /// unknown.
    bool PlayLevel(const char* name, std::span<const s32> characters = {}, const char* startBase = nullptr,
                   const char* cutscene = nullptr);
    /// Another character takes the first player's place. False when it is unknown, or no level is played.
    bool ChangePerso(const char* character, const char* startBase = nullptr);
    bool IsCurrentPerso(const char* character) const;
    /// The walks through everything that a build of the archives takes.
    void MakeAllLevelsBF(bool onlyCharacters, bool noCharacters, s32 firstLevel);
    void MakeRTCBF(const char* level);
    /// Played before the next level.
    String_Z<19> StartMovie;
    /// One of the "Extras": who leaves it for the main menu goes on where he was before, unless he has saved in it.
    const LevelData_G* LevelAside = nullptr;
    /// Where the last cutscene that was loaded ahead went; -1 outside a row of them.
    s32 LastPreloadSlot = -1;

    // ---- Progress (ScriptManager_Unlocking.cpp, progress/ScriptManager_Progress.cpp)
    void ResetAdvancement();
    void UnlockAll();
    /// Opens what the rules allow. `clearNotices`: nothing is left to announce.
    void CheckUnlock(bool clearNotices);
    /// The share of the story's missions that is won.
    f32 GetLogicAdvancement() const;
    /// Whether one of those belongs to that level, and isn't won yet.
    bool HasStoryToWin(const LevelData_G& level) const;
    /// Whether the companion has joined.
    bool IsMavironAvailable() const;
    /// What was collected, broken and beaten in this level is so again.
    void SetLevelObjectsFromSave();
    /// Lists the kinds of things that scripts have cloned.
    void CloneClassDone();
    /// Has the text shown, the first time for each class.
    static void DisplayObjectTextInfo(const Name_Z& cls, s32 text, TextInfoList& list);
    static void ResetObjectTextInfo(TextInfoList& list);
    /// Whether a name is one that no player may have.
    static bool IsMotPasJoli(const char* name);
    UnLockEvents_G& GetUnlockEvents() const { return *UnlockEvents; }
    PlayerSaveStruct_G PlayerSave;
    u32 UnlockFlags = 0; ///< Ability
    TextInfoList CollectTextInfos, CarryingTextInfos;
    TextVariables_G TextVariables;

    /// Every class of agents; who comes from another stands behind it.
    DynArray_Z<TextReader_G, 64> TextReaders;

    // ---- What the hero says by himself
    /// Its index, or -1 when the heap is full.
    s32 AddInGameDialog(const Name_Z& name, f32 probability, f32 cooldown, bool urgent, f32 delay, f32 period);
    void AddTTDialog(s32 group, s32 text);
    std::span<DialogGroup_G* const> GetDialogGroups() const { return DialogGroups; }

    // ---- The sounds of menus; nothing before there is a HUD
    void PlayMenuSound(HudSound sound);
    void PlayMenuSoundNoRepeat(HudSound sound);
    void StopMenuSound(HudSound sound);

    // ---- For the whole run
    DVXGameMgr_G& GetDVXGameMgr() const { return *DVXGameMgr; }
    MenuDefinitions_G& GetMenuDefinitions() const { return *MenuDefinitions; }
    LevelAgent_G& GetLevelAgent() const { return *LevelAgent; }
    MissionManager_G& GetMissionManager() const { return *MissionMgr; }
    MemoryCardManager_C& GetMemoryCardMgr() const { return *MemoryCardMgr; }
    PaddleChecker_G& GetPaddleChecker() const { return *PaddleChecker; }
    VibrationManager_C& GetVibrationMgr() const { return *VibrationMgr; }
    MusicManager_G& GetMusicMgr() const { return *MusicMgr; }
    LoadingDraw_C& GetLoadingDraw() const { return *LoadingDraw; }
    PermanentDraw& GetPermanentDraw() const { return *Permanent; }
    PersoLight_G& GetPersoLight() const { return *PersoLight; }
    /// Null until a script has had it made, when its font and pictures are there.
    GlobalInGameDatas_G* GetInGameDatas() const { return InGameDatas; }
    void CreatGlobalInGameDatas();

    // These are handed each level in turn (LevelService_G).
    TextGameDraw_G& GetTextGameDraw() const;
    ActionHelper_G& GetActionHelper() const;
    FootPrints_G& GetFootPrints() const;
    Ropes_G& GetRopes() const;
    Smell_G& GetSmell() const;
    PointJump_G& GetPointJump() const;
    IT_Condition& GetConditions() const;
    LiquidFlow_G& GetLiquidFlow() const;
    WanderingPath_G& GetWanderingPath() const;

    // ---- Made for each level, and gone with it
    PhysicWorld_G* GetPhysicWorld() const;
    Game_SoundMgr* GetSoundMgr() const;
    GameParticleMgr_G* GetParticleMgr() const;
    ItemMgr_G* GetItemMgr() const;
    EnemyGenerator_G* GetEnemyGenerator() const;

    /// Forgets the level's light for effects, as cutscenes ask.
    void DeleteOmniForFX() { EffectOmniNode = {}; }
    /// Seconds into the round that all synchronised platforms share.
    f32 GetPlatformClock() const { return PlatformClock; }
    bool DebugToolsEnabled = false;                     ///< a command sets it; there are no such tools
    bool DangerFlag = false;                            ///< for a level where he crushes crawlers also on foot; none is
    bool consoleBoot = true;                            ///< until the first menu or level
    MENU_TYPE mainMenuActivation = MENU_TYPE::Language; ///< what the menu level opens next

    // ---- What the engine tells it (ScriptManager_Hooks.cpp)
    void GameSet(const Game_ZHdl& game) override;
    void GameAgentSet(const Game_ZHdl& game) override;
    void ActivateGame(const Game_ZHdl& game) override;
    void GameReseted(const Game_ZHdl& game) override;
    void RemoveGame(const Game_ZHdl& game) override;
    void StreamDone(const Game_ZHdl& game, const Node_ZHdl& part) override;
    void StreamRemoving(const Game_ZHdl& game, const Node_ZHdl& part) override;
    void InterpKeyframeMsg(const RegMessage_Z& message) override;
    void ReadEnumFromFiles() override {}

private:
    static constexpr s32 NbLevelServices = 10;

    /// An object that MarkHandles keeps for good, so that a pointer to it holds; null when the heap is full.
    BaseObject_Z* Keep(const BaseObject_ZHdl& object);
    BaseObject_Z* Keep(const char* cls);
    /// The same for what the game can't do without: the program ends.
    BaseObject_Z* Need(const char* cls);
    void CreateLevelServices();
    void CreateOmniForFX(const Game_ZHdl& game);
    void RemoveLogicAgent(const Game_ZHdl& game);

    void RemoveOldLevel();
    void StartLoadingScreen(LevelData_G& level);
    void PushCommandToLoadLevel(const LevelData_G& level, std::span<const s32> characters);
    void LoadCharacters(std::span<const s32> ids);
    void LoadCharacter(s32 id, bool removeOthers, bool force);
    void RemoveCharacter(s32 id);
    void RemoveAllPlayableCharacters();

    DVXGameMgr_G* DVXGameMgr;
    UnLockEvents_G* UnlockEvents;
    MenuDefinitions_G* MenuDefinitions;

    DynArray_Z<BaseObject_ZHdl, 32> kept;
    DynArray_Z<LevelData_G*> Levels;
    DynArray_Z<LogicLevel_G*> LogicLevels;
    DynArray_Z<CharsData_G*> Characters;
    DynArray_Z<DialogGroup_G*> DialogGroups;
    LevelData_G* CurrentLevelData = nullptr;

    LevelAgent_G* LevelAgent = nullptr;
    MissionManager_G* MissionMgr = nullptr;
    MemoryCardManager_C* MemoryCardMgr = nullptr;
    PaddleChecker_G* PaddleChecker = nullptr;
    VibrationManager_C* VibrationMgr = nullptr;
    MusicManager_G* MusicMgr = nullptr;
    LoadingDraw_C* LoadingDraw = nullptr;
    PermanentDraw* Permanent = nullptr;
    PersoLight_G* PersoLight = nullptr;
    GlobalInGameDatas_G* InGameDatas = nullptr;
    LevelService_G* LevelServices[NbLevelServices] = {};

    // Their game keeps these alive.
    Handle_Z<PhysicWorld_G> PhysicWorld;
    Handle_Z<Game_SoundMgr> SoundMgr;
    Handle_Z<GameParticleMgr_G> ParticleMgr;
    Handle_Z<ItemMgr_G> ItemMgr;
    Handle_Z<EnemyGenerator_G> EnemyGenerator;

    DynArray_Z<Handle_Z<LogicAgent_G>> LogicAgents;
    Node_ZHdl EffectOmniNode;
    f32 PlatformClock = 0;
};

inline ScriptManager_G& ScriptMgr() { return *static_cast<ScriptManager_G*>(gData.ScriptMgr); }
