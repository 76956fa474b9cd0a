/*
 * Tests the handle table, the collection of unreachable objects, the index of resources by name,
 * and data that is fetched from auxiliary RAM on demand. A handle joins a record's index with a
 * key, which tells the owners of a reused record apart. A collection marks what can be reached
 * from the roots by way of MarkHandles, then deletes the rest. World.Keep and World.Release decide
 * whether a test's object is held, and World.Collect returns how many were deleted.
 */
#include "ABC_ScriptManager.h"
#include "Console_Z.h"
#include "DataReader_Z.h"
#include "ExpectInvariant.h"
#include "SystemDatas_Z.h"
#include "World.h"
#include "XRamManager_Z.h"
#include <functional>
#include <gtest/gtest.h>

namespace {
/// Refers to other objects, and calls `onEnd` when it is deleted.
struct Crate : BaseObject_Z {
    std::vector<BaseObject_ZHdl> content;
    std::function<void()> onEnd;
    // During a collection this runs in the midst of the deletions, so onEnd can release further
    // objects at that moment.
    ~Crate() override {
        if (onEnd) onEnd();
    }
    bool MarkHandles() override {
        if (!BaseObject_Z::MarkHandles()) return false;
        // The links go through the manager. Calling MarkHandles on each thing directly would nest
        // one call per link, 200,000 deep in the longest chain below.
        for (const BaseObject_ZHdl& thing : content) gData.ClassMgr->MarkHandles(thing);
        return true;
    }
};
} // namespace

TEST(HandleTable, AStaleHandleNeverFindsTheNextOwnerOfItsRecord) {
    World world;
    auto old = world.Enter(new Crate, "OLD");
    world.Delete(old);
    auto next = world.Enter(new Crate, "NEXT");
    // The record is the same, so only the key can tell the old handle from the new one.
    EXPECT_EQ(next.ID(), old.ID());
    EXPECT_EQ(world.Find(old), nullptr);
    EXPECT_NE(world.Find(next), nullptr);
    EXPECT_EQ(world.Find(BaseObject_ZHdl()), nullptr);
    // A name id where a handle should be.
    EXPECT_EQ(world.Find(BaseObject_ZHdl::FromU32(Name_Z("LAMP").GetID() | 0xFFFFFF)), nullptr);
}

TEST(HandleTable, ARecordThatHasHadAllKeysIsntUsedAgain) {
    // There is no World here, so the table starts empty and the first crate gets record 0.
    TestHeap heap;
    HandleManager_Z table;
    const auto enter = [&] { return table.CreateNewHandle(new Crate, Name_Z("CRATE"), -1, 0); };
    // The null handle comes first, so that a handle's place in this list equals its key.
    std::vector<BaseObject_ZHdl> old = {BaseObject_ZHdl()};
    for (s32 key = 1; key <= 255; ++key) {
        old.push_back(enter());
        ASSERT_EQ(old.back(), BaseObject_ZHdl(0, u8(key)));
        table.DeleteHandle(old.back());
    }
    EXPECT_EQ(table.GetNbLive(), 0);
    // Record 0 has used the keys 1 to 255. If its key started again at 1, the handle in old[1]
    // would find this new crate, so the table must move on to record 1.
    const BaseObject_ZHdl next = enter();
    EXPECT_EQ(next, BaseObject_ZHdl(1, 1));
    EXPECT_EQ(table.GetNbLive(), 1);
    for (const BaseObject_ZHdl& handle : old) EXPECT_EQ(table.RecordOf(handle), nullptr) << s32(handle.Key());
    table.DeleteHandle(next);
}

TEST(HandleTable, HandlesStayValidWhenItGrows) {
    World world;
    auto first = world.Enter(new Crate, "FIRST");
    BaseObject_Z* object = first.Get();
    // With the first one, these are 16,385 crates, one more than 0x4000 records can hold. The
    // table must grow on the way, and handles given out before must still find their objects.
    for (u32 i = 1; i <= 0x4000; ++i) ASSERT_EQ(world.Enter(new Crate, "CRATE").ID(), first.ID() + i);
    EXPECT_EQ(gData.ClassMgr->GetNbRecords(), 0x8000);
    EXPECT_EQ(first.Get(), object);
}

TEST(Collection, KeepsOnlyObjectsThatCanBeReached) {
    World world;
    auto box = world.Enter(new Crate, "BOX"), lid = world.Enter(new Crate, "LID"),
         dust = world.Enter(new Crate, "DUST");
    box.Get()->content = {lid};
    lid.Get()->content = {box}; // the two refer to each other
    world.Keep(box);
    EXPECT_EQ(world.Collect(), 1);
    EXPECT_FALSE(dust.IsValid());
    EXPECT_TRUE(lid.IsValid());
    world.Release(box);
    // Box and lid still refer to each other, but no root leads to them, so both go.
    EXPECT_EQ(world.Collect(), 2);
}

