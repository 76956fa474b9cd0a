/// A lever or a button.
#pragma once

class IT_Switch {
public:
    static void ResetAll() {}
    // To build: the switch.
};
