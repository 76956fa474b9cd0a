/// The words with which a cutscene directs the game: where creatures stand, how they walk and speak, and how they are
/// filmed.
///
///     at 0 strips in  place NIB on BED  speak NIB 640
///     at 0 walk NIB to DOOR  await NIB  strips out  end
///
/// sample/scenes/README.md explains the usual words. These are the others:
/// - "walk NIB to DOOR pace 0.5": he walks at half speed.
/// - "play NIB DUSTER>MOVE_7": he plays a move of DUSTER.
/// - "blend 0.2", before "play": the transition to the next moves takes 0.2 seconds.
/// - "shot around NIB": the camera swings to and fro while it films him.
/// - "hush": removes the subtitle, but doesn't stop the voice.
/// - "fade to white", "fade from white": like the black ones.
/// - "effect shake", "effect rumble": shakes the camera or the controller.
/// - "effect bloom 1": makes the screen glow, until "effect bloom 0".
/// - "effect grey 1", "sharp 3": have no effect yet. They should remove the colours, and blur what is more than 3 units
///   away.
///
/// Without an "end", a "shot" is only seen if the cutscene's AddRTC line says INGAMEACTIVPLAYER. Otherwise, the game's
/// camera rests until the cutscene is over.
///
/// These words are for the cutscenes of a semaphore mission, in which the hero signals to runners
/// (levels/study/semaphore.corner). They belong in a note:
/// - "semaphore runner MODEL": the next runner appears at the thing above. With "pose N", he plays move 271 + N.
/// - "semaphore camera", "semaphore target": moves the camera to the thing above, or points it at the thing.
/// - "semaphore faces": turns the hero to the thing above.
/// - "semaphore fov 60": the camera's angle, in degrees.
///
/// The script's messages name many things by a slot. A message at time 0 puts the thing into the slot. A move is named
/// by its index among the cutscene's animations.
#pragma once

#include "RtcWriter.h"
#include "Scene.h"
#include <optional>
#include <set>

class CutsceneScript {
public:
    CutsceneScript(Scene& newScene, RtcWriter& newRecord) : scene(newScene), record(newRecord) {}

    /// Reads an order; nothing if the next word isn't one.
    std::optional<MessageWriter> ReadOrder(SourceLine& line, f32 time);
    /// Reads an order on the track of a thing; nothing if the next word isn't one.
    std::optional<MessageWriter> ReadNote(SourceLine& line);
    /// Reports mistakes in the whole script, such as black bars ("strips") that are never removed. Call this when the
    /// tracks have been written.
    void Check(SourceLine& first) const;
    /// Reads a move, and answers its resource. A number, such as "7", stands for a move of the object's model. `who` is
    /// the name for mistakes.
    std::string ReadMove(SourceLine& line, const std::string& who, const std::string& object) const;

    std::string place; ///< the level in which the cutscene plays; empty for any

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
    /// Reads the name of something that the game can move: a character, or a thing of the level.
    std::string ReadCreature(SourceLine& line);
    u32 SlotOf(const std::string& name, SourceLine& line);
    u32 ReadSlot(SourceLine& line) { return SlotOf(ReadName(line), line); }
    /// Reads the name of whoever the camera films, and answers the slot. For an enemy that a node of the level sends
    /// out, adds a node at the height of the enemy's head, and answers the slot of that node.
    u32 ReadFilmed(SourceLine& line);
    u32 ReadText(SourceLine& line) const;

    Scene& scene;
    RtcWriter& record;
    std::vector<std::string> slots; ///< the names in slots 1, 2 and so on; 0 stands for no slot
    std::set<std::string> walking;
    f32 now = 0;           ///< the time of the order that is being read
    f32 leastDuration = 0; ///< the script's minimum length in seconds: its waits, and the speeches at time 0
    bool hasEnded = false, hasShots = false, holdsCamera = false, stripsAreIn = false;
};
