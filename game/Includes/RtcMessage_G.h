/// The messages on the tracks of a cutscene that make up its script. They stand in data, so they stay as they are.
/// Most name who takes part by a slot, which SetSlot has filled: in the low half of their value, and a second one, or
/// a number, in the high half.
#pragma once

#include "NumberTypes.h"

namespace RtcMessage {
enum : s32 {
    SetSlot = 126, ///< the value's slot gets the named node
    Orient = 127,  ///< to the second slot, or with the name "CAMERA" to that
    HideNode = 128,
    UnHideNode = 129,
    Strips = 130, ///< 1 closes them
    CameraGame = 131,
    // The names "NEAR" and "FAR" choose the size of a shot.
    CameraChase = 132,
    CameraTravelling = 133,
    CameraForced = 134, ///< at the first slot, from the second
    CameraForceTrav = 135,
    CameraFocus = 136,
    CameraDialog = 137,
    CameraCut = 138,
    CameraSmooth = 139,
    PlayAnim = 140,  ///< high: its place among the cutscene's animations
    Goto = 141,      ///< who is named goes to the slot; high: the pace in hundredths
    SkipPoint = 142, ///< up to here the player may skip; the value is 0
    ClearText = 143,
    CountDown = 144,
    DepthOfField = 145,
    EndOfScript = 146, ///< the value is 0
    NotSkippable = 147,
    Fade = 148,     ///< RtcFade
    Wait = 149,     ///< milliseconds
    Text = 150,     ///< low: milliseconds; high: a text, which isn't shown
    WaitAnim = 153, ///< as PlayAnim
    Dialog = 154,   ///< who is named says the text
    PlaceActor = 155,
    PlaceVehicle = 156,
    WaitGoto = 157,
    StartKeyFrame = 158,
    Effect = 159, ///< RtcEffect
    AnimSmoothing = 160,
    Sound = 161,
    UnHideAllCreatures = 163,
    OmnisOff = 201, ///< the preferred ones
    OmnisOn = 202,

    // On a node's track.
    StartParticles = 30,
    PauseParticles = 31,
    ResetParticles = 32,
    Ignored = 203,
    SemaphoreRunner = 218,
    SemaphoreCamera = 219, ///< named "POS", "TARGET" or "FOCAL"
    SemaphoreFace = 222,
    SemaphoreIdle = 223,
};

constexpr s32 NbSlots = 32;
} // namespace RtcMessage

/// From FromWhite on, a fade leaves the cinema strips alone.
enum class RtcFade : u32 {
    FromBlack = 1,
    ToBlack = 2,
    ThroughBlack = 4,
    FromWhite = 5,
    ToWhite = 6,
    FromBlackBetweenStrips = 8,
    ToBlackBetweenStrips = 9,
};

enum class RtcEffect : s32 { Shake = 1, Rumble, Bloom, Grey };
