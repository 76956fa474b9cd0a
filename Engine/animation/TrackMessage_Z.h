/// The messages on animation tracks that the engine acts on itself. Each of them also reaches the agent of the animated
/// node, and so does any other number. They stand in data, so they stay as they are.
#pragma once

#include "NumberTypes.h"

namespace TrackMessage {
enum : s32 {
    // On a bone.
    StrikeOn = 5, ///< from now on the bone hits the skeletons that it touches
    StrikeOff = 6,
    Action = 11,      ///< the moment that the animation is about, for whoever asks
    LoopStart = 12,   ///< on HIPS: what lies between the two is repeated
    LoopEnd = 13,     ///< the value says how often
    DynamicsOff = 14, ///< for the bone and all below it
    DynamicsOn = 15,
    MaterialColor = 16, ///< the named material gets the colour 0xRRGGBB

    // On a node.
    LightOn = 17, ///< a light, a point light or fog
    LightOff = 18,
    Hide = 19,
    Show = 20,
    ResetParticles = 21,
    ReplayParticles = 22,
    PauseParticles = 23,
    ResumeParticles = 24,

    // The value is a resource. Sounds stand on bones and nodes, the others on nodes.
    StartSound = 33, ///< with PlayFlag in `extra`, and a volume
    StopSound = 34,
    HideNode = 35,
    ShowNode = 36,
    PlayAnimation = 37, ///< on the skeleton of the animated node
    StartMaterial = 38,
    StopMaterial = 39,
    KeepMaterial = 40, ///< only has it reset with the animation, as the two above do

    // In cutscenes. Their player also knows the loop markers, Hide, Show and the sounds, and passes on only the
    // markers.
    Dialog = 25,      ///< a line is spoken
    DialogAhead = 27, ///< stands on no track: the agent hears of a line before it is due
    Overlay = 41,     ///< the value is a picture that covers the viewport
    Cut = 45,         ///< to the named camera
    OverlayOff = 46,
    BandsIn = 48, ///< for the values of these three see RtcBands_Z
    BandsOut = 49,
    BandsColor = 50,
    OcclusionOn = 100,
    OcclusionOff = 101,
    ShadowOn = 102, ///< on a node with levels of detail
    ShadowOff = 103,
};
} // namespace TrackMessage
