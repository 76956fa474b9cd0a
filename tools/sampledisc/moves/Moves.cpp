// sample/moves/README.md explains the usual words of a ".moves" text. These are the others:
// - "partial", in the heading of a move: it only changes the bones that it names, on top of another move.
// - "optional BONE ...": if a figure lacks these bones, their lines are ignored, instead of being a mistake.
// - "repeat 0.5 1.1": repeats the move between these times for ever. With "more 1", only once more.
// - "FIST strikes": from now on, the bone hits the figures that it touches, until "FIST spares".
// - "TAIL stiffens": from now on, this bone and those below it don't dangle, until "TAIL loosens".
#include "Moves.h"
#include "Move.h"
#include "Notes.h"
#include "TrackMessage_Z.h"
#include <deque>
#include <functional>
#include <utility>

namespace {

/// A bone or part that a word stands for. A word for a pair, such as both legs, stands for two of these. What the text
/// says about the pair is for the left one; the right one does the same, mirrored.
struct Subject {
    std::string name;
    bool mirrored = false;
};
using Subjects = std::vector<Subject>;

/// The value for the other side of the body.
Vec3f Mirror(Channel channel, const Vec3f& v) {
    if (channel == Channel::Turn) return {v.x, -v.y, -v.z};
    return channel == Channel::Shift ? Vec3f(-v.x, v.y, v.z) : v;
}

Vec3f ReadScale(SourceLine& line) {
    const auto factor = [&] { return line.Number("the scale", 0, 7.9f); };
    return {factor(), factor(), factor()};
}

struct Verb {
    const char* word;
    Channel channel;
    Vec3f (*read)(SourceLine& line);
};

// clang-format off
constexpr Verb Verbs[] = {
    {"turned", Channel::Turn, Motion::ReadAngles},
    {"moved", Channel::Shift, [](SourceLine& line) { return line.Place(); }},
    {"stretched", Channel::Scale, ReadScale},
    {"scaled", Channel::Scale, [](SourceLine& line) { return VEC3F_ONE * line.Number("the scale", 0, 7.9f); }},
    {"hidden", Channel::Shown, [](SourceLine&) { return VEC3F_NULL; }},
    {"shown", Channel::Shown, [](SourceLine&) { return VEC3F_ONE; }},
};
constexpr Verb Waves[] = {
    {"swings", Channel::Turn, Motion::ReadAngles},
    {"bobs", Channel::Shift, [](SourceLine& line) { return line.Place(); }},
    {"swells", Channel::Scale, [](SourceLine& line) { return line.Place(); }},
};
// clang-format on

template <size_t N>
const Verb* TakeVerb(SourceLine& line, const Verb (&table)[N]) {
    const Verb* verb = std::ranges::find_if(table, [&](const Verb& row) { return line.Take(row.word); });
    return verb == table + N ? nullptr : verb;
}

class MovesReader {
public:
    MovesReader(const MovingFigure& newFigure, DiscContents& newDisc, Mistakes& newMistakes)
        : figure(newFigure), disc(newDisc), mistakes(newMistakes) {}

    void ReadFile(const std::filesystem::path& file);
    AnimationTable AddToDisc();

private:
    /// What an animation of the figure plays: its own `move` or, if `borrowed` isn't -1, the move with that number.
    struct Entry {
        SourceLine* line;
        Move move{};
        s32 borrowed = -1;
    };

    void ReadHeading(SourceLine& line, const std::filesystem::path& folder);
    void Include(SourceLine& line, const std::filesystem::path& folder);
    void ReadPair(SourceLine& line);
    void ReadMove(SourceLine& line);
    void ReadRepeat(SourceLine& line);
    /// Reads up to the end of the line: poses, and bones or parts with what they do.
    void ReadClauses(SourceLine& line);
    bool ReadPredicate(SourceLine& line, const Subjects& subjects);
    void TakePose(SourceLine& line, const Pose& taken);
    Subjects FindSubjects(const std::string& word) const;
    /// Calls `use` for each of the subjects that the figure has, with the channel and the value. The value is mirrored
    /// if the subject is.
    void ForEach(SourceLine& line, const Subjects& subjects, Channel channel, const Vec3f& value,
                 const std::function<void(const Target&, const Vec3f&)>& use) const;
    bool Has(const Target& target) const;

