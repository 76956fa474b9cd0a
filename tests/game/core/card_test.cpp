// The engine's save service, with a folder as the memory card.
#include "CardImage_Z.h"
#include "FullDisk.h"
#include "Play.h"
#include "SaveGame_Z.h"
#include "SavePictureWriter.h"
#include "card_folder.h"
#include "console_os.h"
#include "worker_threads.h"
#include <atomic>
#include <gmock/gmock.h>
#include <thread>

namespace {

using enum SaveResult;
using Bytes = std::vector<u8>;
using testing::HasSubstr;
namespace fs = std::filesystem;

constexpr size_t PayloadSize = 67'584;
constexpr char Name[] = "Save Game 1", OnHost[] = "NIBA00-Save Game 1.save";
constexpr s32 StepsOfASave = 5;

// i * 7 alone repeats every 256 bytes. Adding i / 256 makes neighbouring stretches differ, so data
// that lands 256 bytes too early or too late doesn't compare equal. Buffers with seeds 1 and 2
// differ in every byte.
Bytes Pattern(u8 seed, size_t size = PayloadSize) {
    Bytes bytes(size);
    for (size_t i = 0; i < size; ++i) bytes[i] = u8(i * 7 + i / 256 + seed);
    return bytes;
}
Bytes AsBytes(const std::string& text) { return {text.begin(), text.end()}; }

const std::string Banner = std::string(32, '?') + std::string(6144, 'B');
IconTexture Direct(char texel) { return {.texels = std::string(2048, texel)}; }
IconTexture Indexed(char texel, char color) {
    return {.format = IconTexture::C8, .texels = std::string(1024, texel), .palette = std::string(512, color)};
}

struct CardDisc : TemporaryFolder {
    explicit CardDisc(const std::string& banner) {
        Write("USER.TSC", "");
        Write("OPENING.BNR", banner);
        Write("ICON.TPL", WriteIconFile({Direct('I')}).GetBytes());
    }
};

// The order of the bases matters: CardDisc has to write the disc's files before Play starts on
// that folder. The card is a different folder, which the caller owns, so a second CardPlay can
// find what the first one saved.
struct CardPlay : CardDisc, Play {
    explicit CardPlay(const fs::path& folder, const std::string& banner = Banner) : CardDisc(banner), Play(path) {
        insertCard(0, folder);
        Frames(4);
    }

    // Drives an operation to its end: deliver completions, let the service go on, ask for the
    // state. `state` starts as Running to enter the loop, and the limit of 20 steps turns an
    // operation that hangs into a failed test. It also serves after FormatCard, whose result
    // CardSync reports too.
    SaveResult Outcome() {
        SaveState state = SaveState::Running;
        SaveResult result = Ok;
        for (s32 step = 0; step < 20 && state == SaveState::Running; ++step) {
            runCompletions();
            card.Update(0);
            card.CardSync(state, result);
        }
        EXPECT_EQ(state, SaveState::Done);
        EXPECT_FALSE(card.IsBusy());
        return result;
    }
    SaveResult Save(const Bytes& bytes, const char* name = Name) {
        card.SaveFileA(name, bytes);
        return Outcome();
    }
    /// Loads the save. Empty when that fails.
    Bytes Load() {
        Bytes bytes(PayloadSize);
        card.LoadFileA(Name, bytes);
        return Outcome() == Ok ? bytes : Bytes();
    }
    std::vector<std::string> Directory() {
        FileInfo_Z entries[3];
        std::vector<std::string> names;
        EXPECT_EQ(card.GetDirectory(entries), Ok);
        for (const FileInfo_Z& entry : entries)
            if (!entry.name.IsEmpty()) names.emplace_back(entry.name);
        return names;
    }

