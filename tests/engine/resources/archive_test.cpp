/*
 * Writes small archives, loads them through console commands and checks what the engine makes of
 * them: order, links, packing, late data and errors. Lamp and Porter stand in for a resource and a
 * stream agent, and put each call they get into static lists. The fixture registers them under
 * several class names and empties the lists, and the tests compare the lists with the calls they
 * expect. Loading goes on frame by frame, so a test has to run the session until it is ready, and
 * once more before the agent hears of the end.
 */
#include "AramManager_Z.h"
#include "ArchiveWriter.h"
#include "BigFileRsc_Z.h"
#include "ConsoleSession.h"
#include "ExpectInvariant.h"
#include "HandleStream_Z.h"
#include "NodeWriter.h"
#include "Node_Z.h"
#include "Renderer_Z.h"
#include "ResourceObject_Z.h"
#include "StreamAgent_Z.h"
#include "Txt_Z.h"
#include <gmock/gmock.h>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;

namespace {

/// Records what happens to each lamp: "load 1" for the one with the number 1.
struct Lamp : ResourceObject_Z {
    // The list is shared by all lamps and outlives them, so it shows the order of calls between
    // different objects. What a test leaves in it would be seen by the next, which is why the
    // fixture clears it.
    static inline std::vector<std::string> story;
    s32 number = 0;

    void Note(const char* what) const { story.push_back(what + (" " + std::to_string(number))); }
    // The number is set before the note is made, so the entry already carries it. Until then a
    // lamp has the number 0, and "end 0" therefore means that its data hasn't been read.
    void Load(DataReader_Z& in) override { number = in.S32(), Note("load"); }
    void EndLoad() override { ResourceObject_Z::EndLoad(), Note("end"); }
    void AfterEndLoad() override { Note("after"); }
    void LoadDone() override { Note("done"); }
    void EndLoadLinks() override { Note("links"); }
    // The note comes first, because the number in it is about to be reset.
    void Clean() override { Note("clean"), number = 0; }
};

/// Records when the loading of its archives ends, resumes or is aborted.
struct Porter : StreamAgent_Z {
    static inline std::vector<std::string> heard;
    void End() override { heard.push_back("end"), StreamAgent_Z::End(); }
    void Resumed() override { heard.push_back("resumed"); }
    void Aborted() override { heard.push_back("aborted"), StreamAgent_Z::Aborted(); }
};

struct Archives : testing::Test {
    ConsoleSession session;
    AramManager_Z store;

    Archives() {
        // One C++ class serves under three names. The lamps log in the same way, and differ only
        // in the flags that decide when their data is read: during the load, when it is used, or
        // on request.
        gData.ClassMgr->RegisterClass("Lamp", "ResourceObject_Z", NewObject_Z<Lamp>);
        gData.ClassMgr->RegisterClass("FarLamp", "ResourceObject_Z", NewObject_Z<Lamp>);
        gData.ClassMgr->RegisterClassType("FarLamp", ClassFlag::DataInXRam, 0);
        gData.ClassMgr->RegisterClass("LateLamp", "ResourceObject_Z", NewObject_Z<Lamp>);
        gData.ClassMgr->RegisterClassType("LateLamp", ClassFlag::DataDeferrable, 0);
        gData.ClassMgr->RegisterClass("Porter", "StreamAgent_Z", NewObject_Z<Porter>);
        Lamp::story.clear();
        Porter::heard.clear();
        session.Type("EnableBF Read");
        store.Init();
        gData.XRamMgr = &store;
    }

    static ByteWriter Number(s32 number) { return ByteWriter().S32(number); }
    // The cast isn't checked, so this may be used only for names that belong to a lamp.
    static Lamp* Find(const char* name) { return static_cast<Lamp*>(FindResourcePtr(Name_Z(name))); }
    // Taking the story also empties it, so each call returns what has happened since the one
    // before.
    static std::vector<std::string> Story() { return std::exchange(Lamp::story, {}); }

