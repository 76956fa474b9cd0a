/// Questions about collision that several parts of the game ask. The engine's are in QueryMasks.h.
#pragma once

#include "Collision_Z.h"

/// Whatever is solid, be it scenery or a thing.
constexpr ColMasks AnySolidQuery = {
    ColKind::Patches | ColKind::Walls | ColKind::Mesh | ColKind::Lod | PrimitiveFlag::Solid, 0};
