/// A list of the agents of a class, in the order in which they were added. It has plain pointers, so an agent must
/// remove itself in its destructor at the latest.
///
///     static inline constinit InstanceList<Lamp_G> instances;
///     ...
///     for (Lamp_G* lamp : Lamp_G::instances) lamp->SwitchOff();
#pragma once

#include "DynArray_Z.h"

template <class T>
class InstanceList {
public:
    constexpr InstanceList() = default;

    /// Does nothing for an agent that is in the list already.
    void Add(T* agent) {
        if (!Contains(agent)) agents.Add(agent);
    }
    void Remove(T* agent) {
        s32 index = agents.Contains(agent);
        if (index >= 0) agents.Remove(index);
        if (agents.IsEmpty()) agents.Flush();
    }

    bool Contains(T* agent) const { return agents.Contains(agent) >= 0; }
    s32 GetSize() const { return agents.GetSize(); }
    T* operator[](s32 index) const { return agents[index]; }
    T* const* begin() const { return agents.begin(); }
    T* const* end() const { return agents.end(); }

private:
    DynPtrArray_Z<T*, 8> agents;
};
