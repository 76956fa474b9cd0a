/*
 * Loads the secondary archive step by step, driven by Update once no request is running. Header
 * and table come first, then each group is read once to create its resource, whose data may stay
 * in the archive. After the three passes, the stream only serves requests for such data. Two
 * buffers take turns, so that one group can be read while another is loaded. From Open to the end
 * of the passes, queued console lines have to wait.
 */
#include "HandleStream_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "Renderer_Z.h"
#include "ResourceObject_Z.h"

void HandleStream_Z::Open(const char* newPath) {
    Close();
    path.StrCpy(newPath);
    nbTries = 0;
    state = State::Open;
    gData.Cons->EnableFlag(ConsoleFlag::WaitStream);
}

void HandleStream_Z::Close() {
    // In the state Serve, the flag has been released already, so it must not be released a second
    // time here.
    if (state != State::Closed && state != State::Serve && gData.Cons) gData.Cons->Release(ConsoleFlag::WaitStream);
    state = State::Closed;
    // The stream must be closed before the buffers are freed, since a running request may still
    // write into them.
    stream.Close();
    loaded.Flush();
    groups.Flush();
    words.Flush();
    orders.Flush();
    history.Flush();
    for (ReadBuffer& buffer : buffers) {
        Z_Free(buffer.memory);
        buffer = {};
    }
}

void HandleStream_Z::Fail(const char* why) {
    LogLine("%s: %s", path.Get(), why);
    Close();
}

void HandleStream_Z::Update(f32 dt) {
    if (stream.IsRunning()) return;
    switch (state) {
    case State::Closed: break;
    case State::Open:
        if (stream.Open(path)) state = State::ReadHeader;
        break;
    case State::ReadHeader:
        if (!stream.IsRequesting())
            Close(); // the file service has said that there is no such file
        else if (stream.Process(header, 0, 1))
            state = State::CheckHeader;
        break;
    case State::CheckHeader: CheckHeader(); break;
    case State::TakeTable: TakeTable(); break;
    case State::Load:
        // The state stays at Load until all groups are in, because EndLoad looks up link targets
        // that may be in later groups.
        if (ReadAndLoad()) break;
        loaded.BeginPasses();
        state = State::Passes;
        break;
    case State::Passes:
        // The budget is the length of the frame, so the passes may be spread over several frames.
        if (!loaded.RunPasses(dt)) break;
        loaded.Flush();
        gData.Cons->Release(ConsoleFlag::WaitStream);
        state = State::Serve;
        break;
    case State::Serve: ReadAndLoad(); break;
    }
}

/// The version text in 256 bytes; number of groups; number of words in the dependency lists; sectors of the group
/// table, which begins in sector 1; first data sector; end of the data in sectors; 12 bytes unused; sizes of the two
/// buffers.
void HandleStream_Z::CheckHeader() {
    if (const char* wrong = CheckBigFileHeader(header, stream.GetRead())) {
        // Must come before Fail, which sets the state to Closed. After the first and second bad
        // header, the header is read again; the third one closes the archive.
        state = State::ReadHeader;
        if (++nbTries == BigFileMaxTries) Fail(wrong);
        return;
    }
    DataReader_Z in(header, sizeof header);
    in.Skip(BigFileVersionSize + 8); // TakeTable reads the two counts
    const u32 tableSectors = in.U32();
    firstDataSector = in.U32();
    endSector = in.U32();
    in.Skip(12);
    for (ReadBuffer& buffer : buffers) {
        buffer.size = in.U32();
        buffer.memory = AllocBigFileBuffer(buffer.size);
        if (!buffer.memory) return Fail("there is no room for it");
    }
    // Never reads more than the buffer holds. A table that is cut short by this is refused in
    // TakeTable.
    if (!stream.Process(buffers[0].memory, 1, Min(tableSectors, buffers[0].size / BigFileSector)))
        return Fail("the file service is busy");
    state = State::TakeTable;
}

/// For each group 4 bytes unused, its resource, the index of its dependency list or -1, first and end sector, counted
/// from the first data sector; then the words of the lists, each beginning with its length.
void HandleStream_Z::TakeTable() {
    constexpr u32 GroupFileSize = 20;
    DataReader_Z counts(header, sizeof header);
    counts.Skip(BigFileVersionSize);
    const u32 nbGroups = counts.U32(), nbWords = counts.U32();
    const DataSource_Z source{path, {}, {}};
    DataReader_Z in(buffers[0].memory, stream.GetRead(), &source);
    // Computed in 64 bits, because a damaged count could wrap in 32: 300,000,000 groups of 20
    // bytes would look like 1,705,032,704 bytes. Ten groups and six words need 224 bytes.
    if (u64(nbGroups) * GroupFileSize + u64(nbWords) * 4 > in.Left()) return Fail("its table is cut short");

    groups.SetSize(s32(nbGroups));
    for (Group& group : groups) {
        in.Skip(4);
        // The braces guarantee that the fields are read from left to right, in the file's order.
        // The arguments of a function call would have no such order.
        group = {in.Name(), in.S32(), in.U32(), in.U32()};
    }
    words.SetSize(s32(nbWords));
    for (s32& word : words) word = in.S32();
    state = State::Load;
    // Each call gets a higher request number, so the groups are loaded in the order of the table.
    // Dependencies aren't needed, since every group is queued anyway.
    for (s32 group = 0; group < groups.GetSize(); ++group) Queue(group, 0.0f, false);
}

// ---- Requests

