/*
 * Shares one array of items by moving their indices between doubly linked lists, whose links are
 * in a second array of the same length. Registering only reserves an entry. UpdateObjectEntry
 * gives it a run from the free list, after culling idle entries and then growing the arrays if
 * there are too few items. Each successful lookup stamps the entry with the clock, and culling
 * goes by that stamp, so runs only become idle if Update is called.
 */
#include "DataManager_Z.h"
#include "Numbers_Z.h"

/// Seconds without use after which the pool may take back the items of an entry.
constexpr f32 IdleTime = 2;
/// A pool that has to grow adds some spare items: an eighth of its size, but at least this many.
constexpr s32 SpareItems = 16;

// ---- Entries

DataManagerBase_Z::Hdl DataManagerBase_Z::RegisterObject(s16 count) {
    if (count <= 0) return None;
    // Takes the first released slot: when entry 1 of three was released, the next user gets handle
    // 1. A handle must therefore not be used after its release.
    Hdl handle = 0;
    while (handle < entries.GetSize() && entries[handle].state != State::Released) ++handle;
    if (handle == entries.GetSize() && entries.Add() < 0) return None;
    entries[handle].state = State::Registered;
    entries[handle].wanted = count;
    return handle;
}

void DataManagerBase_Z::ReleaseObject(Hdl handle) {
    // As an unsigned number, None is larger than any size, so one comparison refuses it too.
    if (u32(handle) < u32(entries.GetSize())) FreeMem(entries[handle], State::Released);
}

DataManagerBase_Z::Entry* DataManagerBase_Z::UpdateObjectEntry(Hdl handle, bool* reallocated) {
    const bool hasNoRun = u32(handle) < u32(entries.GetSize()) && entries[handle].state == State::Registered;
    const bool isNew = hasNoRun && AllocMem(entries[handle]);
    if (reallocated) *reallocated = isNew;
    // This also stamps the entry. AllocMem doesn't, and with an old stamp the new run could be
    // culled at once.
    return GetObjectEntry(handle);
}

DataManagerBase_Z::Entry* DataManagerBase_Z::GetObjectEntry(Hdl handle) {
    if (u32(handle) >= u32(entries.GetSize()) || entries[handle].state != State::HoldsItems) return nullptr;
    entries[handle].lastUse = clock;
    return &entries[handle];
}

s16 DataManagerBase_Z::Take(Entry& entry) { return entry.free.count > 0 ? MoveFirst(entry.free, entry.used) : None; }

// The item must be on the used list. It goes to the front of the free list, so the next Take
// answers it again.
void DataManagerBase_Z::Return(Entry& entry, s16 item) {
    Unlink(entry.used, item);
    CList head = CreateList(item, 1);
    LinkList(head, entry.free);
    entry.free = head;
}

// ---- Runs

bool DataManagerBase_Z::AllocMem(Entry& entry) {
    if (free.count < entry.wanted) DoObjectsCulling(entry.wanted);
    // In a pool of 400 items, a run of 64 adds 64 + 50; in one of 100, it adds 64 + 16. On failure
    // the entry stays registered, and its next use tries again.
    if (free.count < entry.wanted && !Grow(entry.wanted + Max(SpareItems, GetNbItems() / 8))) return false;
    while (entry.free.count < entry.wanted) MoveFirst(free, entry.free);
    entry.state = State::HoldsItems;
    return true;
}

// Also works for an entry without a run, since its lists are empty.
void DataManagerBase_Z::FreeMem(Entry& entry, State state) {
    LinkList(free, entry.used);
    LinkList(free, entry.free);
    entry.state = state;
}

bool DataManagerBase_Z::Grow(s32 count) {
    const s32 size = GetNbItems();
    // The limit keeps indices within 16 bits. The items grow before the links, so there is never a
    // link without an item.
    if (size + count > MaxItems || !SetNbItems(size + count) || !links.SetSize(size + count)) return false;
    CList added = CreateList(s16(size), s16(count));
    LinkList(free, added);
    return true;
}

void DataManagerBase_Z::DoObjectsCulling(s32 count) {
    while (count > 0) {
        Entry* idle = GetLRUObjectEntry(IdleTime);
        if (!idle) return;
        count -= idle->wanted;
        FreeMem(*idle, State::Registered);
    }
}

DataManagerBase_Z::Entry* DataManagerBase_Z::GetLRUObjectEntry(f32 minAge) {
    Entry* oldest = nullptr;
    for (Entry& entry : entries) {
        if (entry.state != State::HoldsItems || clock - entry.lastUse <= minAge) continue;
        oldest = &entry;
        // Raising the limit to the age just found leaves only older entries to pass: ages of 3, 5
        // and 4 give the second entry.
        minAge = clock - entry.lastUse;
    }
    return oldest;
}

void DataManagerBase_Z::Update(f32 dt) {
    // When the clock has passed this many seconds, it is set back by them. Otherwise it would grow until a float is too
    // coarse to add the short time of a frame.
    constexpr f32 Period = 10;
    clock += dt;
    if (clock <= Period) return;
    // Clock and stamps move together, so ages don't change: 10.5 and 9 become 0.5 and -1, still
    // 1.5 apart.
    clock -= Period;
    for (Entry& entry : entries)
        if (entry.state == State::HoldsItems) entry.lastUse -= Period;
}

void DataManagerBase_Z::Minimize() {
    constexpr s32 MostCulled = 30'000; // items; the culling stops when it has taken back this many
    DoObjectsCulling(MostCulled);

    s32 size = 0;
    for (const Entry& entry : entries)
        for (const CList& list : {entry.used, entry.free})
            for (s16 item = list.first; item != None; item = GetNext(item)) size = Max(size, item + 1);
    // Items from `size` on are on no entry's list, so they are on the free list. They must leave
    // it before their links are gone.
    for (s32 item = size; item < GetNbItems(); ++item) Unlink(free, s16(item));
    links.SetSize(size);
    SetNbItems(size);

    while (!entries.IsEmpty() && entries.Last().state == State::Released) entries.Remove(entries.GetSize() - 1);
    // Only released entries at the end were removed, since handles are indices and the others must
    // stay in place.
    entries.Minimize();
}

// ---- Lists

DataManagerBase_Z::CList DataManagerBase_Z::CreateList(s16 first, s16 count) {
    const s16 last = s16(first + count - 1);
    for (s32 item = first; item <= last; ++item) links[item] = {s16(item - 1), s16(item + 1)};
    links[first].previous = links[last].next = None;
    return {first, last, count};
}

// Empties `tail`, so that no item is on two lists. An empty `list` has None as its last item,
// which is then right for the first item's `previous`.
void DataManagerBase_Z::LinkList(CList& list, CList& tail) {
    if (tail.count == 0) return;
    (list.count == 0 ? list.first : links[list.last].next) = tail.first;
    links[tail.first].previous = list.last;
    list.last = tail.last;
    list.count = s16(list.count + tail.count);
    tail = {};
}

// The item must be on this very list, or the wrong ends and count change. Its own link keeps the
// old values until CreateList or LinkList sets them.
void DataManagerBase_Z::Unlink(CList& list, s16 item) {
    const Link link = links[item];
    (link.previous == None ? list.first : links[link.previous].next) = link.next;
    (link.next == None ? list.last : links[link.next].previous) = link.previous;
    --list.count;
}

// `from` must not be empty; the callers check this.
s16 DataManagerBase_Z::MoveFirst(CList& from, CList& to) {
    const s16 item = from.first;
    Unlink(from, item);
    CList single = CreateList(item, 1);
    LinkList(to, single);
    return item;
}
