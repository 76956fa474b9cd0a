/// What cutscenes, missions and states ask of the game's camera.
#pragma once

#include "Handle_Z.h"
#include "Math_Z.h"

class Node_Z;

/// Those that frame a picture are also the camera's modes; it changes over in its next update.
enum class CameraCommand : s32 {
    Focus = 1,      ///< looks at Focus from a free place
    Dialog = 2,     ///< over the shoulder, at Focus talking to TalkingTo
    Travelling = 3, ///< circles slowly
    Forced = 4,     ///< from TalkingTo or Pos, at Focus
    Cut = 5,        ///< the next framing jumps to its place
    Smooth = 6,     ///< it moves there
    Idle7 = 7,      ///< these, and 15, do nothing
    Idle8 = 8,
    ChaseNode = 11, ///< follows Focus as it would the player
    BackToGame = 12,
    ForceDirection = 13, ///< the camera of a chase takes Dir
    ViewDirection = 14,  ///< and looks along ViewDir
    Idle15 = 15,
    StickOff = 16,
    StickOn = 17,
    HeadLag = 18, ///< switched by NoHeadLag
    Shake = 19,   ///< for a second
    SetPosition = 20,
    FixedEye = 21, ///< at Pos
    LookAt = 22,   ///< Pos
};

/// What goes with a command; each reads what it needs.
struct CAM_COMMUNICATION {
    Handle_Z<Node_Z> Focus{}, TalkingTo{};
    s32 ShotSize = 1; ///< 0 close, 1 medium, 2 wide
    Vec3f Pos = VEC3F_NULL, Dir = VEC3F_NULL, ViewDir = VEC3F_NULL;
    f32 Fov = 0; ///< radians; 0 leaves the mode's own
    f32 PosSmooth = 1, TargetSmooth = 1;
    bool ResetChase = false; ///< the chase camera places itself afresh when it takes over
    // For cutscenes and missions to come: nobody sends the two commands.
    f32 ShakeStrength = 0;
    bool NoHeadLag = false;
};