void HandleStream_Z::Queue(s32 group, f32 priority, bool withDependencies) {
    if (!CHECK_Z(u32(group) < u32(groups.GetSize()), "the archive has no such group")) return;
    const u32 request = ++nbRequests;
    QueueRsc({priority, request, group});
    const s32 list = groups[group].dependencies;
    // An index of -1 becomes 4,294,967,295 as u32, so this test also catches groups without a
    // list.
    if (!withDependencies || u32(list) >= u32(words.GetSize())) return;
    // With a list at 10 and words[10] = 3, the loop visits the words 11 to 13. The end is limited
    // to the table, and a negative length gives an empty loop.
    const s32 end = s32(Min(s64(words.GetSize()), s64(list) + 1 + words[list]));
    for (s32 i = list + 1; i < end; ++i) {
        if (u32(words[i]) >= u32(groups.GetSize())) continue;
        HandleRec_Z* record = gData.ClassMgr->RecordOf(FindResource(groups[words[i]].resource));
        if (!record || !(record->Flag & HandleFlag::Deferred)) continue;
        // Data that is in memory or already on its way isn't ordered again. The flag set below
        // does the same for later requests that share this dependency.
        if (record->Flag & (HandleFlag::Loaded | HandleFlag::Queued)) continue;
        record->Flag |= HandleFlag::Queued;
        QueueRsc({priority, request, words[i]});
    }
}

// Keeps the orders sorted: lowest priority number first, then the older request, then the position
// in the archive. A group at sector 500 with dependencies at 300 and 700 is therefore read second,
// between them.
void HandleStream_Z::QueueRsc(const RscOrder_Z& order) {
    const auto goesFirst = [this](const RscOrder_Z& a, const RscOrder_Z& b) {
        if (a.priority != b.priority) return a.priority < b.priority;
        if (a.request != b.request) return a.request < b.request;
        return groups[a.group].first < groups[b.group].first;
    };
    s32 place = orders.GetSize();
    while (place > 0 && goesFirst(order, orders[place - 1])) --place;
    orders.Insert(place, order);
}

bool HandleStream_Z::ReadAndLoad() {
    ReadBuffer& arrived = buffers[current];
    // Must be taken before Read, because the next request resets the count to 0.
    const u32 size = stream.GetRead();
    current ^= 1;
    // Starts the next request before the arrived group is loaded, so that the disc works in the
    // meantime.
    Read(buffers[current]);
    if (arrived.group >= 0) LoadGroup(arrived, size);
    return buffers[current].group >= 0 || !orders.IsEmpty();
}

void HandleStream_Z::Read(ReadBuffer& into) {
    while (!orders.IsEmpty()) {
        const s32 number = orders[0].group;
        const Group& group = groups[number];
        const u32 nbSectors = group.end - group.first;
        // If a damaged table has an end before the start, the difference wraps to a huge number
        // and the group is left out as too large. The order leaves the queue only when its request
        // was accepted or it can't fit.
        const bool fits = nbSectors <= into.size / BigFileSector;
        if (fits && !stream.Process(into.memory, firstDataSector + group.first, nbSectors)) return; // try again later
        orders.Remove(0);
        if (fits) {
            into.group = number;
            if (history.GetSize() == HistorySize) history.Remove(0);
            history.Add(number);
            return;
        }
        LogLine("%s: group %d is left out: it is larger than its buffer", path.Get(), number);
    }
}

void HandleStream_Z::LoadGroup(ReadBuffer& from, u32 size) {
    // Frees the buffer for the next Read, whichever way this function is left.
    from.group = -1;
    const DataSource_Z source{path, {}, {}};
    DataReader_Z in(from.memory, size, &source);
    BigFileRsc_Z resource(path, from.memory, loaded);
    if (!resource.Read(in)) return;
    if (state == State::Load) {
        resource.mayDefer = true;
        gData.ClassMgr->LoadResource(resource);
        return;
    }
    // The first load created the resource and left its data in the archive. The resource may have been deleted since.
    resource.object = FindResource(resource.source.resource);
    // Data isn't given to a resource of another class that now has this name.
    if (gData.ClassMgr->GetClassName(resource.object) != resource.source.className) return;
    gData.ClassMgr->LoadResourceData(resource);
    BaseObject_Z* object = gData.ClassMgr->RecordOf(resource.object)->ObjPtr;
    // Called directly, because the passes don't run in the state Serve.
    object->EndLoadLinks();
    object->AfterEndLoad();
}

// ---- Debug display

void HandleStream_Z::Draw(DrawInfo_Z&) const {
    // All of these except the depth are in pixels.
    constexpr f32 Left = 40.0f, Width = 560.0f, Top = 430.0f, Height = 6.0f, Depth = 1.001f;
    // Without any data sectors, the scale below would divide by 0.
    if (!gData.HasProgramFlag(ProgramFlag::DisplayStream) || state == State::Closed || endSector <= firstDataSector)
        return;
    // With 5600 data sectors, a sector is 0.1 pixels wide, and a group from 1000 to 1200 is drawn
    // from x = 140 to 160.
    const f32 scale = Width / f32(endSector - firstDataSector);
    const auto drawGroup = [&](const Group& group, f32 top, const Color& color) {
        gData.MainRdr->DrawQuad({Left + f32(group.first) * scale, top}, {Left + f32(group.end) * scale, top + Height},
                                color, Depth);
    };
    gData.MainRdr->DrawQuad({Left, Top}, {Left + Width, Top + Height}, COLOR_BLACK, Depth);
    for (const Group& group : groups) drawGroup(group, Top, group.first & 1 ? COLOR_RED : COLOR_GREEN);
    for (s32 read : history) drawGroup(groups[read], Top + 2 * Height, COLOR_WHITE);
}
