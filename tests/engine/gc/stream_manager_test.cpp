/*
 * Checks the service that opens and reads files over several frames while the game goes on. A
 * Reader passes itself to Open(), is told the result through Opened(), asks for its bytes there
 * and is told through Readed() when they have come. Frame() waits for a retrace and runs Update(),
 * after which a test looks at `heard` and `bytes`. A reader and its buffer must stay in place
 * until its read has ended or Close() has been called for it.
 */
#include "StreamManager_Z.h"
#include "TestDisc.h"
#include "TestHeap.h"
#include "worker_threads.h"
#include <gmock/gmock.h>
#include <memory>

namespace {

using testing::ElementsAre;
using testing::IsEmpty;

/// Bytes that differ from place to place, so that a piece in the wrong place is noticed.
std::string Landscape(u32 size) {
    std::string bytes(size, 0);
    // The shifted terms keep the pattern from repeating every 256 bytes: place 0 holds 0, but
    // place 0x100 holds 1.
    for (u32 i = 0; i < size; ++i) bytes[i] = char(i ^ i >> 8 ^ i >> 16);
    return bytes;
}

// Reaches into a third megabyte, so a read of the whole file can be interrupted with some of it
// done and some still to come.
constexpr u32 AtticSize = 2'500'000;

/// Records what it hears, and reads a part of the file as soon as it is open.
struct Reader : BaseStream_Z {
    // The size of `bytes` is also the length of the read, and the question marks show which places
    // were not written.
    Reader(StreamManager_Z& newService, s32 size, s32 newOffset = 0)
        : service(newService), bytes(u32(size), '?'), offset(newOffset) {}

    void Opened(s32 error, s32 size) override {
        heard.push_back(error ? "missing" : "opened " + std::to_string(size));
        if (!error) Read();
    }
    void Readed(s32 error, s32 size, s32 value) override {
        heard.push_back((error ? "failed " : "read ") + std::to_string(size));
    }
    // Passes its own address, so a copy of a reader asks and hears for itself, with its own
    // buffer.
    void Read() { EXPECT_TRUE(service.Read(bytes.data(), offset, s32(bytes.size()), this)); }

    StreamManager_Z& service;
    std::string bytes;
    s32 offset;
    std::vector<std::string> heard;
};

class FileService : public testing::Test {
protected:
    FileService() { EXPECT_TRUE(service->Init()); }

    void Frame() {
        waitForRetrace();
        service->Update(0.02f);
    }
    void Frames(s32 count) {
        while (count-- > 0) Frame();
    }

