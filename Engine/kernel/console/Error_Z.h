/// Marks a stretch of work as belonging to an error category while it lives; at its end it reports where it began.
///     Error_Z scope(ErrorCategory::FileName, " ");
#pragma once

#include "String_Z.h"

namespace ErrorCategory {
enum : u64 { FileName = 0x08000000 };
}

class Error_Z {
public:
    Error_Z(u64 category, const char* from);
    ~Error_Z();
    Error_Z(const Error_Z&) = delete;
    Error_Z& operator=(const Error_Z&) = delete;

private:
    String_Z<256> text;
    u64 category;
};
