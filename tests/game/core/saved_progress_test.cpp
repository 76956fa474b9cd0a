// How progress is saved and loaded again, on a disc that defines two levels and loads none.
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "ExpectInvariant.h"
#include "Language_Z.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "UnLockEvents_G.h"
#include "VibrationManager_C.h"
#include "memory_card.h"
#include <gmock/gmock.h>

namespace {

using enum SaveResult;
using Bytes = std::vector<u8>;
using testing::HasSubstr;

// Where the payload begins in the card's file on the host. The other offsets in these tests count
// from here, up to the checksum at 67'580.
constexpr size_t PayloadAt = 8256;
constexpr char OnHost[] = "NIBA00-Save Game 1.save";
// Kept apart from the other definitions so that a test can run the same rules with other levels. A
// level has to be added before its missions.
const std::string Levels = R"(
AddLevel SHED SHED 1 102
AddMISSION SHED MISSION_CHECK1
AddLevel GUTTER GUTTER 1 103
AddMISSION SHED MISSION_COLLECT1 ALL 0 50
)";
// These follow the levels because the rules name them. COLLECT1 is open from the start, while
// GUTTER waits until COLLECT1 is won.
const std::string Definitions = R"(
UnlockNeed MISSION SHED MISSION_COLLECT1 ALWAYS
UnlockNeed LEVEL GUTTER MISSION SHED MISSION_COLLECT1
CheckUnlock
AddLangDefine 1 1 1 1 ENGLISH
InitGameMgr
SetLanguageAuto
)";

MissionDef_G& Mission() { return *ScriptMgr().GetMission("SHED", "MISSION_COLLECT1"); }
LevelAdvancement_G& Level(const char* name) { return ScriptMgr().GetLevelData(name)->Advancement; }
// Takes several commands at once, separated by semicolons.
bool Do(const char* line) { return gData.Cons->InterpCommandLine(line); }

// The current progress as bytes, cut to the length that was really written. Comparing two results
// shows whether anything that gets saved has changed.
Bytes Written() {
    Bytes bytes(MemoryCardManager_C::PayloadSize);
    bytes.resize(size_t(Profile().SaveDataToBuffer(bytes)));
    return bytes;
}

/// Changes something in most sections of the save.
void PlayAWhile() {
    // Needs a running Session, which adds the entry of CollectTextInfos used below. BeRich brings
    // the money to 1'000'000, the amount that the tests look for after loading.
    Do("BeRich; BuyAll; EnableNightmareDifficulty; SetDefaultRatio 16/9");
    Profile().GetShop().SetActive(Cheat::Stealth, true);
    Profile().SetMusicVolume(4);
    Profile().GetConfig().invertY = true;
    VibrationMgr().DeactivateVibrations();
    ScriptMgr().CollectTextInfos[0].Shown = true;
    ScriptMgr().PlayerSave = {.Health = 2, .HealthMax = 4, .Lives = 7};
    // Running is set as well, so that a test can see that a loaded mission is won but no longer
    // running.
    Mission().Story.Won = Mission().Story.Running = true;
    Mission().NbTimesPlayed = 3;
    ScriptMgr().GetMission("SHED", "MISSION_CHECK1")->Story.Won = true;
    Mission().UpdateBestTimes(12.5f, "Adalbert");
    Level("SHED").LevelOpened = true;
    // 499 is the last bit in use. It is bit 19 of word 15, because that word starts at bit 480.
    Level("SHED").CollectedBits.Set(499);
    Level("SHED").BrokenBits.Set(499);
    Level("GUTTER").KillCounters[99] = 7;
    Level("GUTTER").AgentPositions.Add({Name_Z("GLOW1"), {1, 2, 3}, QUAT_NULL});
}

// One run of the program with the given card. SampleDisc is the first base because Play starts
// from the path of the finished disc. Ending one Session and making another on the same card
// stands for a restart.
struct Session : SampleDisc, Play {
    explicit Session(const TemporaryFolder& card, const std::string& more = "", const std::string& levels = Levels)
        : SampleDisc(levels + Definitions + more), Play(path) {
        insertCard(0, card.path);
        // The definitions are worked off over several frames. The language of the card and the
        // tests' own changes must wait until the texts are there and the console no longer waits.
        EXPECT_TRUE(Until([] { return *TT(2) && !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }));
        Do("InitLanguageMC");
        ScriptMgr().CollectTextInfos.Add({Name_Z("GLOW")});
    }
    // A test fails if it leaves a complaint behind, so one that provokes complaints has to call
    // TakeComplaints before the Session ends.
    ~Session() { EXPECT_EQ(complaints, ""); }