    SaveGame_Z& card = *gData.SavingMgr;
};

struct Card : testing::Test {
    TemporaryFolder folder;
    const Bytes old = Pattern(1), fresh = Pattern(2);
};

TEST_F(Card, ASaveIsStoredBehindItsPicturesAndLoadsInTheNextRun) {
    {
        CardPlay play(folder.path);
        play.card.SetTitleName("Nib");
        play.card.SetFileComment("1 - Ada");
        ASSERT_EQ(play.Save(fresh), Ok);

        SaveState state = SaveState::Done;
        SaveResult result;
        play.card.CardSync(state, result);
        EXPECT_EQ(state, SaveState::Done) << "the end is reported twice";
        play.card.CardSync(state, result);
        EXPECT_EQ(state, SaveState::Idle);
        // Free space is counted in KiB. The save takes 80 of them, because its 64 + 6144 + 2048 +
        // 67,584 = 75,840 bytes are rounded up to ten blocks of 8192.
        EXPECT_EQ(play.card.GetCardFreeSpace(), 16'384 - 80);
    }
    std::string expected = "Nib" + std::string(29, ' ') + "1 - Ada";
    expected.resize(64);
    expected += std::string(6144, 'B') + std::string(2048, 'I') + std::string(fresh.begin(), fresh.end());
    expected.resize(81'920);
    EXPECT_TRUE(folder.Read(OnHost) == expected);

    CardPlay play(folder.path);
    EXPECT_TRUE(play.Load() == fresh);
    EXPECT_EQ(play.complaints, "");
}

TEST_F(Card, ACardThatIsPulledDuringASaveKeepsTheOldSave) {
    CardPlay play(folder.path);
    ASSERT_EQ(play.Save(old), Ok);
    // The card is pulled after at most four of the five steps. Without `backAtOnce` an Update sees
    // the empty slot; with it the card is back before the next Update, so the interruption has to
    // be noticed although the slot is full again.
    for (const bool backAtOnce : {false, true})
        for (s32 steps = backAtOnce; steps < StepsOfASave; ++steps) {
            SCOPED_TRACE(steps);
            ASSERT_EQ(play.card.SaveFileA(Name, fresh), Ok);
            for (s32 i = 0; i < steps; ++i) runCompletions();
            pullCard(0);
            if (!backAtOnce) play.card.Update(0);
            insertCard(0, folder.path);
            EXPECT_EQ(play.Outcome(), NoCard);
            EXPECT_TRUE(play.Load() == old);
        }
}

TEST_F(Card, AFailedSaveKeepsTheOldOneWhicheverCallFails) {
    CardPlay play(folder.path);
    s32 failures = 0;
    for (const bool async : {true, false})
        for (const CardResult fault : {CardResult::IoError, CardResult::Busy, CardResult::NoFile})
            for (u32 call = 1; call <= 9; ++call) {
                SCOPED_TRACE(testing::Message() << async << " call " << call << " " << CardResultNames[u8(fault)]);
                ASSERT_EQ(play.card.SaveFile(Name, old), Ok);
                failCardCall(0, "any", call, fault);
                const bool saved = (async ? play.Save(fresh) : play.card.SaveFile(Name, fresh)) == Ok;
                failures += !saved;
                insertCard(0, folder.path);
                EXPECT_TRUE(play.Load() == (saved ? fresh : old));
            }
    // Calls 1 to 9 go past the last call of both kinds. Where the fault comes too late the save
    // succeeds, so the count shows how many calls there are: 8 for one kind and 7 for the other,
    // with three faults each, make 45.
    EXPECT_EQ(failures, 3 * (8 + 7)) << "each call of both kinds of saving has failed once";
    EXPECT_THAT(play.Directory(), testing::ElementsAre(Name));
}

TEST_F(Card, AResetWaitsForTheSave) {
    {
        CardPlay play(folder.path);
        play.card.SaveFileA(Name, fresh);
        pressResetButton();
        // This is one of the five steps, so the save is still under way when the button is
        // released, and it has to be finished before the game ends.
        runCompletions();
        releaseResetButton();
        ASSERT_FALSE(play.Frames(3));
    }
    EXPECT_TRUE(CardPlay(folder.path).Load() == fresh);
}

TEST_F(Card, AStoreThatIsKilledLeavesASaveAndAStatusThatMatch) {
    CardFolder card{.path = folder.path, .files = {}};
    CardStatus before{"A/%b", "GAME", "00", 0, {.iconAddress = 1}}, after = before;
    after.pictures.iconAddress = 2;
    // Stored once only to get the exact bytes of the new files. The moments below put them
    // together as a store would leave them if it stopped there.
    ASSERT_EQ(card.store(after, fresh), CardResult::Ready);
    // In the host's file name the / and % of the save's name are written as %2F and %25. A scan
    // has to turn them back.
    const std::string stem = "GAME00-A%2F%25b", bytes = folder.Read(stem + ".save"),
                      status = folder.Read(stem + ".status");

    // The new files are written beside the old ones, and the save counts as new from the moment
    // its `.save` is replaced. In the last case the old `.status` is still there, but the finished
    // `.status.new` has to be used, or the new bytes would be read with the old icon address.
    const struct {
        std::vector<std::pair<std::string, std::string>> written;
        bool isNew;
    } moments[] = {{{{".save.new", bytes.substr(0, 100)}}, false},
                   {{{".save.new", bytes}, {".status.new", status.substr(0, 20)}}, false},
                   {{{".save.new", bytes}, {".status.new", status}}, false},
                   {{{".save", bytes}, {".status.new", status}}, true}};
    for (const auto& [written, isNew] : moments) {
        ASSERT_EQ(card.store(before, old), CardResult::Ready);
        EXPECT_EQ(std::distance(fs::directory_iterator(folder.path), {}), 2) << "files that were left over are deleted";
        for (const auto& [ending, content] : written) folder.Write(stem + ending, content);
        ASSERT_TRUE(card.scan());
        ASSERT_EQ(card.files.size(), 1u);
        Bytes read(PayloadSize);
        ASSERT_TRUE(card.read(card.files[0], read));
        EXPECT_TRUE(read == (isNew ? fresh : old));
        EXPECT_EQ(card.files[0].pictures.iconAddress, isNew ? 2u : 1u);
        EXPECT_STREQ(card.files[0].name, before.name);
    }
}

TEST_F(Card, SymbolicLinksInItsFolderAreNotFollowed) {
    const TemporaryFolder elsewhere;
    elsewhere.Write("letter", "Dear Nib");
    CardFolder card{.path = folder.path, .files = {}};
    const CardStatus file{"A", "GAME", "00", u32(old.size()), {.iconAddress = 1}};
    ASSERT_EQ(card.store(file, old), CardResult::Ready);
    for (const char* ending : {".save.new", ".status.new"}) {
        for (const char* name : {"letter", "nothing"}) {
            // Creating a link throws if the name is taken, so the second round also shows that the
            // store has removed the first link. The target `nothing` doesn't exist: writing
            // through that link would create it.
            fs::create_symlink(elsewhere.path / name, folder.path / (std::string("GAME00-A") + ending));
            ASSERT_TRUE(card.scan());
            EXPECT_EQ(card.files.at(0).pictures.iconAddress, 1u);
            EXPECT_EQ(card.store(file, fresh), CardResult::Ready);
        }
    }
    EXPECT_EQ(card.format(), CardResult::Ready);
    EXPECT_EQ(elsewhere.Read("letter"), "Dear Nib");
    EXPECT_FALSE(fs::exists(elsewhere.path / "nothing"));
}

TEST_F(Card, TwoProgramsMaySaveAtOnce) {
    constexpr s32 Times = 200;
    std::atomic<s32> refused = 0, torn = 0;
    // Each thread has its own CardFolder, like a separate program, so the two meet only in the
    // files. Reading the other's save is fine, since either may have stored last. A failed read or
    // a mixture of both counts as torn.
    const auto saveOften = [&](const Bytes& bytes) {
        CardFolder card{.path = folder.path, .files = {}};
        const CardStatus file{"A", "GAME", "00", u32(bytes.size()), {}};
        Bytes read(PayloadSize);
        for (s32 i = 0; i < Times; ++i) {
            refused += card.store(file, bytes) != CardResult::Ready;
            torn += !card.read(file, read) || (read != old && read != fresh);
        }
    };
    std::thread other(saveOften, old);
    saveOften(fresh);
    other.join();
    EXPECT_EQ(refused, 0);
    EXPECT_EQ(torn, 0);
}

TEST_F(Card, AFullCardCanStillReplaceASave) {
    CardPlay play(folder.path);
    ASSERT_EQ(play.Save(old), Ok);
    fillCard(0);
    EXPECT_EQ(play.Save(fresh, "Save Game 2"), NoSpace);
    // A replacement may use the blocks of the old save, but this one needs more of them: 18
    // instead of 10.
    EXPECT_EQ(play.Save(Pattern(3, 2 * PayloadSize)), NoSpace);
    EXPECT_TRUE(play.Load() == old);
    EXPECT_EQ(play.Save(fresh), Ok);
    EXPECT_TRUE(play.Load() == fresh);
}

TEST_F(Card, FilesOfOtherGamesTakeEntriesButAreNotListed) {
    CardPlay play(folder.path);
    for (const char* name : {"D", "C", "B", "A"}) ASSERT_EQ(play.Save(Bytes(1), name), Ok);
    // These take the rest of the entries. The first is called "Save Game 1", like the save that is
    // asked for below, so a lookup has to compare the game's code as well as the name.
    for (s32 i = 4; i < CardMaxFiles; ++i) folder.Write("ELSE01-Save Game " + std::to_string(i - 3) + ".save", "x");
    EXPECT_THAT(play.Directory(), testing::ElementsAre("A", "B", "C"));
    EXPECT_EQ(play.card.QueryFile(Name), NoFile);
    EXPECT_EQ(play.card.GetCardFreeSpace(), 0);
    EXPECT_EQ(play.Save(fresh), NoSpace);

    EXPECT_EQ(play.card.DelFile("A"), Ok);
    EXPECT_EQ(play.card.DelFile("A"), NoFile);
    for (s32 again = 0; again < 2; ++again) {
        play.card.DelFileA("B");
        EXPECT_EQ(play.Outcome(), Ok);
    }
    EXPECT_THAT(play.Directory(), testing::ElementsAre("C", "D"));
    EXPECT_EQ(play.Save(fresh), Ok);
}

TEST_F(Card, ABrokenCardNeedsAFormatWhichKeepsOtherFilesInTheFolder) {
    CardPlay play(folder.path);
    folder.Write("letter.save", "Dear Nib");
    for (const bool async : {true, false}) {
        ASSERT_EQ(play.Save(old), Ok);
        // Two ways to break a card: a fault that is set directly, or a card.txt with a sector size
        // of 0. The cast gives both branches of the conditional the type void.
        async ? setCardFault(0, CardResult::Encoding) : void(folder.Write("card.txt", "sector-size 0"));
        EXPECT_EQ(play.Save(fresh), Broken);
        EXPECT_EQ(play.card.GetCardStatus(), Broken);
        EXPECT_EQ(play.card.UnFormatCard(), Broken);
        async ? play.card.FormatCardA() : play.card.FormatCard();
        EXPECT_EQ(play.Outcome(), Ok);
        EXPECT_EQ(play.card.GetCardStatus(), Ok);
        EXPECT_TRUE(play.Directory().empty());
    }
    EXPECT_EQ(folder.Read("letter.save"), "Dear Nib");

    setCardFault(0, CardResult::WrongDevice);
    keepCardBusy(0, 3);
    EXPECT_EQ(play.Save(fresh), WrongDevice);
    EXPECT_EQ(play.card.GetCardStatus(), WrongDevice);
}

TEST_F(Card, AHostWithoutRoomCountsAsAFullCard) {
    CardPlay play(folder.path);
    ASSERT_EQ(play.Save(old), Ok);
    {
        const FullDisk full(PayloadSize / 2);
        EXPECT_EQ(play.Save(fresh), NoSpace);
        EXPECT_EQ(play.card.SaveFile(Name, fresh), NoSpace);
    }
    EXPECT_THAT(play.complaints, HasSubstr("can't be written"));
    EXPECT_TRUE(play.Load() == old);
}

TEST_F(Card, AFolderThatCantBeWrittenIsReported) {
    folder.Write("file", "");
    CardPlay play(folder.path / "file" / "card");
    EXPECT_EQ(play.Save(fresh), IoError);
    EXPECT_THAT(play.complaints, HasSubstr("can't be written"));
}

TEST_F(Card, ADamagedFileIsReadWithinItsBoundsOrNotAtAll) {
    CardPlay play(folder.path);
    ASSERT_EQ(play.Save(old), Ok);
    const std::string status = "NIBA00-Save Game 1.status";
    Bytes bytes = fresh;
    // With this address a sum in 32 bits wraps: 4,294,900,000 + 67,584 becomes 288, which would
    // seem to lie within the file. The load has to be refused all the same.
    folder.Write(status, "comment-address 0 icon-address 4294900000 banner-format 2 icon-formats 2 icon-speeds 3");
    EXPECT_EQ(play.card.LoadFile(Name, bytes), WrongSize);
    fs::resize_file(folder.path / status, 2'000'000'000);
    EXPECT_TRUE(play.Load() == old) << "a status file of this size is ignored";
    fs::remove(folder.path / status);
    EXPECT_TRUE(play.Load() == old) << "the save loads without its status file";
    // Nine blocks remain. The data starts at 64 + 6144 + 2048 = 8256 and would end at 75,840,
    // which is past these 73,728 bytes.
    fs::resize_file(folder.path / OnHost, 73'728);
    EXPECT_EQ(play.card.LoadFileA(Name, bytes), WrongSize);
    EXPECT_TRUE(bytes == fresh);
}

TEST_F(Card, NothingIsSavedWhenTheDiscLacksThePictures) {
    CardPlay play(folder.path, Banner.substr(0, 6000));
    EXPECT_THAT(play.complaints, HasSubstr("opening.bnr"));
    EXPECT_EQ(play.card.SaveFileA(Name, fresh), NoPictures);
    EXPECT_EQ(play.card.SaveFile(Name, fresh), NoPictures);
    EXPECT_FALSE(play.card.IsBusy());
}

TEST(CardImage, HoldsTheFramesThatCanBeAnIconAndOnePalette) {
    // Twice as wide as an icon, so it has to be skipped without leaving a gap in the formats,
    // speeds or texels.
    const IconTexture large{.width = 64, .texels = std::string(4096, 'L')};
    const Bytes banner = AsBytes(Banner);
    const Bytes icons = AsBytes(WriteIconFile({Indexed('a', 'P'), large, Direct('b'), Indexed('c', 'Q')}).GetBytes());
    CardImage_Z image;
    ASSERT_TRUE(image.SetPictures(banner, icons));
    // Two bits for each icon, with the first icon in the lowest: 01 for an indexed one, 10 for
    // direct color.
    EXPECT_EQ(image.Describe().iconFormats, 0b01'10'01);
    EXPECT_EQ(image.Describe().iconSpeeds, 0b11'11'11);

    // One palette serves all indexed icons. It is that of the first one, P, and Q is dropped.
    const std::string title(32, 'T'), pictures = std::string(6144, 'B') + std::string(1024, 'a') +
                                                 std::string(2048, 'b') + std::string(1024, 'c') +
                                                 std::string(512, 'P');
    // Filled with 0xFF so that the comparison also shows that Compose clears the rest of the file.
    // The title may use all its 32 bytes without a closing zero, while the comment is cut to 31
    // and keeps one.
    Bytes file(16'384, 0xFF), expected = AsBytes(title + std::string(31, 'c') + '\0' + pictures + "data");
    expected.resize(file.size());
    image.Compose(MakeCardComment((title + "!").c_str(), std::string(40, 'c').c_str()), AsBytes("data"), file);
    EXPECT_TRUE(file == expected);

    // 16,384 - 64 - 10,752 = 5568. A payload of 5567 bytes fits into two blocks, but one that
    // would fill them exactly gets a third.
    const u32 room = u32(16'384 - 64 - pictures.size());
    EXPECT_EQ(image.GetFileSize(room - 1, 8192), 16'384u);
    EXPECT_EQ(image.GetFileSize(room, 8192), 24'576u);

    const Bytes many = AsBytes(WriteIconFile(std::vector(9, Direct('b'))).GetBytes());
    ASSERT_TRUE(image.SetPictures(banner, many));
    EXPECT_EQ(image.Describe().dataOffset(), 64u + 6144 + 8 * 2048);
}

TEST(CardImage, ATruncatedIconIsRefused) {
    const Bytes banner = AsBytes(Banner), icons = AsBytes(WriteIconFile({Indexed('a', 'P')}).GetBytes());
    for (size_t size = 0; size < icons.size(); size += 13) {
        std::string log, complaints;
        // The reports go to two local strings, so the capture has to end before they go out of
        // scope at the end of the round.
        captureReports(&log, &complaints);
        EXPECT_FALSE(CardImage_Z().SetPictures(banner, Bytes(icons.begin(), icons.begin() + s32(size)))) << size;
        captureReports(nullptr);
        EXPECT_THAT(complaints, HasSubstr("Icon.tpl"));
    }
}

} // namespace
