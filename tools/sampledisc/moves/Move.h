/// One move while its text is read: what is said about each bone and part, and the record that comes of it.
#pragma once

#include "AnimationWriter.h"
#include "Motion.h"
#include "Moves.h"
#include <optional>

/// What can change. Each is three numbers, of which some need only the first.
enum class Channel { Turn, Shift, Scale, Shown };

/// One channel of one bone or part.
struct Target {
    std::string name;
    Channel channel;

    auto operator<=>(const Target&) const = default;
    /// What it is when nothing is said.
    Vec3f GetRest() const;
};

using Pose = std::map<Target, Vec3f>;

struct Move {
    Timing timing;
    f32 blendFactor = 1;
    bool sudden = false;  ///< starts without a transition
    bool partial = false; ///< leaves alone what it says nothing about
    std::map<Target, Motion> motions;
    std::map<std::string, Keys<MessageWriter>> messages; ///< by bone
    /// Where a whole pose is taken, what only the move's other poses name is at rest.
    std::set<f32> poseTimes;
    std::set<Target> posed;

    void SetPose(f32 time, const Pose& pose);
    /// Nothing when a value is too large to be stored.
    std::optional<AnimationWriter> ToRecord(const MovingFigure& figure) const;
};
