/// An Error_Z tells where errors come from: at the end of its scope, it shows the message " From PATH" after the
/// messages of the errors. It does so even if there were no errors.
///     Error_Z scope(path);
#pragma once

#include "String_Z.h"

class Error_Z {
public:
    explicit Error_Z(const char* from);
    ~Error_Z();
    Error_Z(const Error_Z&) = delete;
    Error_Z& operator=(const Error_Z&) = delete;

private:
    String_Z<256> text;
};
