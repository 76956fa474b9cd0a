#include "GCSoundBF_Z.h"
#include "DataReader_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "Paths_Z.h"

static constexpr u32 Version = 0x000103EB;
static constexpr s32 HeaderSize = 0xD000;
static constexpr u32 MaxEntries = 1023, EntrySize = 16;

void GCSoundBF_Z::Open(const char* file) {
    Close();
    PathKDBToSys(file, path.Get(), path.Capacity());
    if (!gData.StreamMgr->Open(path, this)) Refuse("it can't be opened now");
}

void GCSoundBF_Z::Close() {
    if (gData.StreamMgr) gData.StreamMgr->Close(this, true);
    header.Flush();
    entries.Flush();
}

void GCSoundBF_Z::Refuse(const char* why) {
    LogLine("No spoken lines from %s: %s", path.Get(), why);
    Close();
}

void GCSoundBF_Z::Opened(s32 error, s32 size) {
    if (error) return;
    fileSize = size;
    if (!header.SetSize(HeaderSize) || !gData.StreamMgr->Read(header.GetArrayPtr(), 0, HeaderSize, this))
        Refuse("it can't be read now");
}

void GCSoundBF_Z::Readed(s32 error, s32 size, s32) {
    if (error || size != HeaderSize || !ReadDirectory()) return Refuse("it isn't a bank of sounds");
    header.Flush();
}

// The directory:
// - u32 version, u32 count, 8 bytes unused
// - 1,023 entries: name, u16 sample rate, u16 size of the data for the mouth, u32 offset, u32 size of the data for the
//   mouth and of the sound together
// - s16 coefficients[16] for each entry
// - two tables with frame headers, for the start of each sound and for the start of its loop; they aren't read, because
//   the frames contain their headers
bool GCSoundBF_Z::ReadDirectory() {
    DataReader_Z in(header.GetArrayPtr(), HeaderSize);
    const u32 version = in.U32(), count = in.U32();
    if (version != Version || count > MaxEntries) return false;
    in.Skip(8);
    DataReader_Z table = in.Sub(MaxEntries * EntrySize);

    s32 nbDamaged = 0;
    entries.SetReserve(s32(count));
    for (u32 i = 0; i < count; ++i) {
        SBFEntry entry{.name = table.Name(), .sampleRate = table.U16()};
        entry.mouthSize = table.U16();
        const s64 offset = table.U32(), size = table.U32();
        for (s16& coefficient : entry.coefficients) coefficient = in.S16();
        if (entry.sampleRate == 0 || size < entry.mouthSize || offset + size > fileSize) {
            ++nbDamaged;
            continue;
        }
        entry.mouthOffset = s32(offset);
        entry.dataSize = s32(size) - entry.mouthSize;
        entries.Add(entry);
    }
    if (nbDamaged > 0) LogLine("%s: %d damaged lines are left out", path.Get(), nbDamaged);
    return true;
}

const SBFEntry* GCSoundBF_Z::Get(const char* name) const {
    const SBFEntry* found = std::ranges::find(entries, Name_Z(name), &SBFEntry::name);
    return found != entries.end() ? found : nullptr;
}
