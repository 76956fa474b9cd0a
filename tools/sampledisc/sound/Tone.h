/// The instruments that play sounds and tunes. The same tone gives the same samples every time.
#pragma once

#include "SoundWriter.h"
#include "SourceText.h"
#include <optional>

struct Instrument;

struct Tone {
    const Instrument* instrument = nullptr;
    f32 pitch = 440;  ///< Hz
    f32 endPitch = 0; ///< the pitch to which it glides; 0: it doesn't glide
    f32 seconds = 1;
    f32 rise = -1;                       ///< seconds until it reaches its full level; below 0: the instrument's own
    bool holds = false;                  ///< stays at full level to its end, whatever the instrument
    f32 wobbleRate = 0, wobbleDepth = 0; ///< Hz, and a fraction of the pitch

    /// Makes the samples, which begin and end in silence. Their peaks can be slightly above 1.
    Samples Play() const;
    /// The tone as a note of a tune. Most instruments ring out, however short the note is. `flute` and `pad` fade out
    /// when the note ends.
    Tone AsNote() const;
};

/// A hiss or a rumble that doesn't go beyond 1. It dies away unless it `holds`.
Samples PlayNoise(f32 pitch, f32 seconds, bool holds);

/// Reads the name of an instrument; null when the next word isn't one.
const Instrument* TakeInstrument(SourceLine& line);
/// The pitch of a note such as "A4" (440 Hz), "C#5" or "Bb2"; nothing if it isn't a note.
std::optional<f32> PitchOfNote(const std::string& note);
/// Reads a note, or a number of Hz.
f32 ReadPitch(SourceLine& line);

inline size_t ToSamples(f32 seconds) { return size_t(seconds * SampleRate + 0.5f); }
/// Adds `what` to `sum` from sample `at` on. With `wraps`, what goes beyond the end is added at the beginning, for a
/// loop.
void MixInto(Samples& sum, const Samples& what, size_t at, f32 level, bool wraps = false);
/// Moves the start of a loop to the quietest place in its first 50 milliseconds. The start is stored less exactly than
/// the rest. If it were loud, it would click in each round.
void BeginSoftly(std::initializer_list<Samples*> channels);
/// Reports a mistake if the samples go beyond 1, where they would be cut off.
void CheckLevel(const Samples& samples, SourceLine& line);
