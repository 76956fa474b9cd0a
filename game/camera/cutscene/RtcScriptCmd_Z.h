/// One step of a cutscene's script.
#pragma once

#include "Handle_Z.h"

class Node_Z;
class RtcScriptAgent_G;

enum class CMD_RTC_SCRIPT : s32 {
    /// For a command that runs at once instead of waiting for its turn in the script. Nothing waits for it to end.
    Immediate = -1,

    // The script continues at once after these.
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

    // The script waits until these have ended.
    FadeToBlack,
    FadeFromBlack,
    FadeToWhite,
    FadeFromWhite,
    Wait,
    SetText,
    WaitAnim,
    PlayDialog,
    PosVehicule, ///< does nothing; the script waits until something else sends msg_rtc_continue
    WaitGoto,

    End,
    Count
};

struct RtcScriptCmd_Z {
    bool IsBlocking() const { return type > CMD_RTC_SCRIPT::Void; }

    CMD_RTC_SCRIPT type = CMD_RTC_SCRIPT::Void;
    Handle_Z<Node_Z> first{}, second{}; ///< the actor, and a mark or another actor
    const char* text = nullptr;
    f32 value = 0;
    s32 number = -1;
};

/// Runs a command. While `skipping`, the command doesn't wait, and only brings about the state that it would leave
/// behind. The answer only matters while skipping: false stops the list.
using RtcCommandFunction = bool(const RtcScriptCmd_Z& command, RtcScriptAgent_G& agent, bool skipping);
/// The functions, in the order of CMD_RTC_SCRIPT.
extern RtcCommandFunction* const STC_CommandFunction[s32(CMD_RTC_SCRIPT::Count)];
