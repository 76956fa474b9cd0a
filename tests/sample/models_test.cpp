// Models, from their texts to the running game.
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "Lod_Z.h"
#include "ModelShapes.h"
#include "ProgramControl_Z.h"
#include "SampleDisc.h"
#include "Skel_Z.h"
#include "VectorMatchers.h"
#include "Worlds.h"
#include <algorithm>
#include <set>

// Builds a solid from one line of shape text. The first word selects the form, Take reads the
// options until it returns false, and the form's make function builds the triangles. Round shapes
// are approximated with the given number of sides.
static Solid MakeShape(const char* text, s32 sides) {
    Mistakes mistakes;
    SourceLine line("shape", 1, text, mistakes);
    const FormWord& word = *TakeForm(line);
    Form form;
    while (form.Take(line, word.word == std::string("panel"))) {
    }
    return word.make(form, sides);
}

// Adds the signed volumes of the tetrahedra between the origin and each triangle. For a closed
// shape the parts outside it cancel, wherever the origin lies. Triangles that face inwards make
// the result negative, so this also checks their direction.
static f32 VolumeOf(const Solid& solid) {
    f32 volume = 0;
    for (const auto& [a, b, c] : solid.GetTriangles())
        volume += solid.positions[a] * (solid.positions[b] ^ solid.positions[c]) / 6;
    return volume;
}

/// Shadows need closed shapes.
TEST(Models, HaveClosedShapesThatFaceOutwardsAlsoInAMirror) {
    // The volumes are those of the ideal shapes. The limb is a cylinder with a half ball at each
    // end: Pi + 4 * Pi / 3 = 7 * Pi / 3. The round outline is a cylinder and a cone, each of
    // length 1: Pi + Pi / 3.
    const std::pair<const char*, f32> Cases[] = {
        {"box size 1 2 3", 6},
        {"ball radius 1", 4 * Pi / 3},
        {"tube from 1 0 0 to 1 0 2 radius 1", 2 * Pi},
        {"cone to 3 0 0 radius 1", Pi},
        {"limb to 0 -1 0 radius 1", 7 * Pi / 3},
        {"ring radius 2 thick 1", 4 * Pi * Pi},
        {"round outline 0 1 1 1 2 0", 4 * Pi / 3},
    };
    for (const auto& [text, expected] : Cases) {
        SCOPED_TRACE(text);
        Solid solid = MakeShape(text, 48);
        Mat4x4 mirror = Mat4x4::Identity();
        // Mirroring x reverses the winding of every triangle. Transform has to turn them round
        // again, or the volume below would come out negative.
        mirror.SetRow(0, VEC3F_LEFT);
        solid.Transform(mirror);

        // Holds each edge in the direction its triangle runs through it. In a closed shape, the
        // edge from 0 to 1 meets exactly one from 1 to 0 in the neighbour. A hole gives a count of
        // 0, a doubled face 2.
        std::multiset<std::pair<u16, u16>> edges;
        for (const auto& [a, b, c] : solid.GetTriangles()) edges.insert({{a, b}, {b, c}, {c, a}});
        EXPECT_NEAR(VolumeOf(solid), expected, expected * 0.02f);
        EXPECT_TRUE(std::ranges::all_of(edges, [&](auto edge) { return edges.count({edge.second, edge.first}) == 1; }));
    }
}

TEST(Models, CastTheirShadowsFromWithinAndLeaveRoomForTheLargestOutline) {
    const struct {
        const char* text;
        s32 edges, faces;
        /// The volume of the body that casts the shadow. Its faces lie 0.1 inside those of the shape.
        f32 volumeWithin;
    } Cases[] = {
        {"box size 1 1 1", 6, 6, 0.512f},
        {"box size 1 1 0.12", 6, 6, 0.9f * 0.9f * 0.024f}, // too thin for 0.1: its faces lie 0.048 inside
        {"panel size 1 1", 4, 2, 0},
        {"tube to 0 1 0 radius 0.5", 18, 32, 0.49f * 0.8f},
    };
    for (const auto& c : Cases) {
        SCOPED_TRACE(c.text);
        Solid solid = MakeShape(c.text, 16);
        // For the tube with 16 sides, 18 edges are half of each rim, 8 + 8, and the two lines
        // along its sides.
        EXPECT_EQ(solid.GetLargestOutline(), std::pair(c.edges, c.faces));
        // Only the positions are replaced. The triangles stay, so VolumeOf now measures the inner
        // body: 0.8 * 0.8 * 0.8 = 0.512 for the first box.
        solid.positions = solid.GetPositionsWithin(0.1f);
        EXPECT_NEAR(VolumeOf(solid), c.volumeWithin, 0.02f);
    }
}

TEST(Nib, StandsInTheAtticAndCastsAShadowUnderTheLamp) {
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return gData.GameMgr->IsCameraUser(0); }));
    World_Z& attic = *Attic();
    // A copy of the tree is placed, so the loaded model itself is not moved into the attic.
    const Node_ZHdl handle = static_cast<Node_Z*>(FindResourcePtr(Name_Z("NIB>NODE")))->CloneTree();
    Find("SUB_ROOT").AddSon(handle, false);
    Node_Z& nib = *handle.Get();
    nib.SetWorldId(attic.GetRoot().Get()->GetWorldId());
    nib.SetFromWorldTrans({0.7f, 0, 0.7f});
    // No frame has run since Nib was moved to (0.7, 0, 0.7), and the expected places are still
    // relative to his own origin.
    EXPECT_THAT(Skel_Z::Of(&nib)->FindNodeByName(Name_Z("RIGHTHAND"))->GetWorldTranslation(), IsAt(-0.085, 0.14, 0));
    EXPECT_THAT(Skel_Z::Of(&nib)->GetBoneNode(BoneId::Link)->GetWorldTranslation(), IsAt(0, 0.13, 0.07));

    // The number of pixels that his shadow darkens.
    const auto shadowSize = [&] {
        // Two pictures that differ only in the NoShadow flag. The flag is cleared again, so the
        // function can be called repeatedly.
        const Picture with = play.Look();
        nib.GetObjectDatas()->EnableFlag(ObjectDataFlag::NoShadow);
        const Picture without = play.Look();
        nib.GetObjectDatas()->DisableFlag(ObjectDataFlag::NoShadow);
        s32 count = 0;
        // Compares the first of each pixel's 4 bytes. With 121 in the picture without the shadow,
        // 100 counts as darkened and 101 does not.
        for (size_t i = 0; i < with.pixels.size(); i += 4) count += with.pixels[i] + 20 < without.pixels[i];
        return count;
    };
    gData.Cons->InterpCommandLine("SwitchCameraUser 0; FitOnObject BOX");
    // Lets the new view take effect before the game is paused.
    play.Frame();
    ProgramPause(); // so that nothing else moves
    const s32 underTheLamp = shadowSize();
    Find("BULB").GetObject()->DisableFlag(ObjectFlag::CastsShadow);
    // The second measurement is made with the bulb's shadows off, so the difference is the part
    // that the lamp causes.
    EXPECT_GT(underTheLamp, shadowSize() + 30);
    EXPECT_EQ(play.complaints, "");
}
