/// What PlayAnim_Z and AnimFrame_Z have in common.
#pragma once

#include "Message_Z.h"

class Sound_Z;

/// A time beyond the end of a loop, brought back to above 0 and at most `duration`; 0 in a loop without length.
f32 WrapTime(f32 time, f32 duration);

/// The resource that a message names; null when it is gone, or of another class.
BaseObject_ZHdl GetLinkOfClass(const Message_Z& message, const Name_Z& cls);

/// The sound that a message names; null when it names something else, or nothing can be heard.
Handle_Z<Sound_Z> SoundOf(const Message_Z& message);
/// Whether the message is left out this time. Some sounds are played only half of the time, at random.
bool IsLeftOutByChance(const Message_Z& message);
/// Starts the sound of a message at its node and bone. False when the message is left out.
bool StartTrackSound(const RegMessage_Z& message);
/// Stops the sound of a message. One that loops fades out; any other ends at once, or plays on with `onlyLooping`.
void StopTrackSound(const RegMessage_Z& message, bool onlyLooping);
