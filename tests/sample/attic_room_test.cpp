// The start-up script opens a level: the camera shows it, agents cross its rug, and it is left and entered again.
#include "BoxContacts.h"
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "ObjectQueries.h"
#include "QueryMasks.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "VectorMatchers.h"
#include "VolumeAgent_Z.h"
#include "Walker.h"
#include "Worlds.h"
#include "controllers.h"
#include "video_output.h"
#include <gmock/gmock.h>

using testing::Each;
using testing::ElementsAre;

namespace {

// The body of a test runs even if this wait failed, because an EXPECT in a constructor reports the
// failure without ending the test. The member play is already complete by then, since members are
// constructed before the constructor's body.
struct AtticRoom : testing::Test {
    AtticRoom() { EXPECT_TRUE(Opens()); }

    /// Waits until the start-up script has ended. Its last line switches to the free camera.
    bool Opens() {
        // The three extra frames run only when the wait succeeded, because && stops at the first
        // false.
        return play.Until([] { return gData.GameMgr->IsCameraUser(0); }) && play.Frames(3);
    }
    // The comma operator runs one frame first, so that the picture shows what the test has changed
    // since the last one.
    Picture Look(const char* name = "") { return play.Frame(), play.Look(name); }

    EnginePlay play;
};

/// The fraction of the screen that a thing covers, from a picture with it and one without it.
double Covers(const Picture& with, const Picture& without) {
    // Both pictures must have the same size, since the loop takes its range from the first and
    // reads the second at the same places. A pixel has four bytes, of which the first three are
    // compared. If 100 of 400 pixels differ, the result is 0.25.
    size_t count = 0;
    for (size_t i = 0; i < with.pixels.size(); i += 4)
        count += std::memcmp(&with.pixels[i], &without.pixels[i], 3) != 0;
    return double(count) / double(with.pixels.size() / 4);
}

/// Notes what agents do on the rug. The same event several times in a row is noted once.
class Rug : public VolumeAgent_Z {
    AGENT_Z(Rug, VolumeAgent_Z);

public:
    void Entering(const Agent_ZHdl&) override { Tell("comes"); }
    void Staying(const Agent_ZHdl&) override { Tell("stays"); }
    void Exiting(const Agent_ZHdl&) override { Tell("leaves"); }
    void Inside(const Agent_ZHdl&) override { Tell("is there"); }
    // Handing the story out also empties it, so each expectation sees just what happened since the
    // one before.
    std::vector<std::string> Story() { return std::exchange(story, {}); }

private:
    // Only the last entry is compared. Many frames of "stays" become one entry, but a second visit
    // to the rug would be noted again.
    void Tell(const char* what) {
        if (story.empty() || story.back() != what) story.emplace_back(what);
    }
    std::vector<std::string> story;
};

} // namespace

TEST_F(AtticRoom, HasATrunkThatCarriesThingsThatFallOnIt) {
    Node_Z& trunk = Find("TRUNK");
    const Mat4x4& place = trunk.GetWorldMatrix();
    for (const auto& [top, kind] : {std::pair(Vec3f(0, 0.18f, 0.15f), ColKind::MeshBoxes),
                                    {{0.2f, 0.32f, 0.02f}, ColKind::MeshCylinders},
                                    {{-0.22f, 0.315f, -0.05f}, ColKind::MeshSpheres}}) {
        WorldZone_Z zone(*Attic());
        ColLineResult_Z hit;
        // The points are in the trunk's own space, and its matrix takes them to the world. A
        // sphere of radius 0.06 starts 0.5 above the surface, so it touches after 0.5 - 0.06 =
        // 0.44.
        const Capsule_Z fall(place * top + VEC3F_UP * 0.5f, place * top + VEC3F_DOWN, 0.06f);
        ASSERT_TRUE(Attic()->GetCollisionMovingSphere(zone, fall, hit, BodyQuery));
        EXPECT_NEAR(hit.Dist, 0.44f, 1e-3f);
        // The camera's flag is masked out, so the test holds whether or not a shape has it.
        EXPECT_EQ(hit.Flags & ~u64(PrimitiveFlag::StopsCamera), kind | PrimitiveFlag::Solid);
    }

    FastBox_Z block;
    // The block reaches 0.05 from its centre, so its bottom is at 0.21 - 0.05 = 0.16. The trunk's
    // top is at 0.18, which gives the depth of 0.02 below.
    block.Set(VEC3F_RIGHT, VEC3F_UP, VEC3F_FRONT, place * Vec3f(0, 0.21f, 0), VEC3F_ONE * 0.05f);
    DynArray_Z<BoxFlag_Z, 8> boxes;
    ASSERT_EQ(trunk.UseObject()->GetCollisionBoxes(&trunk, nullptr, {Vec3f(block.Centre), 0.1f}, boxes, BodyQuery), 1);
    BoxContacts_Z contacts;
    ASSERT_EQ(FastBoxVsFastBox(boxes[0].Box, block, contacts), 4);
    EXPECT_NEAR(contacts.Depths[0], 0.02f, 1e-3f);
}

