/// Where the first player is, and whether the part of the level around a point is loaded.
#pragma once

#include "DynArray_Z.h"
#include "Math_Z.h"

class Camera_Z;
class PlayerMove_G;

/// Null without a player.
PlayerMove_G* GetHeroMover();
// Without a player, these two answer false and leave `out` as it is.
bool GetPlayerPos(Vec3f& out);
bool GetPlayerFront(Vec3f& out);
/// Null when he has none.
Camera_Z* GetPlayerCamera();

/// Whether the part of the level around a point is loaded. Also true outside of all parts.
bool IsInActiveStreamZone(const Vec3f& point);
/// Keeps `inside` up to date: the list of the loaded parts that the point is in. True when the list has changed.
bool HasStreamZoneStateChanged(const Vec3f& point, DynArray_Z<u16>& inside);
