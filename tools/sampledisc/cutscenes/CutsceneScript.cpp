/*
 * Turns the words of a cutscene's script into the messages that the game gets while the cutscene
 * plays. Each order is looked up in one table, whose row gives the message's number and the
 * function that reads the rest of the line. These functions share what the script has done so far:
 * slots, walkers, minimum length and a few flags. So orders must be read in the sequence in which
 * they are written, and Check judges what is left at the end. Names that may belong to a node
 * written further down are only checked later, through Scene::Later.
 */
#include "CutsceneScript.h"
#include "Model.h"
#include "Notes.h"
#include "RtcMessage_G.h"
#include "TrackMessage_Z.h"

namespace {

void Expect(SourceLine& line, const char* word) {
    if (!line.Take(word)) line.Fail(std::string("\"") + word + "\" is missing");
}

/// Reads one of the words, and answers its index.
u32 ReadChoice(SourceLine& line, std::initializer_list<const char*> words) {
    u32 index = 0;
    std::string all;
    for (const char* word : words) {
        if (line.Take(word)) return index;
        // The index moves on only after a word has failed to match, so "in" among "out, in"
        // answers 1. The same test leaves out the comma before the first word.
        all += std::string(index++ ? ", " : "") + word;
    }
    line.Fail("one of these is missing: " + all);
    return 0;
}

} // namespace

struct CutsceneScript::Word {
    const char* word;
    s32 id;
    // Gets the `id` of its own row, so that several words can share one reader, as "play" and
    // "perform" do.
    Reader read;
    bool anyTime = false; ///< true: the word can be used at any time of the cutscene. False: it is a step of the
                          ///< script, and can only be used at time 0
};

const CutsceneScript::Word CutsceneScript::Words[] = {
    {"strips", RtcMessage::Strips, &CutsceneScript::Strips, true},
    {"fade", RtcMessage::Fade, &CutsceneScript::Fade, true},
    {"hide", RtcMessage::HideNode, &CutsceneScript::Thing, true},
    {"show", RtcMessage::UnHideNode, &CutsceneScript::Thing, true},
    {"place", RtcMessage::PlaceActor, &CutsceneScript::Place, true},
    {"speak", RtcMessage::Dialog, &CutsceneScript::Speak, true},
    {"hush", RtcMessage::ClearText, &CutsceneScript::Plain, true},
    {"sharp", RtcMessage::DepthOfField, &CutsceneScript::Amount, true},
    {"skippable", RtcMessage::SkippableUntil, &CutsceneScript::Plain, true},
    {"wait", RtcMessage::Wait, &CutsceneScript::Wait},
    {"walk", RtcMessage::Goto, &CutsceneScript::Walk},
    {"await", RtcMessage::WaitGoto, &CutsceneScript::Await},
    {"turn", RtcMessage::Orient, &CutsceneScript::Turn},
    {"play", RtcMessage::PlayAnim, &CutsceneScript::Move},
    {"perform", RtcMessage::WaitAnim, &CutsceneScript::Move},
    {"blend", RtcMessage::AnimSmoothing, &CutsceneScript::Amount},
    {"animate", RtcMessage::StartKeyFrame, &CutsceneScript::Animate},
    {"shot", RtcMessage::CameraGame, &CutsceneScript::Shot},
    {"effect", RtcMessage::Effect, &CutsceneScript::Effect},
    {"end", RtcMessage::EndOfScript, &CutsceneScript::Plain},
};

// Answers nothing if no row matches, so that the caller can try the word as something else.
std::optional<MessageWriter> CutsceneScript::ReadOrder(SourceLine& line, f32 time) {
    for (const Word& known : Words) {
        if (!line.Take(known.word)) continue;
        const std::string quoted = std::string("\"") + known.word + "\"";
        if (time > 0 && !known.anyTime) line.Fail(quoted + " is a step of the script: write it at 0, after a \"wait\"");
        // Only orders at time 0 are steps that an "end" cuts off. Later ones follow the clock of
        // the cutscene, and may still be written after it.
        if (time == 0 && hasEnded) line.Fail(quoted + " comes after the script's end");
        if (known.id == RtcMessage::SkippableUntil && time <= 1) line.Fail("nobody can skip in the first second");
        hasEnded |= known.id == RtcMessage::EndOfScript;
        // Must be set before the reader runs: Speak uses it to tell a speech of the script from
        // one at a later time.
        now = time;
        return (this->*known.read)(line, known.id);
    }
    return {};
}

