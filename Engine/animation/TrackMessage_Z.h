/// The messages on animation tracks that the engine knows. It carries out most of them itself. Outside cutscenes, the
/// agent of the animated node also gets them, like messages with any other number. Game data contains these numbers, so
/// they can't change.
#pragma once

#include "NumberTypes.h"

namespace TrackMessage {
enum : s32 {
    // On a bone.
    StrikeOn = 5, ///< from now on the bone hits the skeletons that it touches
    StrikeOff = 6,
    Action = 11,      ///< marks the time of the animation's action, such as a grab; the game looks it up
    LoopStart = 12,   ///< on the bone HIPS: the part up to LoopEnd is repeated
    LoopEnd = 13,     ///< the end of the repeated part; the value says how often it is repeated
    DynamicsOff = 14, ///< the bone and its descendants stop swinging
    DynamicsOn = 15,
    MaterialColor = 16, ///< the named material gets the colour 0xRRGGBB

    // On a node.
    LightOn = 17, ///< for sunlight, a point light or fog
    LightOff = 18,
    Hide = 19,
    Show = 20,
    ResetParticles = 21,
    ReplayParticles = 22,
    PauseParticles = 23,
    ResumeParticles = 24,

    // Messages with a resource as their value. Sounds can be on any track, the others are on tracks of nodes.
    StartSound = 33, ///< `extra` holds PlayFlag, `volume` is a factor for the loudness
    StopSound = 34,
    HideNode = 35,
    ShowNode = 36,
    PlayAnimation = 37, ///< on the skeleton of the animated node
    // These three name an animated material. Resetting the animation also resets the material.
    StartMaterial = 38,
    StopMaterial = 39,
    ResetMaterial = 40, ///< only names the material: doesn't change it while the animation plays

    // In cutscenes. The cutscene player acts on these itself, except for the dialog. It also acts on
    // - Hide, Show and the sounds on tracks of nodes,
    // - StartSound and the loop markers on the cutscene's own track.
    // The cutscene's agent gets all other messages, and also the loop markers.
    Dialog = 25,      ///< a line is spoken
    DialogAhead = 27, ///< not on any track: sent to the agent before a line is due
    Overlay = 41,     ///< the value is a picture that covers the viewport
    Cut = 45,         ///< to the named camera
    OverlayOff = 46,
    // For the bars at the top and bottom of the viewport; see RtcBands_Z.
    BandsIn = 48,
    BandsOut = 49,
    BandsColor = 50,
    OcclusionOn = 100,
    OcclusionOff = 101,
    ShadowOn = 102, ///< on a node with levels of detail
    ShadowOff = 103,
};
} // namespace TrackMessage
