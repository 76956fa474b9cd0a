/// Keeps the triangles that rigid bodies asked for last, in world space. They are found by their node and the part of
/// its object: a leaf of a mesh's tree, or a patch of a surface. They don't move with the node. New triangles replace
/// the oldest.
///
///     auto chain = cache.Find(node, patch);
///     if (!chain) for (auto& triangle : chain = cache.GetNew(node, patch, count)) { corners; ComputeOptims }
///     for (auto& triangle : chain) GatherTriangle(triangle, flags, sphere, out);
#pragma once

#include "CollisionFastTriangle_Z.h"
#include "Memory_Z.h"

class ColTriangleCache_Z : public HeapObject_Z {
    struct Slot {
        CollisionFastTriangle_Z triangle;
        s32 next; ///< the next slot of the same chain; -1: none
    };

public:
    static constexpr s32 NbSlots = 1024;
    static constexpr s32 NbEntries = 256;

    /// The triangles of one part, in order; valid until the next `GetNew`.
    class Chain {
    public:
        Chain(Slot* slots, s32 first) : slots(slots), slot(first) {}
        /// False for an empty chain.
        explicit operator bool() const { return slot >= 0; }
        Chain begin() const { return *this; }
        Chain end() const { return {slots, -1}; }
        CollisionFastTriangle_Z& operator*() const { return slots[slot].triangle; }
        void operator++() { slot = slots[slot].next; }
        bool operator==(const Chain&) const = default;

    private:
        Slot* slots;
        s32 slot;
    };

    ColTriangleCache_Z() { Flush(); }
    /// Forgets everything.
    void Flush();
    /// Finds the triangles of a part; empty when the cache doesn't have them.
    Chain Find(const Node_Z* node, u32 part);
    /// Makes a chain of `count` triangles for the caller to fill in; empty when the cache has fewer slots.
    Chain GetNew(const Node_Z* node, u32 part, s32 count);

private:
    static constexpr u32 NbBuckets = 8192;
    static constexpr u16 NoEntry = 0xFFFF;

    struct Key {
        u32 node; ///< the node's handle, not its name, which clones share
        u32 part;

        u32 GetBucket() const { return (node * 61 + part) % NbBuckets; }
        bool operator==(const Key&) const = default;
    };
    struct Entry {
        Key key;
        s32 first; ///< the first slot of its chain; -1 when the entry is free
    };
    void Release(s32 entry);

    Slot slots[NbSlots];
    s32 freeHead, freeCount;
    Entry entries[NbEntries]; ///< a ring: the one at `next` is the oldest
    s32 next;
    u16 buckets[NbBuckets];
};