    /// Loads an archive to its end, and answers what the log said meanwhile.
    std::string Load(const std::string& bytes) {
        session.WriteFile("ROOM.DGC", bytes);
        testing::internal::CaptureStderr();
        session.Type("OpenBF Room Porter");
        const bool ended = session.RunUntilReady();
        session.Run(); // tells the agent that the loading has ended
        const std::string log = testing::internal::GetCapturedStderr();
        EXPECT_TRUE(ended) << "it loads for ever";
        // These hold for failed loads too, since tests also send broken archives through here: the
        // file is closed again, and the vertical sync, which is off during a load, is back on.
        EXPECT_FALSE(gData.ClassMgr->IsBigFileOpened());
        EXPECT_TRUE(gData.MainRdr->IsEffectFlag(EffectFlag::VSync));
        return log;
    }
};

} // namespace

TEST_F(Archives, LoadWhileTheProgramGoesOn) {
    ArchiveWriter room;
    // A is in the first block but names lamps of later blocks, and C names A in return. So links
    // can't be resolved while A is read, but only after the last block.
    room.Add("Lamp", "ROOM>A", LinkBlock("A", {"ROOM>C", "ROOM>NOBODY", "ROOM>B"}), Number(1));
    room.NextBlock().Add("Lamp", "ROOM>B", LinkBlock("B"), Number(2));
    room.NextBlock().Add("Lamp", "ROOM>C", LinkBlock("C", {"ROOM>A"}), Number(3));
    session.WriteFile("ROOM.DGC", room.ToBytes());

    session.RunText("OpenBF Room Porter\nSay loaded\n");
    const u32 start = gData.FrameCount;
    while (Lamp::story.empty()) session.Run();
    // At this point one lamp is read and two blocks remain, so the load is caught halfway.
    EXPECT_TRUE(gData.ClassMgr->IsBigFileOpened());
    EXPECT_FALSE(gData.MainRdr->IsEffectFlag(EffectFlag::VSync));
    EXPECT_EQ(session.Heard(), "") << "the script waits";
    EXPECT_TRUE(session.RunUntilReady());
    session.Run();
    // The load has to be spread over several frames, or the program would stand still meanwhile.
    // The difference of unsigned counters stays right even if the count wraps around.
    EXPECT_GE(gData.FrameCount - start, 6u);
    EXPECT_THAT(Porter::heard, ElementsAre("end"));
    EXPECT_TRUE(gData.MainRdr->IsEffectFlag(EffectFlag::VSync));

    // Reading follows the file, and the later stages run backwards. Each stage ends for all lamps
    // before the next begins, so in AfterEndLoad a lamp can count on EndLoad having run for the
    // others.
    EXPECT_THAT(Story(), ElementsAre("load 1", "load 2", "load 3", "end 3", "end 2", "end 1", "after 3", "after 2",
                                     "after 1", "done 3", "done 2", "done 1"));
    const Lamp* a = Find("ROOM>A");
    ASSERT_TRUE(a);
    EXPECT_EQ(a->GetName(), Name_Z("A"));
    ASSERT_EQ(a->GetLinks().GetSize(), 3);
    EXPECT_EQ(a->GetLinks()[0].Get(), Find("ROOM>B")) << "the last in the file comes first";
    // A link to a missing resource keeps its place in the list and leads to nothing, so the places
    // of the others don't shift.
    EXPECT_EQ(a->GetLinks()[1].Get(), nullptr);
    EXPECT_EQ(a->GetLinks()[2].Get(), Find("ROOM>C"));
}

