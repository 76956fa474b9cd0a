/// Something to carry.
#pragma once

class IT_Carrying {
public:
    static void ResetAll() {}
    // To build: the carryable.
};
