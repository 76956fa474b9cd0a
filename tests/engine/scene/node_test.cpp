/*
 * Checks the tree of nodes: world places, updates, changes of parents, deletion, searches, hiding
 * and lighting. Setters change a node's local values, and the world values follow when the world
 * runs a frame, so most tests change something, run the world and then compare. A node that is
 * added goes to the front of its parent's sons, and many expected orders rest on this. Marker
 * objects count how often a node's object was updated, which shows how far a change has spread.
 */
#include "ExpectInvariant.h"
#include "SystemDatas_Z.h"
#include "VectorMatchers.h"
#include "World.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {
constexpr f32 Quarter = 1.5707963f;

/// Counts its updates; like a camera, it may move things while it is updated.
struct Marker : Object_Z {
    s32 nbUpdates = 0;
    // The node to mark as changed during an update. It may be null, another node or the marker's
    // own node.
    Node_Z* moves = nullptr;
    void UpdateObject(Node_Z* node, ObjectDatas_Z* data) override {
        ++nbUpdates;
        if (moves) moves->Changed();
        Object_Z::UpdateObject(node, data);
    }
};

struct Nodes : testing::Test {
    World world;
    Node_Z& root = world.AddNode("ROOT");
    const Quat turnedLeft{Quarter, VEC3F_UP};

    // Puts a new marker on the node. The test keeps the reference to read or reset the count.
    Marker& Show(Node_Z& node) {
        Marker& marker = *world.Enter(new Marker, "MARKER").Get();
        node.SetObject(&marker);
        return marker;
    }
    static std::vector<Name_Z> SonsOf(const Node_Z& node) {
        std::vector<Name_Z> names;
        for (const Node_Z* son = node.GetHeadSon(); son; son = son->GetNext()) {
            // The links downwards and upwards must agree, so the parent is checked on the way.
            EXPECT_EQ(son->GetParent(), &node);
            names.push_back(son->GetName());
        }
        return names;
    }
    static std::vector<Name_Z> Names(std::initializer_list<const char*> texts) {
        std::vector<Name_Z> names;
        for (const char* text : texts) names.emplace_back(text);
        return names;
    }
};
} // namespace

// ---- Places

TEST_F(Nodes, ArePlacedRelativeToTheirParents) {
    root.SetScale(3);
    root.SetRotation(turnedLeft);
    Node_Z& lamp = world.AddNode("LAMP", &root, {0, 0, 1});
    lamp.SetScale(2);
    world.Run();
    // The lamp's distance of 1 is scaled by 3 and then turned with the root. Its own scale
    // multiplies to 3 * 2 = 6.
    EXPECT_THAT(lamp.GetWorldTranslation(), IsAt(root.GetRotation() * Vec3f(0, 0, 3)));
    EXPECT_FLOAT_EQ(lamp.GetWorldScale(), 6);

    Sphere_Z local;
    lamp.GetLocal(Sphere_Z(lamp.GetWorldTranslation(), 6), local);
    EXPECT_THAT(local.Centre, IsAt(VEC3F_NULL));
    // The lamp's world scale of 6 is divided out, so a radius of 6 becomes 1. In the same way the
    // capsule's length goes from 12 to 2 and its radius from 3 to 0.5.
    EXPECT_FLOAT_EQ(local.Radius, 1);
    Capsule_Z capsule;
    lamp.GetLocal(Capsule_Z(lamp.GetWorldTranslation(),
                            lamp.GetWorldTranslation() + lamp.GetWorldRotation() * Vec3f(12, 0, 0), 3),
                  capsule);
    EXPECT_THAT(capsule.Direction, IsAt(VEC3F_RIGHT));
    EXPECT_FLOAT_EQ(capsule.Length, 2);
    EXPECT_FLOAT_EQ(capsule.Radius, 0.5f);
    EXPECT_THAT(lamp.GetInverseRotationMatrix() * (lamp.GetWorldRotation() * VEC3F_FRONT), IsAt(VEC3F_FRONT));
}

