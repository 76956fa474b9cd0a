/// Lines of which the hero says one now and then.
#pragma once

#include "BaseObject_Z.h"

class DialogGroup_G : public BaseObject_Z {
public:
    void Define(const Name_Z& name, f32 probability, f32 cooldown, bool urgent, f32 delay, f32 period) { Name = name; }
    void AddTT(s32 text) {}
    void CountDown(f32 dt) {}
    Name_Z Name;
    // To build: the lines and their timing.
};