std::optional<MessageWriter> CutsceneScript::ReadNote(SourceLine& line) {
    if (line.Take("speaks")) return MessageWriter{TrackMessage::Dialog, ReadText(line)};
    if (line.Take("effect")) {
        const std::string name = line.Word("an effect");
        if (!scene.disc.HasThing(name)) line.Fail("no effect " + name);
        const s32 id = line.Take("pauses") ? RtcMessage::PauseParticles : RtcMessage::StartParticles;
        return MessageWriter{.id = id, .name = name};
    }
    if (!line.Take("semaphore")) return {};
    if (line.Take("runner")) {
        const std::string who = line.Word("who runs");
        // 0 stands for no pose, which is why the poses that can be written begin at 1.
        const u32 pose = line.Take("pose") ? u32(line.Number("the pose", 1, 200)) : 0;
        return MessageWriter{.id = RtcMessage::SemaphoreRunner, .extra = pose, .name = who};
    }
    if (line.Take("faces")) return MessageWriter{RtcMessage::SemaphoreFace};
    if (line.Take("fov"))
        return MessageWriter{
            .id = RtcMessage::SemaphoreCamera, .volume = line.Number("the angle", 1, 119), .name = "FOCAL"};
    return MessageWriter{.id = RtcMessage::SemaphoreCamera,
                         .name = ReadChoice(line, {"camera", "target"}) ? "TARGET" : "POS"};
}

void CutsceneScript::Check(SourceLine& first) const {
    // Adding 1 before the fraction is cut off keeps the message from naming too short a time: 7.2
    // seconds are reported as 8.
    if (leastDuration > record.duration)
        first.Fail("its script takes " + std::to_string(s32(leastDuration + 1)) +
                   " seconds at least, and would be cut off");
    if (stripsAreIn) first.Fail("the strips would stay: say \"strips out\"");
    if (holdsCamera) first.Fail("the camera would stay: say \"shot game\"");
    // Relies on the finished camera tracks. Before they are written, the list is empty and this
    // conflict would go unnoticed.
    if ((hasEnded || hasShots) && !record.cameraTracks.empty())
        first.Fail("a script that has shots or an \"end\" is filmed by the game's camera, not by its own");
}

// ---- Names

bool CutsceneScript::IsCharacter(const std::string& name) const {
    // A character is a model whose library bears its own name. DUSTER, with "library SHARED",
    // isn't one, and neither is a model without a library.
    const auto model = scene.models.find(name);
    return model != scene.models.end() && model->second.library == name;
}

bool CutsceneScript::IsInLevel(const std::string& name) const { return scene.disc.HasResource(place + ">" + name); }

std::string CutsceneScript::ReadName(SourceLine& line) {
    const std::string name = line.Word("a name");
    // The name may be that of a node that the cutscene declares further down, so it can't be
    // checked yet. `line` is captured by reference, and must still exist when the check runs.
    scene.Later([this, &line, name] {
        if (!IsCharacter(name) && !IsInLevel(name) && !scene.FindNode(name))
            line.Fail(name + " isn't a character, and is neither in the cutscene nor in its level");
    });
    return name;
}

// Checked at once, unlike ReadName, because the cutscene's own nodes don't count here. `place`
// must therefore be set before the first order is read.
std::string CutsceneScript::ReadCreature(SourceLine& line) {
    const std::string name = line.Word("a name");
    if (!IsCharacter(name) && !IsInLevel(name)) line.Fail(name + " isn't a character or a thing of the level");
    return name;
}

u32 CutsceneScript::SlotOf(const std::string& name, SourceLine& line) {
    // Slots count from 1. A name that isn't found gets the number after the last slot: with two
    // names known, a third one gives 3, which is more than the size and so means "new".
    const u32 slot = u32(std::ranges::find(slots, name) - slots.begin()) + 1;
    if (slot <= slots.size()) return slot;
    if (slot >= u32(RtcMessage::NbSlots)) line.Fail("a script can name at most 31 things");
    slots.push_back(name);
    // This happens while the order is still being read, so the message that fills the slot is
    // stored before the order that uses it.
    InsertKey(record.messages, 0, MessageWriter{.id = RtcMessage::SetSlot, .value = slot, .name = name});
    return slot;
}

