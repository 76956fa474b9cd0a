/*
 * Keeps chains of triangles in a fixed pool, where a bucket leads from a node and part to an
 * entry, and the entry to its first slot. Free slots form a chain through the same links, so
 * taking and releasing triangles only relinks slots.
 */
#include "ColTriangleCache_Z.h"
#include "Node_Z.h"

void ColTriangleCache_Z::Flush() {
    for (u16& bucket : buckets) bucket = NoEntry;
    for (Entry& entry : entries) entry.first = -1;
    // The last link becomes 1024, which is no slot: freeCount, not a marker, tells where the free
    // chain ends.
    for (s32 i = 0; i < NbSlots; ++i) slots[i].next = i + 1;
    freeHead = next = 0;
    freeCount = NbSlots;
}

ColTriangleCache_Z::Chain ColTriangleCache_Z::Find(const Node_Z* node, u32 part) {
    const Key key = {node->GetHandle().ToU32(), part};
    const u16 entry = buckets[key.GetBucket()];
    // Different parts can share a bucket, so the key decides; a mismatch counts as not found.
    return {slots, entry != NoEntry && entries[entry].key == key ? entries[entry].first : -1};
}

ColTriangleCache_Z::Chain ColTriangleCache_Z::GetNew(const Node_Z* node, u32 part, s32 count) {
    if (count <= 0 || count > NbSlots) return {slots, -1};
    const Key key = {node->GetHandle().ToU32(), part};
    u16& bucket = buckets[key.GetBucket()];

    // Release the entries that the new one replaces: the one in its bucket, and the oldest one. Then release more of
    // the oldest entries until there are enough free slots.
    if (bucket != NoEntry) Release(bucket);
    Release(next);
    // This ends because `count` is at most NbSlots, and releasing every entry frees all slots.
    for (s32 age = 1; freeCount < count; ++age) Release((next + age) % NbEntries);

    const s32 first = freeHead;
    s32 last = first;
    for (s32 i = 1; i < count; ++i) last = slots[last].next;
    freeHead = std::exchange(slots[last].next, -1);
    freeCount -= count;

    entries[next] = {key, first};
    bucket = u16(next);
    next = (next + 1) % NbEntries;
    return {slots, first};
}

void ColTriangleCache_Z::Release(s32 index) {
    Entry& entry = entries[index];
    if (entry.first < 0) return;
    buckets[entry.key.GetBucket()] = NoEntry;
    s32 last = entry.first;
    for (++freeCount; slots[last].next >= 0; ++freeCount) last = slots[last].next;
    slots[last].next = freeHead;
    freeHead = std::exchange(entry.first, -1);
}
