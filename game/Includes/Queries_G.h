/// The masks of collision queries that several parts of the game use. The engine's are in QueryMasks.h.
#pragma once

#include "Collision_Z.h"

/// Finds everything solid, both scenery and objects.
constexpr ColMasks AnySolidQuery = {
    ColKind::Patches | ColKind::Walls | ColKind::Mesh | ColKind::Lod | PrimitiveFlag::Solid, 0};