TEST_F(Nodes, CanBePlacedInTheWorldWhateverTheirParent) {
    Node_Z& room = world.AddNode("ROOM", &root, {5, 0, 0});
    room.SetRotation(turnedLeft);
    room.SetScale(4);
    Node_Z& lamp = world.AddNode("LAMP", &room, {1, 0, 0});
    world.Run();
    // The lamp has a turned and scaled parent, the root has none. The lamp goes first, because
    // moving the root would move it too.
    for (Node_Z* node : {&lamp, &root}) {
        node->SetFromWorldTransRotScale({1, 2, 3}, Quat(Quarter, VEC3F_RIGHT), 2);
        world.Run();
        EXPECT_THAT(node->GetWorldTranslation(), IsAt(Vec3f(1, 2, 3)));
        EXPECT_THAT(node->GetWorldRotation() * VEC3F_FRONT, IsAt(Quat(Quarter, VEC3F_RIGHT) * VEC3F_FRONT));
        // Below a room of scale 4, the lamp needs a local scale of 0.5 to reach 2.
        EXPECT_FLOAT_EQ(node->GetWorldScale(), 2);
    }
}

TEST_F(Nodes, DontDriftWhenTheyAreSetToTheirOwnPlace) {
    root.SetRotation(Quat(0.3f, VEC3F_UP));
    Node_Z& lamp = world.AddNode("LAMP", &root, {0.1f, 0.7f, 1.3f});
    world.Run();
    const Vec3f before = lamp.GetTranslation();
    lamp.SetFromWorldTrans(lamp.GetWorldTranslation());
    // The bytes are compared, because turning a world place back into a local one would round. A
    // node that is already in place must keep its exact values, yet it still counts as changed.
    EXPECT_EQ(std::memcmp(&before, &lamp.GetTranslation(), sizeof before), 0);
    EXPECT_TRUE(lamp.HasFlag(NodeFlag::TransformChanged));

    lamp.SetFromWorldTrans({4, 5, 6});
    // No frame has run since the move, so GetWorldTranslation still gives the old place. The call
    // must not be skipped as if the node were there.
    lamp.SetFromWorldTrans(lamp.GetWorldTranslation());
    EXPECT_THAT(lamp.GetTranslation(), IsAt(before)) << "moved away and back before it was drawn";
}

// ---- Updates

TEST_F(Nodes, AreUpdatedOnlyWhereSomethingMoved) {
    Node_Z &east = world.AddNode("EAST", &root), &west = world.AddNode("WEST", &root);
    Node_Z &lamp = world.AddNode("LAMP", &east), &bulb = world.AddNode("BULB", &lamp);
    Marker &atEast = Show(east), &atBulb = Show(bulb), &atWest = Show(west);
    world.Run();
    // The first frame updates the new nodes, so the counting starts after it.
    atEast.nbUpdates = atBulb.nbUpdates = atWest.nbUpdates = 0;

    lamp.SetTranslation({0, 1, 0});
    lamp.Changed();
    lamp.Changed();
    world.Run(3);
    EXPECT_THAT(bulb.GetWorldTranslation(), IsAt(Vec3f(0, 1, 0)));
    // Two calls of Changed and three frames make a single update. East, above the lamp, and west,
    // beside it, are left alone.
    EXPECT_EQ(atBulb.nbUpdates, 1);
    EXPECT_EQ(atEast.nbUpdates + atWest.nbUpdates, 0);

    // This flag concerns the object of the node alone, so the node's sons need no new place.
    east.Changed(NodeFlag::ObjectChanged);
    world.Run();
    EXPECT_EQ(atEast.nbUpdates, 1);
    EXPECT_EQ(atBulb.nbUpdates, 1) << "the nodes below don't move";
}

TEST_F(Nodes, MoveInTheNextFrameWhenAnObjectMovesThemDuringAnUpdate) {
    Node_Z &lamp = world.AddNode("LAMP", &root), &moth = world.AddNode("MOTH", &root);
    Marker &atLamp = Show(lamp), &atMoth = Show(moth);
    atLamp.moves = &moth;
    // The moth marks itself while it is being updated. If that mark were served in the same frame,
    // the update would go on without end.
    atMoth.moves = &moth;
    world.Run(10);
    EXPECT_EQ(atLamp.nbUpdates, 1);
    EXPECT_EQ(atMoth.nbUpdates, 10) << "once a frame, for ever";
}

// ---- The tree

