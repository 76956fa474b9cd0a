/// What the cameras need to know about the character that they follow. It is collected here once a frame.
#pragma once

#include "Action_G.h"
#include "Math_Z.h"
#include "States_G.h"
#include <optional>

class ObjectMove_Z;
class Player_G;

/// The value of two opposite actions, -1 to 1.
f32 GetAxis(const Player_G& player, Action plus, Action minus);

/// What the player does to turn the camera. X and Y are the position of his camera stick, from -0.5 to 0.5, and 0 in
/// the dead zone. The settings can invert them.
struct CamJoy {
    bool Moved = false;
    f32 X = 0, Y = 0;
    bool ResetPressed = false;
};
/// Reads the stick of the player whose mover this is. If the mover isn't a player's, `joy` is left unchanged.
void CAM_GetJoystick(CamJoy& joy, const ObjectMove_Z* mover);

struct FollowedPlayer {
    State state = State::WAIT;
    u32 properties = 0;      ///< StateProperty
    bool isFennimar = false; ///< his character is a human, not the small hero
    bool isFish = false;
    bool inPlatformZone = false, inBehindZone = false;
    f32 aboveGround = 0;
    Vec3f contactNormal = VEC3F_NULL;       ///< of the last wall that he touched; on a pole, the pole's direction
    std::optional<Vec3f> cameraDirection{}; ///< the direction in which the camera should look
};

/// The character that the camera follows, and the missions that affect the camera.
struct CameraSubject {
    ObjectMove_Z& mover;
    std::optional<FollowedPlayer> player{}; ///< empty when the camera follows somebody else
    CamJoy stick{};
    Vec2f pointer = VEC2F_NULL; ///< how far the player has moved the mouse, as the settings scale and invert it
    bool inChase = false, inDream = false;
};
/// `asPlayer`: also reads the player's state and uses the stick.
CameraSubject DescribeSubject(ObjectMove_Z& mover, bool asPlayer, const CamJoy& stick);
