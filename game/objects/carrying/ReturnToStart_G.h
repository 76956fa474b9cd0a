/// A thing that has been away comes back, but not onto the hero.
#pragma once

#include "NumberTypes.h"

class MovingAgent_Z;

/// Puts it where it began. False while the first player is missing or within `clearance` of that place: it then gets
/// msg_respawn again in a moment.
bool ReturnToStart(MovingAgent_Z& thing, f32 clearance);
