/// What the players of skeletons and of nodes do alike.
#pragma once

#include "Message_Z.h"

class Sound_Z;

/// A time beyond the end of a loop, brought back to above 0 and at most `duration`; 0 in a loop without length.
f32 WrapTime(f32 time, f32 duration);

/// The resource that a message names; null when it is gone, or of another class.
BaseObject_ZHdl GetLinkOfClass(const Message_Z& message, const Name_Z& cls);

/// The sound that a message names; null when it names something else, or nothing can be heard.
Handle_Z<Sound_Z> SoundOf(const Message_Z& message);
/// Throws the dice for a sound that plays only half of the time.
bool IsLeftOutByChance(const Message_Z& message);
/// Starts the sound of a message at its node and bone. False when chance has left the message out.
bool StartTrackSound(const RegMessage_Z& message);
/// Loops fade out; other sounds end at once, or with `onlyLooping` go on.
void StopTrackSound(const RegMessage_Z& message, bool onlyLooping);
