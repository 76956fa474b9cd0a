/// Filling and emptying the managers' slots in `gData`. The back end fills its slots first, and the program the rest
/// with the plain managers; so a slot that is filled keeps what it holds.
#pragma once

#include "ProgramControl_Z.h"

/// The new manager; null when the slot was filled already.
template <class Manager, class Slot>
Manager* Create(Slot*& slot, const char* name) {
    if (slot) return nullptr;
    Manager* manager = new Manager;
    if (!manager) FatalError(name);
    slot = manager;
    return manager;
}

/// The same for a manager that may be unable to start.
template <class Manager, class Slot, class... Args>
void CreateAndInit(Slot*& slot, const char* name, Args... args) {
    Manager* manager = Create<Manager>(slot, name);
    if (manager && !manager->Init(args...)) FatalError(name);
}

template <class Slot>
void Delete(Slot*& slot) {
    delete slot;
    slot = nullptr;
}

template <class Slot>
void ShutAndDelete(Slot*& slot) {
    if (slot) slot->Shut();
    Delete(slot);
}
