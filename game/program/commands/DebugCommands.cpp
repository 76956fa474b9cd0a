// For developers: switches, cheats, tuning, and the building of archives.
#include "DebugSwitches_G.h"
#include "EnemyGenerator_G.h"
#include "GameCommands.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelData_G.h"
#include "PaddleChecker_G.h"
#include "Parameters_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "UnLockEvents_G.h"

namespace {

using namespace Words;
using Debug = DebugSwitches_G;

// The switch is a template argument, so each table line gets a function of its own that needs no
// words. Running the command twice restores the old state.
template <bool Debug::*Switch>
bool Toggle() {
    gDebug.*Switch = !(gDebug.*Switch);
    return true;
}

/// Switches one of the three traces of creatures on or off. Only one can be on.
template <bool Debug::*Trace>
bool ToggleCreatureTrace() {
    // The new state is read before the three traces are cleared. Otherwise a trace that is on
    // would look off afterwards and could never be switched off.
    const bool on = !(gDebug.*Trace);
    if (on) gDebug.DebugCreatureState = gDebug.DebugCreatureUD = gDebug.DebugCreatureUDLod = false;
    gDebug.*Trace = on;
    return true;
}

// Compares the word with each letter, so choosing one tune drops the other two. A word that is
// none of them, such as OFF, clears all three.
bool DebugLevelMusic() {
    gDebug.LevelMusicA = Is(1, "A");
    gDebug.LevelMusicB = Is(1, "B");
    gDebug.LevelMusicC = Is(1, "C");
    return true;
}

bool CreatGlobalInGameDatas() {
    ScriptMgr().CreatGlobalInGameDatas();
    return true;
}

// Leaves a request with the first player of each game and doesn't move anyone itself. The loop
// ends at the first number without a game. A player of another class, or one without a mover, is
// passed over.
bool MovePlayerTo() {
    for (s32 id = 0; const Game_Z* game = gData.GameMgr->GetGame(id); ++id) {
        const Player_G* player = AgentCast<Player_G>(game->GetPlayer(0).Get());
        if (PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr) {
            mover->MoveToRequested = true;
            mover->MoveToPosition = {Value(1), Value(2), Value(3)};
        }
    }
    return true;
}

// The optional third text describes the words of a command. A command's name may differ from its
// field: GPlayerInvisible flips PlayerInvisible.
constexpr GameCommand Cheats[] = {
    {"CreatGlobalInGameDatas", CreatGlobalInGameDatas},
    {"TestDurLow", Toggle<&Debug::TestDurLow>},
    {"DebugDynamicInfo", Toggle<&Debug::DebugDynamicInfo>},
    {"PlayerInvincible", Toggle<&Debug::PlayerInvincible>},
    {"GPlayerInvisible", Toggle<&Debug::PlayerInvisible>},
    {"PlayerUnlimWeapons", Toggle<&Debug::PlayerUnlimWeapons>},
    {"FreezeTheCons", Toggle<&Debug::FreezeTheCons>},
    {"InfiniteVision", Toggle<&Debug::InfiniteVision>},
    {"DebugTheEnnemies", Toggle<&Debug::DebugEnnemies>},
    {"DebugWaitAnim", Toggle<&Debug::DebugWaitAnim>},
    {"DeBugCreatureState", ToggleCreatureTrace<&Debug::DebugCreatureState>},
    {"DeBugActionSphere", Toggle<&Debug::DebugActionSphere>},
    {"DebugContextualMusic", Toggle<&Debug::DebugContextualMusic>},
    {"MovePlayerTo", MovePlayerTo, "x y z"},
    {"DebugLevelMusic", DebugLevelMusic, "A|B|C|OFF"},
    {"DeBugCreatureUD", ToggleCreatureTrace<&Debug::DebugCreatureUD>},
    {"DeBugCreatureUDLod", ToggleCreatureTrace<&Debug::DebugCreatureUDLod>},
    {"DeBugCreatureGotoPos", Toggle<&Debug::DebugCreatureGotoPos>},
    {"DebugPlayerPos", Toggle<&Debug::DebugPlayerPos>},
    {"DebugFollowPath", Toggle<&Debug::DebugFollowPath>},
    {"DebugAllWeapons", Toggle<&Debug::DebugAllWeapons>},
    {"DeBugPlayerLight", Toggle<&Debug::DebugPlayerLight>},
    {"DeBugPlayerHead", Toggle<&Debug::DebugPlayerHead>},
    {"DeBugFIRE", Toggle<&Debug::DebugFIRE>},
    {"DeBugWANDering", Toggle<&Debug::DebugWandering>},
    {"DeBugSightGUARD", Toggle<&Debug::DebugSightGuard>},
    {"DeBugSMELL", Toggle<&Debug::DebugSmell>},
};

// These lines point straight at the fields in gDebug that the console commands also change, so
// menu and console share one state. A switch that moves or is renamed there has to be changed in
// both places.
constexpr MenuSwitch_Z CheatsPage[] = {
    {40130, "Player Invincible  (pi)", &gDebug.PlayerInvincible},
    {40131, "Player Invisible  (gpi)", &gDebug.PlayerInvisible},
    {40133, "Freeze the Cons    (fzc)", &gDebug.FreezeTheCons},
    {40134, "Infinite Vision    (iv)", &gDebug.InfiniteVision},
    {40135, "Cheat No Rtc       (cnr)", &gDebug.CheatNoRtc},
    {40136, "Unlimited Weapons  (puw)", &gDebug.PlayerUnlimWeapons},
    {40137, "Debug All Weapons  (daw)", &gDebug.DebugAllWeapons},
};

// ---- Tuning

template <bool On>
bool SwitchDebugTools() {
    // Sets a fixed value instead of flipping it, so a script may repeat the line without undoing
    // it.
    ScriptMgr().DebugToolsEnabled = On;
    return true;
}

bool SetBOrderMargin() {
    gDebug.BorderMargin = Value(1);
    return true;
}

bool SetLightLevel() {
    gDebug.LightLevels[0] = Value(1);
    gDebug.LightLevels[1] = Value(2);
    return true;
}

bool GotoDummyTeleport() {
    // The first character alone decides: "12" is a number, while "-1" or "Door" is taken as the
    // name of a node.
    const bool isNumber = *Text(1) >= '0' && *Text(1) <= '9';
    if (isNumber)
        gDebug.DummyToGoName.Empty();
    else if (!Copy(1, gDebug.DummyToGoName))
        return false;
    // Number and name exclude each other. A number has emptied the name above, and a name stores
    // DummyByName here. If the name couldn't be copied, the function has already returned and
    // DummyToGo keeps its old value.
    gDebug.DummyToGo = isNumber ? Int(1) : Debug::DummyByName;
    return true;
}

/// Sets a parameter. Word 1 is its number, counted from the first parameter of the class that word 3 names or, without
/// word 3, of the hero's class.
bool PlayerPP() {
    // Without word 3 the hero's own block is the base. If there is no hero, or word 3 is given,
    // the base starts at the first block.
    const Player_G* player = MainPlayer();
    s32 base = player && !Has(3) ? player->GetParamBase() : Player_G::FirstParamBlock;
    // Searches the whole rest of the table without stopping, so the last parameter with this name
    // wins. If none has it, the base stays at the first block.
    for (s32 index = base; Has(3) && index < NbParameters; ++index)
        if (GetParameterName(index) == Name(3)) base = index;
    // With base 40 and word 1 = 3, this queues "PP 43" and the value. The clamp limits the offset,
    // not the sum, so that a huge number can't overflow the addition.
    return PushLine("PP %d %f", base + Clamp(Int(1), -NbParameters, NbParameters), Value(2));
}

// Succeeds even when there is no generator to switch.
bool SWitchEnemies() {
    if (EnemyGenerator_G* generator = EnemyGenerator()) generator->Enabled = !generator->Enabled;
    return true;
}

bool SetAutoCompletion() {
    GlobalInGameDatas_G* hud = Hud();
    if (!hud) return Refuse("there is no HUD before CreatGlobalInGameDatas");
    // The HUD and the level name are checked before anything changes, because the reset below
    // wipes the player's progress in memory.
    const LevelData_G* first = Has(1) ? Level(1) : nullptr;
    if (Has(1) && !first) return false;

    PushLine("sf 4");
    // Starts from empty progress with this one level forced open. The reset has already run the
    // rules, but they must run again to take the forced level into account. Without a level, the
    // present progress is kept.
    if (first) {
        ScriptMgr().ResetAdvancement();
        UnlockEvents().ForceLevelUnLock(first->LevelIndex);
        ScriptMgr().CheckUnlock(true);
        if (Is(2, "ONLY")) hud->autoCompletion.onlyLevel = first->LevelIndex;
    }
    gData.ProgramFlags |= ProgramFlag::SkipMovie;
    PaddleChecker().SetBasicInputs();
    // Comes last, when the progress, the optional single level, the skipping of movies and the
    // inputs are already set.
    hud->autoCompletion.Activate();
    return true;
}

/// Takes all of the hero's lives and health, so that he dies.
bool KillPlayer() {
    PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    const Player_G* player = MainPlayer();
    PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr;
    // The lives are taken even if there is no hero to kill. Health and state change only when he
    // has a mover that can play the death.
    hero.Lives = 0;
    if (!mover) return true;
    // Takes exactly the health he has left, whatever his maximum is.
    hero.DecreaseHealth(hero.Health);
    mover->ForceCurrentState(State::DEATHBLUR);
    return true;
}

bool GetMemoryStats() {
    AutoCompletion_G::GetMemoryStats();
    return true;
}

// The level is word 2, so word 1 must be there too. Any word 1 other than ONLYPERSO and NOPERSO
// builds both characters and levels. A first level with index 5 leaves out levels 0 to 4.
bool MakeAllBF() {
    const LevelData_G* first = Has(2) ? Level(2) : nullptr;
    if (Has(2) && !first) return false;
    ScriptMgr().MakeAllLevelsBF(Is(1, "ONLYPERSO"), Is(1, "NOPERSO"), first ? first->LevelIndex : 0);
    return true;
}

bool MakeRTCBF() {
    // Looked up here only for the answer: the manager's function returns nothing and would
    // silently ignore an unknown level.
    if (!Level(1)) return false;
    ScriptMgr().MakeRTCBF(Text(1));
    return true;
}

// MakeRTCBF is also a line that the archive build queues for each level, so its name and its word
// must stay in step with PushArchiveBuild.
constexpr GameCommand Tuning[] = {
    {"ActiveTeleport", Toggle<&Debug::ActiveTeleport>},
    {"CameraMouseControl", Toggle<&Debug::CameraMouseControl>},
    {"PauseTheDynamics", Toggle<&Debug::PauseDynamics>},
    {"PersoSPEED", Toggle<&Debug::PersoSpeed>},
    {"DebugWhiteFade", Toggle<&Debug::DebugWhiteFade>},
    {"NoFadeAndStrip", Toggle<&Debug::NoFadeAndStrip>},
    {"NOInterface", Toggle<&Debug::NoInterface>},
    {"NoBackOmniInRtc", Toggle<&Debug::NoBackOmniInRtc>},
    {"EnableDebugTools", SwitchDebugTools<true>},
    {"DisableDebugTools", SwitchDebugTools<false>},
    {"SetBOrderMargin", SetBOrderMargin, "share", Exactly},
    {"SetLightLevel", SetLightLevel, "level level", Exactly},
    {"ConvertToQuat", [] { return true; }, "x y z"},
    {"GotoDummyTeleport", GotoDummyTeleport, "number|node", Exactly},
    {"PlayerPP", PlayerPP, "slot value [class]"},
    {"SWitchEnemies", SWitchEnemies},
    {"SetAutoCompletion", SetAutoCompletion, "[level] [ONLY]"},
    {"KillPlayer", KillPlayer},
    {"GetMemoryStats", GetMemoryStats},
    {"MakeAllBF", MakeAllBF, "[NOPERSO|ONLYPERSO] [level]"},
    {"MakeRTCBF", MakeRTCBF, "level"},
};

} // namespace

void RegisterCheatCommands() {
    AddGameCommands<Cheats>();
    gData.Cons->AddMenuSwitches("PAVS", "Cheats", CheatsPage);
}

void RegisterTuningCommands() { AddGameCommands<Tuning>(); }
