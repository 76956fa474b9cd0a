/*
 * Loads nodes, objects and their data from hand-written records and checks the tree and links that
 * come out. Load creates a resource and reads its links and data, and Finish then runs the closing
 * passes over what was loaded. Links are written as names and may refer to resources that come
 * later, so results are checked after Finish. Several tests feed rings, missing names, cut records
 * or too deep a chain, which must still leave a tree that can be walked to its end.
 */
#include "ArchiveWriter.h"
#include "ExpectInvariant.h"
#include "NodeWriter.h"
#include "Records.h"
#include "VectorMatchers.h"
#include "World.h"
#include <gtest/gtest.h>

namespace {
// These types add nothing of their own. They exist so that records can name a class that the
// fixture has registered.
struct Lamp : Object_Z {};
struct LampData : ObjectDatas_Z {};

/// Loads resources as an archive does: call Load for each of them, and then Finish.
struct NodeLoading : testing::Test {
    World world;
    // Handles in the order of loading. Finish works on this list, so clearing it leaves earlier
    // resources out of the closing passes.
    std::vector<BaseObject_ZHdl> loaded;

    NodeLoading() {
        gData.ClassMgr->RegisterClass("Lamp", "Object_Z", NewObject_Z<Lamp>);
        gData.ClassMgr->RegisterClass("LampData", "ObjectData_Z", NewObject_Z<LampData>);
    }
    BaseObject_ZHdl Load(const char* cls, const char* name, const ByteWriter& links, const ByteWriter& data = {}) {
        const BaseObject_ZHdl handle = gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name));
        DataReader_Z in = ReadFrom(links);
        handle.Get()->LoadLinks(in);
        // The link block must be used up exactly, or the writer and the reader disagree about its
        // layout.
        EXPECT_EQ(in.Left(), 0u);
        LoadRecord(*handle.Get(), data);
        loaded.push_back(handle);
        return handle;
    }
    Node_Z& LoadNode(const char* name, const NodeWriter& node) {
        return *Node_ZHdl(Load("Node_Z", name, LinkBlock(name), node)).Get();
    }
    void Finish() {
        // One pass ends for the whole list before the next begins, and each goes from the last
        // resource to the first. With three resources that is EndLoad for 2, 1, 0, then
        // AfterEndLoad for 2, 1, 0, and then LoadDone.
        for (auto pass : {&BaseObject_Z::EndLoad, &BaseObject_Z::AfterEndLoad, &BaseObject_Z::LoadDone})
            for (s32 i = s32(loaded.size()); i-- > 0;) (loaded[i].Get()->*pass)();
    }
    static s32 Count(Node_Z& node) {
        NodeArray all;
        node.GetAllSons(all, false);
        return all.GetSize();
    }
    static ByteWriter ObjectLinks(const char* name, const char* defaultDatas) {
        LinkBlock links(name);
        // The vector is the centre of the bounding sphere, and the 30 comes back as the fade-out
        // distance.
        links.Name(defaultDatas).V3({0, 1, 0}).F32(2).Zeros(64).F32(30).U32(0x30).U16(MESH_Z);
        return links;
    }
};
} // namespace

TEST_F(NodeLoading, BuildsTheTreeAndPlacesItsNodesAtOnce) {
    NodeWriter room{.firstSon = "SHELF", .translation = {10, 0, 0}, .scale = 2};
    NodeWriter shelf{.nextBrother = "LAMP", .translation = {0, 1, 0}};
    shelf.PlaceUnder(room);
    NodeWriter lamp;
    lamp.PlaceUnder(room);
    Node_Z& root = LoadNode("ROOM", room);
    Node_Z& first = LoadNode("SHELF", shelf);
    Node_Z& second = LoadNode("LAMP", lamp);
    Finish();
    EXPECT_EQ(root.GetHeadSon(), &first);
    EXPECT_EQ(first.GetNext(), &second);
    EXPECT_EQ(second.GetParent(), &root);
    // No frame has run yet, so the world places must be ready when loading ends. The shelf's
    // height of 1 is doubled by the room's scale: (10, 0 + 2 * 1, 0).
    EXPECT_THAT(first.GetWorldTranslation(), IsAt(10, 2, 0));
    EXPECT_FLOAT_EQ(first.GetWorldScale(), 2);

    // Under a room at x = 10 with a scale of 2, the world's origin is the local place (-5, 0, 0).
    second.SetFromWorldTrans({0, 0, 0});
    world.Run();
    root.Update();
    EXPECT_THAT(second.GetWorldTranslation(), IsAt(0, 0, 0));
}

