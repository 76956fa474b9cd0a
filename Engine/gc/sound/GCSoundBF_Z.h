/// A bank of spoken lines: one file with a directory in front. It stays open, and the lines are read from it.
/// Until the directory has been read, the bank has no lines.
#pragma once

#include "DynArray_Z.h"
#include "Name_Z.h"
#include "StreamManager_Z.h"
#include "String_Z.h"
#include "adpcm.h"

struct SBFEntry {
    Name_Z name; ///< with its extension
    u32 sampleRate = 0;
    s32 mouthOffset = 0, mouthSize = 0; ///< of the data for the mouth: how far it is open, 30 bytes a second
    s32 dataSize = 0;                   ///< of the sound, which follows the data for the mouth
    AdpcmCoefficients coefficients = {};
};

class GCSoundBF_Z final : public BaseStream_Z {
public:
    ~GCSoundBF_Z() override { Close(); }

    /// Replaces the bank. All lines of the previous bank must have stopped.
    void Open(const char* file);
    void Close();
    /// Null when there is no such line.
    const SBFEntry* Get(const char* name) const;

    void Opened(s32 error, s32 size) override;
    void Readed(s32 error, s32 size, s32 value) override;

private:
    /// False when the file isn't a bank.
    bool ReadDirectory();
    void Refuse(const char* why);

    String_Z<256> path;
    s32 fileSize = 0;
    DynArray_Z<u8> header; ///< the start of the file, with the directory; freed once the directory has been read
    DynArray_Z<SBFEntry> entries;
};
