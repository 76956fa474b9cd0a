/*
 * Defines console commands for debugging and hands them to the console as one table. Most entries
 * combine a style function, which decides from the parameters how a bit changes, with the bit
 * itself: Program applies the style to the program's flags, Render to an effect of the renderer.
 * The console's parameter count includes the command's name, so a count of 2 means one parameter,
 * which has index 1. A handler returns false to refuse its parameters, though some accept unusable
 * ones and change nothing.
 */
#include "Console_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Log_Z.h"
#include "Memory_Z.h"
#include "Renderer_Z.h"

// ---- Switches: most commands turn one bit of a flag word on or off

static void SetBit(u32& word, u32 bit, bool on) { word = on ? word | bit : word & ~bit; }

/// Clears the bit if the command's parameter is 0, and sets it for any other number. Without a number, nothing changes.
static bool SetByNumber(u32& word, u32 bit) {
    // A parameter that isn't a number is ignored, yet the command still counts as done.
    if (gData.Cons->IsParamFloat(1)) SetBit(word, bit, gData.Cons->GetParamFloat(1) != 0.0f);
    return true;
}

static bool Toggle(u32& word, u32 bit) {
    word ^= bit;
    return true;
}
// Needs exactly one parameter; with any other count the bit isn't touched.
static bool SetOnly(u32& word, u32 bit) { return gData.Cons->GetNbParam() == 2 && SetByNumber(word, bit); }
static bool ToggleOrSet(u32& word, u32 bit) {
    // With two or more parameters this toggles, just as it does with none.
    return gData.Cons->GetNbParam() == 2 ? SetByNumber(word, bit) : Toggle(word, bit);
}
// Refuses two or more parameters, where ToggleOrSet alone would toggle.
static bool ToggleOrSetOne(u32& word, u32 bit) { return gData.Cons->GetNbParam() <= 2 && ToggleOrSet(word, bit); }
/// The parameter ON sets the bit, any other clears it. Without a parameter, toggles the bit.
static bool ToggleOrOn(u32& word, u32 bit) {
    if (gData.Cons->GetNbParam() != 2) return Toggle(word, bit);
    SetBit(word, bit, fstricmp(gData.Cons->GetParamStr(1), "ON") == 0);
    return true;
}

template <bool Style(u32&, u32), u32 Bit>
static bool Program() {
    return Style(gData.ProgramFlags, Bit);
}
template <bool Style(u32&, u32), u32 Bit>
static bool Render() {
    // The style edits a local word, because the effect is read and changed through calls.
    // Afterwards any nonzero word switches the effect on. If the style refuses, the effect is
    // written back as it was.
    u32 effect = gData.MainRdr->IsEffectFlag(Bit);
    bool done = Style(effect, Bit);
    if (effect)
        gData.MainRdr->EnableEffectFlag(Bit);
    else
        gData.MainRdr->DisableEffectFlag(Bit);
    return done;
}

/// The flag means "off", so the parameter is inverted.
static bool EnableDebugMouse() {
    if (gData.Cons->GetNbParam() != 2) return false;
    // 1 clears the bit and so enables the mouse; 0 sets it.
    if (gData.Cons->IsParamFloat(1))
        SetBit(gData.ProgramFlags, ProgramFlag::DebugMouseOff, gData.Cons->GetParamFloat(1) == 0.0f);
    return true;
}

// ---- Screen

static bool ScreenShot() {
    static s32 number = 1;
    String_Z<256> name(gData.Cons->GetParamStr(1));
    // The counter advances only when it supplies the name: first /TARKU_001.TGA, then
    // /TARKU_002.TGA.
    if (gData.Cons->GetNbParam() != 2) name.Sprintf("/TARKU_%03d.TGA", number++);
    gData.MainRdr->MakeScreenShot(name);
    return true;
}

static bool SetGammaRamp() {
    const Console_Z& words = *gData.Cons;
    if (words.GetNbParam() == 1) {
        gData.MainRdr->SetGammaRamp(0.0f, 1.0f, 1.0f);
        return true;
    }
    // Four words are the name and three numbers. All are checked before the renderer is touched.
    if (words.GetNbParam() != 4 || !words.IsParamFloat(1) || !words.IsParamFloat(2) || !words.IsParamFloat(3))
        return false;
    gData.MainRdr->SetGammaRamp(words.GetParamFloat(1), words.GetParamFloat(2), words.GetParamFloat(3));
    return true;
}

/// Sets a value of the renderer. Without a parameter it gets the default.
template <void (Renderer_Z::*Set)(f32), s32 Default>
static bool Adjust() {
    // The default is an integer because C++ before C++20 allows no float as a template argument.
    // SetContrast without a parameter passes 1.0.
    bool isDefault = gData.Cons->GetNbParam() == 1;
    if (!isDefault && (gData.Cons->GetNbParam() != 2 || !gData.Cons->IsParamFloat(1))) return false;
    (gData.MainRdr->*Set)(isDefault ? f32(Default) : gData.Cons->GetParamFloat(1));
    return true;
}

