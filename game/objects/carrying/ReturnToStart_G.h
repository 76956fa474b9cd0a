/// A thing that has been away comes back, but not onto the hero.
#pragma once

#include "NumberTypes.h"

class MovingAgent_Z;
class Node_Z;
class ObjectMove_Z;

/// The one that says that the hero can use it.
void ShowSignOf(const Node_Z* thing, bool shown);
/// Solid, with its shadow and its sign; or none of that.
void SetThingPresent(ObjectMove_Z& thing, bool present);

/// Puts it where it began. False while the first player is missing or within `clearance` of that place: it then gets
/// msg_respawn again in a moment.
bool ReturnToStart(MovingAgent_Z& thing, f32 clearance);