TEST_F(Archives, ALinkFindsOnlyObjectsOfItsOwnClass) {
    ArchiveWriter room;
    // A text begins with its length, so the number 0 makes an empty one.
    room.Add("Txt_Z", "ROOM>POEM", LinkBlock("POEM"), Number(0));
    room.Add("Node_Z", "ROOM>NODE", LinkBlock("NODE"), NodeWriter{});
    Load(room.ToBytes());
    // Follows the two steps of a link in a record: Load reads the name, and Update looks for an
    // object with it. A link that finds an object of the wrong class has to stay empty, as if
    // there were none.
    const auto follow = []<class Link>(Link link, const char* name) {
        const std::string bytes = ByteWriter().Name(name).GetBytes();
        DataReader_Z in(bytes.data(), u32(bytes.size()));
        link.Load(in);
        link.Update();
        return link.Get() != nullptr;
    };
    EXPECT_TRUE(follow(Link_Z<Node_Z>(), "ROOM>NODE"));
    EXPECT_TRUE(follow(PtrLink_Z<Node_Z>(), "ROOM>NODE"));
    // A class counts along with its base classes, so a link to any resource accepts a text.
    EXPECT_TRUE(follow(Link_Z<ResourceObject_Z>(), "ROOM>POEM"));
    EXPECT_FALSE(follow(Link_Z<Node_Z>(), "ROOM>POEM"));
    EXPECT_FALSE(follow(PtrLink_Z<Node_Z>(), "ROOM>POEM"));
}

TEST_F(Archives, ResourcesThatAreLoadedAlreadyStay) {
    ArchiveWriter room;
    room.Add("Lamp", "ROOM>A", LinkBlock("A"), Number(1));
    EXPECT_EQ(Load(room.ToBytes()), "");
    const Lamp* first = Find("ROOM>A");
    // The writer keeps what it has, so the second archive holds A again and B as well. Only B may
    // be loaded from it, and A must stay the same object, or pointers to it would break.
    room.Add("Lamp", "ROOM>B", LinkBlock("B", {"ROOM>A"}), Number(2));
    Story();
    EXPECT_EQ(Load(room.ToBytes()), "");
    EXPECT_THAT(Story(), ElementsAre("load 2", "end 2", "after 2", "done 2"));
    EXPECT_EQ(Find("ROOM>A"), first);
    EXPECT_EQ(Find("ROOM>B")->GetLinks()[0].Get(), first) << "links reach into other archives";
    EXPECT_EQ(Load(room.NextBlock().ToBytes()), "") << "its last block is empty";
    EXPECT_EQ(Load(ArchiveWriter().ToBytes()), "");
    EXPECT_THAT(Story(), IsEmpty());
    // The agent hears of the end after each of the four loads, including those that brought
    // nothing new. A script that waits for it would otherwise hang.
    EXPECT_THAT(Porter::heard, ElementsAre("end", "end", "end", "end"));
}

TEST_F(Archives, PackedDataIsUnpacked) {
    std::string poem;
    for (s32 i = 0; i < 3000; ++i) poem += "the lamp is lit, " + std::to_string(i % 100) + " times ";
    const ByteWriter text = ByteWriter().U32(u32(poem.size())).Bytes(poem);
    ArchiveWriter room;
    room.Add("Lamp", "ROOM>A", LinkBlock("A"), Number(1));
    room.AddPacked("Txt_Z", "ROOM>POEM", LinkBlock("POEM"), text);
    room.AddPacked("Txt_Z", "ROOM>SECOND", LinkBlock("SECOND"), text);
    room.NextBlock().Add("Lamp", "ROOM>B", LinkBlock("B"), Number(2));
    const std::string bytes = room.ToBytes();
    // The poem has about 26 bytes a line, so some 78,000 in all, and the archive holds it twice.
    // It can only be smaller than one copy if both are really packed.
    EXPECT_LT(bytes.size(), poem.size());
    EXPECT_EQ(Load(bytes), "");
    for (const char* name : {"ROOM>POEM", "ROOM>SECOND"}) {
        auto* loaded = static_cast<Txt_Z*>(FindResourcePtr(Name_Z(name)));
        ASSERT_TRUE(loaded) << name;
        File_Z& file = loaded->GetFile();
        EXPECT_EQ(std::string(reinterpret_cast<char*>(file.GetBuffer()), size_t(file.GetSize())), poem) << name;
    }
    // B lies in the block after the packed texts, so it shows that the reader finds its place
    // again behind them.
    EXPECT_EQ(Find("ROOM>B")->number, 2);
}