TEST_F(Nodes, KeepTheirPlaceInTheWorldWhenTheyChangeParents) {
    Node_Z& cart = world.AddNode("CART", &root, {10, 0, 0});
    cart.SetRotation(turnedLeft);
    cart.SetScale(2);
    Node_Z& crate = world.AddNode("CRATE", &root, {1, 0, 0});
    Node_Z& egg = world.AddNode("EGG", &crate, {0, 1, 0});
    world.Run();

    // With `true` as its first argument, the crate leaves together with its sons, so the egg stays
    // below it.
    crate.Remove(true, false);
    EXPECT_EQ(crate.GetParent(), nullptr);
    cart.AddSon(Node_ZHdl(crate.GetHandle()), true);
    world.Run();
    // The egg was at (1, 0, 0) + (0, 1, 0) before the move. The crate's local values must make up
    // for the cart's place, turn and scale of 2.
    EXPECT_THAT(egg.GetWorldTranslation(), IsAt(Vec3f(1, 1, 0)));
    EXPECT_FLOAT_EQ(egg.GetWorldScale(), 1);
    EXPECT_EQ(egg.GetRoot(), Node_ZHdl(root.GetHandle()));
    EXPECT_TRUE(egg.IsSon(Node_ZHdl(cart.GetHandle())));
    // A node does not count as its own son, though nodes further down than one level do.
    EXPECT_FALSE(cart.IsSon(Node_ZHdl(cart.GetHandle())));
}

TEST_F(Nodes, LeaveTheirSonsInOrderToTheirParent) {
    world.AddNode("OTHER", &root);
    Node_Z& box = world.AddNode("BOX", &root, {3, 0, 0});
    constexpr s32 NbSons = 40;
    for (s32 i = 0; i < NbSons; ++i) world.AddNode("TOY", &box, {f32(i), 0, 0});
    world.Run();
    // With `false`, the sons stay behind and take the place of the box among the root's sons.
    box.Remove(false, false);
    world.Run();

    // The toys stand at x = 3 to 42 and are listed from 42 downwards.
    f32 expected = 3 + NbSons - 1; // the x of the toy that was added last: it comes first
    Node_Z* son = root.GetHeadSon();
    for (s32 i = 0; i < NbSons; ++i, son = son->GetNext(), --expected)
        ASSERT_THAT(son->GetWorldTranslation(), IsAt(Vec3f(expected, 0, 0)));
    EXPECT_EQ(son->GetName(), Name_Z("OTHER"));
    EXPECT_EQ(box.GetHeadSon(), nullptr);
}

TEST_F(Nodes, RefuseTheirOwnAncestorsAsSons) {
    Node_Z& lamp = world.AddNode("LAMP", &root);
    ExpectInvariant expected;
    // The root is above the lamp, so this would close a ring. The call is reported and changes
    // nothing.
    lamp.AddSon(Node_ZHdl(root.GetHandle()), false);
    EXPECT_EQ(root.GetParent(), nullptr);
}

TEST_F(Nodes, TakeNoSonsThatWouldMakeTheTreeTooDeep) {
    Node_Z* lowest = &root;
    // The last link has 999 nodes above it.
    for (s32 depth = 1; depth < 1000; ++depth) lowest = &world.AddNode("LINK", lowest);
    Node_Z &fits = world.AddNode("FITS"), &tooTall = world.AddNode("TOO_TALL");
    world.AddNode("LEAF", &tooTall);
    // A leaf below this node would have 1001 nodes above it, so the whole piece is refused. The
    // single node after it reaches 1000 and still fits.
    lowest->AddSon(Node_ZHdl(tooTall.GetHandle()), false);
    lowest->AddSon(Node_ZHdl(fits.GetHandle()), false);
    EXPECT_EQ(SonsOf(*lowest), Names({"FITS"}));
    EXPECT_EQ(tooTall.GetParent(), nullptr);
}

TEST_F(Nodes, LeaveNoPointerBehindWhenTheyAreDeleted) {
    Node_Z& first = world.AddNode("FIRST", &root);
    Node_Z& dying = world.AddNode("DYING", &root);
    Node_Z& last = world.AddNode("LAST", &root);
    Node_Z &son = world.AddNode("SON", &dying), &twin = world.AddNode("TWIN", &dying);
    // The dying node stands between LAST and FIRST, so the list must be closed over the gap. Its
    // two sons must forget each other as well as their parent.
    world.Delete(dying.GetHandle());
    EXPECT_EQ(SonsOf(root), Names({"LAST", "FIRST"}));
    for (Node_Z* orphan : {&son, &twin}) {
        EXPECT_EQ(orphan->GetParent(), nullptr);
        EXPECT_EQ(orphan->GetNext(), nullptr);
    }
    first.Changed();
    last.Changed();
    world.Run();
    // The mark is gone only if the update got from the root to the last of its sons.
    EXPECT_FALSE(first.HasFlag(NodeFlag::TransformChanged));
}

