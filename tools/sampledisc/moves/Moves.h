/// The moves of a figure, from a ".moves" text (sample/moves/README.md explains its words).
///
///     pair ARM LEFTARM RIGHTARM
///     move 0 wave 2 loops
///       at 0.5 ARM.R turned 0 0 -120
///       HEAD swings 0 10 0
///
/// A text says how bones turn and shift from their rest pose, so it suits every figure with these bones. Each figure
/// gets its own animations.
#pragma once

#include "DiscContents.h"

struct RestBone {
    std::string name;
    Vec3f translation = VEC3F_NULL; ///< in its parent's space
    Quat rotation = QUAT_NULL;
    Vec3f scale = VEC3F_ONE;
};

struct MovingFigure {
    std::string name;            ///< its animations are called "<name>>MOVE_<number>"
    std::string archive;         ///< the archive for its animations
    std::vector<RestBone> bones; ///< without the root, which never moves
    std::vector<std::string> parts{};
};

/// Resource names by animation number.
using AnimationTable = std::map<s32, std::string>;

AnimationTable AddMoves(const std::filesystem::path& file, const MovingFigure& figure, DiscContents& disc,
                        Mistakes& mistakes);
