/// A move while its text is being read: what the text says about each bone and part, and the record made from it.
#pragma once

#include "AnimationWriter.h"
#include "Motion.h"
#include "Moves.h"
#include <optional>

/// What can change. Each channel has three numbers, but `Shown` needs only the first.
enum class Channel { Turn, Shift, Scale, Shown };

/// A channel of a bone or a part.
struct Target {
    std::string name;
    Channel channel;

    auto operator<=>(const Target&) const = default;
    /// The value when the text says nothing.
    Vec3f GetRest() const;
};

using Pose = std::map<Target, Vec3f>;

struct Move {
    Timing timing;
    f32 blendFactor = 1;
    bool sudden = false;  ///< starts without a transition
    bool partial = false; ///< leaves alone whatever it doesn't name
    std::map<Target, Motion> motions;
    std::map<std::string, Keys<MessageWriter>> messages; ///< by bone
    std::set<f32> poseTimes;                             ///< the times at which the move takes a pose
    /// The bones and parts that the poses change. If one pose turns a bone and the next doesn't name it, the bone is
    /// back at rest by then, unless the text says otherwise.
    std::set<Target> posed;

    void SetPose(f32 time, const Pose& pose);
    /// Makes the record of the move. Nothing when a value is too large to be stored.
    std::optional<AnimationWriter> ToRecord(const MovingFigure& figure) const;
};
