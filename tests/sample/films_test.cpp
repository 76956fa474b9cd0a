// The weather on the roof, its camera zone, and a cutscene in the attic.
#include "CameraAgent_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "ParticlesManager_Z.h"
#include "Particles_Z.h"
#include "Renderer_Z.h"
#include "RtcAgent_Z.h"
#include "SampleDisc.h"
#include "VectorMatchers.h"
#include "host_settings.h"
#include "video_output.h"
#include <fstream>

namespace {

// Each test gets its own running game in play, and the helpers reach the engine through gData.
// View, Game and Find start from viewport 0, so they follow whichever world it shows: the attic at
// first, and the roof after GoOnTheRoof. References they return should be fetched again after such
// a change.
struct Films : testing::Test {
    Films() {
        // EXPECT, because the fatal ASSERT macros cannot be used in a constructor.
        EXPECT_TRUE(play.Until([] { return gData.GameMgr->IsCameraUser(0); }));
    }
    // A test that provokes a complaint on purpose must empty play.complaints first, or it fails
    // here.
    ~Films() override { EXPECT_EQ(play.complaints, ""); }

    void Type(std::initializer_list<const char*> lines) {
        for (const char* line : lines) {
            gData.Cons->InterpCommandLine(line);
            // A frame runs before the flag is read, and the next command waits until Wait is
            // clear. A failed wait is reported, but the remaining lines are still sent.
            EXPECT_TRUE(play.Frames(1) && play.Until([] { return !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }));
        }
    }
    void GoOnTheRoof() {
        // The order matters: GUTTER's archive is loaded before a game is set up on it, and Type
        // finishes each step before the next.
        Type({"RemoveGame ATTIC", "OpenBF WORLD\\GUTTER", "SetGame GUTTER 1 CameraAgent_Z", "ActivateGame GUTTER"});
    }
    static Viewport_Z& View() { return gData.MainRdr->GetViewport(0); }
    static Game_Z& Game() { return *gData.GameMgr->GetGame(gData.GameMgr->GetGameIdByWorld(View().GetWorld())); }
    static Node_Z& Find(const char* name) { return *View().GetWorld().Get()->GetNodeByName(Name_Z(name)).Get(); }
    // The position goes to the camera's node, but the target goes to the camera object that the
    // viewport uses.
    static void Look(const Vec3f& from, const Vec3f& to) {
        View().GetCamera().Get()->SetFromWorldTrans(from);
        View().GetCameraObject()->SetTarget(to);
    }
    // Returns copies, so a result keeps its values while later frames move or free the particles.
    // Only the node's first emitter is read.
    static std::vector<_ParticleElement_Z> Live(const Node_Z& node) {
        std::vector<_ParticleElement_Z> live;
        ParticlesManager_Z& pool = *gData.ParticlesMgr;
        const auto* entry = pool.GetObjectEntry(NodeParticles_Z(&node).data->GetEmitters()[0].pool);
        // The used particles form a list inside the pool, linked by index. A node without an entry
        // starts at None, so the loop is skipped and the result is empty.
        for (s16 item = entry ? entry->used.first : pool.None; item != pool.None; item = pool.GetNext(item))
            live.push_back(pool[item]);
        return live;
    }
    /// The number of black rows at the bottom.
    static u32 BandHeight() {
        const Picture picture = shownPicture();
        // Since y is unsigned, it is tested before it is decremented, and the body sees height - 1
        // down to 0. In a picture of 480 rows whose lowest lit row is 422, the result is 480 - 1 -
        // 422 = 57. Red values up to 8 still count as black.
        for (u32 y = picture.height; y-- > 0;)
            for (u32 x = 0; x < picture.width; ++x)
                if (picture.At(x, y)[0] > 8) return picture.height - 1 - y;
        // No lit pixel at all: the band is the whole picture.
        return picture.height;
    }

    // As a member it is ready before the constructor's body runs, and it still exists when the
    // destructor's body reads the complaints.
    EnginePlay play;
};

} // namespace

TEST_F(Films, WaterDripsAndSparksFlyOnTheRoofWhileTheCameraLooks) {
    GoOnTheRoof();
    Look({0, 1.2f, -1}, {-1.5f, 0.8f, 3});
    const Node_Z& sparks = Find("SPARKS");
    EXPECT_TRUE(sparks.HasFlag(NodeFlag::Hidden));
    // The sparks come in a burst: the node starts hidden, emits more than 30 particles, and must
    // be hidden again afterwards.
    ASSERT_TRUE(play.Until([&] { return Live(sparks).size() > 30; }, 100));
    ASSERT_TRUE(play.Until([&] { return sparks.HasFlag(NodeFlag::Hidden); }, 150));

    const auto drops = Live(Find("DRIP"));
    // Between 9 and 11 drops pass. The size is cast because an unsigned difference could wrap
    // around.
    EXPECT_NEAR(f32(drops.size()), 10, 1);
    EXPECT_TRUE(drops.at(0).bounced);
    for (const _ParticleElement_Z& drop : drops) EXPECT_GT(drop.position.y, 0.1f);

    // The camera now faces -z, away from the drip. After 5.2 seconds and a Minimize no drop may be
    // left, and the drip must start again once the camera looks back.
    Look({0, 1, -5}, {0, 1, -9});
    play.Seconds(5.2f);
    gData.ParticlesMgr->Minimize();
    EXPECT_TRUE(Live(Find("DRIP")).empty());
    Look({0, 1.2f, -1}, {-1.5f, 0.8f, 3});
    EXPECT_TRUE(play.Until([&] { return Live(Find("DRIP")).size() > 2; }, 30));
}

