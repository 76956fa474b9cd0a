/// Writes how a node's own data of an object begins. Kinds with more write it behind.
#pragma once

#include "ByteWriter.h"

struct ObjectDataWriter {
    u32 flags = 0; ///< ObjectDataFlag
    Color color = {1, 1, 1, 1};

    operator ByteWriter() const { return ByteWriter().U32(flags).Color4(color); }
};
