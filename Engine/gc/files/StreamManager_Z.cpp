#include "StreamManager_Z.h"
#include "Invariant_Z.h"
#include "Log_Z.h"
#include "Paths_Z.h"
#include "worker_threads.h"

#include <algorithm>
#include <utility>

namespace {

/// A lock that the same thread can take more than once.
class SharedResource_Z {
public:
    SharedResource_Z() { OSInitMutex(&mutex); }
    void Lock() { OSLockMutex(&mutex); }
    void Unlock() { OSUnlockMutex(&mutex); }

private:
    OSMutex mutex;
};

class SharedResourceGuard_Z {
public:
    explicit SharedResourceGuard_Z(SharedResource_Z& newResource) : resource(newResource) { resource.Lock(); }
    ~SharedResourceGuard_Z() { resource.Unlock(); }
    SharedResourceGuard_Z(const SharedResourceGuard_Z&) = delete;
    SharedResourceGuard_Z& operator=(const SharedResourceGuard_Z&) = delete;

private:
    SharedResource_Z& resource;
};

struct OpenOp {
    enum Status : u8 {
        Free,
        Requested,       ///< the worker will open the file, and set Ready, Missing or Failed
        ReopenRequested, ///< a read failed: the worker closes the file and opens it again
        Failed,          ///< the disc can't be read; the next retry sets this back to Requested
        Missing,         ///< there is no such file; the requester must be told
        Ready,           ///< the file is open; the requester must be told
        Opened,          ///< the requester has been told, and may read
        CloseRequested,
        Closed ///< the worker has closed the file
    };
    Status status = Free;
    u32 id = 0;                        ///< each opened file gets a new one; 0 when the file is to be closed
    String_Z<512> name;                ///< system path, upper case
    FileHdl_Z file;                    ///< used only by the worker
    BaseStream_Z* requester = nullptr; ///< null once it has been told the result
    s32 value = 0;
    s32 size = 0;
};

struct ReadOp {
    enum Status : u8 {
        Free,
        Pending,
        Reading,   ///< the worker is reading a piece
        Cancelled, ///< cancelled while the worker was reading; the worker then frees it
        Failed,    ///< the disc can't be read; the next retry sets this back to Pending
        Complete   ///< the requester must be told
    };
    Status status = Free;
    OpenOp* source = nullptr;
    BaseStream_Z* requester = nullptr;
    s32 value = 0;
    u8* buffer = nullptr; ///< belongs to the requester
    s32 offset = 0;
    s32 size = 0;
    s32 done = 0;
    FileError_Z error = DiscOk;
};

template <class Op, size_t N>
Op* FindFree(Op (&table)[N]) {
    Op* free = std::ranges::find(table, Op::Free, &Op::status);
    return free != std::end(table) ? free : nullptr;
}

} // namespace

/// Two locks: `table` guards everything but the files. `disc` is held while a piece is read; whoever cancels the read
/// waits for it, so that nothing is written to the buffer afterwards. Take `table` before `disc`.
struct StreamManager_Z::Service : HeapObject_Z {
    mutable SharedResource_Z table;
    SharedResource_Z disc;
    OpenOp opens[MaxOpen];
    ReadOp reads[MaxRead];
    u32 lastId = 0;

    FileError_Z error = DiscOk; ///< unless this is DiscOk, everything waits for a retry
    bool retryRequested = false;
    bool retryRunning = false;
    WorkerThread worker;

    OpenOp* FindOpen(u32 id) {
        OpenOp* open = std::ranges::find(opens, id, &OpenOp::id);
        return id != 0 && open != std::end(opens) ? open : nullptr;
    }

    // Called by the worker.
    bool Pass();
    bool ServeOpen(OpenOp& open, FileError_Z& lastError);
    bool ServeRead(FileError_Z& lastError);

    // Called by Update.
    void TellReads();
    void TellOpens();
};

