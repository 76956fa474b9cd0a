/*
 * Runs a load as a state machine: each Update takes a step, and returns at once while the stream
 * is busy. After the header, the states ReadBlock and LoadBlock alternate until the last block,
 * then come the passes and End. Fail and Abort only set `aborted`; the next Update sees it and
 * goes straight to the passes. Release undoes the global settings that Start has changed, so every
 * way out of a load leads through it.
 */
#include "StreamFile_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "HeapReport_Z.h"
#include "Log_Z.h"
#include "Renderer_Z.h"

void StreamFile_Z::Start(const char* newPath, const ABC_AgentHdl& newAgent) {
    Release();
    loaded.Flush();
    keepsLoaded = true;
    path.StrCpy(newPath);
    ReportHeapFor(path);
    agent = newAgent;
    state = State::Open;
    aborted = false;
    nbTries = blockIndex = 0;
    // Sector 0 is the header, so the first block begins at 1.
    sector = 1;

    gData.ClassMgr->SetBigFileOpened(true);
    gData.Cons->EnableFlag(ConsoleFlag::WaitLoad);
    // If an earlier load was still going, Release has already given VSync back, so this reads the
    // real setting. It must be read before the next line switches it off.
    hadVSync = gData.MainRdr->IsEffectFlag(EffectFlag::VSync);
    gData.MainRdr->DisableEffectFlag(EffectFlag::VSync);
    Activate();
}

void StreamFile_Z::Update(f32 dt) {
    // Comes before the check of the stream, so that an abort doesn't wait for a read to end. The
    // comparison relies on the order of the states in the enum.
    if (aborted && state < State::Passes) BeginPasses();
    if (stream.IsRunning()) return;
    if (resumedAt != State::Ended && state == resumedAt) {
        resumedAt = State::Ended;
        Tell(msg_stream_resumed);
    }
    switch (state) {
    case State::Open:
        if (stream.Open(path)) state = State::ReadHeader;
        break;
    case State::ReadHeader:
        if (!stream.IsRequesting())
            aborted = true; // the file service has said that there is no such file
        else if (stream.Process(header, 0, 1))
            state = State::CheckHeader;
        break;
    case State::CheckHeader: CheckHeader(); break;
    case State::ReadBlock: ReadBlock(); break;
    case State::LoadBlock: LoadBlock(); break;
    case State::Passes:
        if (loaded.RunPasses(dt)) End();
        break;
    case State::Ended: break;
    }
}

/// The version text in 256 bytes; flags, bit 0: one buffer for all blocks; number of blocks; size of that buffer; 20
/// bytes unused; the block table.
void StreamFile_Z::CheckHeader() {
    if (const char* wrong = CheckBigFileHeader(header, stream.GetRead())) {
        state = State::ReadHeader;
        if (++nbTries == BigFileMaxTries) Fail(wrong);
        return;
    }
    DataReader_Z in(header, sizeof header);
    in.Skip(BigFileVersionSize);
    isShared = (in.U32() & 1) != 0;
    nbBlocks = in.U32();
    bufferSize = in.U32();
    // GetBlock doesn't check its index, so this bound is what keeps it inside the header.
    if (nbBlocks > BigFileMaxBlocks) return Fail("it names more blocks than its table holds");
    if (nbBlocks == 0) return End();

    if (isShared) buffer = AllocBigFileBuffer(bufferSize);
    state = State::ReadBlock;
}

/// Number of resources, size in bytes, 4 bytes unused, place in the shared buffer, 8 bytes unused.
StreamFile_Z::Block StreamFile_Z::GetBlock(u32 index) const {
    constexpr u32 TableStart = BigFileVersionSize + 32, EntrySize = 24;
    DataReader_Z in(header, sizeof header);
    in.Skip(TableStart + index * EntrySize);
    const u32 nbResources = in.U32(), size = in.U32();
    in.Skip(4);
    return {nbResources, size / BigFileSector, in.U32()};
}