static bool SwitchScreenMode() {
    if (gData.Cons->GetNbParam() != 2) return false;
    // 0 selects 4:3 and any other number 16:9. A word that isn't a number is accepted but changes
    // nothing.
    if (gData.Cons->IsParamFloat(1))
        Renderer_Z::SwitchScreen(gData.Cons->GetParamFloat(1) == 0.0f ? Screen4x3 : Screen16x9);
    return true;
}

// ---- Other commands

static bool SwapStartButton() {
    s32 index = gData.Cons->GetParamInt(1);
    if (gData.Cons->GetNbParam() != 2 || !gData.Cons->IsParamFloat(1)) return false;
    // Valid indices run from 0 to the number of devices minus 1.
    if (index < 0 || index >= gData.InputMgr->GetNbDevices()) return false;
    s32& button = gData.InputMgr->GetDevice(index).startButton;
    // Swaps 2 and 4 and leaves any other button alone, so running the command twice restores the
    // setting.
    if (button == 2 || button == 4) button = button == 2 ? 4 : 2;
    return true;
}

static bool DeltaTime() {
    // Kept between calls; the first call measures from time 0.
    static f32 previousTime = 0.0f;
    f32 now = GetAbsoluteTime();
    LogNote("%.3f s since the last DeltaTime", SecondsBetween(previousTime, now));
    previousTime = now;
    return true;
}

static bool DisplayMemStatus() {
    MemManager.PrintStatus();
    return true;
}

/// For commands that scripts may call, but that have no effect here.
static bool Nothing() { return true; }

// The style decides what a parameter means: `DisplayFPS 0` clears its bit, but `DisplayFrameBar 0`
// flips its bit, since Toggle ignores parameters.
static constexpr CommandEntry_Z DebugCommands[] = {
    {"BoxPatchClip", Nothing},
    {"PosPersoDebug", Program<SetOnly, ProgramFlag::PosPerso>},
    {"ScreenShot", ScreenShot},
    {"SetGammaRamp", SetGammaRamp, "No param restore default"},
    {"SetBrightness", Adjust<&Renderer_Z::SetBrightness, 0>, "No param restore default"},
    {"SetContrast", Adjust<&Renderer_Z::SetContrast, 1>, "No param restore default"},
    {"SetGAmma", Adjust<&Renderer_Z::SetGamma, 1>, "No param restore default"},
    {"SwapStartButton", SwapStartButton},
    {"CleanTempPic", Nothing},
    {"EnableProfiler", Program<SetOnly, ProgramFlag::Profiler>},
    {"EnableDmaProfiler", Program<SetOnly, ProgramFlag::DmaProfiler>},
    {"EnableDebugMOuse", EnableDebugMouse},
    {"DisableMouseForCamera", Program<Toggle, ProgramFlag::MouseForCameraOff>},
    {"SwitchScreenMode", SwitchScreenMode},
    {"DisplayFPS", Program<ToggleOrSet, ProgramFlag::DisplayFps>},
    {"DisplayFrameBar", Program<Toggle, ProgramFlag::DisplayFrameBar>},
    {"DisableConsole", Program<ToggleOrOn, ProgramFlag::DisableConsole>},
    {"DisableIngameConsole", Program<Toggle, ProgramFlag::KeepMessages>},
    {"DisableAssert", Program<Toggle, ProgramFlag::DisableAssert>},
    {"DisableMUsic", Program<Toggle, ProgramFlag::DisableMusic>},
    {"DisableMOvie", Program<Toggle, ProgramFlag::DisableMovie>},
    {"DisplaySTream", Program<ToggleOrSet, ProgramFlag::DisplayStream>},
    {"EnablePopupMenu", Program<ToggleOrSetOne, ProgramFlag::PopupMenu>},
    {"EnableL2R2", Program<Toggle, ProgramFlag::EnableL2R2>},
    {"EnableVSYnc", Render<ToggleOrSet, EffectFlag::VSync>},
    {"CheckMemoryEveryFrame", Program<Toggle, ProgramFlag::CheckMemoryEveryFrame>},
    {"SkipMOvie", Program<Toggle, ProgramFlag::SkipMovie>},
    {"NbHandle", Nothing},
    {"DoSkelDynamic", Program<ToggleOrOn, ProgramFlag::DoSkelDynamic>},
    {"DrawMEMInfos", Program<ToggleOrSet, ProgramFlag::MemoryInfos>},
    {"DeltaTime", DeltaTime},
    {"EnableBloomEffect", Render<ToggleOrSetOne, EffectFlag::Bloom>},
    {"DisplayMemStatus", DisplayMemStatus},
    {"DrawMemGraph", Nothing},
};

void RegisterDebugCommand() { gData.Cons->AddCommands(DebugCommands); }