TEST_F(Archives, DataInAuxiliaryRamIsLoadedWheneverItIsUsed) {
    ArchiveWriter room;
    room.Add("FarLamp", "ROOM>A", LinkBlock("A"), Number(1));
    EXPECT_EQ(Load(room.ToBytes()), "");
    // The lamp passes through the stages of the load with the number 0, since its data has only
    // been put aside.
    EXPECT_THAT(Story(), ElementsAre("end 0", "after 0", "done 0"));
    const BaseObject_ZHdl lamp = FindResource(Name_Z("ROOM>A"));
    // Get is what brings the data in. This late load has stages of its own: "links" takes the
    // place of "end", and "done" doesn't come again.
    ASSERT_TRUE(lamp.Get());
    EXPECT_THAT(Story(), ElementsAre("load 1", "links 1", "after 1"));
    session.Run(20);
    store.Update();
    EXPECT_THAT(Story(), ElementsAre("clean 1")) << "nobody used it for some frames";
    // The second call finds the data in place, so the story has one load and not two.
    lamp.Get();
    lamp.Get();
    EXPECT_THAT(Story(), ElementsAre("load 1", "links 1", "after 1"));
}

TEST_F(Archives, APausedLoadGoesOnWhereItStopped) {
    ArchiveWriter room;
    room.Add("Lamp", "ROOM>A", LinkBlock("A"), Number(1)).NextBlock().Add("Lamp", "ROOM>B", LinkBlock("B"), Number(2));
    session.WriteFile("ROOM.DGC", room.ToBytes());
    session.Type("OpenBF Room Porter");
    while (Lamp::story.empty()) session.Run();
    auto* loader =
        static_cast<StreamFile_Z*>(gData.ClassMgr->GetObjectByName(Name_Z("StreamFile_Z"), Name_Z("Room.DGC")).Get());
    // The load is stopped between the two blocks. Ten frames must then add nothing, and the script
    // must go on waiting, as the load is paused and not over.
    loader->Deactivate();
    session.Run(10);
    EXPECT_THAT(Story(), ElementsAre("load 1"));
    EXPECT_TRUE(session.IsWaiting());
    loader->Resume();
    EXPECT_TRUE(session.RunUntilReady());
    session.Run();
    // The story was emptied during the pause. That it starts with 2 proves that the first block
    // isn't read a second time.
    EXPECT_EQ(Story().front(), "load 2");
    EXPECT_THAT(Porter::heard, ElementsAre("resumed", "end"));
}

TEST_F(Archives, NeedAName) {
    for (const char* line : {"OpenBF", "ForceBF", "OpenBFS"}) EXPECT_FALSE(session.Type(line)) << line;
    EXPECT_FALSE(session.IsWaiting());
    // No archive was written in this test. What counts is that the command is accepted in spite of
    // the wrong class, and that the wait ends.
    EXPECT_TRUE(session.Type("OpenBF Room StreamFile_Z")) << "that's no stream agent: the default one does it";
    EXPECT_TRUE(session.RunUntilReady());
    EXPECT_TRUE(session.Type("CloseBF"));
}

