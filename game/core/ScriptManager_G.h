/// The root of the game. It owns what scripts define (levels, characters, rules), the player's progress and the
/// services. Most services have a short function in their own header, such as `Missions()` or `Hud()`. For everything
/// else, use `ScriptMgr()`.
///
/// - No call loads a level at once. PlayLevel queues console lines, at most one of which runs in a frame: they open the
///   level's archive, set up a game on its world, add the players and activate the game. Missions, menus and cutscenes
///   control each other with such lines, too.
/// - When a function returns a reference, the object exists for the whole run. But don't use it in destructors that run
///   when the program ends.
/// - When a function returns a pointer, test it before you use it. What scripts define, such as a LevelData_G, exists
///   for the whole run. Other objects can appear and disappear, mostly with the level: don't keep their pointers for
///   the next frame.
/// - The engine informs this class when something happens to a game (ScriptManager_Hooks.cpp). That is when services
///   are created or given the new level.
///
/// Some functions are defined next to the data that they use, most of them in levels/ and progress/; the others are in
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

/// A kind of thing, and whether the player has been told about it. He is told only once.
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
    /// Makes the pages of every player's HUD decide again whether they are shown.
    void UpdateInterfaceToBeDrawn();
    void AddLogicAgent(LogicAgent_G& agent, const Game_ZHdl& game);
    LogicAgent_G* GetLogicAgent(const Game_ZHdl& game) const;
    /// The agent of the first game that is a level and not a menu.
    GameLogicAgent_G* GetGameLogicAgent() const;
    /// The mover of the level's companion; null when the level has none.
    MavironMove* GetMavironMove() const;
    /// The scripted cutscene with that index, counted over all games.
    RtcScriptAgent_G* GetRtcScriptAgent(s32 index = 0) const;
    /// The node of the first friend, enemy or player whose class has that name, or else the level's node of that name.
    /// The level is found through these creatures: if there are none, the answer is always null.
    Node_ZHdl RetrieveNode(const Name_Z& name) const;

    // ---- Levels and chapters, in the order of their definition (levels/ScriptManager_Levels.cpp)
    // Searches that find nothing answer null or -1.
    LevelData_G* AddLevelData();
    s32 GetNbLevels() const { return Levels.GetSize(); }
    std::span<LevelData_G* const> GetLevels() const { return Levels; }
    LevelData_G* GetLevelData(s32 index) const;
    /// Finds a level by its short code, or else by its name.
    LevelData_G* GetLevelData(const char* name) const;
    s32 GetLevelDataId(const LevelData_G* level) const;
    /// The level that is being played or loaded.
    LevelData_G* GetCurrentLevelData() const { return CurrentLevelData; }
    LevelData_G* GetLevelDataForMission(const MissionDef_G* mission) const;
    /// If `level` is null, the current level is searched.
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
    /// The chapter that the story has reached.
    LogicLevel_G* GetCurrentLogicLevel() const;

    // ---- Characters. A character's id is its index in the list.
    CharsData_G* AddCharacter();
    CharsData_G* GetCharacter(s32 id) const;
    s32 GetNbCharacters() const { return Characters.GetSize(); }
    s32 GetIdCharacter(const Name_Z& name) const;

    // ---- Loading (ScriptManager_Loading.cpp). Most of the work is done by console lines, which these functions queue.
    /// Starts a level, with one character for each player. If `characters` is empty, there is one player, with the
    /// first character. If the level or a character is unknown, answers false, and the current level continues.
    bool PlayLevel(const char* name, std::span<const s32> characters = {}, const char* startBase = nullptr,
                   const char* cutscene = nullptr);
    /// Replaces the first player's character. False when the character is unknown or no level is being played.
    bool ChangePerso(const char* character, const char* startBase = nullptr);
    bool IsCurrentPerso(const char* character) const;
    /// Build archives by loading everything that belongs in them: the characters and levels, or the cutscenes of one
    /// level.
    void MakeAllLevelsBF(bool onlyCharacters, bool noCharacters, s32 firstLevel);
    void MakeRTCBF(const char* level);
    /// The movie that is played before the next level; empty for none.
    String_Z<19> StartMovie;
    /// The level that the player has started from "Extras" while he had a game in memory; null for none. When he
    /// returns to the main menu, his game still continues from where he left it, unless he has saved in this level.
    const LevelData_G* LevelAside = nullptr;
    /// While a mission has preloaded cutscenes, the last slot that was taken for a cutscene; -1 at other times.
    s32 LastPreloadSlot = -1;

    // ---- Progress (ScriptManager_Unlocking.cpp, progress/ScriptManager_Progress.cpp)
    void ResetAdvancement();
    void UnlockAll();
    /// Opens everything that the rules allow. With `clearNotices`, the player isn't told about it later, nor about what
    /// has opened before.
    void CheckUnlock(bool clearNotices);
    /// The fraction of the story's missions that have been won.
    f32 GetLogicAdvancement() const;
    /// Whether the level has a mission of the story that isn't won yet.
    bool HasStoryToWin(const LevelData_G& level) const;
    /// Whether the companion accompanies the hero. He does so once his home, the level "SW", is open.
    bool IsMavironAvailable() const;
    /// Applies what the player has already collected, broken and beaten in the current level.
    void SetLevelObjectsFromSave();
    /// Lists the classes of collectable and carryable things that scripts have cloned, for DisplayObjectTextInfo.
    void CloneClassDone();
    /// Shows the player a text about a class of things, but only the first time.
    static void DisplayObjectTextInfo(const Name_Z& cls, s32 text, TextInfoList& list);
    static void ResetObjectTextInfo(TextInfoList& list);
    /// Whether a name is a rude word. Not used at present.
    static bool IsMotPasJoli(const char* name);
    UnLockEvents_G& GetUnlockEvents() const { return *UnlockEvents; }
    PlayerSaveStruct_G PlayerSave;
    u32 UnlockFlags = 0; ///< the abilities that have been unlocked: bits of Ability
    TextInfoList CollectTextInfos, CarryingTextInfos;
    TextVariables_G TextVariables;

    /// The words that may be in the texts of nodes, for the game's agent classes (see Words_G.h). Each class comes
    /// after the one that it is derived from.
    DynArray_Z<TextReader_G, 64> TextReaders;

    // ---- What the hero says without being asked
    /// Adds a group of lines that he says now and then. Answers the group's index, or -1 when the heap is full.
    s32 AddInGameDialog(const Name_Z& name, f32 probability, f32 cooldown, bool urgent, f32 delay, f32 period);
    void AddTTDialog(s32 group, s32 text);
    std::span<DialogGroup_G* const> GetDialogGroups() const { return DialogGroups; }

    // ---- The sounds of menus. These do nothing before there is a HUD.
    void PlayMenuSound(HudSound sound);
    void PlayMenuSoundNoRepeat(HudSound sound);
    void StopMenuSound(HudSound sound);

    // ---- Services that exist for the whole run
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
    /// The HUD that all players share. Null until a script has called CreatGlobalInGameDatas.
    GlobalInGameDatas_G* GetInGameDatas() const { return InGameDatas; }
    /// A script calls this when it has loaded the HUD's font and pictures.
    void CreatGlobalInGameDatas();

    // These also exist for the whole run. Each new level is given to them (LevelService_G).
    TextGameDraw_G& GetTextGameDraw() const;
    ActionHelper_G& GetActionHelper() const;
    FootPrints_G& GetFootPrints() const;
    Ropes_G& GetRopes() const;
    Smell_G& GetSmell() const;
    PointJump_G& GetPointJump() const;
    IT_Condition& GetConditions() const;
    LiquidFlow_G& GetLiquidFlow() const;
    WanderingPath_G& GetWanderingPath() const;

    // ---- Services that are created for each level and deleted with it. Null without a level.
    PhysicWorld_G* GetPhysicWorld() const;
    Game_SoundMgr* GetSoundMgr() const;
    GameParticleMgr_G* GetParticleMgr() const;
    ItemMgr_G* GetItemMgr() const;
    EnemyGenerator_G* GetEnemyGenerator() const;

    /// Forgets the lamp that CreateOmniForFX has added to the level. The lamp itself stays there.
    void DeleteOmniForFX() { EffectOmniNode = {}; }
    /// Seconds since the start of the cycle that all synchronised platforms share.
    f32 GetPlatformClock() const { return PlatformClock; }
    bool DebugToolsEnabled = false;                     ///< set by a command; nothing reads it
    bool DangerFlag = false;                            ///< never set; would let the hero crush crawlers at any time
    bool consoleBoot = true;                            ///< true until the first menu or level
    MENU_TYPE mainMenuActivation = MENU_TYPE::Language; ///< the menu that the menu level opens next

    // ---- Events in the engine (ScriptManager_Hooks.cpp)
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

    /// Keeps an object for the whole run, so that a pointer to it remains valid. Null when the heap is full.
    BaseObject_Z* Keep(const BaseObject_ZHdl& object);
    /// These two create an object of that class and keep it for the whole run. When the heap is full, Keep answers
    /// null, but Need ends the program.
    BaseObject_Z* Keep(const char* cls);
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

    // The level's game keeps these objects alive.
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