TEST_F(Films, RainFallsInFrontOfTheCamera) {
    GoOnTheRoof();
    Look({2, 1, 0}, {2, 1, 5});
    play.Seconds(1.2f);
    // The rain hangs on the camera agent's first effect, not on a named node of the level. The
    // camera stands at z = 0 and faces +z, so a z of 4.1 is in front of it.
    const Node_Z& rain = *Game().GetCameraAgent(0).Get()->GetEffects()[0].Get()->GetNode().Get();
    EXPECT_NEAR(rain.GetWorldTranslation().z, 4.1, 0.1);
    // ASSERT, because back() below needs at least one particle.
    ASSERT_GT(Live(rain).size(), 50u);
    EXPECT_LT(Live(rain).back().velocity.y, 0);
}

TEST_F(Films, ACaptureMapsTheCameraZone) {
    GoOnTheRoof();
    CameraAgent_Z& camera = *Game().GetCameraAgent(0).Get();
    // Sends the message, plays until the file appears in the user folder, and returns its bytes.
    // Binary mode keeps them unchanged.
    const auto capture = [&](s32 kind, const char* file) {
        camera.InterpMessage(kind, 0);
        const std::filesystem::path path = hostSettings().userFolder / file;
        EXPECT_TRUE(play.Until([&] { return exists(path); }, 400));
        std::ifstream in(path, std::ios::binary);
        return std::string(std::istreambuf_iterator<char>(in), {});
    };
    // The green of the map's pixel at that place. The map covers 13 units to each side of (0, -4), with a pixel for
    // every 2 units.
    const auto green = [](const std::string& map, s32 x, s32 z) {
        // A TGA header takes 18 bytes, and each pixel 4, in the order blue, green, red, alpha. A
        // row has 14 pixels, for x from -13 to 13. For (-1, -4) the row is 13 / 2 = 6 and the
        // column 12 / 2 = 6, so the byte is 18 + 4 * 90 + 1 = 379. Without the u8, a signed char
        // would turn 229 negative.
        return u8(map.at(size_t(18 + 4 * ((z + 17) / 2 * 14 + (x + 13) / 2) + 1)));
    };
    camera.InterpMessage(msg_capture_param_0, 2);
    camera.InterpMessage(msg_capture_param_0, 0);
    const std::string zones = capture(msg_capture_0, "CAMPATCH_GUTTER.TGA");
    EXPECT_EQ(green(zones, -1, -4), 229);
    EXPECT_EQ(green(zones, 1, 3), 255);

    // With a FrameStep of 1/60 this sends 60 / 0.9, about 66.7, so the game's own rate is 0.9 of
    // the value sent.
    camera.InterpMessage(msg_capture_param_2, 1 / gData.FrameStep / 0.9f);
    EXPECT_EQ(green(capture(msg_capture_1, "CAMFRAME_GUTTER.TGA"), -1, -4), 208) << "the middle colour";

    camera.InterpMessage(msg_capture_param_0, 0.00001f);
    camera.InterpMessage(msg_capture_2, 0);
    play.Frames(2);
    // The exchange checks the expected complaint and also removes it, so that the fixture's
    // destructor finds none.
    EXPECT_THAT(std::exchange(play.complaints, ""), testing::HasSubstr("no map"));
}

TEST_F(Films, TheIntroPlaysInTheAtticAndLeavesNothingBehind) {
    const auto countNodes = [] {
        NodeArray all;
        Find("ROOT").GetAllSons(all, false);
        return all.GetSize();
    };
    // Counted before the film starts, to compare with the count after it is shut.
    const s32 nodes = countNodes();
    // BandHeight and the end card read the shown picture, so drawing must be on.
    play.SetDrawing(true);
    gData.Cons->InterpCommandLine("SwitchCameraUser 0");
    // Not sent through Type, which would play on until Wait clears. The frame counts below start
    // when the film is first seen active.
    gData.Cons->InterpCommandLine("Source intro.tsc");
    ASSERT_TRUE(play.Until([] { return Game().IsRtcActive(0); }));
    RtcAgent_Z& film = *Game().GetRtc(0).Get();
    play.Frames(6);
    // The black band slides in: it is still under 40 rows after 6 frames, and stands at 57 after
    // 14.
    EXPECT_LT(BandHeight(), 40u);
    play.Frames(8);
    EXPECT_EQ(BandHeight(), 57u);
    EXPECT_EQ(View().GetCameraObject()->GetName(), Name_Z("WIDE"));

    // From here the test waits for the film's own state instead of counting frames, so the higher
    // speed does not upset it.
    film.SetSpeed(4);
    ASSERT_TRUE(play.Until([] { return Find("BOX").GetWorldTranslation().y > 0.5f; }));
    EXPECT_EQ(View().GetCameraObject()->GetName(), Name_Z("CLOSE"));
    ASSERT_TRUE(play.Until([&] { return film.GetCurTime() > 12.5f; }));
    const Picture endCard = shownPicture();
    EXPECT_GT(endCard.At(320, 240)[0], 2 * endCard.At(320, 240)[1]) << "a red heart";
    ASSERT_TRUE(play.Until([] { return !Game().IsRtcActive(0); }));
    // The film used cameras of its own. At its end the viewport must have the game's camera back,
    // and the box its place from before the film.
    EXPECT_EQ(View().GetCamera(), Game().GetCameraNode(0));
    EXPECT_THAT(Find("BOX").GetWorldTranslation(), IsAt(1, 0.2, 1));
    // The film is shut before the nodes are counted, so a node that it left behind would show in
    // the total.
    Type({"SHutRTC ATTIC 1", "CheckHandles"});
    EXPECT_EQ(countNodes(), nodes);
}