TEST(Collection, FollowsChainsOfAnyLength) {
    // The first case is deep, a plain chain. The second is also wide: the last of 1,000 crates
    // refers to 100,000 others.
    const struct { s32 length, nbAtItsEnd; } cases[] = {{200'000, 0}, {1'000, 100'000}};
    for (const auto& [length, nbAtItsEnd] : cases) {
        World world(128 << 20);
        auto last = world.Enter(new Crate, "CRATE");
        for (s32 i = 0; i < nbAtItsEnd; ++i) last.Get()->content.push_back(world.Enter(new Crate, "CRATE"));
        // The chain is built from its end. After the loop, last is the crate at its head, and
        // keeping that one holds all the others.
        for (s32 i = 1; i < length; ++i) {
            auto next = world.Enter(new Crate, "CRATE");
            next.Get()->content = {last};
            last = next;
        }
        world.Keep(last);
        EXPECT_EQ(world.Collect(), 0);
        world.Release(last);
        EXPECT_EQ(world.Collect(), length + nbAtItsEnd);
    }
}

TEST(Collection, AlsoDeletesObjectsThatADeletedOneReleases) {
    World world;
    auto outer = world.Enter(new Crate, "OUTER"), middle = world.Enter(new Crate, "MIDDLE");
    auto inner = world.Enter(new Crate, "INNER");
    world.Keep(middle);
    world.Keep(inner);
    outer.Get()->onEnd = [&] { world.Release(middle); };
    middle.Get()->onEnd = [&] { world.Release(inner); };
    // At first only outer is unreachable. Its end releases middle, whose end releases inner, so a
    // single call has to go on until nothing more falls free.
    EXPECT_EQ(world.Collect(), 3);
}

TEST(Collection, RunsOnceItIsAllowedWhenItWasForbidden) {
    World world;
    ClassManager_Z& classes = *gData.ClassMgr;
    auto dust = world.Enter(new Crate, "DUST");
    classes.ForbidCheckHandles(true);
    // The call deletes nothing, but the wish is remembered and carried out when collections are
    // allowed again.
    EXPECT_EQ(classes.CheckHandles(), 0);
    EXPECT_EQ(classes.CheckHandles(), 0);
    EXPECT_TRUE(dust.IsValid());
    EXPECT_FALSE(classes.TakeCheckDone());
    classes.ForbidCheckHandles(false);
    EXPECT_FALSE(dust.IsValid());
    EXPECT_TRUE(classes.TakeCheckDone());

    auto more = world.Enter(new Crate, "MORE DUST");
    classes.ForbidCheckHandles(true);
    // Nobody asked for a collection in between, so allowing them starts none.
    classes.ForbidCheckHandles(false);
    EXPECT_TRUE(more.IsValid());

    classes.ForbidCheckHandles(true);
    gData.ScriptMgr->Update(0);
    classes.CheckHandles();
    EXPECT_TRUE(more.IsValid()) << "it is still forbidden after the agents' update, which forbids it, too";
    classes.ForbidCheckHandles(false);
    EXPECT_FALSE(more.IsValid());
}

TEST(Collection, KeepsNewObjectsAndTheirLinksWhenItTakesSeveralFrames) {
    World world;
    Console_Z& console = *gData.Cons;
    auto kept = world.Enter(new Crate, "KEPT"), dust = world.Enter(new Crate, "DUST");
    auto found = world.Enter(new Crate, "FOUND");
    world.Keep(kept);
    console.EnableFlag(ConsoleFlag::Wait);
    EXPECT_FALSE(gData.ClassMgr->AsynchCheckHandles()) << "something else is being waited for";
    console.DisableFlag(ConsoleFlag::Wait);

    // From here until it ends, the collection keeps the console's Wait flag set.
    ASSERT_TRUE(gData.ClassMgr->AsynchCheckHandles());
    EXPECT_EQ(world.Collect(), 0) << "one collection at a time";
    world.Run(10);
    // Created while the collection is under way. Nothing else refers to found, so the new object
    // and its links must both count as reached.
    auto finder = world.Enter(new Crate, "FINDER");
    finder.Get()->content = {found};
    EXPECT_TRUE(dust.IsValid());
    EXPECT_TRUE(console.IsFlagEnable(ConsoleFlag::Wait));
    world.Run(10);
    EXPECT_FALSE(dust.IsValid());
    EXPECT_TRUE(kept.IsValid() && finder.IsValid() && found.IsValid());
    EXPECT_FALSE(console.IsFlagEnable(ConsoleFlag::Wait));
}

TEST(Collection, MarksOneRootPerStep) {
    World world;
    ClassManager_Z& classes = *gData.ClassMgr;
    // The step at which MarkRoots reaches the system's own resources. It must follow if the order
    // of the roots changes.
    constexpr s32 SystemStep = 5;
    const BaseObject_ZHdl light = gData.SystemDatas->GetDefaultLight();
    for (s32 step = 0; step < ClassManager_Z::NbMarkRoots; ++step) {
        classes.ClearMark();
        // A step marks one root and returns the number of the next, or -1 when there are none
        // left. The argument -1 marks them all at once.
        EXPECT_EQ(classes.MarkRoots(step), step + 1);
        EXPECT_EQ(classes.IsMarked(light) != 0, step == SystemStep) << step;
    }
    EXPECT_EQ(classes.MarkRoots(ClassManager_Z::NbMarkRoots), -1);
    EXPECT_FALSE(classes.IsMarked(light));
    EXPECT_EQ(classes.MarkRoots(-1), 0);
    EXPECT_TRUE(classes.IsMarked(light));
}

TEST(ResourceIndex, KnowsTheFirstResourceOfANameUntilItIsDeleted) {
    World world;
    ClassManager_Z& classes = *gData.ClassMgr;
    classes.RegisterClass("Crate", "BaseObject_Z", NewObject_Z<Crate>);
    const Name_Z door("DOOR");
    auto first = classes.NewResource(Name_Z("Crate"), door);
    BaseObject_ZHdl second;
    {
        ExpectInvariant twice;
        // The second resource is created in spite of the clash, but the index stays with the
        // first, also after the second is deleted.
        second = classes.NewResource(Name_Z("Crate"), door);
    }
    world.Delete(second);
    EXPECT_EQ(classes.IsResourceRef(door), s32(first.ID()));
    // With true, the handle's name changes as well. The index still lists the resource as DOOR,
    // and its deletion must clear that entry although it is now called GATE.
    first.Get()->SetName(Name_Z("GATE"), true);
    EXPECT_EQ(classes.IsResourceRef(door), s32(first.ID()));
    EXPECT_EQ(classes.GetHandleByName(Name_Z("GATE")), first);
    world.Delete(first);
    EXPECT_EQ(classes.IsResourceRef(door), -1);
    // WALL takes over the deleted door's place in the handle table. A search for DOOR must find only a new DOOR.
    world.Enter(new Crate, "WALL");
    EXPECT_EQ(classes.IsResourceRef(door), -1);
    auto again = classes.NewResource(Name_Z("Crate"), door);
    EXPECT_EQ(classes.IsResourceRef(door), s32(again.ID()));
}

namespace {
/// One block that holds the number 7.
struct OneBlock : XRamManager_Z {
    bool isFull = false;
    s32 nbFreed = 0;
    s32 GetBlockSize(s16) override { return 4; }
    void FreeBlock(s16) override { ++nbFreed; }
    u8* Get(s16, s32) override {
        // No pointer to the copy is kept, so it belongs to the caller.
        u8* copy = isFull ? nullptr : static_cast<u8*>(Z_Alloc(4));
        // Four big-endian bytes, which Dice::Load reads as 7.
        if (copy) std::memcpy(copy, "\0\0\0\7", 4);
        return copy;
    }
};
struct Dice : BaseObject_Z {
    s32 number = 0;
    void Load(DataReader_Z& in) override { number = in.S32(); }
    void Clean() override { number = 0; }
};
} // namespace

TEST(AuxiliaryRam, DataComesBackWhenItIsNeeded) {
    World world;
    OneBlock store;
    gData.XRamMgr = &store;
    auto dice = world.Enter(new Dice, "DICE");
    Dice* object = dice.Get();
    HandleRec_Z* record = gData.ClassMgr->RecordOf(dice);
    // Sets up by hand an object whose data lies in block 0 and hasn't been loaded yet.
    record->Flag |= HandleFlag::XRam;
    record->XRamBlock = 0;

    store.isFull = true;
    // Without room for the data, Get gives null although the object exists.
    EXPECT_EQ(dice.Get(), nullptr);
    store.isFull = false;
    ASSERT_EQ(dice.Get(), object);
    EXPECT_EQ(object->number, 7);
    // Drops the data through Clean but keeps the object and its block. The second call finds
    // nothing loaded and returns false.
    EXPECT_TRUE(gData.ClassMgr->RemovedXRamResource(dice, HandleFlag::XRamLoaded));
    EXPECT_FALSE(gData.ClassMgr->RemovedXRamResource(dice, HandleFlag::XRamLoaded));
    EXPECT_EQ(object->number, 0);
    EXPECT_EQ(dice.Get()->number, 7);
    world.Delete(dice);
    EXPECT_EQ(store.nbFreed, 1);
}
