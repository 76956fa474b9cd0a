/// The instruments that sounds, tunes and movies are played on. The same tone gives the same samples every time.
#pragma once

#include "SoundWriter.h"
#include "SourceText.h"
#include <optional>

struct Instrument;

struct Tone {
    const Instrument* instrument = nullptr;
    f32 pitch = 440;  ///< Hz
    f32 endPitch = 0; ///< it glides there; 0: it stays
    f32 seconds = 1;
    f32 rise = -1;                       ///< seconds until it is fully there; below 0: as the instrument has it
    bool holds = false;                  ///< at full level to its end, whatever the instrument
    f32 wobbleRate = 0, wobbleDepth = 0; ///< Hz, and the part of the pitch

    /// Hardly louder than 1; it begins and ends in silence.
    Samples Play() const;
    /// A note of a tune: what is struck rings out however short the note, what is blown or bowed ends with it.
    Tone AsNote() const;
};

/// A hiss or a rumble, no louder than 1: it dies away, or `holds`.
Samples PlayNoise(f32 pitch, f32 seconds, bool holds);

/// Null when the line doesn't go on with the name of one.
const Instrument* TakeInstrument(SourceLine& line);
/// "A4" is 440 Hz; also "C#5" and "Bb2".
std::optional<f32> PitchOfNote(const std::string& note);
/// A note, or a number of Hz.
f32 ReadPitch(SourceLine& line);

inline size_t ToSamples(f32 seconds) { return size_t(seconds * SampleRate + 0.5f); }
/// Adds `what` from sample `at` on. With `wraps`, what is left at the end goes to the beginning, as a loop needs it.
void MixInto(Samples& sum, const Samples& what, size_t at, f32 level, bool wraps = false);
/// Turns a loop by a few milliseconds, to where it is softest: its first frame is stored coarsely, as none before it
/// helps, and would else tick each time.
void BeginSoftly(std::initializer_list<Samples*> channels);
/// A mistake when it would be cut off at the top.
void CheckLevel(const Samples& samples, SourceLine& line);
