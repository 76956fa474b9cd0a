/*
 * Tests the libraries of SystemDatas_Z and the banks of ObjectBankManager_Z. Console commands add
 * libraries to the system's lists or take them off, and searches by name go through the listed
 * ones. Being listed also keeps a library and its content alive during a collection. The banks
 * lend out nodes and copies of objects, and lend them again once they are returned.
 */
#include "ArchiveWriter.h"
#include "Console_Z.h"
#include "MaterialObj_Z.h"
#include "ObjectBankManager_Z.h"
#include "Records.h"
#include "SystemDatas_Z.h"
#include "World.h"
#include <algorithm>
#include <gtest/gtest.h>

namespace {
struct Libraries : testing::Test {
    World world;
    SystemDatas_Z& system = *gData.SystemDatas;

    // The commands must be registered before Run can find them.
    Libraries() { RegisterGlobalCommands(); }
    static bool Run(const char* line) { return gData.Cons->InterpCommandLine(line); }
    static BaseObject_ZHdl Resource(const char* cls, const char* name) {
        return gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name));
    }
    /// A loaded library that holds one thing.
    static BaseObject_ZHdl Library(const char* cls, const char* name, const char* entry) {
        const BaseObject_ZHdl handle = Resource(cls, name);
        // The record links to its entry by name, so the tests create the entry before the library.
        LoadRecord(*handle.Get(), ByteWriter().Links({entry}));
        handle.Get()->EndLoad();
        return handle;
    }
};
} // namespace

TEST_F(Libraries, AreAddedAndRemovedByCommand) {
    const Node_ZHdl moth(Resource("Node_Z", "MOTH"));
    const BaseObject_ZHdl shared = Library("GameObj_Z", "DB:>SHARED.TGAMEOBJ", "MOTH");
    EXPECT_EQ(moth.Get()->GetLight(), system.GetDefaultLight().Get());
    EXPECT_FALSE(Run("LoadObjectLib NOTHERE"));
    EXPECT_TRUE(Run("LoadObjectLib"));
    // The command turns Shared into the path DB:>SHARED.TGAMEOBJ, which is already loaded.
    EXPECT_TRUE(Run("LoadObjectLib Shared"));
    // A second load succeeds but adds no second entry, so one removal is enough.
    EXPECT_TRUE(Run("LoadObjectLib Shared"));
    // Nothing but the list holds the library, and nothing but the library holds moth.
    world.Collect();
    EXPECT_EQ(system.GetObjectByName(Name_Z("MOTH")), moth);
    EXPECT_TRUE(system.GetObjectByName(Name_Z("MOTH"), MESH_Z).IsNull()) << "it shows no mesh";
    EXPECT_EQ(system.GetGameObjectByObjectName(Name_Z("MOTH")), GameObj_ZHdl(shared));

    EXPECT_TRUE(Run("RemoveObjectLib Shared"));
    EXPECT_FALSE(Run("RemoveObjectLib Shared")) << "it was listed once";
    world.Collect();
    EXPECT_FALSE(moth.IsValid());
}

TEST_F(Libraries, RefuseAnotherResourceThatHasTheirName) {
    // Each command is paired with the path it looks for. A Txt_Z resource has taken that path, so
    // the command finds something of the wrong class. LoadSysRtc also adds _RTC to the name.
    const char* const Cases[][2] = {{"LoadObjectLib Odd", "DB:>ODD.TGAMEOBJ"},
                                    {"LoadMaterialLib Odd", "DB:>ODD.VESKABITMAP"},
                                    {"LoadFOnt Odd", "DB:>ODD.TFONT"},
                                    {"LoadSysRtc Odd", "DB:>ODD_RTC.TRTC"}};
    for (const auto& [line, path] : Cases) {
        ASSERT_TRUE(Resource("Txt_Z", path).IsValid());
        EXPECT_FALSE(Run(line)) << line;
    }
}

TEST_F(Libraries, OfLevelsAreSearchedLast) {
    // Both nodes call themselves MOTH, but their handles keep the names A>MOTH and B>MOTH, by
    // which the libraries link to them.
    Resource("Node_Z", "A>MOTH").Get()->SetName(Name_Z("MOTH"), false);
    Resource("Node_Z", "B>MOTH").Get()->SetName(Name_Z("MOTH"), false);
    const GameObj_ZHdl ofLevel(Library("GameObj_Z", "DB:>A.TGAMEOBJ", "A>MOTH"));
    const GameObj_ZHdl shared(Library("GameObj_Z", "DB:>B.TGAMEOBJ", "B>MOTH"));
    system.AddExtGameObj(ofLevel);
    EXPECT_EQ(system.GetGameObjectByObjectName(Name_Z("MOTH")), ofLevel);
    // B is added later than the level's library and still comes first.
    EXPECT_TRUE(Run("LoadObjectLib B"));
    EXPECT_EQ(system.GetGameObjectByObjectName(Name_Z("MOTH")), shared);
    EXPECT_TRUE(Run("RemoveObjectLib B"));
    system.RemoveExtGameObj(ofLevel);
    // The node may still exist, but no listed library holds it any more.
    EXPECT_TRUE(system.GetObjectByName(Name_Z("MOTH")).IsNull());
}

