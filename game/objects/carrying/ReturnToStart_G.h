/// Puts a thing that was moved back where it started.
#pragma once

#include "NumberTypes.h"

class MovingAgent_Z;
class Node_Z;
class ObjectMove_Z;

/// Shows or hides the marker that tells the player that the hero can use it.
void ShowMarkerOf(const Node_Z* thing, bool shown);
/// Gives the thing its collision, its shadow and its marker, or takes them away.
void SetThingPresent(ObjectMove_Z& thing, bool present);

/// Puts it where it started. False while the first player is missing or within `clearance` of that place. Then the
/// thing gets msg_respawn again in a moment.
bool ReturnToStart(MovingAgent_Z& thing, f32 clearance);
