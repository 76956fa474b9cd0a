/// Functions for animations and cutscenes.
#pragma once

#include "Message_Z.h"

class Sound_Z;

/// Brings a time beyond the end of a loop back into the loop: above 0 and at most `duration`. 0 if the loop has no
/// length.
f32 WrapTime(f32 time, f32 duration);

/// The resource that a message names; null when it is gone, or of another class.
BaseObject_ZHdl GetLinkOfClass(const Message_Z& message, const Name_Z& cls);

/// The sound that a message names; null when it names something else, or when there is no sound manager.
Handle_Z<Sound_Z> SoundOf(const Message_Z& message);
/// Whether to leave out the sound of the message this time. Some sounds are played only half of the time, at random.
bool IsLeftOutByChance(const Message_Z& message);
/// Starts the sound of a message at its node and bone. False when the sound is left out by chance.
bool StartTrackSound(const RegMessage_Z& message);
/// Stops the sound of a message. A looping sound fades out. Any other sound stops at once, or with `onlyLooping` keeps
/// playing.
void StopTrackSound(const RegMessage_Z& message, bool onlyLooping);
