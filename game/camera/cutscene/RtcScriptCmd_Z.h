/// One step of a cutscene's script.
#pragma once

#include "Handle_Z.h"

class Node_Z;
class RtcScriptAgent_G;

enum class CMD_RTC_SCRIPT : s32 {
    Immediate = -1, ///< of a record that stands in no list: nobody waits for its end

    // The script goes straight on.
    OrientNodes,
    HideNode,
    UnHideNode,
    SetCameraDialog,
    SetCameraGame,
    SetCameraChase,
    SetCameraFocus,
    SetCameraTravelling,
    SetCameraForced,
    SetCameraForceTrav,
    CameraCut,
    CameraSmooth,
    PlayAnim,
    AddStrip,
    RemoveStrip,
    Goto,
    Skip,
    SetDof,
    ClearText,
    StartCountDown,
    StartKeyFrame,
    StartRtcFX,
    ChangeSmoothAnim,
    PlaySound,
    UnHideAllCreatures,
    PosPerso,
    Void,

    // It waits until it hears that they are done.
    FadeToBlack,
    FadeFromBlack,
    FadeToWhite,
    FadeFromWhite,
    Wait,
    SetText,
    WaitAnim,
    PlayDialog,
    PosVehicule,
    WaitGoto,

    End,
    Count
};

struct RtcScriptCmd_Z {
    bool IsBlocking() const { return type > CMD_RTC_SCRIPT::Void; }

    CMD_RTC_SCRIPT type = CMD_RTC_SCRIPT::Void;
    Handle_Z<Node_Z> first{}, second{}; ///< who acts; and a mark, or somebody else
    const char* text = nullptr;
    f32 value = 0;
    s32 number = -1;
};

/// While `skipping` a command leaves things as they would be after it, and waits for nothing. An answer of false then
/// holds the script all the same.
using RtcCommandFunction = bool(const RtcScriptCmd_Z& command, RtcScriptAgent_G& agent, bool skipping);
/// By the type.
extern RtcCommandFunction* const STC_CommandFunction[s32(CMD_RTC_SCRIPT::Count)];
