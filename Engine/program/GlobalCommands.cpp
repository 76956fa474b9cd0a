/*
 * Defines the console commands for scripts, timing, data paths, shared libraries and memory, and
 * registers them together with the other groups of commands. The handlers read their parameters
 * from the console, then write settings into the shared `gData` or call a manager. The parameter
 * count includes the command's name, so 2 means one parameter. False reports a refused or failed
 * command, but several handlers accept unusable parameters and change nothing.
 */
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GameHooks.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Log_Z.h"
#include "Memory_Z.h"
#include "Paths_Z.h"
#include "Random_Z.h"
#include "SystemDatas_Z.h"

// ---- Scripts and time

static bool Source() { return gData.Cons->StartScript(); }

static bool BSource() {
    // The mode is set before the script starts, so StartScript already runs with it.
    gData.Cons->EnableFlag(ConsoleFlag::BlockMode);
    return gData.Cons->StartScript();
}

static bool Pause() {
    // Only raises a flag and returns at once; nothing waits inside this call.
    gData.Cons->EnableFlag(ConsoleFlag::WaitPause);
    return true;
}

static bool Help() {
    gData.Cons->Help();
    return true;
}

/// Reads the only parameter. False when it isn't a number, or isn't the only one.
static bool ReadOnlyNumber(f32& value) {
    // Written even when the result is false, so callers must test the result before they use the
    // value.
    value = gData.Cons->GetParamFloat(1);
    return gData.Cons->GetNbParam() == 2 && gData.Cons->IsParamFloat(1);
}

static bool SetFrame() {
    f32 frames;
    // 0 is accepted. A negative or missing number leaves the step alone, and the command still
    // succeeds.
    if (ReadOnlyNumber(frames) && frames >= 0.0f) {
        gData.FixedStep = frames;
        // Comes after the assignment, so that InitTime runs with the new step in place.
        gData.InitTime();
    }
    return true;
}

static bool SetTimeFactor() {
    f32 factor;
    // Both limits are excluded: 4.9 is taken, while 0 and 5 are ignored.
    if (ReadOnlyNumber(factor) && factor > 0.0f && factor < 5.0f) gData.TimeFactor = factor;
    return true;
}

static bool SetBlockFrame() {
    // Without a parameter this switches blocking off and leaves the old period and budget in
    // place.
    gData.BlockFrame = gData.Cons->GetNbParam() > 1;
    if (gData.BlockFrame) {
        f32 period = gData.Cons->GetParamFloat(1);
        // Period and budget get the same value. A negative number selects the default, so -1 gives
        // 2.0, while 0 stays 0.
        gData.BlockPeriod = gData.BlockBudget = period < 0.0f ? 2.0f : period;
    }
    return true;
}

static bool InitRandomSeed() {
    // Only the first parameter counts; further ones are ignored.
    if (!gData.Cons->IsParamFloat(1)) return false;
    InitRandom(gData.Cons->GetParamInt(1));
    return true;
}

// ---- Where data comes from

static bool SetDBPath() {
    if (gData.Cons->GetNbParam() != 2) return false;
    // A reference to the array, so that `sizeof path` is 256 and not the size of a pointer.
    char(&path)[256] = gData.DataBasePath;
    GetAbsoluteFromPath(gData.Cons->GetParamStr(1), path, sizeof path, gData.BaseDataPath);
    UpperCase(path);
    size_t length = std::strlen(path);
    // Drops one final backslash, so `D:\DATA\` becomes `D:\DATA`. The length test keeps an empty
    // path from being indexed at -1.
    if (length > 0 && path[length - 1] == '\\') path[length - 1] = 0;
    return true;
}

static bool SetDFPath() {
    if (gData.Cons->GetNbParam() != 2) return false;
    // Unlike in SetDBPath, the text isn't resolved against the base path.
    CopyText(gData.DFPath, gData.Cons->GetParamStr(1));
    UpperCase(gData.DFPath);
    return true;
}

static bool SetBFPath() {
    ClassManager_Z& archives = *gData.ClassMgr;
    if (gData.Cons->GetNbParam() < 2) return false;
    bool hasSource = gData.Cons->GetNbParam() == 3;
    // The second parameter is the prefix only when there are exactly two; otherwise the base data
    // path is used.
    CopyText(archives.BigFilePrefix, hasSource ? gData.Cons->GetParamStr(2) : gData.BaseDataPath);
    GetAbsoluteFromPath(gData.Cons->GetParamStr(1), archives.BigFileTarget, sizeof archives.BigFileTarget,
                        gData.BaseDataPath);
    return true;
}