TEST_F(AtticRoom, LightsAThingAsTheGroundBelowIt) {
    // This compares the lights themselves and not their colours: both things must share one light.
    EXPECT_EQ(Find("GLOW13").GetLight(), Find("BOOKCASE").GetLight());
    EXPECT_NE(Find("GLOW13").GetLight(), Find("FLOOR").GetLight());
}

TEST_F(AtticRoom, IsShownByTheGameThatTheScriptSets) {
    const Picture room = Look("room");

    // Hide the box, then the floor. The pictures differ where the hidden thing was.
    Find("BOX").Hide(false);
    const Picture withoutBox = Look();
    EXPECT_NE(std::memcmp(room.At(320, 240), withoutBox.At(320, 240), 3), 0) << "the box is in the middle";
    // The box stays hidden, so the picture without it is the one to compare with. Otherwise the
    // box would count as part of the floor.
    Find("FLOOR").Hide(false);
    EXPECT_GT(Covers(withoutBox, Look()), 0.25);
}

TEST_F(AtticRoom, NoticesAgentsThatCrossTheRug) {
    Game_Z& game = *gData.GameMgr->GetGame(0);
    Node_Z& place = Find("ON_THE_RUG");
    EXPECT_EQ(gData.ClassMgr->GetClassName(place.GetAgent()), Name_Z("VolumeAgent_Z"));
    // The class has to be registered before an agent can be created by its name. The old agent
    // leaves the game first, so that the node has just one that listens.
    RegisterAgents<Rug>();
    game.UnRegisterFromGame(place.GetAgent());
    ASSERT_TRUE(game.CreateAgentForNode(&place, Name_Z("Rug")));
    Rug& rug = static_cast<Rug&>(*place.GetAgent().Get());

    // The mouse starts beside the rug and walks along Z. After 0.4 seconds it hasn't reached the
    // rug yet, and 2.4 seconds later it has crossed it.
    AddWalker(game, "MOUSE", {-0.9f, 0.1f, 0.4f}).Walk({0, 0, 1});
    play.Seconds(0.4f);
    EXPECT_THAT(rug.Story(), testing::IsEmpty());
    play.Seconds(2.4f);
    EXPECT_THAT(rug.Story(), ElementsAre("comes", "stays", "leaves"));

    // The cat is put straight onto the rug, which is told as "is there" and not as "comes".
    AddWalker(game, "CAT", {-0.9f, 0.1f, 1.7f});
    EXPECT_THAT(rug.Story(), ElementsAre("is there"));
    gData.Cons->InterpCommandLine("ResetGame 1");
    EXPECT_THAT(rug.Story(), ElementsAre("is there"));
    gData.Cons->InterpCommandLine("DeactivateGame ATTIC; ActivateGame ATTIC");
    EXPECT_THAT(rug.Story(), ElementsAre("stays", "is there"));
}

TEST_F(AtticRoom, LeavesNothingBehind) {
    s32 nbLive = 0, nbBlocks = 0;
    for (s32 visit = 0; visit < 10; ++visit) {
        gData.Cons->InterpCommandLine("RemoveGame ATTIC");
        ASSERT_EQ(Attic(), nullptr);
        play.Frames(2);
        gData.ClassMgr->Minimize();
        // The first visit only sets the numbers to compare with. Later visits are each compared
        // with the one before, so a single object or block that stays behind fails the test.
        if (visit > 0) {
            EXPECT_EQ(gData.ClassMgr->GetNbLive(), nbLive) << visit;
            EXPECT_EQ(MemManager.GetNbAlloc(), nbBlocks) << visit;
        }
        nbLive = gData.ClassMgr->GetNbLive();
        nbBlocks = MemManager.GetNbAlloc();

        gData.Cons->InterpCommandLine("OpenBF WORLD\\ATTIC");
        ASSERT_TRUE(play.Until([] { return Attic() && !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }));
        // The level is opened by hand here, so these commands do what is left to do. The last one
        // makes the switch that Opens waits for.
        gData.Cons->InterpCommandLine("SetGame ATTIC 1; ActivateGame ATTIC; FitOnObject BOX; SwitchCameraUser 0");
        ASSERT_TRUE(Opens());
    }
}
