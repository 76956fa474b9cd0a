/// Where the first player is, and whether the part of the level at some place is there.
#pragma once

#include "DynArray_Z.h"
#include "Math_Z.h"

class Camera_Z;
class PlayerMove_G;

/// Null without a player.
PlayerMove_G* GetHeroMover();
// False, and `out` as it was, without a player.
bool GetPlayerPos(Vec3f& out);
bool GetPlayerFront(Vec3f& out);
/// Null when he has none.
Camera_Z* GetPlayerCamera();

/// Also true outside all parts that stream.
bool IsInActiveStreamZone(const Vec3f& point);
/// Keeps `inside` the list of the parts that are there and hold the point; true when it had to change.
bool HasStreamZoneStateChanged(const Vec3f& point, DynArray_Z<u16>& inside);