TEST_F(NodeLoading, KeepsTheFirstLinkOfANodeAliveEvenIfItIsNoPicture) {
    // The link names a node, which is no valid radiosity picture. It must still keep its target
    // alive, while GetRadiosity answers null.
    Node_Z& lamp = LoadNode("LAMP", {.linkA = "SHADE"});
    const BaseObject_ZHdl shade = LoadNode("SHADE", {}).GetHandle();
    Finish();
    world.Keep(lamp.GetHandle());
    world.Collect();
    world.Collect();
    EXPECT_TRUE(shade.IsValid());
    EXPECT_TRUE(lamp.GetRadiosity().IsNull());
}

TEST_F(NodeLoading, CutsRingsOfLinks) {
    const struct {
        const char* what;
        NodeWriter a, b;
    } cases[] = {
        {"brothers that follow each other", {.nextBrother = "B"}, {.nextBrother = "A"}},
        {"each above the other", {.firstSon = "B"}, {.firstSon = "A"}},
        {"its own son", {.firstSon = "A"}, {}},
        {"above the root", {.firstSon = "B"}, {.firstSon = "ROOT"}},
        {"links to nothing", {.firstSon = "NOBODY", .nextBrother = "NOBODY", .object = "NOTHING"}, {}},
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.what);
        // The nodes of the case before have been deleted, so their handles must not get into
        // Finish again.
        loaded.clear();
        Node_Z& root = LoadNode("ROOT", {.firstSon = "A"});
        LoadNode("A", c.a);
        LoadNode("B", c.b);
        Finish();
        for (const BaseObject_ZHdl& handle : loaded) {
            Node_Z& node = *Node_ZHdl(handle).Get();
            // There are three nodes in a case, so a larger count means that one was listed twice.
            EXPECT_LE(Count(node), 3);
            EXPECT_EQ(node.GetRoot().Get()->GetParent(), nullptr);
        }
        root.Changed();
        // A ring that is left in the tree could keep this walk from ending.
        root.Update();
        // The next case loads the same three names again.
        for (const BaseObject_ZHdl& handle : loaded) world.Delete(handle);
    }
}

TEST_F(NodeLoading, CutsNodesThatAreNestedTooDeep) {
    constexpr s32 Nested = 2500;
    ExpectInvariant moreThanThePoolOfMatricesHolds;
    auto nameOf = [](s32 i) { return "NODE" + std::to_string(i); };
    // Each node names the next one as its son, and the last names a node that doesn't exist. The
    // temporary strings live until LoadNode returns.
    for (s32 i = 0; i < Nested; ++i) LoadNode(nameOf(i).c_str(), {.firstSon = nameOf(i + 1).c_str()});
    Finish();
    s32 deepest = 0;
    for (const BaseObject_ZHdl& handle : loaded) {
        s32 depth = 0;
        // Counts the parents above a node. The walk ends only if the chain has a top.
        for (Node_Z* node = Node_ZHdl(handle).Get(); node->GetParent(); node = node->GetParent()) ++depth;
        deepest = std::max(deepest, depth);
    }
    // The chain must be cut into long pieces, not taken apart altogether.
    EXPECT_GE(deepest, 500);
    EXPECT_LE(deepest, 1000);
}

