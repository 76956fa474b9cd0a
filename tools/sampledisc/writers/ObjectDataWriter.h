/// Writes the beginning of the data that each node has for its object. Some kinds of objects append more.
#pragma once

#include "ByteWriter.h"

struct ObjectDataWriter {
    u32 flags = 0; ///< ObjectDataFlag
    Color color = {1, 1, 1, 1};

    operator ByteWriter() const { return ByteWriter().U32(flags).Color4(color); }
};
