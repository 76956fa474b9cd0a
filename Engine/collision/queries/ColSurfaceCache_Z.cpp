/*
 * Hands out cache entries and keeps both sides in step: a patch's slot names its entry, the entry
 * points back to that slot.
 */
#include "ColSurfaceCache_Z.h"
#include "Patch.h"
#include <algorithm>

ColSurfaceCache_Z::~ColSurfaceCache_Z() {
    for (u16 entry = 0; entry < NbEntries; ++entry) Release(entry);
}

Vec4f* ColSurfaceCache_Z::GetFreeEntry(u16& slot) {
    // A free entry has lastUse 0 and a used one at least 1, so free entries go first.
    const u16 entry = u16(std::ranges::min_element(states, {}, &State::lastUse) - states);
    Release(entry);
    states[entry].slot = &slot;
    slot = entry;
    return Use(entry);
}

Vec4f* ColSurfaceCache_Z::Use(u16 entry) {
    states[entry].lastUse = ++nbUses;
    return data[entry];
}

void ColSurfaceCache_Z::Release(u16 entry) {
    if (states[entry].slot) *states[entry].slot = Patch::NotCached;
    states[entry] = {};
}
