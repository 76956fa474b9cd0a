// Damaged files, damaged saves and nonsense on the console never crash the program, make it hang, or leak memory.
#include "BigFileRsc_Z.h"
#include "Endurance.h"
#include "MemoryCardManager_C.h"
#include "MenuPlayer.h"
#include "Player_G.h"
#include "memory_card.h"

namespace fs = std::filesystem;

namespace {

struct Stretch {
    size_t start, size;
};

u32 WordAt(const std::string& bytes, size_t at) { return DataReader_Z(bytes.data() + at, 4).U32(); }

void PutWord(std::string& bytes, size_t at, u32 word) {
    for (size_t i = 0; i < 4 && at + i < bytes.size(); ++i) bytes[at + i] = char(word >> (24 - 8 * i));
}

/// The parts of an archive: one list for its table, and one for each class of resource. The damage picks a list first
/// and then a part of it, so that rare classes are damaged as often as common ones.
std::vector<std::vector<Stretch>> PartsOfArchive(const std::string& bytes) {
    constexpr size_t Flags = 256, Table = Flags + 32, Row = 24, Header = 24, ClassAt = 16;
    const u32 nbBlocks = WordAt(bytes, Flags + 4);
    std::map<u32, std::vector<Stretch>> classes = {{0, {{Flags, Table - Flags + nbBlocks * Row}}}};
    for (size_t block = 0, start = BigFileSector; block < nbBlocks; start += WordAt(bytes, Table + Row * block++ + 4))
        for (size_t left = WordAt(bytes, Table + Row * block), at = start; left > 0; --left) {
            const size_t size = Header + WordAt(bytes, at);
            classes[WordAt(bytes, at + ClassAt)].push_back({at, size});
            at += size;
        }
    std::vector<std::vector<Stretch>> parts;
    for (const auto& [cls, resources] : classes) parts.push_back(resources);
    return parts;
}

void DamageRecord(Turn& turn, std::string& bytes, const Stretch& record) {
    constexpr size_t WhereCountsStand = 300;
    // Bad values for counts and for floats: 0, 1, far too many, NaN, infinity, and huge numbers of both signs.
    constexpr u32 Words[] = {0,          1,          0xFFFF,     0x7FFFFFFF, 0xFFFFFFFF,
                             0x80000000, 0x7FC00000, 0x7F800000, 0x7E000000, 0xFE000000};
    const size_t at = record.start + turn.Below(turn.OneIn(2) ? Min(record.size, WhereCountsStand) : record.size);
    if (turn.OneIn(2))
        bytes[at] = char(bytes[at] ^ 1 << turn.Below(8));
    else
        PutWord(bytes, turn.OneIn(4) ? at : at - (at - record.start) % 4, turn.OneOf(Words));
}

void DamageText(Turn& turn, std::string& text) {
    constexpr const char* Words[] = {"", "0", "-1", "99999999999", "0.000001", "\"", ";", "%s%n", "NIB", "\n", "/*"};
    const size_t start = text.find_last_of(" \n", turn.Below(text.size())) + 1;
    text.replace(start, text.find_first_of(" \n", start) - start, turn.OneOf(Words));
}

void Damage(Turn& turn, const fs::path& name, std::string& bytes) {
    if (turn.OneIn(25)) return bytes.resize(turn.Below(bytes.size()));
    const auto parts =
        name.extension() == ".DGC" ? PartsOfArchive(bytes) : std::vector(1, std::vector<Stretch>{{0, bytes.size()}});
    for (u32 left = 1 + turn.Below(8); left > 0; --left)
        if (name.extension() == ".TSC" || name.extension() == ".GC")
            DamageText(turn, bytes);
        else
            DamageRecord(turn, bytes, turn.OneOf(turn.OneOf(parts)));
}

std::vector<fs::path> FilesOfTheDisc() {
    std::vector<fs::path> files;
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(SAMPLE_DISC))
        if (entry.is_regular_file()) files.push_back(entry.path().lexically_relative(SAMPLE_DISC));
    std::ranges::sort(files);
    return files;
}

/// The number of a sub-level of the GUTTER, from 1; 0 for any other file.
s32 SubLevelOf(const fs::path& file) { return file == "WORLD/DECK.DGC" ? 1 : file == "WORLD/POTS.DGC" ? 2 : 0; }

