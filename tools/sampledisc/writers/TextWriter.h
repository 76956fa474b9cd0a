/// Writes the text of a node, a bone or an object (UserDefine_Z).
#pragma once

#include "ByteWriter.h"

struct TextWriter {
    std::string text; ///< its lines are separated by ";"

    operator ByteWriter() const { return ByteWriter().U32(u32(text.size())).Bytes(text); }
};
