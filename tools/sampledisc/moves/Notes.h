/// The words for a message on an animation, of a bone or of a node.
#pragma once

#include "DiscContents.h"
#include "TrackWriter.h"
#include <optional>

/// Where a note stands: the program carries out different ones in each place.
enum class NotePlace { Bone = 1, Node = 2 };

/// "says 75", "sound BELL volume 0.5", "hides DOOR" and the like; nothing when the line goes on with another word.
/// A resource that is named without a ">" is one of `owner`, a level or a figure; a sound is one of the disc's.
std::optional<MessageWriter> ReadNote(SourceLine& line, NotePlace place, const std::string& owner,
                                      const DiscContents& disc);
/// Puts a key behind all that are no later.
template <class T>
void InsertKey(Keys<T>& keys, f32 time, const T& value) {
    keys.insert(std::ranges::upper_bound(keys, time, {}, &KeyWriter<T>::time), {time, value});
}