    const MovingFigure& figure;
    DiscContents& disc;
    Mistakes& mistakes;
    std::deque<std::vector<SourceLine>> sources;
    std::vector<std::filesystem::path> open; ///< the files that are being read; each includes the next
    std::map<std::string, Subjects> names;
    std::map<std::string, std::string> opposites;
    std::set<std::string> optional;
    std::map<std::string, Pose> poses = {{"rest", {}}};
    std::map<s32, Entry> entries;
    std::set<s32> ownNumbers; ///< the moves in the file that is being read
    // What the indented lines are about: one of these two.
    Pose* pose = nullptr;
    Move* move = nullptr;
    f32 time = 0; ///< of the last "at"
};

void MovesReader::ReadFile(const std::filesystem::path& file) {
    const std::set<s32> outerNumbers = std::exchange(ownNumbers, {});
    open.push_back(file);
    for (SourceLine& line : sources.emplace_back(ReadSource(file, mistakes))) {
        if (line.GetIndent() == 0)
            ReadHeading(line, file.parent_path());
        else if (!pose && !move)
            line.Fail("this belongs below a move or a pose");
        else if (move && line.Take("repeat"))
            ReadRepeat(line);
        else
            ReadClauses(line);
        line.CheckEnd();
    }
    open.pop_back();
    ownNumbers = outerNumbers;
    pose = nullptr, move = nullptr;
}

void MovesReader::ReadHeading(SourceLine& line, const std::filesystem::path& folder) {
    pose = nullptr, move = nullptr;
    if (line.Take("move")) {
        ReadMove(line);
    } else if (line.Take("pose")) {
        pose = &(poses[line.Word("a name")] = {});
        ReadClauses(line);
    } else if (line.Take("pair")) {
        ReadPair(line);
    } else if (line.Take("name")) {
        const std::string word = line.Word("a name");
        Subjects all;
        do std::ranges::copy(FindSubjects(line.Word("a bone")), std::back_inserter(all));
        while (!line.AtEnd());
        names[word] = all;
    } else if (line.Take("optional")) {
        do
            for (const Subject& subject : FindSubjects(line.Word("a bone"))) optional.insert(subject.name);
        while (!line.AtEnd());
    } else if (line.Take("include")) {
        Include(line, folder);
    }
}

void MovesReader::Include(SourceLine& line, const std::filesystem::path& folder) {
    const std::filesystem::path file = line.IncludedFile(folder, open);
    if (!file.empty()) ReadFile(file);
}

/// pair NAME LEFT RIGHT
void MovesReader::ReadPair(SourceLine& line) {
    const std::string word = line.Word("a name"), left = line.Word("the left bone"),
                      right = line.Word("the right bone");
    names[word] = {{left}, {right, true}};
    names[word + ".L"] = {{left}};
    names[word + ".R"] = {{right}};
    opposites[left] = right;
    opposites[right] = left;
}

/// move NUMBER NAME SECONDS [loops] [steady] [sudden] [partial] [blend FACTOR]: a move, which the lines below describe
/// move NUMBER... is OTHER: these numbers play the move OTHER, too
void MovesReader::ReadMove(SourceLine& line) {
    const auto readNumber = [&] { return s32(line.Number("the number of the move", 0, 9999)); };
    const auto newEntry = [&]() -> Entry& {
        const s32 number = readNumber();
        if (!ownNumbers.insert(number).second) line.Fail("there is already a move " + std::to_string(number));
        return entries.insert_or_assign(number, Entry{&line}).first->second;
    };
    if (std::ranges::count(line.GetWords(), "is") > 0) {
        std::vector<Entry*> borrowers;
        while (!line.Take("is")) borrowers.push_back(&newEntry());
        const s32 lender = readNumber();
        for (Entry* borrower : borrowers) borrower->borrowed = lender;
        return;
    }

    move = &newEntry().move;
    time = 0;
    line.Word("what it is called");
    move->timing.duration = line.Number("the duration", 0.01f, 600);
    while (line.HasMore()) {
        if (line.Take("loops"))
            move->timing.loops = true;
        else if (line.Take("steady"))
            move->timing.steady = true;
        else if (line.Take("sudden"))
            move->sudden = true;
        else if (line.Take("partial"))
            move->partial = true;
        else if (line.Take("blend"))
            move->blendFactor = line.Number("the factor", 0.1f, 20);
        else
            line.CheckEnd();
    }
}

/// repeat FROM TO [more N]: at the time TO, the move goes back to FROM, N times or practically for ever
void MovesReader::ReadRepeat(SourceLine& line) {
    const f32 from = move->timing.ReadTime(line), to = move->timing.ReadTime(line);
    if (to <= from) line.Fail("the repeat must end after it begins");
    const u32 more = line.Take("more") ? u32(line.Number("how often", 1, 65535)) : 0;
    InsertKey(move->messages["HIPS"], from, {.id = TrackMessage::LoopStart});
    InsertKey(move->messages["HIPS"], to, {.id = TrackMessage::LoopEnd, .value = more});
}

Subjects MovesReader::FindSubjects(const std::string& word) const {
    const auto named = names.find(word);
    return named == names.end() ? Subjects{{word}} : named->second;
}

void MovesReader::ReadClauses(SourceLine& line) {
    while (line.HasMore()) {
        if (move && line.Take("at")) {
            time = move->timing.ReadTime(line);
            continue;
        }
        const std::string word = line.Word("a bone");
        if (const auto taken = poses.find(word); taken != poses.end()) {
            TakePose(line, taken->second);
            continue;
        }
        const Subjects subjects = FindSubjects(word);
        if (!ReadPredicate(line, subjects)) {
            if (!line.SuggestNext().empty()) line.CheckEnd(); // reports the next word, a misspelt verb
            // `word` is a misspelt pose, or a misspelt verb that says more about the bone before it.
            std::set<std::string> known;
            for (const auto& [name, taken] : poses) known.insert(name);
            for (const Verb& verb : Verbs) known.insert(verb.word);
            for (const Verb& verb : Waves) known.insert(verb.word);
            const std::string meant = Suggest(word, known);
            line.Fail("there is no pose " + word + (meant.empty() ? "; if it is a bone, say what it does" : meant));
        }
        while (!line.IsFailed() && ReadPredicate(line, subjects)) {
        }
    }
}

/// POSE [mirrored] [by FACTOR]: `mirrored` swaps left and right; `by 0.5` goes only half the way from rest to the pose
void MovesReader::TakePose(SourceLine& line, const Pose& taken) {
    const bool mirrored = line.Take("mirrored");
    const f32 part = line.Take("by") ? line.Number("the part of the pose", -4, 4) : 1;
    Pose changed;
    for (const auto& [target, value] : taken) {
        const bool swaps = mirrored && opposites.contains(target.name);
        const Target own{swaps ? opposites[target.name] : target.name, target.channel};
        const Vec3f partly =
            target.GetRest() + (value - target.GetRest()) * (target.channel == Channel::Shown ? 1 : part);
        if (Has(own)) changed[own] = mirrored ? Mirror(target.channel, partly) : partly;
    }
    if (move) return move->SetPose(time, changed);
    for (const auto& [target, value] : changed) (*pose)[target] = value;
}

bool MovesReader::ReadPredicate(SourceLine& line, const Subjects& subjects) {
    if (const Verb* verb = TakeVerb(line, Verbs)) {
        ForEach(line, subjects, verb->channel, verb->read(line), [&](const Target& target, const Vec3f& value) {
            if (move) return move->motions[target].Set(time, value);
            (*pose)[target] = value;
        });
        return true;
    }
    if (!move) return false;
    if (const Verb* verb = TakeVerb(line, Waves)) {
        const Vec3f size = verb->read(line);
        const Motion::Beat beat = Motion::ReadBeat(line);
        ForEach(line, subjects, verb->channel, size,
                [&](const Target& target, const Vec3f& value) { move->motions[target].AddWave(value, beat); });
        return true;
    }
    const std::optional<MessageWriter> note = ReadNote(line, NotePlace::Bone, figure.name, disc);
    if (note)
        ForEach(line, subjects, Channel::Turn, VEC3F_NULL,
                [&](const Target& target, const Vec3f&) { InsertKey(move->messages[target.name], time, *note); });
    return note.has_value();
}

bool MovesReader::Has(const Target& target) const {
    if (target.channel == Channel::Shown) return std::ranges::count(figure.parts, target.name) > 0;
    return std::ranges::count(figure.bones, target.name, &RestBone::name) > 0;
}

void MovesReader::ForEach(SourceLine& line, const Subjects& subjects, Channel channel, const Vec3f& value,
                          const std::function<void(const Target&, const Vec3f&)>& use) const {
    for (const auto& [name, mirrored] : subjects) {
        if (Has({name, channel}))
            use({name, channel}, mirrored ? Mirror(channel, value) : value);
        else if (!optional.contains(name))
            line.Fail(figure.name + " has no " + name + " that can do this");
    }
}

AnimationTable MovesReader::AddToDisc() {
    AnimationTable table;
    for (const auto& [number, entry] : entries) {
        if (entry.borrowed >= 0) continue;
        const std::optional<AnimationWriter> record = entry.move.ToRecord(figure);
        if (!record)
            entry.line->Fail(
                "this move goes too far: keep its values between -8 and 8, and the changes between them small");
        const ByteWriter data = record.value_or(AnimationWriter());
        const std::string name = "MOVE_" + std::to_string(number);
        table[number] = figure.name + ">" + name;
        std::set<s32>& said = disc.moves[figure.name][number];
        for (const auto& [bone, messages] : entry.move.messages)
            for (const auto& message : messages) said.insert(message.value.id);
        disc.Add(figure.archive, "Animation_Z", table[number], LinkBlock(name, data.GetLinks()), data);
    }
    for (const auto& [number, entry] : entries) {
        if (entry.borrowed < 0) continue;
        const auto lender = entries.find(entry.borrowed);
        if (lender == entries.end() || lender->second.borrowed >= 0)
            entry.line->Fail("no move " + std::to_string(entry.borrowed) + " with poses of its own");
        else
            table[number] = table[entry.borrowed],
            disc.moves[figure.name][number] = disc.moves[figure.name][entry.borrowed];
    }
    return table;
}

} // namespace

AnimationTable AddMoves(const std::filesystem::path& file, const MovingFigure& figure, DiscContents& disc,
                        Mistakes& mistakes) {
    MovesReader reader(figure, disc, mistakes);
    reader.ReadFile(file);
    return reader.AddToDisc();
}
