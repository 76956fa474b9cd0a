/// The commands that cutscenes, missions and states send to the game's camera.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"

class Node_Z;

/// Focus, Dialog, Travelling, Forced, ChaseNode, BackToGame, FixedEye and LookAt are also modes of the camera, which
/// changes to them in its next update. The other commands act at once. The comments below use the fields of
/// CAM_COMMUNICATION: `Focus`, `Pos` and so on.
enum class CameraCommand : s32 {
    Focus = 1,      ///< looks at Focus from a place with a free view
    Dialog = 2,     ///< looks at Focus from behind or beside TalkingTo
    Travelling = 3, ///< swings slowly to and fro around Focus, and TalkingTo if there is one
    Forced = 4,     ///< looks at Focus from TalkingTo, or from Pos if there is no TalkingTo
    Cut = 5,        ///< from now on, the camera jumps to each new shot
    Smooth = 6,     ///< from now on, the camera glides to each new shot
    Idle7 = 7,      ///< does nothing, like Idle8 and Idle15
    Idle8 = 8,
    ChaseNode = 11, ///< follows Focus instead of the player
    BackToGame = 12,
    ForceDirection = 13, ///< in a chase mission, puts the eye in the direction Dir, seen from the character
    ViewDirection = 14,  ///< stores ViewDir, which no mode uses
    Idle15 = 15,
    StickOff = 16,
    StickOn = 17,
    HeadLag = 18,     ///< sets whether the camera of chase missions rises late in a jump, or at once (NoHeadLag)
    Shake = 19,       ///< shakes the camera for a second
    SetPosition = 20, ///< changes Pos for the current mode
    FixedEye = 21,    ///< puts the camera at Pos
    LookAt = 22,      ///< looks at Pos
};

/// The operands of a command. Each command reads those that it needs.
struct CAM_COMMUNICATION {
    Handle_Z<Node_Z> Focus{}, TalkingTo{};
    s32 ShotSize = 1; ///< 0 close, 1 medium, 2 wide
    Vec3f Pos = VEC3F_NULL, Dir = VEC3F_NULL, ViewDir = VEC3F_NULL;
    f32 Fov = 0; ///< radians; 0 for the default
    f32 PosSmooth = 1, TargetSmooth = 1;
    bool ResetChase = false; ///< when the chase camera takes over, it starts again behind its character
    // Nothing sets these two: Shake is sent without operands, and HeadLag is never sent.
    f32 ShakeStrength = 0;
    bool NoHeadLag = false;
};
