/// The words by which a cutscene steers the game: who stands where, walks and speaks, and how that is filmed.
///
///     at 0 strips in  place NIB on BED  speak NIB 640
///     at 0 walk NIB to DOOR  await NIB  strips out  end
///
/// It gives a slot to everybody who is named, and a number to every move.
#pragma once

#include "RtcWriter.h"
#include "Scene.h"
#include <optional>
#include <set>

class CutsceneScript {
public:
    CutsceneScript(Scene& newScene, RtcWriter& newRecord) : scene(newScene), record(newRecord) {}

    /// Nothing when the next word is none of its own.
    std::optional<MessageWriter> ReadOrder(SourceLine& line, f32 time);
    /// The same for those on the track of a thing.
    std::optional<MessageWriter> ReadNote(SourceLine& line);
    /// When all is read and the tracks are written: what it would leave behind. `playedAlong`: the hero goes on
    /// playing.
    void Check(SourceLine& first, bool playedAlong) const;

    std::string place; ///< the level that it plays in; empty for any

private:
    using Reader = MessageWriter (CutsceneScript::*)(SourceLine&, s32 id);
    struct Word;
    static const Word Words[];

    MessageWriter Plain(SourceLine& line, s32 id);
    MessageWriter Amount(SourceLine& line, s32 id);
    MessageWriter Thing(SourceLine& line, s32 id);
    MessageWriter Animate(SourceLine& line, s32 id);
    MessageWriter Strips(SourceLine& line, s32 id);
    MessageWriter Fade(SourceLine& line, s32 id);
    MessageWriter Wait(SourceLine& line, s32 id);
    MessageWriter Effect(SourceLine& line, s32 id);
    MessageWriter Place(SourceLine& line, s32 id);
    MessageWriter Walk(SourceLine& line, s32 id);
    MessageWriter Await(SourceLine& line, s32 id);
    MessageWriter Turn(SourceLine& line, s32 id);
    MessageWriter Move(SourceLine& line, s32 id);
    MessageWriter Speak(SourceLine& line, s32 id);
    MessageWriter Shot(SourceLine& line, s32 id);

    bool IsCharacter(const std::string& name) const;
    bool IsInLevel(const std::string& name) const;
    std::string ReadName(SourceLine& line);
    /// One whom the game moves: a character, or a thing of the level.
    std::string ReadCreature(SourceLine& line);
    u32 SlotOf(const std::string& name, SourceLine& line);
    u32 ReadSlot(SourceLine& line) { return SlotOf(ReadName(line), line); }
    /// Who is filmed. Where an enemy comes out there is only a place on the ground: that stands for its head.
    u32 ReadFilmed(SourceLine& line);
    u32 ReadText(SourceLine& line) const;

    Scene& scene;
    RtcWriter& record;
    std::vector<std::string> slots; ///< from 1 on: who has slot 0 isn't held still
    std::set<std::string> walking;
    f32 now = 0;   ///< when the order stands that is read
    f32 least = 0; ///< seconds that the steps take in any case
    bool hasEnded = false, hasShots = false, holdsCamera = false, stripsAreIn = false;
};
