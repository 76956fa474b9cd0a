/*
 * Checks how AramManager_Z hands out blocks of auxiliary RAM, keeps a share of them for sounds,
 * and moves a resource's data in and out as its handle is used. The fixture installs its store as
 * gData.XRamMgr, through which handles find it, and removes it again before the store is
 * destroyed.
 */
#include "AramManager_Z.h"
#include "DataReader_Z.h"
#include "ExpectInvariant.h"
#include "World.h"
#include <cstring>
#include <gtest/gtest.h>

namespace {

/// A resource whose one value is kept in auxiliary RAM.
struct Tune : BaseObject_Z {
    s32 tempo = 0;
    void Load(DataReader_Z& in) override { tempo = in.S32(); }
    void Clean() override { tempo = 0; }
};

struct AuxiliaryRamStore : testing::Test {
    World world;
    AramManager_Z store;
    AuxiliaryRamStore() {
        store.Init();
        gData.XRamMgr = &store;
    }
    ~AuxiliaryRamStore() override { gData.XRamMgr = nullptr; }
};

} // namespace

TEST_F(AuxiliaryRamStore, GivesTheLowestGapThatFits) {
    s32 start = store.GetBlockPtr(0);
    EXPECT_EQ(store.GetBlockSize(0), 1024) << "the first block is the manager's own";
    // Sizes are rounded up to multiples of 32, so 100 takes 128. Freeing a and b then leaves one
    // gap of 128 + 64 = 192, which 193, rounded to 224, doesn't fit.
    s16 a = store.AllocBlock(100), b = store.AllocBlock(64), c = store.AllocBlock(64);
    EXPECT_EQ(store.GetBlockPtr(a), start + 1024);
    EXPECT_EQ(store.GetBlockSize(a), 128);
    EXPECT_EQ(store.GetBlockPtr(c), start + 1024 + 128 + 64);
    store.FreeBlock(a);
    store.FreeBlock(b);
    EXPECT_EQ(store.GetBlockPtr(store.AllocBlock(193)), start + 1024 + 256) << "one unit too large for the gap";
    EXPECT_EQ(store.GetBlockPtr(store.AllocBlock(192)), start + 1024);
    EXPECT_EQ(store.AllocBlock(0), -1);
    EXPECT_EQ(store.AllocBlock(AramManager_Z::AreaSize), -1);

    s16 last = 0;
    for (s16 block; (block = store.AllocBlock(32)) >= 0;) last = block;
    // The four blocks counted apart are the manager's own, c, the 224 and the 192; the other 1020
    // records hold 32 each.
    EXPECT_EQ(store.GetMemAllocated(), 1024 + 64 + 224 + 192 + (1024 - 4) * 32) << "every record is in use";
    store.FreeBlock(last);
    // With one record free, the new block must get that same number back.
    EXPECT_EQ(store.AllocBlock(32), last);
    ExpectInvariant unknown;
    store.FreeBlock(last);
    store.FreeBlock(last);
    EXPECT_EQ(store.GetBlockPtr(AramManager_Z::NbAllocMax), -1);
}

TEST_F(AuxiliaryRamStore, LeavesAQuarterOfItsBlocksForSounds) {
    const auto fill = [&](s32 owner) {
        s32 count = 0;
        while (store.AllocBlock(32, owner) >= 0) ++count;
        return count;
    };
    constexpr s32 Mesh = 5, None = -1;
    store.AllocBlock(32);
    // Three quarters of 1024 is 768, less the two blocks in use. Owners other than sounds stop
    // there, and the remaining 256 go to None.
    EXPECT_EQ(fill(Mesh), 766) << "all but a sound's block and the manager's own";
    store.FreeBlock(7);
    EXPECT_EQ(fill(Mesh), 1);
    EXPECT_EQ(fill(None), 256);
}

TEST_F(AuxiliaryRamStore, BringsDataBackWhenItIsUsedAndDropsItWhenItIsNot) {
    auto handle = world.Enter(new Tune, "WALTZ");
    Tune* tune = static_cast<Tune*>(world.Find(handle));
    HandleRec_Z* record = gData.ClassMgr->RecordOf(handle);
    // The most significant byte comes first, so these four bytes read as 120.
    const u8 data[32] = {0, 0, 0, 120};
    record->XRamBlock = store.AllocBlock(sizeof data, s32(handle.ToU32()));
    record->Flag |= HandleFlag::XRam;
    store.Write(data, store.GetBlockPtr(record->XRamBlock), sizeof data);
    // The raw pointer is used for looking, since going through the handle would count as a use and
    // load the data.
    EXPECT_EQ(tune->tempo, 0);

    gData.FrameCount = 100;
    handle.Get();
    EXPECT_EQ(tune->tempo, 120);
    // The last use was in frame 100: ten frames later the data stays, eleven frames later it goes.
    gData.FrameCount = 110;
    store.Update();
    EXPECT_EQ(tune->tempo, 120);
    gData.FrameCount = 111;
    store.Update();
    EXPECT_EQ(tune->tempo, 0) << "not used for more than ten frames";
    handle.Get();
    EXPECT_EQ(tune->tempo, 120);
    gData.FrameCount = 113;
    // Just two frames after the last use, when Update() would still keep the data, Minimize()
    // drops it.
    store.Minimize();
    EXPECT_EQ(tune->tempo, 0);
}
