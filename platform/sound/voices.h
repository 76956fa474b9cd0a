/// The console's sound processor: voices that play ADPCM from auxiliary RAM, each through a channel of the mixer.
///
/// An address counts nibbles from the start of auxiliary RAM; the first two of every sixteen are a frame's header.
/// Starts, stops, levels and pans are heard from the next MIXUpdateSettings on, all in the same sample, so that two
/// voices which are started together stay together. Only the main thread calls, and callbacks run on it.
#pragma once

#include "adpcm.h"

struct AXVPB; ///< a voice

inline constexpr u32 VoiceCount = 64;

/// Starts the mixer too (mixer.h). All voices are free.
void AXInit();
void AXQuit();
/// The callback runs at every frame end and retrace; it is where MIXUpdateSettings belongs.
void AXRegisterCallback(void (*callback)());

/// A stopped voice, or null when none is left. `dropped` is told when the voice is taken back.
AXVPB* AXAcquireVoice(void (*dropped)(AXVPB* voice));
void AXFreeVoice(AXVPB* voice);

struct AXAddresses {
    bool loops = false;
    u32 loop = 0;
    u32 end = 0; ///< the last sample
    u32 current = 0;
};
/// The voice goes on from `current`.
void AXSetVoiceAddr(AXVPB* voice, const AXAddresses& addresses);
void AXSetVoiceAdpcm(AXVPB* voice, const AdpcmCoefficients& coefficients, AdpcmHistory history);
/// The history with which a loop begins again. Without one it runs on over the jump, as a stream needs it.
void AXSetVoiceAdpcmLoop(AXVPB* voice, AdpcmHistory history);
/// Samples read for each one of the output; at most 4.
void AXSetVoiceSrcRatio(AXVPB* voice, f32 ratio);
/// A stopped voice keeps its place.
void AXSetVoiceState(AXVPB* voice, bool runs);
/// A voice that doesn't loop stops by itself at its end.
bool isVoiceRunning(const AXVPB* voice);
u32 currentAddress(const AXVPB* voice);

inline constexpr u32 PanLeft = 0, PanCentre = 64, PanRight = 127;
/// At full level.
void MIXInitChannel(AXVPB* voice, u32 pan);
/// In tenths of a decibel, from 0 down.
void MIXSetInput(AXVPB* voice, s32 level);
void MIXSetPan(AXVPB* voice, u32 pan);
/// From 0 behind the listener to 127 in front; two loudspeakers can't tell.
inline void MIXSetSPan(AXVPB*, u32) {}
void MIXMute(AXVPB* voice);
void MIXUnMute(AXVPB* voice);
void MIXUpdateSettings();

// ---- What a test can do to the voices; they are numbered as in the log of voices

/// Takes a voice away from its owner. Nothing happens to a free one.
void dropVoice(u32 number);
/// Only so many voices are handed out from now on.
void limitVoices(u32 count);
