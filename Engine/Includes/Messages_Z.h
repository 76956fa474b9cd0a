/// The numbers of the messages that agents receive. Animations and levels carry them too, so they stay as they are.
#pragma once

#include "NumberTypes.h"

namespace Message {
enum : s32 {
    StreamEnd = 86, ///< an archive is loaded
    StreamError = 88,
    StreamResumed = 90, ///< a load that was held has caught up
    StreamAborted = 93, ///< an archive could not be loaded, or not all of it
};
/// Sent along by who has nothing to say.
constexpr f32 NoParam = -1612.0f;
} // namespace Message