TEST_F(Archives, AnUnreadableArchiveEndsTheLoad) {
    ArchiveWriter lamps;
    lamps.Add("Lamp", "ROOM>A", LinkBlock("A"), Number(1)).NextBlock().Add("Lamp", "ROOM>B", LinkBlock("B"), Number(2));
    const std::string good = lamps.ToBytes();
    std::string older = good, tooMany = good;
    older[4] = '5';
    tooMany[262] = 1;
    // The cases go from no archive at all to one that breaks off late. 500 bytes are less than one
    // sector of 2,048, so not even the header is whole. Two sectors hold the header and the first
    // block, so there A can still be loaded before the end is missed.
    const struct {
        std::string bytes;
        const char* log;
    } Broken[] = {
        {"", "BigFile not found.."},
        {std::string(3 * 2048, '\0'), "BigFile not found.."},
        {good.substr(0, 500), "BigFile not found.."},
        {older, "Wrong version of BigFile.. Rebuild them"},
        {tooMany, "it names more blocks than its table holds"},
        {good.substr(0, 2 * 2048), "it is cut short"},
    };
    for (const auto& broken : Broken) {
        EXPECT_EQ(Load(broken.bytes), std::string("Room.DGC: ") + broken.log + "\n");
        EXPECT_THAT(std::exchange(Porter::heard, {}), ElementsAre("aborted")) << broken.log;
    }
    // This is the story of all six loads together, so it also shows that the first five have
    // loaded nothing.
    EXPECT_THAT(Story(), ElementsAre("load 1", "end 1", "after 1", "done 1")) << "the first block was whole";

    // Load would write a ROOM.DGC first, so the missing file is tried without it.
    testing::internal::CaptureStderr();
    session.Type("OpenBF Nowhere Porter");
    EXPECT_TRUE(session.RunUntilReady());
    session.Run();
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "No file NOWHERE.DGC on the disc\n");
    EXPECT_THAT(Porter::heard, ElementsAre("aborted"));
}

TEST_F(Archives, LoadTheGoodResourcesAmongBadOnes) {
    const struct {
        const char* what;
        std::string cls, name;
        ByteWriter data;
        const char* log;
    } Bad[] = {
        {"unknown class", "Dragon", "ROOM>X", Number(5), "nothing of that class can be made"},
        {"no class", "", "ROOM>X", Number(5), "it has no name or no class"},
        {"same name", "Lamp", "ROOM>A", Number(5), "another one has its name"},
        {"same name, other class", "Txt_Z", "ROOM>A", Number(0), "another one has its name"},
        {"too short", "Lamp", "ROOM>X", ByteWriter().U16(5), "it ends too early"},
        {"too long", "Lamp", "ROOM>X", Number(5).U32(0), "it is longer than its class reads"},
        {"text without end", "Txt_Z", "ROOM>X", ByteWriter().S32(-1), "a count is too high"},
    };
    EXPECT_EQ(Z_AllocEnd(MemManager.GetHeapSize()), nullptr) << "a heap that was full once must not hide other reasons";
    for (const auto& bad : Bad) {
        ArchiveWriter room;
        // The bad resource lies between two good ones. A shows that it doesn't harm what came
        // before, and B that the reader goes on at the right place after it, even if it was read
        // too far or not far enough.
        room.Add("Lamp", "ROOM>A", LinkBlock("A"), Number(1)).Add(bad.cls, bad.name, LinkBlock("X"), bad.data);
        room.Add("Lamp", "ROOM>B", LinkBlock("B"), Number(2));
        const std::string log = Load(room.ToBytes());
        EXPECT_THAT(log, HasSubstr(bad.log)) << bad.what;
        EXPECT_EQ(std::ranges::count(log, '\n'), 1) << bad.what;
        ASSERT_TRUE(Find("ROOM>A") && Find("ROOM>B")) << bad.what;
        // Two of the bad resources use the name of A, one of them with the number 5. The first to
        // come keeps the name and its data.
        EXPECT_EQ(Find("ROOM>A")->number, 1) << bad.what;
        EXPECT_EQ(Find("ROOM>B")->number, 2) << bad.what;
        gData.ClassMgr->CheckHandles();
        EXPECT_TRUE(Find("ROOM>B")) << "the script that has loaded them may still use them";
        // Closing gives up the hold of the script, and the next check then drops the lamps. The
        // following case needs that, because a lamp that stayed would not be loaded again and its
        // test would prove nothing.
        session.Type("CloseBF");
        gData.ClassMgr->CheckHandles();
        EXPECT_FALSE(Find("ROOM>B")) << "nobody kept them";
    }
}

// ---- Secondary archives

