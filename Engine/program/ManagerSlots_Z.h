/// Functions that fill and empty the managers' slots in `gData`. A slot that is filled already doesn't change, so the
/// program's default managers never replace those that the back end has created.
#pragma once

#include "ProgramControl_Z.h"

/// Creates a manager. Null when the slot is filled already.
template <class Manager, class Slot>
Manager* Create(Slot*& slot, const char* name) {
    if (slot) return nullptr;
    Manager* manager = new Manager;
    if (!manager) FatalError(name);
    slot = manager;
    return manager;
}

/// Creates a manager whose Init can fail. If it does, the program ends. Does nothing when the slot is filled already.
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
