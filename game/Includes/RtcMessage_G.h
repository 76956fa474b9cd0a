/// The messages on the tracks of a cutscene. They are its script. Discs contain their numbers, so never change them.
/// Many messages name an actor by a slot, which SetSlot has filled. The slot is in the low half of the message's value;
/// the high half holds a second slot, or a number.
#pragma once

#include "NumberTypes.h"

namespace RtcMessage {
enum : s32 {
    SetSlot = 126, ///< puts the node that the message names into the slot
    Orient = 127,  ///< turns the actor to the second slot, or to the camera if the name is "CAMERA"
    HideNode = 128,
    UnHideNode = 129,
    Strips = 130, ///< 1 shows the black bars, other values remove them
    CameraGame = 131,
    // For CameraTravelling, CameraFocus and CameraDialog, the message's name sets the size of the shot: "NEAR", "FAR",
    // or anything else for the usual size.
    CameraChase = 132,
    CameraTravelling = 133,
    CameraForced = 134, ///< looks at the first slot, from the second
    CameraForceTrav = 135,
    CameraFocus = 136,
    CameraDialog = 137,
    CameraCut = 138,
    CameraSmooth = 139,
    PlayAnim = 140,       ///< high half: the index among the cutscene's animations
    Goto = 141,           ///< the named node walks to the node in the slot; high half: its pace (100: a full run)
    SkippableUntil = 142, ///< the player can skip the cutscene only before this message; its value must be 0
    ClearText = 143,
    CountDown = 144,
    DepthOfField = 145,
    EndOfScript = 146, ///< its value must be 0
    NotSkippable = 147,
    Fade = 148,     ///< value: RtcFade
    Wait = 149,     ///< value: milliseconds
    Text = 150,     ///< only waits; low half: milliseconds; high half: a text, which isn't shown
    WaitAnim = 153, ///< like PlayAnim, but the script waits until the animation has ended
    Dialog = 154,   ///< the named node says the text
    PlaceActor = 155,
    PlaceVehicle = 156,
    WaitGoto = 157,
    StartKeyFrame = 158,
    Effect = 159, ///< value: RtcEffect
    AnimSmoothing = 160,
    Sound = 161,
    UnHideAllCreatures = 163,
    OmnisOff = 201, ///< switches off point lights that have the flag ObjectFlag::Preferred
    OmnisOn = 202,

    // On a node's track
    StartParticles = 30,
    PauseParticles = 31,
    ResetParticles = 32,
    Ignored = 203,
    SemaphoreRunner = 218,
    SemaphoreCamera = 219, ///< moves the camera ("POS") or its look-at ("TARGET"), or changes its zoom ("FOCAL")
    SemaphoreFace = 222,
    SemaphoreIdle = 223,
};

constexpr s32 NbSlots = 32;
} // namespace RtcMessage

/// The kinds of fades. FromWhite and the kinds listed after it leave the black bars as they are.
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