/// The console lines that play this file, or a level in which the program can use it.
std::string LinesFor(const fs::path& file, const std::string& someLevel) {
    const std::string folder = file.begin()->string(), name = file.stem();
    std::string path = fs::path(file).replace_extension();
    std::ranges::replace(path, '/', '\\');
    if (folder == "WORLD") return "PlayLevel " + (SubLevelOf(file) ? "GUTTER" : name);
    if (folder == "VIDEOS") return "PlayMOVie " + path + "\nPlayLevel " + someLevel;
    if (folder == "MUSIC") return "PlayMUsic \\" + path + "\nPlayLevel " + someLevel;
    return "PlayLevel " + someLevel;
}

void PlayAbout(Turn& turn, Play& play) {
    Hero nib(play);
    for (s32 visits = 0; visits < 5 && turn.Mash(play, Play::FramesIn(1.2f)); ++visits) turn.DropHimSomewhere(nib);
}

/// The level to which this cutscene belongs; a random level for any other file.
std::string LevelFor(Turn& turn, const std::string& script, const fs::path& file) {
    const size_t named =
        file.parent_path() == "RTC" ? script.find(" " + file.stem().string() + " INGAME") : script.npos;
    if (named == script.npos) return turn.OneOf(PlayedLevels());
    const size_t start = script.rfind(' ', named - 1) + 1;
    return script.substr(start, named - start);
}

TEST(Damage, InAFileOfTheDiscNeverCrashesTheProgram) {
    const std::vector<fs::path> files = FilesOfTheDisc();
    TakeTurns(6, [&](Turn& turn) {
        // Choose archives more often than other files, because they have the most kinds of data.
        fs::path file = turn.OneOf(files);
        if (turn.OneIn(2)) file = turn.OneIn(4) ? "DATAS/NIB.DGC" : "WORLD/" + turn.OneOf(PlayedLevels()) + ".DGC";
        std::cout << file << std::endl;
        const SampleDisc disc(SampleDisc::EndingIn(LinesFor(file, LevelFor(turn, SampleDisc::EndingIn(""), file))));
        std::string bytes = disc.Read(file);
        Damage(turn, file, bytes);
        fs::remove(disc.path / file);
        disc.Write(file, bytes);

        Play play(disc.path);
        play.Until([] { return MainPlayer() != nullptr; }, Play::FramesIn(6));
        play.Seconds(1);
        if (file.parent_path() == "RTC") PushLine("DPlayRtc %s", file.stem().c_str());
        if (SubLevelOf(file)) PushLine("Source sublevel.tsc GUTTER %s %d", file.stem().c_str(), SubLevelOf(file));
        PlayAbout(turn, play);
    });
}

/// Edits that somebody may make on purpose: a name in an archive is replaced, except where it is a sound's own name.
TEST(Damage, DoneOnPurposeNeverCrashesTheProgram) {
    const struct {
        const char* edit;
        fs::path file;
        Name_Z from, to;
    } cases[] = {
        {"a text instead of a cutscene", "RTC/THIRST.DGC", Name_Z("Rtc_Z"), Name_Z("Txt_Z")},
        {"lifts' animations for figures", "WORLD/SHED.DGC", Name_Z("Animation_Z"), Name_Z("AnimFrame_Z")},
        {"a thing whose sound is its level", "WORLD/SHED.DGC", Name_Z("SHED>VASE>SOUND>CRACK"), Name_Z("SHED")},
    };
    for (const auto& [edit, file, from, to] : cases) {
        SCOPED_TRACE(edit);
        const SampleDisc disc(SampleDisc::EndingIn("PlayLevel SHED"));
        std::string bytes = disc.Read(file);
        s32 nbReplaced = 0;
        for (size_t at = 4; at + 4 <= bytes.size(); ++at) {
            if (WordAt(bytes, at) != from.GetID() || WordAt(bytes, at - 4) == Name_Z("Sound_Z").GetID()) continue;
            PutWord(bytes, at, to.GetID());
            ++nbReplaced;
        }
        EXPECT_GT(nbReplaced, 0);
        fs::remove(disc.path / file);
        disc.Write(file, bytes);

        Play play(disc.path);
        const auto standsIn = [&play](const std::string& level) {
            return play.Until([&] {
                return CurrentLevel() && level == CurrentLevel()->LevelName.Get() && MainPlayer() &&
                       Hero(play).Stands()();
            });
        };
        EXPECT_TRUE(standsIn("SHED"));
        PushLine("StackPlayRtc SHED THIRST");
        play.Seconds(1);
        for (const char* level : {"ATTIC", "SHED"}) {
            PushLine("PlayLevel %s", level);
            EXPECT_TRUE(standsIn(level)) << level;
        }
    }
}

