/// All that the cameras need to know of the player, gathered in one place once a frame.
#pragma once

#include "Action_G.h"
#include "Math_Z.h"
#include "States_G.h"
#include <optional>

class ObjectMove_Z;
class Player_G;

/// -1 to 1, from two opposite actions.
f32 GetAxis(const Player_G& player, Action plus, Action minus);

/// The camera stick, beyond its dead zone and as the settings turn it: -0.5 to 0.5.
struct CamJoy {
    bool Moved = false;
    f32 X = 0, Y = 0;
    bool ResetPressed = false;
};
/// Leaves `joy` as it is unless the mover is a player's.
void CAM_GetJoystick(CamJoy& joy, const ObjectMove_Z* mover);

struct FollowedPlayer {
    State state = State::WAIT;
    u32 properties = 0;      ///< StateProperty
    bool isFennimar = false; ///< a human
    bool isFish = false;
    bool inPlatformZone = false, inBehindZone = false;
    f32 aboveGround = 0;
    Vec3f contactNormal = VEC3F_NULL;       ///< of the wall or pole that he holds
    std::optional<Vec3f> cameraDirection{}; ///< the way that the camera is to look
};

/// Who the chase camera follows, and what goes on around him.
struct CameraSubject {
    ObjectMove_Z& mover;
    std::optional<FollowedPlayer> player{}; ///< nothing for whoever else it follows
    CamJoy stick{};
    Vec2f pointer = VEC2F_NULL; ///< how far a pointer has moved, as the settings turn it
    bool inChase = false, inDream = false;
};
/// `asPlayer`: a player's state and stick count.
CameraSubject DescribeSubject(ObjectMove_Z& mover, bool asPlayer, const CamJoy& stick);