static bool EnableBF() {
    bool read = fstricmp(gData.Cons->GetParamStr(1), "Read") == 0;
    bool write = fstricmp(gData.Cons->GetParamStr(1), "Write") == 0;
    if (!read && !write) return false;
    // Exactly one of the two is true here, so switching reading on switches writing off, and the
    // reverse.
    gData.ClassMgr->IsBigFileRead = read;
    gData.ClassMgr->IsBigFileWrite = write;
    return true;
}

// ---- Libraries that belong to no level

/// Loads or removes the library in the file that the parameter names. Without exactly one parameter, nothing happens.
static bool OnLibrary(bool (SystemDatas_Z::*operation)(const char*), const char* ending) {
    if (gData.Cons->GetNbParam() != 2) return true;
    String_Z<256> path("DB:>");
    path.StrCat(gData.Cons->GetParamStr(1));
    path.StrCat(ending);
    // `LoadFOnt MENU` passes `DB:>MENU.TFONT` to LoadFont, whose answer becomes the command's
    // result.
    return (gData.SystemDatas->*operation)(path);
}

static bool LoadObjectLib() { return OnLibrary(&SystemDatas_Z::LoadObjects, ".TGAMEOBJ"); }
static bool RemoveObjectLib() { return OnLibrary(&SystemDatas_Z::RemoveObjects, ".TGAMEOBJ"); }
static bool LoadMaterialLib() { return OnLibrary(&SystemDatas_Z::LoadMaterialLib, ".VESKABITMAP"); }
static bool RemoveMaterialLib() { return OnLibrary(&SystemDatas_Z::RemoveMaterialLib, ".VESKABITMAP"); }
static bool LoadFOnt() { return OnLibrary(&SystemDatas_Z::LoadFont, ".TFONT"); }
static bool RemoveFOnt() { return OnLibrary(&SystemDatas_Z::RemoveFont, ".TFONT"); }
// This ending also completes the file's name: `INTRO` becomes `DB:>INTRO_RTC.TRTC`.
static bool LoadSysRtc() { return OnLibrary(&SystemDatas_Z::LoadSysRtc, "_RTC.TRTC"); }
static bool RemoveSysRtc() { return OnLibrary(&SystemDatas_Z::RemoveSysRtc, "_RTC.TRTC"); }

// ---- Memory and controllers

static bool CheckHandles() {
    gData.ClassMgr->CheckHandles();
    return true;
}

static bool AsynchCheckHandles() { return gData.ClassMgr->AsynchCheckHandles(); }

static bool MemoryGraphColor() { return gData.Cons->GetNbParam() > 1; }

static bool PrintFreeMem() {
    u32 free = MemManager.GetFreeMem();
    // The second number limits a single allocation, even when the first is much larger.
    LogNote("%u bytes free, %u in one piece", free, MemManager.GetLargestFree());
    return true;
}

static bool AddJoyStick() {
    gData.InputMgr->AddDevice();
    return true;
}

static constexpr CommandEntry_Z GlobalCommands[] = {
    {"eXit", Pause}, // the same as Pause, since a game console has no desktop to return to
    {"SouRCe", Source},
    {"BSouRCe", BSource},
    {"SetFrame", SetFrame},
    {"Help", Help, "lists the commands"},
    {"Pause", Pause},
    {"SetDBPath", SetDBPath},
    {"SetDFPath", SetDFPath},
    {"LoadObjectLib", LoadObjectLib},
    {"RemoveObjectLib", RemoveObjectLib},
    {"LoadMaterialLib", LoadMaterialLib},
    {"RemoveMaterialLib", RemoveMaterialLib},
    {"LoadFOnt", LoadFOnt},
    {"RemoveFOnt", RemoveFOnt},
    {"LoadSysRtc", LoadSysRtc},
    {"RemoveSysRtc", RemoveSysRtc},
    {"CheckHandles", CheckHandles},
    {"AsynchCheckHandles", AsynchCheckHandles},
    {"MemoryGraphColor", MemoryGraphColor},
    {"InitRandomSeed", InitRandomSeed},
    {"SetBlockFrame", SetBlockFrame},
    {"SetTimeFactor", SetTimeFactor},
    {"PrintFreeMem", PrintFreeMem},
    {"SetBFPath", SetBFPath, " [Target] [Source]"},
    {"EnableBF", EnableBF, " [Read/Write]"},
    {"AddJoyStick", AddJoyStick, "Ajoute un joystick"},
};

void RegisterGlobalCommands() {
    // The console must exist by now, since this call and RegisterDebugCommand both go through
    // gData.Cons.
    gData.Cons->AddCommands(GlobalCommands);
    RegisterGameMgrCommand();
    RegisterDebugCommand();
    RegisterGameCommands();
}