/// Types random commands with random arguments.
TEST(Damage, ByRandomCommandsNeverCrashesTheProgram) {
    constexpr const char* Words[] = {
        "0",    "1",        "-1",      "3",    "-2147483648", "2147483647", "99999999999999999",
        "1.5",  "-0.00001", "TRUE",    "NIB",  "ATTIC",       "SHED",       "MISSION_GOTO2",
        "ONLY", "INTRO",    "NOTHING", "%s%n", "\"\"",        "ALL",        "NIBL"};
    TakeTurns(4, [&](Turn& turn) {
        LevelPlay play(turn.OneOf(PlayedLevels()), "CheckUnlock");
        play.report.clear();
        play.Run("Help");
        std::istringstream help(play.report);
        std::vector<std::string> commands;
        for (std::string line; std::getline(help, line);) commands.push_back(line.substr(0, line.find(' ')));
        std::erase(commands, "SetBFPath"); // this hides the archives, and without them the program rightly ends

        for (s32 typed = 0; typed < 150 && gData.Cons; ++typed) {
            std::string line = turn.OneOf(commands);
            for (u32 left = turn.Below(6); left > 0; --left) line += std::string(" ") + turn.OneOf(Words);
            std::cout << line << std::endl;
            gData.Cons->InterpCommandLine(line.c_str());
            if (turn.OneIn(3) && !turn.Mash(play, s32(turn.Below(20)))) break;
        }
        play.TakeComplaints();
    });
}

constexpr size_t ChecksumAt = MemoryCardManager_C::PayloadSize - 4;

u32 ChecksumOf(const std::string& save, size_t payload) {
    return Name_Z::GetID(reinterpret_cast<const u8*>(save.data()) + payload, ChecksumAt, 0);
}

TEST(Damage, InASaveWithARightChecksumNeverCrashesTheProgram) {
    constexpr char OnHost[] = "NIBA00-Save Game 1.save";
    const TemporaryFolder card;
    {
        LevelPlay play("SHED");
        insertCard(0, card.path);
        ASSERT_TRUE(play.Frames(5) && play.Run("Save"));
        ASSERT_TRUE(play.Until([] { return !MemoryCard().IsBusy(); }));
    }
    const std::string good = card.Read(OnHost);
    // The save's checksum is the last thing in the file that isn't 0.
    const size_t payload = good.find_last_not_of('\0') / 4 * 4 - ChecksumAt;
    ASSERT_EQ(WordAt(good, payload + ChecksumAt), ChecksumOf(good, payload));
    const size_t used = good.find_last_not_of('\0', payload + ChecksumAt - 2) + 1 - payload;

    TakeTurns(3, [&](Turn& turn) {
        std::string save = good;
        for (u32 left = 1 + turn.Below(4); left > 0; --left) DamageRecord(turn, save, {payload, used});
        PutWord(save, payload + ChecksumAt, ChecksumOf(save, payload));
        if (turn.OneIn(10)) Damage(turn, OnHost, save);
        card.Write(OnHost, save);

        LevelPlay play("MENU02");
        pullCard(0);
        play.Frames(2); // so that the program notices that the card was changed
        insertCard(0, card.path);
        MenuPlayer menu(play);
        ASSERT_TRUE(menu.UntilOpen() && play.Seconds(0.5f));
        EXPECT_FALSE(MemoryCard().GetSlot(0).free);
        if (menu.Choose("Continue")) play.Seconds(2.5f);
        PlayAbout(turn, play);
        play.TakeComplaints();
    });
}

} // namespace