TEST_F(Nodes, AreKeptAliveFromTheRoot) {
    Node_Z &box = world.AddNode("BOX", &root), &other = world.AddNode("OTHER", &root);
    // Handles are kept instead of references, since they can still be asked after the nodes are
    // deleted.
    const BaseObject_ZHdl toy = world.AddNode("TOY", &box).GetHandle(), beside = other.GetHandle();
    const BaseObject_ZHdl shown = Show(box).GetHandle();
    EXPECT_EQ(world.Collect(), 0);
    world.Keep(box.GetHandle());
    // From here on the box is what keeps nodes alive. It holds its son and its object, but not a
    // brother before it.
    world.Release(root.GetHandle());
    world.Collect();
    EXPECT_TRUE(toy.IsValid() && shown.IsValid());
    EXPECT_FALSE(beside.IsValid()) << "it comes before the box, and nothing else refers to it";
}

TEST_F(Nodes, AreFoundByNameObjectOrFlag) {
    Node_Z &east = world.AddNode("EAST", &root), &west = world.AddNode("WEST", &root);
    Node_Z& lamp = world.AddNode("LAMP", &west);
    world.AddNode("LAMP", &east);
    Show(east);
    const Node_ZHdl none;
    const struct {
        const char* what;
        Node_ZHdl found, expected;
    } cases[] = {
        {"west comes first", root.GetByName(Name_Z("LAMP"), false), Node_ZHdl(lamp.GetHandle())},
        {"a brother that follows", west.GetByName(Name_Z("EAST"), true), Node_ZHdl(east.GetHandle())},
        {"brothers left out", west.GetByName(Name_Z("EAST"), false), none},
        {"a brother before", east.GetByName(Name_Z("WEST"), true), none},
        {"by object", root.GetByObjectName(Name_Z("MARKER"), false), Node_ZHdl(east.GetHandle())},
    };
    for (auto& c : cases) EXPECT_EQ(c.found, c.expected) << c.what;

    // The flag is set for the nodes below as well, so WEST and its LAMP are found.
    west.EnableFlag(NodeFlag::CastsShadow, true);
    NodeArray casting;
    root.GetNodesFromFlag(casting, NodeFlag::CastsShadow, 0, false);
    EXPECT_EQ(casting.GetSize(), 2);
}

TEST_F(Nodes, CanHideWithTheNodesBelowThem) {
    Node_Z &box = world.AddNode("BOX", &root), &toy = world.AddNode("TOY", &box);
    box.Hide(true);
    // Just the box is shown again. The toy carries its own flag, which stays set.
    box.UnHide(false);
    EXPECT_FALSE(box.HasFlag(NodeFlag::Hidden));
    EXPECT_TRUE(toy.HasFlag(NodeFlag::Hidden));
}

TEST_F(Nodes, AreLitByTheNearestLightAbove) {
    Node_Z &sun = world.AddNode("SUN", &root), &shed = world.AddNode("SHED", &sun),
           &lamp = world.AddNode("LAMP", &shed);
    Node_Z& outside = world.AddNode("OUTSIDE", &root);
    sun.SetObject(Handle_Z<Light_Z>(world.Create("Light_Z", "SUN")).Get());
    LightData_Z* sunlight = LightData_ZHdl(world.Create("LightData_Z", "SUN")).Get();
    sun.SetObjectDatas(LightData_ZHdl(sunlight->GetHandle()));
    LightData_Z* const none = gData.SystemDatas->GetDefaultLight().Get();
    // The search goes upwards from the lamp over the shed to the sun. Above `outside` there is no
    // light, so it gets the default one.
    EXPECT_EQ(lamp.GetUpperDLight(), sunlight);
    EXPECT_EQ(outside.GetUpperDLight(), none);

    root.SetLighting(none, nullptr, false);
    // The default light is handed down from the root, but below the sun it is replaced by the
    // sun's own.
    EXPECT_EQ(lamp.GetLight(), sunlight);
    EXPECT_EQ(outside.GetLight(), none);
    EXPECT_EQ(root.GetFirstDLight(), sunlight);
    EXPECT_EQ(outside.GetFirstDLight(), sunlight) << "a brother that follows";

    LightData_Z* torchlight = LightData_ZHdl(world.Create("LightData_Z", "TORCH")).Get();
    lamp.SetLight(nullptr);
    // With `true`, a light that is already set is kept. So the shed passes on its sunlight, and
    // the lamp, which has none, gets that and not the torch.
    shed.SetLighting(torchlight, nullptr, true);
    EXPECT_EQ(shed.GetLight(), sunlight) << "the shed has a light already";
    EXPECT_EQ(lamp.GetLight(), sunlight);

    lamp.LightingChanged();
    // The mark has to go up to the root.
    EXPECT_TRUE(root.HasFlag(NodeFlag::LightingStale));
}
