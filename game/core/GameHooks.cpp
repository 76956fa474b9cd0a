/*
 * Supplies what the engine needs from this particular game: the flags of its release, its managers
 * for scripts and input, and its commands.
 */
#include "GameHooks.h"
#include "CInputDef_G.h"
#include "GameCommands.h"
#include "Globals_Z.h"
#include "ScriptInputManager_Z.h"
#include "ScriptManager_G.h"

namespace {
/// The European release; 50 Hz timing is part of it.
constexpr u32 EuropeanRelease = 0x101 | GameFlag::Timing50Hz;
constexpr u32 DiscRelease = 0x67000 | GameFlag::FilesFromDisc;
} // namespace

// Returns nothing, in spite of its name: it overwrites all of gData.GameFlags, so flags set
// earlier are lost.
void GetFlagsFromGame() { gData.GameFlags = DiscRelease | EuropeanRelease | GameFlag::TwoRetraces; }

void GameProgramInit() {
    gData.ScriptInputMgr = new ScriptInputManager_Z;
    gData.ScriptMgr = new ScriptManager_G;
    InputDef().InitInputs();
}

void GameProgramClose() {}

void RegisterGameCommands() {
    RegisterUserCommand();
    RegisterInputCommands();
}