/// Does all closes and opens, then one piece of one read. Stops at the first disc error. False when there was nothing
/// to do, or when a retry must come first.
bool StreamManager_Z::Service::Pass() {
    {
        SharedResourceGuard_Z guard(table);
        if (error != DiscOk && !retryRunning) return false;
    }
    FileError_Z lastError = DiscOk;
    bool worked = false;
    for (OpenOp& open : opens) {
        worked |= ServeOpen(open, lastError);
        if (lastError != DiscOk) break;
    }
    if (lastError == DiscOk) worked |= ServeRead(lastError);

    SharedResourceGuard_Z guard(table);
    retryRunning = false;
    error = lastError;
    return worked;
}

bool StreamManager_Z::Service::ServeOpen(OpenOp& open, FileError_Z& lastError) {
    OpenOp::Status status;
    String_Z<512> name;
    {
        SharedResourceGuard_Z guard(table);
        status = open.status;
        if (status != OpenOp::Requested && status != OpenOp::ReopenRequested && status != OpenOp::CloseRequested)
            return false;
        name = open.name;
    }
    if (status == OpenOp::CloseRequested) {
        open.file.Close();
        SharedResourceGuard_Z guard(table);
        open.status = OpenOp::Closed;
        return true;
    }

    const bool opened = open.file.Open(name, FileMode::Read);
    const bool missing = open.file.GetError() == FileFailed;
    if (!opened && !missing) lastError = open.file.GetError();

    SharedResourceGuard_Z guard(table);
    if (open.status != status) return true; // the file was closed in the meantime
    open.size = open.file.GetSize();
    open.status = opened ? OpenOp::Ready : missing ? OpenOp::Missing : OpenOp::Failed;
    return true;
}

bool StreamManager_Z::Service::ServeRead(FileError_Z& lastError) {
    table.Lock();
    ReadOp* read = std::ranges::find(reads, ReadOp::Pending, &ReadOp::status);
    if (read == std::end(reads)) {
        table.Unlock();
        return false;
    }
    read->status = ReadOp::Reading;
    const s32 offset = read->offset + read->done;
    const s32 piece = std::min(read->size - read->done, PieceSize);
    u8* const buffer = read->buffer + read->done;
    FileHdl_Z& file = read->source->file;
    disc.Lock();
    table.Unlock();

    const s32 got = file.Seek(offset, SeekFrom::Start) == offset ? file.Read(buffer, piece) : -1;
    // A failed seek doesn't set the file's error: treat it as FileFailed.
    const FileError_Z state = got < 0 ? std::max(file.GetError(), FileFailed) : DiscOk;
    disc.Unlock();

    // With FileFailed, the read is over, since another try wouldn't help. After any other error, it waits for a retry.
    if (state != FileFailed) lastError = state;
    SharedResourceGuard_Z guard(table);
    if (read->status == ReadOp::Cancelled) {
        read->status = ReadOp::Free;
    } else if (lastError != DiscOk) {
        read->status = ReadOp::Failed;
    } else {
        read->done += std::max(got, 0);
        read->error = state;
        read->status = got == piece && read->done < read->size ? ReadOp::Pending : ReadOp::Complete;
    }
    return true;
}

void StreamManager_Z::Service::TellReads() {
    for (ReadOp& read : reads) {
        if (read.status == ReadOp::Complete) {
            const ReadOp told = read; // a copy, because a new read may take the entry during the call
            read.status = ReadOp::Free;
            told.requester->Readed(told.error, told.done, told.value);
        } else if (read.status == ReadOp::Failed) {
            read.status = ReadOp::Pending;
            read.source->status = OpenOp::ReopenRequested;
        }
    }
}

