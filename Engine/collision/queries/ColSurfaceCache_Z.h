/// Keeps the patches that were used last, cut into cells (PatchTests.h). A new patch replaces the one that has been
/// unused for the longest time. Each patch has a slot for the number of its entry. The cache clears this slot when it
/// gives the entry to another patch.
#pragma once

#include "Math_Z.h"
#include "Memory_Z.h"

class ColSurfaceCache_Z : public HeapObject_Z {
public:
    static constexpr s32 Level = 3; ///< cells along each side of a patch
    static constexpr s32 NbEntries = 50;
    /// The number of vectors in an entry: points, cells, edges.
    static constexpr s32 EntrySize = (Level + 1) * (Level + 1) + 3 * Level * Level + (3 * Level + 2) * Level;

    ~ColSurfaceCache_Z();

    /// Takes an entry for the caller to fill, and writes its number into the slot.
    Vec4f* GetFreeEntry(u16& slot);
    Vec4f* Use(u16 entry);
    void Release(u16 entry);

private:
    struct State {
        u16* slot = nullptr; ///< null while the entry is free
        u64 lastUse = 0;
    };
    State states[NbEntries];
    u64 nbUses = 0;
    Vec4f data[NbEntries][EntrySize];
};