u32 CutsceneScript::ReadFilmed(SourceLine& line) {
    const std::string who = ReadName(line), resource = place + ">" + who;
    const auto nest = scene.disc.nests.find(resource);
    // The nest's entry names the model that it sends out. Without a nest or a known model, `who`
    // is filmed directly.
    const auto enemy = nest == scene.disc.nests.end() ? scene.models.end() : scene.models.find(nest->second);
    if (enemy == scene.models.end()) return SlotOf(who, line);

    const std::string head = who + "_HEAD";
    // The node can be added later although its slot is given now, because a slot only holds a
    // name.
    scene.Later([this, head, resource, &model = enemy->second] {
        constexpr f32 PartOfHeight = 0.8f;
        // The same enemy can be filmed in several shots, and each of them leaves such a task. Only
        // the first adds the node.
        if (scene.FindNode(head)) return;
        f32 height = 0;
        for (const Model::Part& part : model.parts)
            for (const Model::Shape& shape : part.shapes)
                for (const Vec3f& corner : shape.make(1).positions) height = Max(height, corner.y);
        SceneNode& node = scene.AddNode({.name = head, .parent = scene.FindNode("ROOT")});
        node.record.translation = scene.disc.placed.at(resource).WorldMatrix().GetTranslation();
        // For an enemy 2 units high, the camera looks at a point 1.6 units above its nest.
        node.record.translation.y += height * PartOfHeight;
    });
    return SlotOf(head, line);
}

