/*
 * Sets the global game flags, creates the managers of script input and scripts before it
 * initialises the inputs, and registers the user and input commands; closing the program needs no
 * work here.
 */
#include "GameHooks.h"
#include "CInputDef_G.h"
#include "GameCommands.h"
#include "Globals_Z.h"
#include "Region_Z.h"
#include "ScriptInputManager_Z.h"
#include "ScriptManager_G.h"

namespace {
constexpr u32 ReleaseMarks = 0x67000; ///< mark a finished build; nothing reads them
} // namespace

void GetFlagsFromGame() {
    gData.GameFlags = ReleaseMarks | GameFlag::FilesFromDisc | PalRegionFlags | GameFlag::TwoRetraces;
}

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
