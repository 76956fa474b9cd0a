/// The asynchronous file service: a worker thread reads files, and Update hands over the results once per frame.
///
/// A requester derives from BaseStream_Z. It calls Open, and gets the answer in Opened. It calls Read for each range
/// that it needs, and gets the answers in Readed. At the end it calls Close. All its functions run on the main thread.
/// If there is no such file, Opened gets an error. If the disc can't be read, the service waits until the disc error
/// screen calls Retry.
#pragma once

#include "FileHdl_Z.h"
#include "Memory_Z.h"

class StreamManager_Z;

/// The base class of objects that read files through the service. A copy of such an object reads from the same open
/// file, but its reads are its own: `Close(copy, false)` cancels only these.
class BaseStream_Z {
public:
    virtual ~BaseStream_Z() = default;
    /// `error`: not 0 when there is no such file. The request has then ended.
    virtual void Opened(s32 error, s32 size) {}
    /// The answer to Read. `size`: the bytes read, fewer than asked for at the end of the file. `value`: the number
    /// that was passed to Read.
    virtual void Readed(s32 error, s32 size, s32 value) {}
    /// True from Open until Close, or until the service finds that there is no such file.
    bool IsRequesting() const { return streamId != 0; }

private:
    friend class StreamManager_Z;
    u32 streamId = 0; ///< its open request; 0 for none
};

class StreamManager_Z : public HeapObject_Z {
public:
    static constexpr s32 MaxOpen = 32, MaxRead = 32;
    /// The most bytes that the worker reads at once. Between two pieces, it opens and closes files.
    static constexpr s32 PieceSize = 0x100000;

    StreamManager_Z();
    ~StreamManager_Z();
    /// Starts the worker; false when it can't start.
    bool Init();

    /// Asks for a file. False when it is open or requested already, or all slots are taken: try again on a later frame.
    bool Open(const char* name, BaseStream_Z* requester);
    bool Read(void* buffer, s32 offset, s32 size, BaseStream_Z* requester, s32 value = 0);
    /// Cancels the requester's reads. With `closeFile`, closes the file and cancels all reads from it; the service then
    /// doesn't call the requester any more.
    void Close(BaseStream_Z* requester, bool closeFile);
    /// Calls Opened and Readed for all requests that have been completed. False while the disc can't be read.
    bool Update(f32 dt);

    FileError_Z GetError() const;
    /// Repeats the requests that failed; the disc error screen calls it.
    void Retry();
    bool IsRetrying() const;

private:
    struct Service; ///< the tables, the locks and the worker; defined in the code for the console
    Service* service;
};
