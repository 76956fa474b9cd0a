#include "GCSndStream_Z.h"
#include "GCSoundBF_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "Sound_Z.h"
#include "XRamManager_Z.h"

static constexpr f32 LipSyncRate = 30; ///< bytes a second

/// Converts an address for a voice, which counts in half bytes.
static u32 ToNibbles(s32 address) { return 2 * u32(address); }

bool GCSndStream_Z::Prepare(const Source& source, std::span<AXVPB* const> channelVoices) {
    block = gData.XRamMgr->AllocBlock(2 * HalfSize);
    if (block < 0 || !buffer.SetSize(2 * HalfSize)) return false;
    address = gData.XRamMgr->GetBlockPtr(block);
    name.StrCpy(source.name);
    sampleRate = source.sampleRate;
    dataStart = source.dataStart;
    dataSize = source.dataSize;
    hasMarkers = source.hasMarkers;
    voices = channelVoices;

    for (size_t i = 0; i < voices.size(); ++i) {
        const u32 first = ToNibbles(GetRingAddress(i)), last = ToNibbles(GetRingAddress(i + 1)) - 1;
        AXSetVoiceAddr(voices[i], {.loops = true, .loop = first, .end = last, .current = first});
        AXSetVoiceAdpcm(voices[i], source.channels[i], {});
        MIXInitChannel(voices[i], voices.size() == 1 ? PanCentre : i == 0 ? PanLeft : PanRight);
    }
    return true;
}

void GCSndStream_Z::Close() {
    // Close the file only if it is music. A spoken line shares the file of its bank, which stays open.
    if (IsRequesting() && gData.StreamMgr) gData.StreamMgr->Close(this, ownsFile);
    if (block >= 0) gData.XRamMgr->FreeBlock(block);
    *this = GCSndStream_Z();
}

// ---- Reading into the halves

void GCSndStream_Z::ReadLine(const BaseStream_Z& bank, const SBFEntry& line) {
    BaseStream_Z::operator=(bank);
    if (line.mouthSize > 0 && mouthData.SetSize(line.mouthSize)) {
        std::ranges::fill(mouthData, 0);
        gData.StreamMgr->Read(mouthData.GetArrayPtr(), line.mouthOffset, line.mouthSize, this, MouthData);
    }
    Opened(0, 0);
}

bool GCSndStream_Z::ReadMusic(const char* path) {
    ownsFile = true;
    return gData.StreamMgr->Open(path, this);
}

void GCSndStream_Z::Opened(s32 error, s32) {
    if (error) return Fail("its file is gone");
    isOpen = true;
    StreamSwap(0);
    StreamSwap(1);
}

void GCSndStream_Z::StreamSwap(s32 half) {
    halves[half] = {.position = nextPosition};
    nextPosition += HalfSize;
    Read(half);
}

/// Requests the data that one half of `buffer` still lacks, up to the end of the sound. When the file service is too
/// busy, Process tries again.
void GCSndStream_Z::Read(s32 index) {
    Half& half = halves[index];
    if (!isOpen || failed || half.IsFull() || half.asked > 0) return;
    const s64 position = loops ? (half.position + half.filled) % dataSize : half.position + half.filled;
    u8* to = &buffer[index * HalfSize + half.filled];
    const s32 size = s32(Min<s64>(HalfSize - half.filled, dataSize - position));
    if (size <= 0) {
        std::memset(to, 0, size_t(HalfSize - half.filled));
        half.filled = HalfSize;
        Deliver(index);
    } else if (gData.StreamMgr->Read(to, dataStart + s32(position), size, this, index)) {
        half.asked = size;
    }
}

void GCSndStream_Z::Readed(s32 error, s32 size, s32 index) {
    if (index == MouthData) return;
    Half& half = halves[index];
    if (error || size != std::exchange(half.asked, 0)) return Fail("its file is cut short");
    half.filled += size;
    if (half.IsFull())
        Deliver(index);
    else
        Read(index);
}

/// Copies a full half of `buffer` to the voices: each channel's share goes into the ring buffer of its voice.
void GCSndStream_Z::Deliver(s32 half) {
    const u8* from = &buffer[half * HalfSize];
    if (!AreSoundFrames(from, HalfSize)) return Fail("its samples are damaged");
    const s32 share = GetRingSize() / 2;
    for (size_t i = 0; i < voices.size(); ++i, from += share)
        gData.XRamMgr->Write(from, GetRingAddress(i) + half * share, u32(share));
}

void GCSndStream_Z::Fail(const char* why) {
    if (!std::exchange(failed, true)) LogLine("%s breaks off: %s", name.Get(), why);
}

// ---- Following the voices

s32 GCSndStream_Z::GetPlaceInRing() const { return s32(currentAddress(voices[0]) / 2) - address; }

/// When the voices have moved on to the other half of their ring buffers, starts to refill the half that they have
/// left.
void GCSndStream_Z::Swap() {
    const s32 left = halvesPlayed % 2;
    if (GetPlaceInRing() / (GetRingSize() / 2) == left || !halves[left].IsFull()) return;
    ++halvesPlayed;
    StreamSwap(left);
}

GCSndStream_Z::State GCSndStream_Z::Process() {
    Read(0);
    Read(1);
    if (failed) return State::Over;
    if (muted || !IsLoaded()) return State::Waiting;
    started = true;
    Swap();
    const s64 played = s64(halvesPlayed) * HalfSize + GetPlaceInRing() % (GetRingSize() / 2);
    return !loops && played >= dataSize ? State::Over : State::Playing;
}

void GCSndStream_Z::Mute(bool on) {
    muted = on;
    for (AXVPB* voice : voices) AXSetVoiceState(voice, started && !muted);
}

f32 GCSndStream_Z::GetTime() const {
    if (voices.empty()) return 0;
    // All positions here are in bytes of one channel. `counted` is where the current half began when Swap last looked.
    // The voice may have entered the next half since, so measure how far it has moved on in the ring.
    const s32 ring = GetRingSize();
    const s64 counted = s64(halvesPlayed) * (ring / 2);
    s64 played = counted + (GetPlaceInRing() - counted % ring + ring) % ring;
    if (loops) played %= Max(dataSize / s32(voices.size()), 1);
    return GetSoundSeconds(played, sampleRate);
}

f32 GCSndStream_Z::GetLipSync(f32 seconds) const {
    const s32 index = TruncToS32(LipSyncRate * seconds);
    if (index >= mouthData.GetSize()) return -1;
    return IsLoaded() ? f32(mouthData[index]) / 255 : 0;
}
