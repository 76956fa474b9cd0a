/// The words for the messages of an animation, on the track of a bone or of a node.
#pragma once

#include "DiscContents.h"
#include "TrackWriter.h"
#include <optional>

/// The kind of track that a note is on. Most notes fit only one kind.
enum class NotePlace { Bone = 1, Node = 2 };

/// Reads a note such as "says 75", "sound BELL volume 0.5" or "hides DOOR"; nothing if the next word isn't one. A
/// resource without a ">" in its name belongs to `owner`: a level, a figure or a cutscene. Sounds can be any of the
/// disc's.
///
/// Outside cutscenes, "says NUMBER" sends a message (Message_G.h, ABC_Message_Engine.h) to the agent of the thing or
/// figure. These words can follow, if the message needs them: value N, flags N, volume V, name NAME. After "sound
/// NAME", "sometimes" plays the sound only half of the time.
///
/// The messages 33 to 41 (TrackMessage_Z.h) need the name of what they act on. "says 38 FLAME_ANIMATION" starts the
/// moving picture FLAME. If that picture is on the model DOLL in the level ATTIC, its name is
/// ATTIC>DOLL>FLAME_ANIMATION.
std::optional<MessageWriter> ReadNote(SourceLine& line, NotePlace place, const std::string& owner,
                                      const DiscContents& disc);
/// Inserts a key after all that have the same time or an earlier one.
template <class T>
void InsertKey(Keys<T>& keys, f32 time, const T& value) {
    keys.insert(std::ranges::upper_bound(keys, time, {}, &KeyWriter<T>::time), {time, value});
}