void StreamFile_Z::ReadBlock() {
    const Block next = GetBlock(blockIndex);
    // Skip an empty block here. At the very end of the file, the next check would take it for a missing one.
    if (next.nbResources == 0) return NextBlock();
    if (sector >= stream.GetNbSectors()) return Fail("it is cut short");
    const u32 nbSectors = Min(next.nbSectors, stream.GetNbSectors() - sector);
    const u32 size = nbSectors * BigFileSector;
    if (!isShared) {
        Z_Free(buffer);
        buffer = AllocBigFileBuffer(bufferSize = size);
    }
    const u32 offset = isShared ? next.offset : 0;
    // Testing the size first keeps `bufferSize - size` from wrapping below zero. With a buffer of
    // 10 sectors and a block of 4, the offset may be at most 6 sectors.
    if (!buffer || size > bufferSize || offset > bufferSize - size) {
        LogLine("%s: block %u is left out: there is no room for it", path.Get(), blockIndex);
        return NextBlock();
    }
    block = buffer + offset;
    if (stream.Process(block, sector, nbSectors)) state = State::LoadBlock;
}

void StreamFile_Z::LoadBlock() {
    if (stream.IsFailed()) return Fail("it can't be read");
    const DataSource_Z source{path, {}, {}};
    DataReader_Z in(block, stream.GetRead(), &source);
    BigFileRsc_Z resource(path, buffer, loaded);
    for (u32 left = GetBlock(blockIndex).nbResources; left > 0 && !in.IsFailed(); --left) {
        if (resource.Read(in)) gData.ClassMgr->LoadResource(resource);
    }
    NextBlock();
    // Asks for the next block at once instead of an Update later. After the last block, NextBlock
    // has begun the passes, and there is nothing to read.
    if (state == State::ReadBlock) ReadBlock();
}

void StreamFile_Z::NextBlock() {
    // Blocks that were left out count too, since they still take up their sectors in the file.
    sector += GetBlock(blockIndex).nbSectors;
    state = State::ReadBlock;
    if (++blockIndex == nbBlocks) BeginPasses();
}

void StreamFile_Z::BeginPasses() {
    // Must come before Z_Free: after an abort, a read may still be filling the buffer.
    stream.Close();
    Z_Free(buffer);
    buffer = nullptr;
    loaded.BeginPasses();
    state = State::Passes;
}

void StreamFile_Z::End() {
    Release();
    Deactivate();
    Tell(aborted ? msg_stream_aborted : msg_stream_end);
}

void StreamFile_Z::Release() {
    if (state == State::Ended) return;
    state = resumedAt = State::Ended;
    stream.Close();
    Z_Free(buffer);
    buffer = nullptr;
    // LetGo was called during the load and left the flush to this place.
    if (!keepsLoaded) loaded.Flush();
    if (hadVSync && gData.MainRdr) gData.MainRdr->EnableEffectFlag(EffectFlag::VSync);
    gData.ClassMgr->SetBigFileOpened(false);
    if (gData.Cons) gData.Cons->Release(ConsoleFlag::WaitLoad);
}

void StreamFile_Z::Fail(const char* why) {
    LogLine("%s: %s", path.Get(), why);
    aborted = true;
}

void StreamFile_Z::LetGo() {
    keepsLoaded = false;
    if (!IsLoading()) loaded.Flush();
}

void StreamFile_Z::Resume() {
    if (!IsLoading()) return;
    Activate();
    // Noted before the state is set back. A load that stopped in LoadBlock returns to ReadBlock,
    // and Update sends the message when the repeated read has ended.
    resumedAt = state;
    if (stream.IsRunning()) return;
    // The last read has ended, but nobody has checked it. It may have failed, so read again.
    if (state == State::CheckHeader) state = State::ReadHeader;
    if (state == State::LoadBlock) state = State::ReadBlock;
}

void StreamFile_Z::Tell(s32 message) const { Send(message, agent.Get()); }

bool StreamFile_Z::MarkHandles() {
    if (!Manipulator_Z::MarkHandles()) return false;
    loaded.MarkHandles();
    return true;
}