TEST_F(Archives, ASecondaryArchiveIsReadGroupByGroup) {
    StreamArchiveWriter room;
    room.Add("Lamp", "ROOM>A", LinkBlock("A", {"ROOM>C"}), Number(1));
    room.Add("Lamp", "ROOM>B", LinkBlock("B"), Number(2)).Add("Lamp", "ROOM>C", LinkBlock("C"), Number(3));
    session.WriteFile("ROOM.STR", room.ToBytes());
    EXPECT_TRUE(session.Type("OpenBFS Room"));
    EXPECT_TRUE(session.IsWaiting());
    EXPECT_TRUE(session.RunUntilReady());
    // The order is the same as for the blocks of a primary archive, so resources needn't know from
    // which kind they come.
    EXPECT_THAT(Story(), ElementsAre("load 1", "load 2", "load 3", "end 3", "end 2", "end 1", "after 3", "after 2",
                                     "after 1", "done 3", "done 2", "done 1"));
    EXPECT_EQ(Find("ROOM>A")->GetLinks()[0].Get(), Find("ROOM>C"));

    // Neither garbage nor a missing file makes the command fail. The error shows only during the
    // load, which must then end by itself.
    session.WriteFile("ROOM.STR", std::string(5000, 'x'));
    for (const char* line : {"OpenBFS Room", "OpenBFS Nowhere"}) {
        EXPECT_TRUE(session.Type(line));
        EXPECT_TRUE(session.RunUntilReady()) << line << ": it is read for ever";
    }
}

TEST_F(Archives, RequestsForMissingDataAreDropped) {
    StreamArchiveWriter room;
    room.Add("Dragon", "ROOM>A", LinkBlock("A")).Add("", "ROOM>B", LinkBlock("B"));
    session.WriteFile("ROOM.STR", room.ToBytes());
    session.Type("OpenBFS Room");
    EXPECT_TRUE(session.RunUntilReady());
    HandleStream_Z& stream = *gData.ClassMgr->GetHandleStream();
    // Neither group has an object that could take its data, one for its unknown class and one for
    // its empty class name. Their requests must leave the queue all the same, or whoever waits for
    // it to empty would wait for ever.
    for (s32 group : {0, 1}) stream.Queue(group, 0, false);
    session.Run(10);
    EXPECT_EQ(stream.GetNbQueued(), 0);
}

TEST_F(Archives, DeferredDataIsLoadedOnRequest) {
    StreamArchiveWriter room;
    // Each lamp has the number of its group, so the story can be read as a list of groups. Group 3
    // needs 4 and 1, and also 9, which doesn't exist and must be passed over.
    for (s32 i = 0; i < 5; ++i) {
        const std::string name(1, char('A' + i));
        room.Add("LateLamp", "ROOM>" + name, LinkBlock(name), Number(i),
                 i == 3 ? std::vector{4, 1, 9} : std::vector<s32>{});
    }
    session.WriteFile("ROOM.STR", room.ToBytes());
    session.Type("OpenBFS Room");
    EXPECT_TRUE(session.RunUntilReady());
    Story();

    HandleStream_Z& stream = *gData.ClassMgr->GetHandleStream();
    stream.Queue(0, 1.0f, false);
    stream.Queue(3, 0.5f, true);
    stream.Queue(2, 1.0f, false);
    while (stream.GetNbQueued() > 0) session.Run();
    session.Run(3);
    // Group 3 has the lowest value, 0.5, and goes first although it was queued second. It brings 1
    // and 4 along, and the three are read in the order of the file, not as 4 and 1 are listed.
    // Groups 0 and 2 have the same value and follow in the order of their requests.
    EXPECT_THAT(Story(),
                ElementsAre("load 1", "links 1", "after 1", "load 3", "links 3", "after 3", "load 4", "links 4",
                            "after 4", "load 0", "links 0", "after 0", "load 2", "links 2", "after 2"));
    stream.Queue(3, 0, true);
    EXPECT_EQ(stream.GetNbQueued(), 1) << "the data that it needs is loaded already";
    // The groups end at 4, so asking for 5 breaks a rule of the stream. The expectation is set up
    // just before that call, so that it doesn't cover the requests above.
    ExpectInvariant noSuchGroup;
    stream.Queue(5, 0, false);
}
