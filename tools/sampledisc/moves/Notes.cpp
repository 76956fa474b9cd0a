/*
 * Reads one note of an animation track into a message. ReadId finds the message's number, from a
 * table of words or after "says", and ReadNote reads the resource and the optional words that
 * follow. If no word fits the kind of track, ReadNote returns nothing, and the caller can try
 * another meaning.
 */
#include "Notes.h"
#include "Message_G.h"
#include "Message_Z.h"
#include "SoundFlags_Z.h"
#include "Sounds.h"
#include "TrackMessage_Z.h"

namespace {

// These are bits, so that a row can allow both kinds of track: 1 | 2 is 3, which has a bit in
// common with either.
constexpr s32 OnBone = s32(NotePlace::Bone), OnNode = s32(NotePlace::Node);

struct Row {
    const char* word;
    s32 id;
    s32 places;
};

// clang-format off
constexpr Row Notes[] = {
    {"sound", TrackMessage::StartSound, OnBone | OnNode},
    {"silences", TrackMessage::StopSound, OnBone | OnNode},
    {"steps", msg_anim_footstep, OnBone},
    {"strikes", TrackMessage::StrikeOn, OnBone},
    {"spares", TrackMessage::StrikeOff, OnBone},
    {"stiffens", TrackMessage::DynamicsOff, OnBone},
    {"loosens", TrackMessage::DynamicsOn, OnBone},
    {"on", TrackMessage::LightOn, OnNode},
    {"off", TrackMessage::LightOff, OnNode},
    {"vanishes", TrackMessage::Hide, OnNode},
    {"appears", TrackMessage::Show, OnNode},
    {"clears", TrackMessage::ResetParticles, OnNode},
    {"emits", TrackMessage::ReplayParticles, OnNode},
    {"pauses", TrackMessage::PauseParticles, OnNode},
    {"resumes", TrackMessage::ResumeParticles, OnNode},
    {"hides", TrackMessage::HideNode, OnNode},
    {"shows", TrackMessage::ShowNode, OnNode},
    {"plays", TrackMessage::PlayAnimation, OnNode},
};
// clang-format on

std::optional<s32> ReadId(SourceLine& line, NotePlace place) {
    if (line.Take("says")) return s32(line.Bits("the message"));
    // The place is tested before Take, so a word that is only for the other kind of track isn't
    // taken from the line.
    for (const Row& row : Notes)
        if ((row.places & s32(place)) && line.Take(row.word)) return row.id;
    return {};
}

} // namespace

std::optional<MessageWriter> ReadNote(SourceLine& line, NotePlace place, const std::string& owner,
                                      const DiscContents& disc) {
    const std::optional<s32> id = ReadId(line, place);
    if (!id) return {};
    MessageWriter note{.id = *id};
    // This depends on the number alone, so "says 38" needs a name just as the word for the same
    // message does.
    if (note.id >= Message_Z::FirstLink && note.id <= Message_Z::LastLink) {
        note.resource = line.Word("what it is about");
        const bool isSound = note.id == TrackMessage::StartSound || note.id == TrackMessage::StopSound;
        // With the owner ATTIC, "hides DOOR" is about ATTIC>DOOR. A name that has a ">" is kept as
        // it stands.
        if (note.resource.find('>') == std::string::npos) {
            if (isSound) disc.CheckSound(note.resource, line);
            if (const auto sound = disc.sounds.find(note.resource); isSound && sound != disc.sounds.end())
                note.extra = sound->second;
            note.resource = isSound ? SoundOf(owner, note.resource) : owner + ">" + note.resource;
        }
    }
    // The words can come in any order. Flags add up, while a second volume or name replaces the
    // first. The first word that doesn't fit ends the note and is left for the caller.
    for (;;) {
        if (note.resource.empty() && line.Take("value"))
            note.value = line.Bits("the value");
        else if (line.Take("flags"))
            note.extra |= line.Bits("the word of flags");
        else if (line.Take("sometimes"))
            note.extra |= PlayFlag::HalfOfTheTime;
        else if (line.Take("volume"))
            note.volume = line.Number("the volume");
        else if (line.Take("name"))
            note.name = line.Word("a name");
        else
            return note;
    }
}
