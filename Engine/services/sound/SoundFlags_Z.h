/// The three flag words of sound. Their values overlap and mean different things: never hand one on as another.
#pragma once

#include "NumberTypes.h"

/// How a sound, a spoken line or a piece of music is asked for; stored in the notes of animations.
/// Without any, it is heard from the middle and at full volume.
namespace PlayFlag {
enum : u32 {
    Pan = 0x1,          ///< heard from the side on which it stands
    Attenuate = 0x2,    ///< softer with distance
    FromItsPlace = 0xF, ///< how agents ask for theirs; no one looks at the other two bits
    RandomPitch = 0x20,
    AnyRange = 0x40,        ///< starts and goes on however far away
    HalfOfTheTime = 0x80,   ///< for whoever plays notes: every other one is left out, by chance
    Loop = 0x100,           ///< music only; a sound loops by its own record
    Occlusion = 0x200,      ///< as far away as the way around the walls is long
    AbsoluteVolume = 0x400, ///< whatever volume the player has chosen
};
}

/// The state of a track.
namespace TrackFlag {
enum : u32 {
    InUse = 0x1, ///< clear on a stream that is only prepared
    Muted = 0x2,
    StartPending = 0x4, ///< its voice starts in an update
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

    // A prepared stream is known by having exactly these.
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
