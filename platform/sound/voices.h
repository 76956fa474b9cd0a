/// The console's sound processor: voices that play ADPCM from auxiliary RAM, each through a channel of the mixer.
///
/// An address counts nibbles from the start of auxiliary RAM; the first two of every sixteen are a frame's header.
/// Starts, stops, levels and pans take effect with the next MIXUpdateSettings, all at the same sample. So voices that
/// are started together stay in time. Only the main thread may call these functions, and callbacks run on it.
#pragma once

#include "adpcm.h"

struct AXVPB; ///< a voice

inline constexpr u32 VoiceCount = 64;

/// Frees all voices, and starts the mixer (mixer.h).
void AXInit();
void AXQuit();
/// Sets a function that runs at every frame end and after every retrace wait. It should call MIXUpdateSettings.
void AXRegisterCallback(void (*callback)());

/// Reserves a voice, which is stopped. Null when none is left. `dropped` is called when the voice is taken away again.
AXVPB* AXAcquireVoice(void (*dropped)(AXVPB* voice));
void AXFreeVoice(AXVPB* voice);

struct AXAddresses {
    bool loops = false;
    u32 loop = 0;
    u32 end = 0; ///< the last sample
    u32 current = 0;
};
/// Sets which samples a voice plays: those from `current` to `end`. If it loops, it then continues at `loop`.
void AXSetVoiceAddr(AXVPB* voice, const AXAddresses& addresses);
void AXSetVoiceAdpcm(AXVPB* voice, const AdpcmCoefficients& coefficients, AdpcmHistory history);
/// Sets the history with which the decoder continues each time a loop starts again. Without this call, it continues
/// with the last samples before the jump, which is right for streamed sound.
void AXSetVoiceAdpcmLoop(AXVPB* voice, AdpcmHistory history);
/// Sets how many samples are read for each sample of the output; at most 4.
void AXSetVoiceSrcRatio(AXVPB* voice, f32 ratio);
/// A stopped voice keeps its position.
void AXSetVoiceState(AXVPB* voice, bool runs);
/// A voice that doesn't loop stops by itself at its end.
bool isVoiceRunning(const AXVPB* voice);
u32 currentAddress(const AXVPB* voice);

inline constexpr u32 PanLeft = 0, PanCentre = 64, PanRight = 127, PanFront = 127;
/// Sets a channel to full level and this pan, in front of the listener.
void MIXInitChannel(AXVPB* voice, u32 pan);
/// `level` is in tenths of a decibel, at most 0.
void MIXSetInput(AXVPB* voice, s32 level);
void MIXSetPan(AXVPB* voice, u32 pan);
/// Pans between behind the listener (0) and in front (127). Where hasSpeakersBehind (mixer.h) is false, this has no
/// effect.
void MIXSetSPan(AXVPB* voice, u32 pan);
void MIXMute(AXVPB* voice);
void MIXUnMute(AXVPB* voice);
void MIXUpdateSettings();

// ---- What a test can do to the voices; they are numbered as in the log of voices

/// Takes a voice away from its owner. Does nothing for a free voice.
void dropVoice(u32 number);
/// Sets how many voices can be reserved at the same time.
void limitVoices(u32 count);
