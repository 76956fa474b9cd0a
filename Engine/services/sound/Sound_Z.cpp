#include "Sound_Z.h"
#include "Globals_Z.h"
#include "SoundManager_Z.h"
#include "XRamManager_Z.h"

static constexpr u32 HeaderSize = 96;
static constexpr u32 FrameSize = 8, FrameSamples = 14, NbPredictors = 8;

bool AreSoundFrames(const u8* frames, u32 size) {
    for (u32 at = 0; at < size; at += FrameSize)
        if (u32(frames[at] >> 4) >= NbPredictors) return false;
    return true;
}

f32 GetSoundSeconds(s64 bytes, u32 sampleRate) { return f32(bytes) * FrameSamples / FrameSize / f32(sampleRate); }

/// Predictor and scale (skipped, since each frame has them, too), then the last two samples.
static SndDatas_Z::Context ReadContext(DataReader_Z& in) {
    in.Skip(2);
    return {in.S16(), in.S16()};
}

// u32 sample rate, u32 size of header and frames (0: neither follows), u8 flags, u8 unused, header, ADPCM frames.
void Sound_Z::Load(DataReader_Z& in) {
    Reset();
    sampleRate = in.U32();
    const u32 size = in.U32();
    flags = in.U8();
    in.Skip(1);
    if (size == 0) return;
    if (size <= HeaderSize) return in.Fail("a sound without samples");
    LoadSamples(in, size - HeaderSize);
}

// The header has 96 bytes. Its positions count nibbles (half bytes) from the start of the frames.
//     u32 number of samples, u32 number of nibbles, u32 sample rate
//     u16 whether the sound loops, u16 format
//     u32 start of the loop, u32 end of the sound, u32 start of the sound
//     s16 coefficients[16], u16 gain
//     the decoder's state at the start of the sound, and at the start of the loop
//     22 bytes of padding
void Sound_Z::LoadSamples(DataReader_Z& in, u32 size) {
    SndDatas_Z data;
    in.Skip(8);
    sampleRate = in.U32();
    data.loops = in.U16() != 0;
    in.Skip(2);
    data.loopAddress = in.U32();
    data.endAddress = in.U32();
    data.startAddress = in.U32();
    for (s16& coefficient : data.coefficients) coefficient = in.S16();
    in.Skip(2);
    data.start = ReadContext(in);
    data.loop = ReadContext(in);
    in.Skip(22);
    const u8* frames = in.View(size);
    if (!frames) return;
    if (sampleRate == 0) return in.Fail("a sound without a sample rate");
    if (data.endAddress / 2 >= size || Max(data.startAddress, data.loopAddress) > data.endAddress)
        return in.Fail("a sound's addresses lie outside its samples");
    if (!AreSoundFrames(frames, data.endAddress / 2 + 1)) return in.Fail("a sound's samples are damaged");

    if (gData.XRamMgr) block = gData.XRamMgr->AllocBlock(s32(size));
    if (block == NoBlock) return;
    const s32 address = gData.XRamMgr->GetBlockPtr(block);
    gData.XRamMgr->Write(frames, address, size);
    for (u32* nibble : {&data.loopAddress, &data.endAddress, &data.startAddress}) *nibble += 2 * u32(address);
    voiceData = data;
}

void Sound_Z::Reset() {
    if (gData.SoundMgr && block != NoBlock) {
        gData.SoundMgr->StopEverywhere(Sound_ZHdl(GetHandle()));
        gData.SoundMgr->FreeSound(block);
    }
    sampleRate = 0;
    flags = 0;
    block = NoBlock;
    voiceData.reset();
}
