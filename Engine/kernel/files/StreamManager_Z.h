/// The asynchronous file service: asks a worker thread for files and hands them over once per frame.
///
/// A requester derives from BaseStream_Z, calls Open, is told by Opened, asks for ranges with Read, is told by Readed
/// for each, and calls Close. All of its functions run on the main thread. A file that the disc does not hold is
/// answered with an error; a disc that can't be read holds the service until the disc error screen asks for a retry.
#pragma once

#include "FileHdl_Z.h"
#include "Memory_Z.h"

class StreamManager_Z;

/// A copy shares the open file and has reads of its own: `Close(copy, false)` ends only those.
class BaseStream_Z {
public:
    virtual ~BaseStream_Z() = default;
    /// `error`: not 0 when there is no such file; the request is gone then.
    virtual void Opened(s32 error, s32 size) {}
    /// `size`: the bytes read, fewer than asked for at the end of the file.
    virtual void Readed(s32 error, s32 size, s32 value) {}
    /// From Open until Close, or until the file turned out not to exist.
    bool IsRequesting() const { return streamId != 0; }

private:
    friend class StreamManager_Z;
    u32 streamId = 0; ///< its open request; 0 for none
};

class StreamManager_Z : public HeapObject_Z {
public:
    static constexpr s32 MaxOpen = 32, MaxRead = 32;
    /// The most that one pass of the worker reads, so that other requests are served in between.
    static constexpr s32 PieceSize = 0x100000;

    StreamManager_Z();
    ~StreamManager_Z();
    /// Starts the worker; false when that can't be done.
    bool Init();

    /// False when the file is already requested or all slots are taken: try again on a later frame.
    bool Open(const char* name, BaseStream_Z* requester);
    bool Read(void* buffer, s32 offset, s32 size, BaseStream_Z* requester, s32 value = 0);
    /// Cancels the requester's reads and, with `closeFile`, closes its file. It hears nothing more.
    void Close(BaseStream_Z* requester, bool closeFile);
    /// Hands finished work to the requesters. False while the disc can't be read.
    bool Update(f32 dt);

    DiscState_Z GetError() const;
    /// Tries again what failed; the disc error screen calls it.
    void Retry();
    bool IsRetrying() const;

private:
    struct Service; ///< tables, locks and worker; the back end's own
    Service* service;
};