void StreamManager_Z::Service::TellOpens() {
    for (OpenOp& open : opens) {
        switch (open.status) {
        case OpenOp::Failed: open.status = OpenOp::Requested; break;
        case OpenOp::Closed: open.status = OpenOp::Free; break;
        case OpenOp::Ready:
            open.status = OpenOp::Opened;
            if (BaseStream_Z* told = std::exchange(open.requester, nullptr)) told->Opened(DiscOk, open.size);
            break;
        case OpenOp::Missing:
            LogLine("No file %s on the disc", open.name.Get());
            if (BaseStream_Z* told = std::exchange(open.requester, nullptr)) {
                open.status = OpenOp::Free;
                if (told->streamId == open.id) told->streamId = 0;
                told->Opened(FileFailed, 0);
            } else {
                // The file was open before, but has disappeared from the disc. It still counts as open, but each read
                // will fail.
                open.status = OpenOp::Opened;
            }
            break;
        default: break;
        }
    }
}

StreamManager_Z::StreamManager_Z() : service(new Service) {}

StreamManager_Z::~StreamManager_Z() {
    if (service) service->worker.stop();
    delete service;
}

bool StreamManager_Z::Init() {
    if (!service) return false;
    service->worker.start([](void* owner) { return static_cast<Service*>(owner)->Pass(); }, service);
    return true;
}

bool StreamManager_Z::Open(const char* name, BaseStream_Z* requester) {
    String_Z<512> path;
    PathKDBToSys(name, path.Get(), path.Capacity());
    UpperCase(path.Get());

    SharedResourceGuard_Z guard(service->table);
    for (const OpenOp& open : service->opens)
        if (open.status != OpenOp::Free && open.id != 0 && open.name.StrCmp(path) == 0) return false;
    OpenOp* open = FindFree(service->opens);
    if (!open) return false;

    open->status = OpenOp::Requested;
    open->id = ++service->lastId;
    open->name = path;
    open->requester = requester;
    open->size = 0;
    requester->streamId = open->id;
    service->worker.wake();
    return true;
}

bool StreamManager_Z::Read(void* buffer, s32 offset, s32 size, BaseStream_Z* requester, s32 value) {
    SharedResourceGuard_Z guard(service->table);
    OpenOp* source = service->FindOpen(requester->streamId);
    if (!CHECK_Z(source && !source->requester, "the file must be open before it is read")) return false;
    ReadOp* read = FindFree(service->reads);
    if (!read) return false;

    *read = {ReadOp::Pending, source, requester, value, static_cast<u8*>(buffer), offset, size, 0, DiscOk};
    service->worker.wake();
    return true;
}

void StreamManager_Z::Close(BaseStream_Z* requester, bool closeFile) {
    SharedResourceGuard_Z guard(service->table);
    OpenOp* open = service->FindOpen(std::exchange(requester->streamId, 0));
    if (!open) return;

    bool isBeingRead = false;
    for (ReadOp& read : service->reads) {
        if (read.status == ReadOp::Free || read.source != open) continue;
        if (!closeFile && read.requester != requester) continue;
        isBeingRead |= read.status == ReadOp::Reading;
        read.status =
            read.status == ReadOp::Reading || read.status == ReadOp::Cancelled ? ReadOp::Cancelled : ReadOp::Free;
    }
    if (isBeingRead) SharedResourceGuard_Z untilThePieceIsRead(service->disc);
    if (!closeFile) return;

    open->status = OpenOp::CloseRequested;
    open->id = 0;
    open->requester = nullptr;
    service->worker.wake();
}

bool StreamManager_Z::Update(f32 dt) {
    SharedResourceGuard_Z guard(service->table);
    if (service->error != DiscOk && (!service->retryRequested || service->retryRunning)) return false;
    service->TellReads();
    service->TellOpens();
    service->retryRunning |= service->retryRequested;
    service->retryRequested = false;
    service->worker.wake();
    return true;
}

FileError_Z StreamManager_Z::GetError() const {
    SharedResourceGuard_Z guard(service->table);
    return service->error;
}

void StreamManager_Z::Retry() {
    SharedResourceGuard_Z guard(service->table);
    service->retryRequested = true;
}

bool StreamManager_Z::IsRetrying() const {
    SharedResourceGuard_Z guard(service->table);
    return service->retryRunning;
}