u32 CutsceneScript::ReadText(SourceLine& line) const {
    const u32 number = u32(line.Number("the text", 0, 65'535));
    if (!scene.disc.declared.texts.contains(s32(number))) line.Fail("no text " + std::to_string(number));
    scene.disc.CheckSpoken(s32(number), line);
    return number;
}

// ---- The words

MessageWriter CutsceneScript::Plain(SourceLine&, s32 id) { return {id}; }
MessageWriter CutsceneScript::Amount(SourceLine& line, s32 id) { return {.id = id, .volume = line.Number("how much")}; }
MessageWriter CutsceneScript::Thing(SourceLine& line, s32 id) { return {.id = id, .name = ReadName(line)}; }
MessageWriter CutsceneScript::Animate(SourceLine& line, s32 id) { return {id, SlotOf(ReadCreature(line), line)}; }

// The game gets whole milliseconds, rounded: 1.5 seconds become 1500. Waits are only allowed at
// time 0, where they follow each other, so their sum counts towards the minimum length. The
// cutscene's duration must be known by now, as it limits each wait.
MessageWriter CutsceneScript::Wait(SourceLine& line, s32 id) {
    const f32 seconds = line.Number("the seconds", 0, record.duration);
    leastDuration += seconds;
    return {id, u32(seconds * 1000 + 0.5f)};
}

MessageWriter CutsceneScript::Strips(SourceLine& line, s32 id) {
    stripsAreIn = ReadChoice(line, {"out", "in"}) != 0;
    return {id, stripsAreIn};
}

MessageWriter CutsceneScript::Fade(SourceLine& line, s32 id) {
    using enum RtcFade;
    // The first index is the way, the second the colour: "from white" is Fades[1][1]. Both follow
    // the sequence of the words below.
    constexpr RtcFade Fades[2][2] = {{ToBlack, ToWhite}, {FromBlack, FromWhite}};
    const u32 way = ReadChoice(line, {"to", "from"});
    return {id, u32(Fades[way][ReadChoice(line, {"black", "white"})])};
}

MessageWriter CutsceneScript::Effect(SourceLine& line, s32 id) {
    // The index is added to the first effect, so these words must stay in the sequence of
    // RtcEffect. From Bloom on, an effect also reads its strength.
    const u32 kind = u32(RtcEffect::Shake) + ReadChoice(line, {"shake", "rumble", "bloom", "grey"});
    return {.id = id, .value = kind, .volume = kind >= u32(RtcEffect::Bloom) ? line.Number("how much", 0, 1) : 1.0f};
}

MessageWriter CutsceneScript::Place(SourceLine& line, s32 id) {
    const std::string who = ReadCreature(line);
    // The number isn't used, but the call still matters: it makes sure that a message at time 0
    // gives `who` a slot. The order itself carries the name.
    SlotOf(who, line);
    Expect(line, "on");
    return {.id = id, .value = ReadSlot(line), .name = who};
}

MessageWriter CutsceneScript::Walk(SourceLine& line, s32 id) {
    constexpr f32 Slowest = 0.35f; // of the full pace; below a third of it, the hero stands still
    const std::string who = ReadCreature(line);
    SlotOf(who, line);
    walking.insert(who);
    Expect(line, "to");
    const u32 mark = ReadSlot(line);
    const f32 pace = line.Take("pace") ? line.Number("the pace", IsCharacter(who) ? Slowest : 0.01f, 1) : 1.0f;
    // The upper 16 bits hold the pace in percent, the lower ones the slot of the goal. Half pace
    // to slot 3 is 50 << 16 | 3.
    return {.id = id, .value = u32(pace * 100 + 0.5f) << 16 | mark, .name = who};
}

MessageWriter CutsceneScript::Await(SourceLine& line, s32 id) {
    const std::string who = ReadCreature(line);
    // Erasing the name ends the walk, so a second "await" needs another "walk" before it.
    if (!walking.erase(who)) line.Fail(who + " isn't on his way");
    return {id, SlotOf(who, line)};
}

MessageWriter CutsceneScript::Turn(SourceLine& line, s32 id) {
    const u32 who = SlotOf(ReadCreature(line), line);
    Expect(line, "to");
    if (line.Take("camera")) return {.id = id, .value = who, .name = "CAMERA"};
    // The goal is in the upper half, and the one who turns in the lower half: if NIB has slot 1
    // and DOOR slot 2, this is 2 << 16 | 1.
    return {id, ReadSlot(line) << 16 | who};
}

std::string CutsceneScript::ReadMove(SourceLine& line, const std::string& who, const std::string& object) const {
    const std::string word = line.Word("a move");
    const bool isNumber = word.find('>') == std::string::npos;
    // Cuts the last part off the object's name: "NIB>OBJECT" and 7 give "NIB>MOVE_7". A
    // character's plain name has no ">" and stays whole.
    const std::string move = isNumber ? object.substr(0, object.rfind('>')) + ">MOVE_" + word : word;
    // A model of the level has the level's name in front of its moves, so that form is tried
    // second.
    for (const std::string& name : {move, place + ">" + move})
        if (const auto found = scene.disc.moveResources.find(name); found != scene.disc.moveResources.end())
            return found->second;
    line.Fail(who + " has no move " + word);
    return "";
}

MessageWriter CutsceneScript::Move(SourceLine& line, s32 id) {
    const std::string who = ReadCreature(line);
    // A thing of the level may have another name than its model.
    const auto thing = scene.disc.placed.find(place + ">" + who);
    const bool isThing = !IsCharacter(who) && thing != scene.disc.placed.end() && !thing->second.object.empty();
    const std::string move = ReadMove(line, who, isThing ? thing->second.object : who);
    scene.disc.IsLoadedAfter(scene.archive, IsCharacter(who) ? ArchiveOfLibrary(who) : ArchiveOfLevel(place));

    // A move that is played again keeps its index. Unlike slots, these indices start at 0.
    const size_t index = size_t(std::ranges::find(record.animations, move) - record.animations.begin());
    if (index == record.animations.size()) record.animations.push_back(move);
    return {id, u32(index) << 16 | SlotOf(who, line)};
}

MessageWriter CutsceneScript::Speak(SourceLine& line, s32 id) {
    const std::string who = ReadName(line);
    SlotOf(who, line);
    const u32 text = ReadText(line);
    const auto spoken = scene.disc.spoken.find(s32(text));
    // Only speeches at time 0 hold up the script. A text without a known spoken length adds
    // nothing.
    if (now == 0 && spoken != scene.disc.spoken.end()) leastDuration += spoken->second;
    return {.id = id, .value = text, .name = who};
}

MessageWriter CutsceneScript::Shot(SourceLine& line, s32 id) {
    // Must match the sequence of the words below.
    enum : u32 { Game, Of, Around };
    const u32 kind = ReadChoice(line, {"game", "of", "around"});
    hasShots = true;
    // Stays true until a "shot game" gives the camera back; Check reports a script that ends
    // without one.
    holdsCamera = kind != Game;
    if (kind == Game) return {id};

    const u32 who = ReadFilmed(line);
    if (kind == Of && line.Take("from")) return {RtcMessage::CameraForced, ReadSlot(line) << 16 | who};
    // 0 can mean "no partner" because no name ever gets slot 0.
    const u32 partner = line.Take("with") ? ReadFilmed(line) : 0;
    MessageWriter shot{partner ? RtcMessage::CameraDialog : RtcMessage::CameraFocus, partner << 16 | who};
    // A swinging shot replaces either message, but keeps the partner in the upper half of the
    // value.
    if (kind == Around) shot.id = RtcMessage::CameraTravelling;
    shot.name = line.Take("near") ? "NEAR" : line.Take("far") ? "FAR" : "";
    return shot;
}
