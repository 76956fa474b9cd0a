/// One file of the disc, read sector by sector through the file service, one request at a time.
/// Whoever uses it looks once per frame whether the request still runs.
#pragma once

#include "StreamManager_Z.h"

class GCStream_Z : public BaseStream_Z {
public:
    ~GCStream_Z() override { Close(); }

    // False when the file service has no room at the moment, or somebody else reads the file: ask again later.
    bool Open(const char* path);
    /// Reads `count` sectors, or what the file still has of them.
    bool Process(void* buffer, u32 sector, u32 count);
    /// From here on nothing is written into the buffer.
    void Close();

    bool IsRunning() const { return status == Running; }
    /// There is no such file, or it can't be read there.
    bool IsFailed() const { return status == Failed; }
    /// Of the file.
    u32 GetNbSectors() const;
    /// The bytes that the last request brought.
    u32 GetRead() const { return read; }

    void Opened(s32 error, s32 fileSize) override;
    void Readed(s32 error, s32 bytes, s32 value) override;

private:
    enum Status : u8 { Idle, Running, Failed };
    Status status = Idle;
    u32 size = 0;
    u32 read = 0;
};