    // Runs frames until the card is idle, then asks the given method how the work ended. The
    // starting values are neither Done nor Ok, so a poll that reports nothing can't pass for a
    // success.
    SaveResult Await(void (MemoryCardManager_C::*poll)(SaveState&, SaveResult&)) {
        EXPECT_TRUE(Until([] { return !MemoryCard().IsBusy(); }));
        SaveState state = SaveState::Idle;
        SaveResult result = Unsupported;
        (MemoryCard().*poll)(state, result);
        EXPECT_EQ(state, SaveState::Done);
        return result;
    }
    SaveResult Save(SaveKind kind = SaveKind::Whole, s32 slot = 0) {
        // The return value isn't needed here: when a save is refused at once, the poll reports a
        // result other than Ok.
        MemoryCard().SaveGame(slot, kind);
        return Await(&MemoryCardManager_C::GetSaveSync);
    }
    bool Load() {
        MemoryCard().LoadGame(0);
        // Both are needed: the card's work must have succeeded, and the data must have been
        // accepted.
        return Await(&MemoryCardManager_C::GetLoadSync) == Ok && !MemoryCard().IsLoadCorrupt();
    }
    const SaveSlot_G& Scan(s32 slot = 0) {
        MemoryCard().CreateSaveDirectory();
        // Expects the answer at once, so the card must be ready. One that was just inserted needs
        // a moment first.
        EXPECT_EQ(MemoryCard().GetInfoDirectory(), Ok);
        return MemoryCard().GetSlot(slot);
    }
    std::string TakeComplaints() { return std::exchange(complaints, ""); }
};

struct SavedProgress : testing::Test {
    // Tells whether a save replaced the earlier file or was put beside it.
    s32 NbFiles() const {
        const auto isSave = [](const auto& file) { return file.path().extension() == ".save"; };
        return s32(std::count_if(std::filesystem::directory_iterator(card.path), {}, isSave));
    }

    // Belongs to the fixture and not to the Session, so the files outlast each run.
    TemporaryFolder card;
};

TEST_F(SavedProgress, IsCompleteInTheNextRun) {
    {
        // The block ends this run before the next begins, so nothing can survive in memory and
        // pass for loaded progress.
        Session first(card);
        PlayAWhile();
        Profile().AddTime(3600);
        ASSERT_EQ(first.Save(), Ok);
    }
    Session next(card);
    const SaveSlot_G& slot = next.Scan();
    ASSERT_TRUE(slot.HoldsGame());
    // These values come from the scan alone: the levels are still closed below, since nothing has
    // been loaded yet.
    EXPECT_EQ(slot.info.points, 1'000'000);
    EXPECT_EQ(slot.info.profile.hours, 1);
    EXPECT_TRUE(MemoryCard().GetSlot(1).free);
    ASSERT_FALSE(Level("GUTTER").LevelOpened || Level("SHED").LevelOpened);

    ASSERT_TRUE(next.Load());
    EXPECT_EQ(Profile().GetProfile().levelId, slot.info.profile.levelId) << "the menu shows where the game continues";
    EXPECT_EQ(Profile().GetMoney(), 1'000'000);
    EXPECT_TRUE(Profile().IsCheatActive(Cheat::Stealth) && !Profile().IsCheatActive(Cheat::Wrath));
    EXPECT_EQ(Profile().GetDifficulty(), Difficulty::Nightmare);
    // The volume of 4 has to reach the sound manager, where it is 0.25, and not just the settings.
    EXPECT_EQ(gData.SoundMgr->GetMusicVol(), 0.25f);
    EXPECT_GT(Renderer_Z::GetScreenRatio(), 1.7f);
    EXPECT_TRUE(Profile().GetInvertY());
    EXPECT_FALSE(VibrationMgr().AreVibrationsEnabled());
    EXPECT_TRUE(ScriptMgr().CollectTextInfos[0].Shown);
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, 7);
    EXPECT_TRUE(Mission().IsWon() && !Mission().IsRunning());
    EXPECT_EQ(Mission().BestTimes[0], 12.5f);
    // A name keeps its first four letters.
    EXPECT_STREQ(Mission().BestNames[0], "Adal");
    EXPECT_TRUE(Level("SHED").CollectedBits.Get(499) && Level("SHED").BrokenBits.Get(499));
    // Shifting out bits 480 to 499 leaves bits 500 to 511, which must stay zero.
    EXPECT_EQ(Level("SHED").BrokenBits.words[15] >> 20, 0) << "no thing has these bits";
    EXPECT_TRUE(Level("SHED").LevelOpened) << "the hero has been there";
    EXPECT_EQ(Level("GUTTER").KillCounters[99], 7);
    ASSERT_EQ(Level("GUTTER").AgentPositions.GetSize(), 1);
    EXPECT_EQ(Level("GUTTER").AgentPositions[0].position.z, 3);
    EXPECT_TRUE(Level("GUTTER").LevelOpened) << "the rules open it again";
}