    TestHeap heap;
    const std::string attic = Landscape(AtticSize);
    TestDisc disc{{{"WORLD/ATTIC.DGC", attic}, {"NOTE.TSC", "Don't wake the cat"}, {"EMPTY.TSC", ""}}};
    // Declared last and so destroyed first, while the disc and the heap it works with still exist.
    std::unique_ptr<StreamManager_Z> service{new StreamManager_Z};
};

TEST_F(FileService, AFileIsOpenedOnOneFrameAndReadOnTheNext) {
    // Offset 6 is the w of "wake", and 8 bytes from there end just before the space in front of
    // "cat".
    Reader reader(*service, 8, 6);
    ASSERT_TRUE(service->Open("note.tsc", &reader));
    Frame();
    EXPECT_THAT(reader.heard, ElementsAre("opened 18"));
    Frame();
    EXPECT_THAT(reader.heard, ElementsAre("opened 18", "read 8"));
    EXPECT_EQ(reader.bytes, "wake the");
}

TEST_F(FileService, AReadPastTheEndSaysHowMuchThereWas) {
    Reader tail(*service, 100, 15), beyond(*service, 4, 50), nothing(*service, 4);
    service->Open("NOTE.TSC", &tail);
    Frames(2);
    EXPECT_EQ(tail.bytes, "cat" + std::string(97, '?'));
    // A file can't be opened again while it is open, so `tail` has to let go of it before `beyond`
    // asks for it.
    service->Close(&tail, true);
    service->Open("NOTE.TSC", &beyond);
    service->Open("EMPTY.TSC", &nothing);
    Frames(2);
    // Reading less than was asked for isn't an error: 3 of 100 bytes, none from beyond the end and
    // none from an empty file are reported as plain reads.
    EXPECT_THAT(tail.heard, ElementsAre("opened 18", "read 3"));
    EXPECT_THAT(beyond.heard, ElementsAre("opened 18", "read 0"));
    EXPECT_THAT(nothing.heard, ElementsAre("opened 0", "read 0"));
}

TEST_F(FileService, AMissingFileIsReportedToItsRequesterAndDelaysNobody) {
    Reader lost(*service, 8), reader(*service, 5);
    service->Open("MUSIC/LOST.SGC", &lost);
    service->Open("NOTE.TSC", &reader);
    Frames(2);
    EXPECT_THAT(lost.heard, ElementsAre("missing"));
    EXPECT_FALSE(lost.IsRequesting());
    EXPECT_THAT(reader.heard, ElementsAre("opened 18", "read 5"));
    // A missing file is a matter for its requester alone. The service's own error is kept for
    // trouble with the disc, which holds up everybody until Retry().
    EXPECT_EQ(service->GetError(), DiscOk);
    EXPECT_TRUE(service->Open("MUSIC/LOST.SGC", &lost)) << "its place is free again";
}

TEST_F(FileService, AReadGoesOnWhereTheOpenCoverInterruptedIt) {
    setDriveDelay(10); // retraces per megabyte
    Reader reader(*service, AtticSize);
    service->Open("WORLD\\ATTIC.DGC", &reader);
    Frames(15);
    ASSERT_THAT(reader.heard, ElementsAre("opened 2500000"));
    // At 10 retraces per megabyte, 15 frames end within the second one. The byte expected here is
    // 0x10, which can't be mistaken for the question mark the buffer was filled with.
    ASSERT_EQ(reader.bytes[0x100000], attic[0x100000]) << "the second megabyte is under way";

    setDriveFault(DriveStatus::CoverOpen);
    Frames(5);
    EXPECT_EQ(service->GetError(), DiscCoverOpen);
    // A retry covers one attempt. It finds the cover open, and the error stands until the next
    // call.
    service->Retry();
    Frames(5);
    EXPECT_EQ(service->GetError(), DiscCoverOpen) << "one retry, and it's still open";

    setDriveFault(DriveStatus::Ready);
    Reader other(*service, 5);
    service->Open("NOTE.TSC", &other);
    Frames(5);
    EXPECT_THAT(other.heard, IsEmpty()) << "nobody is served before a retry";

    service->Retry();
    // The whole file takes about 24 retraces at this speed, so 40 frames are enough. The reader
    // must not hear "opened" again, as its read is continued and not started over.
    Frames(40);
    EXPECT_EQ(service->GetError(), DiscOk);
    EXPECT_THAT(reader.heard, ElementsAre("opened 2500000", "read 2500000"));
    EXPECT_TRUE(reader.bytes == attic);
    EXPECT_THAT(other.heard, ElementsAre("opened 18", "read 5"));
}

TEST_F(FileService, ADiscThatCantBeReadOrRefusesIsTriedAgain) {
    // Both kinds of failure must end the same way: the error stays until Retry(), and then the
    // request is served without being made again.
    for (auto* spoil : {failNextReads, refuseNextReads}) {
        spoil(1);
        Reader reader(*service, 5);
        service->Open("NOTE.TSC", &reader);
        Frames(3);
        EXPECT_EQ(service->GetError(), DiscRetry);
        service->Retry();
        Frames(3);
        EXPECT_THAT(reader.heard, ElementsAre("opened 18", "read 5"));
        // Frees the name for the next round and ends the service's use of a reader that is about
        // to be destroyed.
        service->Close(&reader, true);
    }
}

TEST_F(FileService, AClosedRequesterHearsNothingAndItsBufferIsLeftAlone) {
    setDriveDelay(10);
    auto reader = std::make_unique<Reader>(*service, AtticSize);
    service->Open("WORLD\\ATTIC.DGC", reader.get());
    Frames(15);
    service->Close(reader.get(), true);
    EXPECT_THAT(reader->heard, ElementsAre("opened 2500000"));
    // If the service still wrote to the reader or called it, that would now be a use after free.
    reader.reset();

    Reader next(*service, 5);
    EXPECT_TRUE(service->Open("WORLD\\ATTIC.DGC", &next)) << "the same file can be asked for at once";
    Frames(40);
    EXPECT_THAT(next.heard, ElementsAre("opened 2500000", "read 5"));
    EXPECT_EQ(next.bytes, attic.substr(0, 5));
}

TEST_F(FileService, ACopySharesTheFileAndEndsOnlyItsOwnReads) {
    Reader bank(*service, 5);
    service->Open("NOTE.TSC", &bank);
    Frames(2);
    // The copies take over `heard` with its two entries, so a third entry means that the copy's
    // own read was reported.
    Reader sound = bank, silenced = bank;
    sound.Read();
    silenced.Read();
    // With false, Close() ends the reads of this copy and leaves the file open for the others; the
    // tests pass true for the reader that opened it.
    service->Close(&silenced, false);
    Frame();
    EXPECT_EQ(sound.heard.back(), "read 5");
    EXPECT_EQ(sound.heard.size(), 3u);
    EXPECT_EQ(silenced.heard.size(), 2u);
    EXPECT_TRUE(bank.IsRequesting());
}

TEST_F(FileService, AFileIsOpenOnceAndThirtyTwoAreTheMost) {
    std::vector<std::unique_ptr<Reader>> readers;
    for (s32 i = 0; i < StreamManager_Z::MaxOpen + 1; ++i) readers.emplace_back(new Reader(*service, 1));
    ASSERT_TRUE(service->Open("NOTE.TSC", readers[0].get()));
    EXPECT_FALSE(service->Open("Note.tsc", readers[1].get()));
    // Together with NOTE.TSC these take up MaxOpen places. The names aren't on the disc, so two
    // frames later their places are free again.
    for (s32 i = 1; i < StreamManager_Z::MaxOpen; ++i)
        ASSERT_TRUE(service->Open(("LOST" + std::to_string(i)).c_str(), readers[u32(i)].get()));
    EXPECT_FALSE(service->Open("ONE.MORE", readers.back().get()));
    Frames(2);
    EXPECT_TRUE(service->Open("ONE.MORE", readers.back().get()));
}

TEST_F(FileService, InRealTimeManyReadersGetTheirOwnBytes) {
    startClock(ClockMode::Real, 50);
    std::vector<std::unique_ptr<Reader>> readers;
    for (s32 round = 0; round < 200; ++round) {
        Reader owner(*service, 1000, round * 7);
        while (!service->Open("WORLD/ATTIC.DGC", &owner)) service->Update(0);
        while (owner.heard.empty()) service->Update(0);
        Reader dropped(*service, 0x180000, round), kept(*service, 70'000, round * 1000);
        // Assigns just the base part, which shares the open file. A full copy would also bring the
        // owner's buffer, offset and `heard`, and the wait for `kept` below would end at once.
        static_cast<BaseStream_Z&>(dropped) = owner;
        static_cast<BaseStream_Z&>(kept) = owner;
        dropped.Read();
        kept.Read();
        // In odd rounds the service gets a turn before the close, so the read is dropped at
        // different stages.
        if (round % 2) service->Update(0);
        service->Close(&dropped, false);
        while (kept.heard.empty() || owner.heard.size() < 2) service->Update(0);
        ASSERT_TRUE(kept.bytes == attic.substr(u32(round) * 1000, 70'000)) << round;
        // Has to come before the round ends, because the owner and its buffer are destroyed there.
        service->Close(&owner, true);
    }
}

} // namespace
