/// One file of the disc, read in whole sectors through the file service, one request at a time. Its user checks once
/// per frame whether the request is still running.
#pragma once

#include "StreamManager_Z.h"

class GCStream_Z : public BaseStream_Z {
public:
    ~GCStream_Z() override { Close(); }

    // False when the file service has no room at the moment, or something else is reading the file: try again later.
    bool Open(const char* path);
    /// Reads `count` sectors, or as many as the file still has.
    bool Process(void* buffer, u32 sector, u32 count);
    /// After this, nothing more is written into the buffer.
    void Close();

    bool IsRunning() const { return status == Running; }
    /// Whether the last request failed: the file doesn't exist, or it can't be read at that sector.
    bool IsFailed() const { return status == Failed; }
    /// The size of the file.
    u32 GetNbSectors() const;
    /// How many bytes the last request has read.
    u32 GetRead() const { return read; }

    void Opened(s32 error, s32 fileSize) override;
    void Readed(s32 error, s32 bytes, s32 value) override;

private:
    enum Status : u8 { Idle, Running, Failed };
    Status status = Idle;
    u32 size = 0;
    u32 read = 0;
};