TEST_F(SavedProgress, KeepsTheLayoutOfOldSaves) {
    Session play(card);
    PlayAWhile();
    ASSERT_EQ(play.Save(), Ok);
    const std::string file = card.Read(OnHost), payload = file.substr(PayloadAt, MemoryCardManager_C::PayloadSize);
    // Reads four bytes with the highest first. The cast to u8 keeps a byte above 0x7F from being
    // widened as a negative number.
    const auto word = [&](size_t at) {
        u32 value = 0;
        for (char byte : payload.substr(at, 4)) value = value << 8 | u8(byte);
        return value;
    };
    EXPECT_STREQ(file.c_str(), "Nib in the attic                1 - ___");
    // The first word holds the length of the progress. The last two marks are found by counting
    // back from it, since the sections before them vary in size.
    const u32 length = word(0);
    for (u32 at : {4u, 16u, 56u, 185u, 246u, 266u, 282u, length - 36, length - 4})
        EXPECT_EQ(word(at), 0xF0F0F0F0) << at;
    // A section starts right after its four-byte mark: the mark at 56 puts the money at 60, and
    // the one at 185 puts the settings at 189.
    EXPECT_EQ(word(60), 1'000'000u);
    EXPECT_EQ(word(189 + 4), 4u) << "music";
    EXPECT_EQ(word(189 + 32), 4u) << "difficulty";
    EXPECT_EQ(word(189 + 53), 1u) << "language";
    EXPECT_EQ(word(254), Name_Z("GLOW").GetID());
    // 49 missions of 11 bytes are 539, two levels of 232 bytes are 464, and the one agent position
    // takes 32: 4 for its name, 12 for the place and 16 for the rotation. Together that is 1035
    // bytes, which end at the mark at length - 36.
    const u32 advancement = (25 + 24) * 11 + 2 * (64 + 100 + 64 + 4) + 32;
    EXPECT_EQ(word(length - 36 - advancement - 4), 0xF0F0F0F0);
    EXPECT_EQ(payload[67'579], ')');
    // The checksum covers all bytes before it, including the bracket, and is stored with its
    // highest byte first.
    EXPECT_EQ(word(67'580), Name_Z::GetID(reinterpret_cast<const u8*>(payload.data()), 67'580, 0));
}

TEST_F(SavedProgress, ThatIsDamagedIsNeitherLoadedNorOverwritten) {
    Session play(card);
    ASSERT_EQ(play.Save(), Ok);
    const std::string good = card.Read(OnHost);
    const auto changed = [&](size_t at) { return good.substr(0, at) + '\x7F' + good.substr(at + 1); };

    // Now the memory holds more than the good save does, so a refused load that still changed
    // something would show.
    PlayAWhile();
    // One byte within the money, the bracket just before the checksum, and a file that ends before
    // its payload begins.
    for (const std::string& bad : {changed(PayloadAt + 61), changed(PayloadAt + 67'579), good.substr(0, 8192)}) {
        card.Write(OnHost, bad);
        const SaveSlot_G& slot = play.Scan();
        EXPECT_TRUE(slot.corrupt && !slot.valid && !slot.free);
        EXPECT_FALSE(play.Load());
        EXPECT_TRUE(Mission().IsWon() && Profile().GetMoney() == 1'000'000);
    }
    ASSERT_EQ(play.Save(), Ok);
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("\"Save Game 1\" is damaged"));
    // The file is still the last damaged one, so the new save went into another file, and the slot
    // now shows that one.
    EXPECT_TRUE(card.Read(OnHost) == good.substr(0, 8192));
    EXPECT_TRUE(play.Scan().IsOwnGame());
    play.TakeComplaints();
}

TEST_F(SavedProgress, ThatLacksMemoryIsntReportedAsAFaultOfTheCard) {
    Session play(card);
    // Three amounts of free memory: too little for the progress, too little for its copy, and too little for the card's
    // file.
    for (u32 left : {60'000u, 100'000u, 145'000u}) {
        ExpectInvariant outOfMemory;
        // Takes the largest free block except for the given rest, so that the save runs out of
        // memory at a chosen step.
        void* rest = Z_AllocEnd(MemManager.GetLargestFree() - left);
        EXPECT_EQ(play.Save(), NoMemory) << left;
        Z_Free(rest);
        play.TakeComplaints();
    }
    // With the memory free again the save works, so the failed attempts left nothing behind that
    // blocks it.
    EXPECT_EQ(play.Save(), Ok);
}

TEST_F(SavedProgress, WorksWithALargerDiscAndThenAgainWithTheOldOne) {
    // The old levels and missions come in another order with new ones between them. Progress read
    // by position would land in the wrong place, so this loads only if names decide.
    const std::string grown = R"(
AddLevel CELLAR CELLAR 1 104
AddLevel GUTTER GUTTER 1 103
AddMISSION GUTTER MISSION_GOTO1
AddLevel SHED SHED 1 102
AddMISSION SHED MISSION_SWITCH1
AddMISSION SHED MISSION_COLLECT1 ALL 0 50
AddMISSION SHED MISSION_CHECK1
)";
    const auto expectProgress = [] {
        EXPECT_TRUE(Mission().IsWon());
        EXPECT_TRUE(ScriptMgr().GetMission("SHED", "MISSION_CHECK1")->IsWon());
        EXPECT_EQ(Mission().BestTimes[0], 12.5f);
        EXPECT_TRUE(Level("SHED").CollectedBits.Get(499));
        EXPECT_EQ(Level("GUTTER").KillCounters[99], 7);
        EXPECT_EQ(Profile().GetMoney(), 1'000'000);
    };
    {
        Session old(card);
        PlayAWhile();
        ASSERT_EQ(old.Save(), Ok);
    }
    {
        Session play(card, "", grown);
        ASSERT_TRUE(play.Scan().HoldsGame());
        // The slot can be loaded but isn't this disc's own, because the two discs differ in their
        // levels and missions.
        EXPECT_FALSE(MemoryCard().GetSlot(0).IsOwnGame());
        ASSERT_TRUE(play.Load());
        expectProgress();
        // A win that the old disc can't hold, as it doesn't declare this mission.
        ScriptMgr().GetMission("GUTTER", "MISSION_GOTO1")->Story.Won = true;
        ASSERT_EQ(play.Save(), Ok);
        EXPECT_TRUE(play.Scan().IsOwnGame());
        EXPECT_EQ(NbFiles(), 1) << "it replaces the old save, of which nothing is lost";
    }
    {
        Session old(card);
        ASSERT_TRUE(old.Scan().HoldsGame() && old.Load());
        expectProgress();
        EXPECT_FALSE(MemoryCard().IsAnothersGame(0))
            << "it is this player's save, although the disc lacks some of its missions";
        // Makes the two saves differ: 999'999 in the old disc's file, 1'000'000 in that of the
        // larger one.
        Profile().AddMoney(-1);
        ASSERT_EQ(old.Save(), Ok);
        EXPECT_EQ(NbFiles(), 2) << "replacing the save would lose a mission";
        ASSERT_TRUE(old.Load());
        EXPECT_EQ(Profile().GetMoney(), 999'999);
    }
    Session play(card, "", grown);
    ASSERT_TRUE(play.Load());
    // Also checks for 1'000'000, so the larger disc has loaded its own file and not the newer one
    // beside it.
    expectProgress();
    EXPECT_TRUE(ScriptMgr().GetMission("GUTTER", "MISSION_GOTO1")->IsWon());
}

TEST_F(SavedProgress, OfTwoPlayersIsToldApartEvenIfItIsEqual) {
    Session play(card);
    const auto expectAnothers = [&](bool isAnothers) {
        ASSERT_TRUE(play.Scan().HoldsGame());
        EXPECT_EQ(MemoryCard().IsAnothersGame(0), isAnothers);
        EXPECT_EQ(MemoryCard().HoldsAll(), !isAnothers);
    };
    // Leads to the same values as before but as a new player, so comparing the progress alone
    // couldn't tell the two apart.
    const auto beginAnew = [] {
        ScriptMgr().ResetAdvancement();
        Profile().InitSaveStruct(false);
        PlayAWhile();
    };
    PlayAWhile();
    ASSERT_EQ(play.Save(), Ok);
    expectAnothers(false);
    beginAnew();
    expectAnothers(true);
    // Loading makes the current player the owner of the save.
    ASSERT_TRUE(play.Load());
    expectAnothers(false);

    beginAnew();
    ASSERT_EQ(play.Save(), Ok) << "this replaces the first save";
    expectAnothers(false);
    EXPECT_EQ(NbFiles(), 1);
}

TEST_F(SavedProgress, KeepsTheNoticesThatThePlayerHasntSeenYet) {
    const std::string notices = "UnlockTT 5 LEVEL GUTTER\nUnlockTT 6 MISSION SHED MISSION_COLLECT1\n";
    // The text must belong to one of the rules, because the result of find is used without a
    // check.
    const auto isToBeTold = [](s32 text) {
        const auto& rules = UnlockEvents().GetRules();
        return std::ranges::find(rules, text, &UnlockRule_G::TextId)->JustUnlocked;
    };
    {
        Session play(card, notices);
        Mission().Story.Won = true;
        // The win opens GUTTER, which makes notice 5 due. Notice 6 names a mission whose rule is
        // ALWAYS, and it isn't due after the load.
        ScriptMgr().CheckUnlock(false);
        ASSERT_TRUE(isToBeTold(5));
        ASSERT_EQ(play.Save(), Ok);
    }
    Session play(card, notices);
    ASSERT_TRUE(play.Load());
    EXPECT_TRUE(isToBeTold(5) && !isToBeTold(6));
    UnlockEvents().ResetJustUnlocked();
    // The load opens GUTTER by its rule once more, and that must not bring the notice back.
    ASSERT_TRUE(play.Save() == Ok && play.Load());
    EXPECT_FALSE(isToBeTold(5)) << "a notice is shown once";
}

TEST_F(SavedProgress, OfAnotherDiscIsLeftAlone) {
    // The same level numbers and the same kind of mission as the usual disc. The names are what
    // differs.
    const std::string other = "AddLevel LOFT LOFT 1 102\nAddLevel YARD YARD 1 103\nAddMISSION YARD MISSION_COLLECT1\n";
    {
        Session play(card);
        PlayAWhile();
        ASSERT_EQ(play.Save(), Ok);
    }
    const std::string first = card.Read(OnHost);
    {
        Session play(card, "", other);
        EXPECT_TRUE(play.Scan().foreign && !MemoryCard().GetSlot(0).HoldsGame());
        EXPECT_FALSE(play.Load());
        EXPECT_THAT(play.TakeComplaints(), HasSubstr("other levels"));
        // This disc's save gets a file of its own; the foreign one is compared byte by byte below.
        ASSERT_EQ(play.Save(), Ok);
        EXPECT_TRUE(play.Scan().IsOwnGame());
        EXPECT_EQ(MemoryCard().GetSlot(0).info.points, 0);
    }
    EXPECT_TRUE(card.Read(OnHost) == first);
    Session play(card);
    ASSERT_TRUE(play.Load());
    EXPECT_EQ(Profile().GetMoney(), 1'000'000);
}

/// The oldest saves didn't name their levels.
struct FirstSave : SavedProgress {
    // Turns a normal save into an old one: the names between the end of the progress and the
    // closing bracket become zeros. The checksum is then made anew, or the file would count as
    // damaged.
    void Make(const std::string& levels) {
        Session play(card, "", levels);
        PlayAWhile();
        ASSERT_EQ(play.Save(), Ok);
        old = card.Read(OnHost);
        u8* payload = reinterpret_cast<u8*>(old.data()) + PayloadAt;
        // The low half of the length word, which is enough for a length below 65'536.
        const size_t length = size_t(payload[2]) << 8 | payload[3];
        std::fill(payload + length, payload + 67'579, u8(0));
        const u32 checksum = Name_Z::GetID(payload, 67'580, 0);
        for (s32 i = 0; i < 4; ++i) payload[67'580 + i] = u8(checksum >> (24 - 8 * i));
        card.Write(OnHost, old);
    }

    std::string old;
};

TEST_F(FirstSave, IsLoadedAndStaysBesideTheNewSave) {
    Make(Levels);
    {
        Session larger(card, "AddMISSION GUTTER MISSION_GOTO1");
        // Without names, one more mission on the disc is enough to make the save unreadable.
        EXPECT_TRUE(larger.Scan().foreign);
    }
    Session play(card);
    ASSERT_TRUE(play.Scan().HoldsGame());
    EXPECT_TRUE(MemoryCard().IsAnothersGame(0)) << "nothing has been won in this run";
    ASSERT_TRUE(play.Load());
    EXPECT_TRUE(Mission().IsWon());
    EXPECT_FALSE(MemoryCard().IsAnothersGame(0));
    // Leaves the missions won but begins a new player, so equal wins don't make the save this
    // player's own.
    Profile().InitSaveStruct(false);
    EXPECT_TRUE(MemoryCard().IsAnothersGame(0)) << "another player has won the same";
    ASSERT_TRUE(play.Load());
    Profile().AddMoney(-1);
    ASSERT_EQ(play.Save(), Ok);
    // A save without names is never overwritten here. The new one goes beside it, and the next
    // load takes the new one.
    EXPECT_TRUE(card.Read(OnHost) == old);
    ASSERT_TRUE(play.Load());
    EXPECT_EQ(Profile().GetMoney(), 999'999);
}

TEST_F(FirstSave, OfTheSampleDiscStillLoadsWhenTheDiscGrows) {
    std::string levels;
    const std::pair<const char*, std::vector<const char*>> disc[] = {
        {"MENU02", {}},
        // In the first saves of the sample disc, this level has the mission CHECK1 twice. The program now ignores a
        // second declaration. So SWITCH1 stands in for it: it takes up as much room in the save.
        {"ATTIC", {"SWITCH1", "TUTORIAL1", "COLONY1"}},
        {"SHED", {"COLLECT1", "SWITCH1", "MINIGAME1"}},
        {"STUDY", {"CONTROLPANEL1", "WIRECONNECT1", "SHOOTTARGET1", "SEMAPHORE1", "HEIST1"}},
        {"GARDEN",
         {"COLLECTTRIGGER1", "CONTAINER1", "SWITCH5", "SWITCH6", "TIMECOUNT1", "SWITCH1", "PUSHBUTTON1", "PUSHLIFT1"}},
        {"GUTTER", {"GOTO2"}},
        {"DRAIN", {"RAFT1"}},
        {"RIDGE", {"CHASE1"}},
        {"DREAM", {"DREAM1"}},
        {"REGATTA", {"MULTI_RACE1"}},
        {"SW", {}}};
    for (const auto& [level, missions] : disc) {
        levels += "AddLevel " + std::string(level) + " " + level + " 1 100\n";
        for (const char* mission : missions)
            levels += "AddMISSION " + std::string(level) + " MISSION_" + mission + "\n";
    }
    Make(levels);
    // CELLAR comes first and moves every other level by one place. Unlike the larger disc in the
    // test before, this one still loads its old save.
    Session play(card, "", "AddLevel CELLAR CELLAR 1 100\nAddMISSION CELLAR MISSION_COLLECT1\n" + levels);
    ASSERT_TRUE(play.Load());
    EXPECT_TRUE(Mission().IsWon() && Level("SHED").CollectedBits.Get(499));
    ASSERT_EQ(play.Save(), Ok);
    EXPECT_EQ(NbFiles(), 1);
}

TEST_F(SavedProgress, WithAWrongByteIsRefusedOrReadWithinItsBounds) {
    Session play(card);
    PlayAWhile();
    const Bytes good = Written();
    // Tries each byte of the first 290 and of the last 90 or so, and every 37th in the long
    // stretch between them, to keep the test short.
    for (size_t at = 0; at < good.size(); at += at < 290 || at + 90 > good.size() ? 1 : 37) {
        Bytes bad = good;
        // The second value is for bytes that already are 0x7F, so the copy always differs from the
        // good one.
        bad[at] = bad[at] == 0x7F ? 0xFF : 0x7F;
        // Each round starts from the good state, because the wrong byte of the last round may have
        // been accepted.
        ASSERT_TRUE(Profile().LoadDataFromBuffer(good, false, true));
        const Bytes before = Written();
        // A save cut off at any of these places must be refused, even when it is empty.
        EXPECT_FALSE(Profile().LoadDataFromBuffer(Bytes(good.begin(), good.begin() + s32(at)), false, true));
        if (!Profile().LoadDataFromBuffer(bad, false, true)) {
            // A refused load must leave everything as it was. An accepted one may differ, but only
            // within the ranges checked below.
            ASSERT_TRUE(Written() == before) << at;
        }
        ASSERT_LE(ScriptMgr().PlayerSave.HealthMax, PlayerSaveStruct_G::MostHealth);
        ASSERT_LE(Profile().GetDifficulty(), Difficulty::Nightmare);
    }
    play.TakeComplaints();
}

TEST_F(SavedProgress, IsSavedInPartOnlyOverAWholeSave) {
    {
        Session first(card);
        ASSERT_EQ(first.Save(), Ok);
    }
    Session play(card);
    const std::string good = card.Read(OnHost);
    // The card holds a whole save, but this run hasn't loaded it yet, so there is nothing that a
    // part could be added to.
    EXPECT_NE(play.Save(SaveKind::Shop), Ok);
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("whole save"));
    EXPECT_TRUE(card.Read(OnHost) == good);

    const struct {
        SaveKind kind;
        bool shop, scores, settings;
    } cases[] = {{SaveKind::Shop, true, false, false},
                 {SaveKind::Scores, false, true, false},
                 {SaveKind::Settings, false, false, true},
                 {SaveKind::ShopScoresSettings, true, true, true}};
    for (const auto& [kind, shop, scores, settings] : cases) {
        // Each case starts from the same save without money, times or changed settings. What
        // appears after the load can only come from the part that was saved.
        card.Write(OnHost, good);
        ASSERT_TRUE(play.Load());
        PlayAWhile();
        ASSERT_EQ(play.Save(kind), Ok);
        ASSERT_TRUE(play.Load());
        EXPECT_EQ(Profile().GetMoney() > 0, shop);
        EXPECT_EQ(Mission().BestTimes[0] > 0, scores);
        EXPECT_EQ(Profile().GetInvertY(), settings);
        EXPECT_FALSE(Mission().IsWon());
    }

    const Bytes earlier = Written();
    Profile().AddMoney(5);
    Mission().Story.Won = true;
    // With false as the last argument the missions go back but the money stays. The other direct
    // calls in these tests pass true.
    ASSERT_TRUE(Profile().LoadDataFromBuffer(earlier, false, false));
    EXPECT_FALSE(Mission().IsWon());
    EXPECT_EQ(Profile().GetMoney(), 1'000'005) << "returning to earlier progress doesn't change the money";
}

TEST_F(SavedProgress, ThatCantBeSavedIsNeverReportedAsSaved) {
    Session play(card);
    ASSERT_EQ(play.Save(), Ok);
    const std::string good = card.Read(OnHost);

    // The load is started but not awaited, so the save below meets a busy card.
    ASSERT_TRUE(MemoryCard().LoadGame(0));
    EXPECT_NE(play.Save(), Ok) << "while a load runs";
    EXPECT_FALSE(MemoryCard().IsLoadCorrupt());

    // 2048 positions of 32 bytes are 65'536 bytes, too much for one save together with the rest.
    for (s32 i = 0; i < 2048; ++i) Level("SHED").AgentPositions.Add({Name_Z("GLOW1"), VEC3F_NULL, QUAT_NULL});
    EXPECT_NE(play.Save(), Ok) << "too large";
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("sauvegarde"));
    Level("SHED").AgentPositions.Flush();

    failCardCall(0, "write", 1, CardResult::IoError);
    ASSERT_TRUE(MemoryCard().SaveGame(0));
    // Reads the directory in each frame while the failing save runs. Those reads must not replace
    // the result that the save reports.
    for (s32 frame = 0; frame < 8; ++frame, play.Frame()) MemoryCard().GetInfoDirectory();
    EXPECT_EQ(play.Await(&MemoryCardManager_C::GetSaveSync), IoError) << "also when the card is read meanwhile";
    EXPECT_TRUE(card.Read(OnHost) == good);
}

TEST_F(SavedProgress, SlotsAreCreatedBlankedAndDeletedAndANewCardIsReadAfterAMoment) {
    Session play(card);
    PlayAWhile();
    ASSERT_TRUE(MemoryCard().CreateGame(2));
    ASSERT_EQ(play.Await(&MemoryCardManager_C::GetSaveSync), Ok);
    // Creating a game also resets the progress in memory: no wins, no money and the music volume
    // back at 8.
    EXPECT_TRUE(!Mission().IsWon() && Profile().GetMoney() == 0 && Profile().GetConfig().musicVolume == 8);
    ASSERT_EQ(play.Save(SaveKind::Blank, 3), Ok);
    EXPECT_TRUE(play.Scan(2).HoldsGame());
    EXPECT_TRUE(MemoryCard().GetSlot(3).valid && MemoryCard().GetSlot(3).blank);

    ASSERT_TRUE(MemoryCard().DeleteGame(3));
    ASSERT_EQ(play.Await(&MemoryCardManager_C::GetSaveSync), Ok);
    pullCard(0);
    play.Frames(2);
    EXPECT_EQ(MemoryCard().GetInfoDirectory(), NoCard);
    insertCard(0, card.path);
    const f32 start = GetAbsoluteTime();
    // The card isn't ready in the frame in which it is inserted, so the slots are asked for again
    // in each frame, for about 0.29 seconds.
    ASSERT_TRUE(play.Until([] { return MemoryCard().GetInfoDirectory() == Ok; }));
    EXPECT_NEAR(GetAbsoluteTime() - start, 0.29f, 0.05f);
    EXPECT_TRUE(MemoryCard().GetSlot(2).HoldsGame() && MemoryCard().GetSlot(3).free);

    ASSERT_TRUE(MemoryCard().FormatMC(true));
    ASSERT_EQ(play.Await(&MemoryCardManager_C::GetSaveSync), Ok);
    // Reports success although it writes nothing: the slots are still free in the scan that
    // follows.
    EXPECT_TRUE(MemoryCard().FakeSave(SaveKind::Whole));
    EXPECT_TRUE(play.Scan(2).free && MemoryCard().GetSlot(0).free);
}

TEST_F(SavedProgress, SettingsStayInRangeAndReachTheSound) {
    Session play(card);
    // Both values are out of range and are moved to the nearest end: full volume and 0.
    Profile().SetSfxVolume(17);
    Profile().SetMusicVolume(-12);
    EXPECT_EQ(gData.SoundMgr->GetSfxVol(), 1);
    EXPECT_EQ(Profile().GetConfig().musicVolume, 0);
    Profile().SetFadeVolume(0.25f);
    // The fade scales the volume set above: 1 times 0.25.
    EXPECT_EQ(gData.SoundMgr->GetSfxVol(), 0.25f);
    EXPECT_EQ(gData.SoundMgr->GetDlgVol(), 0.5f);

    // The command is accepted but doesn't make the picture wide; PlayAWhile does that by writing
    // the ratio with a slash.
    EXPECT_TRUE(Do("SetDefaultRatio 16:9"));
    EXPECT_LT(Renderer_Z::GetScreenRatio(), 1.4f);
    // The disc defines only language 1, so that one stays in use.
    Profile().SetCurrentLanguage(5);
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("Language not found"));
    EXPECT_EQ(Profile().GetCurrentLanguage(), 1);

    EXPECT_TRUE(Do("AddMISSION GUTTER MISSION_GOTO1; ForceUnLock MISSION GUTTER MISSION_GOTO1"));
    EXPECT_TRUE(ScriptMgr().GetMission("GUTTER", "MISSION_GOTO1")->IsOpened()) << "although no rule names it";
}

} // namespace