TEST_F(Libraries, OfMaterialsBringTheShadow) {
    const MaterialAnim_ZHdl shadow(Resource("MaterialAnim_Z", "SHADOW"));
    // The black material makes the shadow easy to recognise below.
    shadow.Get()->SetMaterial(system.GetBlackMaterial());
    Library("MaterialObj_Z", "DB:>COMMON.VESKABITMAP", "SHADOW");
    // The library exists, but until the command lists it, the system takes no shadow from it.
    EXPECT_TRUE(system.GetShadowMaterial().IsNull());
    EXPECT_TRUE(Run("LoadMaterialLib Common"));
    EXPECT_EQ(system.GetShadowMaterial(), system.GetBlackMaterial());
    EXPECT_EQ(system.GetMaterialByName(Name_Z("shadow")), shadow);
    EXPECT_EQ(system.GetMaterialByName(Name_Z("DefaultMaterialAnim")), system.GetDefaultMaterialAnim());
    EXPECT_EQ(system.GetFontId(Name_Z("BIG_FONT")), -1);
}

TEST_F(Libraries, OfTheProgramOutliveEveryCollection) {
    world.Collect();
    const Bitmap_Z* black = system.GetBlackTexture().Get();
    // Stops the test here, as the next line would read through a null pointer.
    ASSERT_NE(black, nullptr);
    EXPECT_TRUE(std::all_of(black->GetDatas(), black->GetDatas() + black->GetBlockSize(), [](u8 b) { return b == 0; }));
    EXPECT_EQ(system.GetDefaultMaterial().Get()->GetBitmap(0), system.GetWhiteTexture());
}

TEST(ObjectBanks, LendReturnedNodesAgain) {
    World world;
    ObjectBankManager_Z banks;
    Node_Z& root = world.AddNode("ROOT");
    Node_ZHdl first = banks.GetNode(), stranger(root.GetHandle());
    // FreeNode clears the handle it is given, so a copy is needed to recognise the node later.
    const Node_ZHdl kept = first;
    EXPECT_EQ(first.Get()->GetName(), Name_Z("BankNode#0000"));
    // Counts from 1, because the first node is already lent. After the loop all NbNodes are out,
    // and the next request gets null.
    for (s32 i = 1; i < ObjectBankManager_Z::NbNodes; ++i) EXPECT_TRUE(banks.GetNode().IsValid());
    EXPECT_TRUE(banks.GetNode().IsNull());

    root.AddSon(first, false);
    // Returning a node also takes it off its parent. Otherwise root would still have a son that is
    // lent to somebody else.
    banks.FreeNode(first);
    EXPECT_TRUE(first.IsNull());
    EXPECT_EQ(root.GetHeadSon(), nullptr);
    EXPECT_EQ(banks.GetNode(), kept);
    // This node didn't come from the bank, so it is left alone and its handle isn't cleared.
    banks.FreeNode(stranger);
    EXPECT_FALSE(stranger.IsNull());
}

TEST(ObjectBanks, KeepCopiesWhileSomebodyUsesTheBank) {
    World world;
    ObjectBankManager_Z banks;
    const Object_ZHdl lamp(gData.ClassMgr->NewResource(Name_Z("Light_Z"), Name_Z("LAMP")));
    gData.ClassMgr->NewResource(Name_Z("LightData_Z"), Name_Z("DATA"));
    LinkBlock links("LAMP");
    links.Name("DATA").Zeros(90);
    DataReader_Z in = ReadFrom(links);
    lamp.Get()->LoadLinks(in);
    lamp.Get()->EndLoad();

    const s32 bank = banks.UseBank(Name_Z("LAMPS"));
    // The same name gives the same bank and counts a second user, so it takes two calls of
    // FreeBank to end it.
    EXPECT_EQ(banks.UseBank(Name_Z("LAMPS")), bank);
    ObjectDatas_ZHdl a = banks.GetObject(bank, lamp), b = banks.GetObject(bank, lamp);
    const ObjectDatas_ZHdl kept = a;
    EXPECT_TRUE(a.IsValid() && b.IsValid() && !(a == b));
    banks.FreeObject(bank, a);
    EXPECT_TRUE(a.IsNull());
    // The returned copy is lent again instead of a new one being made.
    EXPECT_EQ(banks.GetObject(bank, lamp), kept);

    banks.FreeBank(bank);
    EXPECT_TRUE(banks.GetObject(bank, lamp).IsValid()) << "one user is left";
    banks.FreeBank(bank);
    EXPECT_TRUE(banks.GetObject(bank, lamp).IsNull());
}