TEST_F(NodeLoading, GivesEachNodeItsOwnDataOfASharedObject) {
    Load("LampData", "DATA", LinkBlock("DATA"), ByteWriter().U32(ObjectDataFlag::DrawsItself).Color4({0, 0, 0, 1}));
    const Object_ZHdl lamp(Load("Lamp", "LAMP", ObjectLinks("LAMP", "DATA")));
    const Color red(1, 0, 0, 1);
    NodeWriter node{.translation = {5, 0, 0}, .object = "LAMP", .color = red};
    Node_Z& own = LoadNode("OWN", node);
    // The same writer is used again, so the flag is set after the first node was loaded from it.
    node.flags |= NodeFlag::SharesData;
    Node_Z& sharing = LoadNode("SHARING", node);
    Finish();
    EXPECT_EQ(own.GetObject(), lamp.Get());
    EXPECT_EQ(lamp.Get()->GetFadeOut(), 30);
    // The sphere's centre (0, 1, 0) is moved by the node's place (5, 0, 0).
    EXPECT_THAT(own.GetWorldSphere().Centre, IsAt(5, 1, 0));

    ASSERT_NE(own.GetObjectDatas(), nullptr);
    // The node gets a clone of the object's default data. The clone keeps the flag of the original
    // but takes the colour from the node's record.
    EXPECT_NE(own.GetObjectDatas(), lamp.Get()->GetDefaultDatas().Get());
    EXPECT_TRUE(own.GetObjectDatas()->HasFlag(ObjectDataFlag::IsClone));
    EXPECT_TRUE(own.GetObjectDatas()->HasFlag(ObjectDataFlag::DrawsItself));
    EXPECT_EQ(own.GetObjectDatas()->GetDfltColor().r, red.r);
    EXPECT_EQ(sharing.GetObjectDatas(), nullptr);

    const Node_Z& copy = *own.Clone(true).Get();
    EXPECT_EQ(copy.GetObject(), lamp.Get());
    EXPECT_NE(copy.GetObjectDatas(), own.GetObjectDatas());
    // Without a copy of the data, both nodes point to the same block.
    EXPECT_EQ(own.Clone(false).Get()->GetObjectDatas(), own.GetObjectDatas());
}

TEST_F(NodeLoading, LeavesANodeUnchangedWhenItsRecordIsCut) {
    Node_Z& lamp = world.AddNode("LAMP");
    // The record moves the node to (1, 1, 1) but ends too early. None of its values may reach the
    // node.
    LoadCutRecord(lamp, NodeWriter{.translation = {1, 1, 1}});
    EXPECT_THAT(lamp.GetTranslation(), IsAt(0, 0, 0));
    EXPECT_EQ(lamp.GetScale(), 1);
}

TEST_F(NodeLoading, ResolvesTheLinksOfAResourceInTheEnd) {
    const auto room = Load("Lamp", "ROOM", ObjectLinks("ROOM", ""));
    // ROOM is taken off the list, so it counts as a resource that was complete before this load.
    loaded.clear();
    LinkBlock links("SHELF", {"ROOM", "BOOK", "NOBODY"});
    // These 90 bytes stand for the fields that ObjectLinks writes after the name of the default
    // data: 12 + 4 + 64 + 4 + 4 + 2.
    links.Name("").Zeros(90);
    const Handle_Z<ResourceObject_Z> shelf(Load("Lamp", "SHELF", links));
    const auto book = Load("Lamp", "BOOK", ObjectLinks("BOOK", ""));
    Finish();
    const auto& found = shelf.Get()->GetLinks();
    ASSERT_EQ(found.GetSize(), 3);
    // The links come out in reverse order: NOBODY, which stays null, then BOOK, then ROOM.
    EXPECT_TRUE(found[0].GetHandle().IsNull());
    EXPECT_EQ(found[1].GetHandle(), book);
    EXPECT_EQ(found[2].GetHandle(), room);

    BaseObject_ZHdl out;
    EXPECT_TRUE(shelf.Get()->UpdateLinkFromId(out, Name_Z("BOOK")));
    EXPECT_EQ(out, book);
    // The shelf is not among its own links. A failed search must leave `out` as it was.
    EXPECT_FALSE(shelf.Get()->UpdateLinkFromId(out, Name_Z("SHELF")));
    EXPECT_EQ(out, book);

    world.Keep(shelf);
    world.Collect();
    EXPECT_TRUE(book.IsValid() && room.IsValid());
}
