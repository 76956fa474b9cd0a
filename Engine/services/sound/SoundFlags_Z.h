/// Three sets of flags for sound. Their values overlap and mean different things, so never pass one as another.
#pragma once

#include "NumberTypes.h"

/// How to play a sound, a spoken line or a piece of music; also stored in the notes of animations.
/// Without any flag, it is heard from the middle and at full volume.
namespace PlayFlag {
enum : u32 {
    Pan = 0x1,          ///< heard from the direction of its node
    Attenuate = 0x2,    ///< softer with distance
    FromItsPlace = 0xF, ///< Pan and Attenuate; the other two bits have no effect
    RandomPitch = 0x20,
    AnyRange = 0x40,        ///< starts and continues at any distance
    HalfOfTheTime = 0x80,   ///< for notes of animations: plays with a probability of one half
    Loop = 0x100,           ///< music only; whether a sound loops is in its record
    Occlusion = 0x200,      ///< its distance is the length of the path around the walls
    AbsoluteVolume = 0x400, ///< ignores the volume that the player has chosen
};
}

/// The state of a track.
namespace TrackFlag {
enum : u32 {
    InUse = 0x1, ///< the track plays, or is about to; a stream that is only prepared doesn't have this flag
    Muted = 0x2,
    StartPending = 0x4, ///< its voice hasn't started yet
    NotStealable = 0x10,
    NoPan = 0x20,
    NoAttenuation = 0x40,
    NoFrontBack = 0x100,
    Stream = 0x200,
    FadingOut = 0x400,
    NonPositional = 0x800,
    AnyRange = 0x1000,
    Occlusion = 0x4000,
    Dialogue = 0x8000,
    AbsoluteVolume = 0x20000,

    // Combinations: the flags that a stream gets when it is prepared, and those that it gets when it starts to play.
    PreparedDialogue = Stream | Dialogue,
    PreparedMusic = Stream,
    PlayingDialogue = PreparedDialogue | InUse | StartPending | NotStealable | NoFrontBack | AnyRange,
    PlayingMusic = PreparedMusic | InUse | StartPending | NotStealable | NonPositional | AnyRange,
};
}

/// What SetMuteState silences.
namespace MuteMask {
enum : u32 { OneShots = 0x1, Loops = 0x2, Dialogue = 0x4, Music = 0x8, All = 0xF };
}
