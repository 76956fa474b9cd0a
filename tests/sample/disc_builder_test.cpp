// Builds discs from a few lines of text, or finds the line with the mistake.
#include "Bitmap_Z.h"
#include "Camera_Z.h"
#include "CollisionVol_Z.h"
#include "DiscBuilder.h"
#include "DiscContents.h"
#include "FullDisk.h"
#include "GameManager_Z.h"
#include "KnownWords.h"
#include "Mesh_Z.h"
#include "QueryMasks.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "ThingRules.h"
#include "UserDefine_Z.h"
#include "VectorMatchers.h"
#include "Worlds.h"
#include <fstream>
#include <sstream>

using testing::HasSubstr;
using testing::IsEmpty;

namespace {
/// A small sample that can be built. Tests add to it, or break it.
struct Sources : TemporaryFolder {
    // These four texts are the least that a test here starts from. A test that writes to the same
    // path replaces a text, and any other path adds one.
    Sources() {
        Write("sample/pictures/attic.txt", "picture CARD 4 4\n  fill #D2A268\n");
        Write("sample/font.txt", "font BIG_FONT\nletters i\n#\n.\n#\n#\n#\n#\n#\n.\n.\n");
        Write("sample/levels/attic.scene", "level ATTIC\nbox BOX picture CARD\n");
        Write("sample/disc/user.tsc", "OpenBF WORLD\\ATTIC\n");
    }
    // The disc goes beside the sample and not into it. An empty result means that the disc was
    // built. Remarks that don't stop the build are put into the notes.
    Mistakes Build() const { return BuildDisc(path / "sample", path / "disc", notes); }
    // Most tests hold constant sources, and Build is constant too, but it still has to fill the
    // notes.
    mutable std::vector<std::string> notes;
};

/// Two levels, of which the first is the menu, with some models.
struct TwoLevels : Sources {
    // The attic's text and the script's are put at the end of fixed beginnings. Many expected
    // messages contain a line number, so adding a line to either beginning moves all of those.
    TwoLevels(const std::string& attic, const std::string& script) {
        // Every model gets the spheres DURL and COLLECT, so that a missing one isn't reported in
        // place of the mistake that a test is about.
        const std::string body =
            "sphere DURL radius 0.1 solid\nsphere COLLECT radius 0.1\nball radius 0.1 picture CARD\n";
        Write("sample/things/wasp.model", "model WASP\nlibrary SHARED\n" + body);
        // The wasp and the bunny are in the library SHARED and the bark is in none, which the
        // checks of enemies and playable characters tell apart.
        Write("sample/things/bunny.model", "model BUNNY\nlibrary SHARED\n" + body);
        Write("sample/things/bark.model", "model BARK\n" + body);
        Write("sample/levels/attic.scene", "level ATTIC\nnode SUB_ROOT\nnode Plot1\n" + attic);
        Write("sample/levels/menu.scene", "level MENU\nnode SUB_ROOT\n");
        Write("sample/disc/user.tsc", "AddLevel MENU MENU 1 0\nAddLevel ATTIC ATTIC 1 0\n"
                                      "CloneClass WASP Enemies_G; CloneClass BUNNY Friends_G\n"
                                      "CloneClass BARK V_RAFT\n\n" +
                                          script);
    }
};

// The mission's line ends after its last picture, and two nodes for the camera are indented below
// it. With a count of 2 the line ends in "material CARD material CARD". The text ends with a line
// break, so a test can add more indented lines to the same mission.
std::string MissionWithPictures(const char* name, s32 count) {
    std::string volume = std::string("volume ") + name + " agent MissionVolumeAgent_G";
    for (s32 i = 0; i < count; ++i) volume += " material CARD";
    return volume + "\n  node CAMERA_POS\n  node CAMERA_TARGET\n";
}
} // namespace

TEST(DiscBuilder, MakesTheSameDiscAgain) {
    const Sources sources;
    EXPECT_THAT(sources.Build(), IsEmpty());
    // The archive is kept as text and compared as a whole after the second build. Anything that
    // differs from one build to the next, such as a time or the order of a list, would show.
    const std::string attic = sources.Read("disc/WORLD/ATTIC.DGC");
    // This stands for an archive whose scene has been removed since. Building again must take it
    // away, or the old level would stay on the disc.
    sources.Write("disc/WORLD/OLD.DGC", "of a level that is gone");
    EXPECT_THAT(sources.Build(), IsEmpty());
    EXPECT_EQ(sources.Read("disc/WORLD/ATTIC.DGC"), attic);
    EXPECT_FALSE(std::filesystem::exists(sources.path / "disc/WORLD/OLD.DGC"));
    EXPECT_EQ(sources.Read("disc/USER.TSC"), "OpenBF WORLD\\ATTIC\n");
}

TEST(DiscBuilder, BuildsOverAnUnfinishedDiscButLosesNoOtherFiles) {
    // A build that was stopped can leave its list of names empty or filled with zero bytes. Both
    // must be recognised as the builder's own, so that the next build can go on without help.
    for (const std::string& list : {std::string(), std::string(9, '\0')}) {
        const Sources stopped;
        stopped.Write("disc/NAMES.TXT", list);
        stopped.Write("disc/DATAS/SHARED.DGC", "half of");
        // The builder didn't make this folder, so it has to survive even though the disc around it
        // is replaced.
        stopped.Write("disc/notes/ideas.txt", "A cellar!");
        EXPECT_THAT(stopped.Build(), IsEmpty());
        EXPECT_EQ(stopped.Read("disc/notes/ideas.txt"), "A cellar!");
    }
    // These are lists that somebody else might have written under the same name. They differ from
    // the builder's own in small ways, so having a file of that name isn't enough.
    for (const char* list : {"Nib, Wick\n", "\nNib\n", "12 friends\n"}) {
        const Sources others;
        others.Write("disc/NAMES.TXT", list);
        others.Write("disc/MUSIC/waltz.ogg", "one, two, three");
        // The refusal is the only mistake, and the music is still there afterwards. The folder
        // must be judged before anything in it is deleted or written.
        EXPECT_THAT(others.Build(), testing::ElementsAre(testing::EndsWith("hasn't made. Name a new folder")));
        EXPECT_EQ(others.Read("disc/MUSIC/waltz.ogg"), "one, two, three");
    }
}

TEST(DiscBuilder, ReplacesNoDiscAmongItsOwnSources) {
    const Sources sources;
    // An empty list makes this folder look like an unfinished disc, which the test before this one
    // allows to be replaced. Here that would delete the sources, so their place has to count for
    // more than the list.
    sources.Write("sample/disc/NAMES.TXT", "");
    sources.Write("sample/disc/PARAM/PP000.TSC", "PutParameter 5 2\n");
    EXPECT_THAT(BuildDisc(sources.path / "sample", sources.path / "sample/disc", sources.notes),
                testing::ElementsAre(HasSubstr("Name another folder")));
    EXPECT_EQ(sources.Read("sample/disc/PARAM/PP000.TSC"), "PutParameter 5 2\n");
}

TEST(DiscBuilder, SaysWhichFilesHaveNoRoomOnTheDisk) {
    const Sources sources;
    // The disk is full from here to the end of the test. It has to be declared after the sources,
    // because their texts must still be written.
    const FullDisk full(100);
    // Other files can fail in the same way, so this asks for one of the messages and not for a
    // single one.
    EXPECT_THAT(sources.Build(), testing::Contains(HasSubstr("NAMES.TXT can't be written")));
}

TEST(DiscBuilder, RefusesASubLevelWithinItself) {
    const Sources sources;
    sources.Write("sample/levels/attic.scene", "level ATTIC\nsublevel SHELF is shelf.part\n");
    // The part names itself in its second line. Following it would never end, so the builder has
    // to stop there and report that line.
    sources.Write("sample/levels/shelf.part", "sublevel SHELF\nsublevel SHELF is shelf.part\n");
    EXPECT_THAT(sources.Build(), testing::ElementsAre(HasSubstr("shelf.part:2: a sub-level belongs to the level")));
}

TEST(DiscBuilder, WritesThroughNoLink) {
    const Sources sources;
    sources.Write("sample/disc/mine/extras.tsc", "PrintMemStatus\n");
    // The first build makes a real disc with the folder MINE. Only then can parts of it be
    // exchanged for links, as somebody might do between two builds.
    EXPECT_THAT(sources.Build(), IsEmpty());
    sources.Write("letters/EXTRAS.TSC", "Dear Nib");
    // A link can't be created where something already exists, so the folder and the files below
    // are removed first.
    std::filesystem::remove_all(sources.path / "disc/MINE");
    std::filesystem::create_symlink("../letters", sources.path / "disc/MINE");
    for (const char* file : {"disc/NAMES.TXT", "disc/USER.TSC"}) {
        std::filesystem::remove(sources.path / file);
        // The target is relative to the folder in which the link lies. From disc, it leads to the
        // letters beside it.
        std::filesystem::create_symlink("../letters/EXTRAS.TSC", sources.path / file);
    }
    EXPECT_THAT(sources.Build(), IsEmpty());
    // The letter is unchanged, and the next two checks find the right texts on the disc. Links
    // must therefore be replaced by real files and folders, and neither written through nor left
    // as they are.
    EXPECT_EQ(sources.Read("letters/EXTRAS.TSC"), "Dear Nib");
    EXPECT_EQ(sources.Read("disc/MINE/EXTRAS.TSC"), "PrintMemStatus\n");
    EXPECT_EQ(sources.Read("disc/USER.TSC"), "OpenBF WORLD\\ATTIC\n");
}

TEST(DiscBuilder, IgnoresFilesThatEditorsLeaveBesideTheTexts) {
    const Sources sources;
    // The texts hold no valid command or scene, so a builder that read one of them would report a
    // mistake. There are such files both among the scripts and among the levels.
    for (const char* file : {"disc/.user.tsc.swp", "disc/user.tsc~", "disc/user.tsc.orig", "disc/#user.tsc#",
                             "disc/4913", "disc/.old/user.tsc", "levels/._attic.scene"})
        sources.Write(std::string("sample/") + file, "no text at all\n");
    // These links lead to nothing, as the lock files of some editors do. Even trying to open one
    // would fail.
    for (const char* lock : {"disc/.#user.tsc", "levels/.#attic.scene"})
        std::filesystem::create_symlink("somebody@here.1234", sources.path / "sample" / lock);
    EXPECT_THAT(sources.Build(), IsEmpty());
    // A directory is listed in no particular order. The set sorts the names, so they can be
    // compared with a fixed list.
    std::set<std::string> onDisc;
    for (const auto& entry : std::filesystem::directory_iterator(sources.path / "disc"))
        onDisc.insert(entry.path().filename().string());
    EXPECT_THAT(onDisc, testing::ElementsAre("DATAS", "NAMES.TXT", "USER.TSC", "WORLD"));
}

TEST(DiscBuilder, GivesThingsTheirTexts) {
    const Sources sources;
    // The second text is indented as far as the node LATCH and not below it, so it belongs to SHED
    // as well. SHED therefore has three commands and LATCH has none.
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "volume SHED agent VolumeAgent_Z\n"
                                               "  text WASHED 3;VISION\n"
                                               "  node LATCH\n"
                                               "  text VOLUMELIGHT\n");
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    UserDefine_Z* text = Find("SHED").GetUserDefine();
    ASSERT_TRUE(text);
    std::vector<std::string> lines;
    u32 length;
    // Each call gives the start of a command and its length, so the string is made from both. The
    // loop ends when there is no further command.
    for (const char* line = text->GetFirstCommand(length); line; line = text->GetNextCommand(length))
        lines.emplace_back(line, length);
    EXPECT_THAT(lines, testing::ElementsAre("WASHED 3", "VISION", "VOLUMELIGHT"));
    EXPECT_FALSE(Find("LATCH").GetUserDefine());
    EXPECT_STREQ(Find("LATCH").GetDebugName(), "LATCH") << "the disc has a list of names, for the log";
}

TEST(DiscBuilder, GivesAnEnemyASoundRangeUnlessItsModelHasOne) {
    // Without a text in the model, the builder has to write a sound range into the level. With
    // one, the level must not get another, which would compete with the model's.
    for (const std::string text : {"", "text SNDRANGE 0 2 9\n"}) {
        const TwoLevels sources("floor FLOOR size 4 4 picture CARD\nnode NEST\n  text GEN_NMY WASP\n",
                                "PlayLevel MENU\n");
        sources.Write("sample/things/wasp.model", "model WASP\nlibrary SHARED\n" + text +
                                                      "sphere DURL radius 0.1 solid\nball radius 0.1 picture CARD\n");
        EXPECT_THAT(sources.Build(), IsEmpty());
        // Both sides are true for the empty text and false for the other. One line thus checks
        // that the word is there and that it is missing.
        EXPECT_EQ(sources.Read("disc/WORLD/ATTIC.DGC").find("SNDRANGE") != std::string::npos, text.empty());
    }
}

TEST(DiscBuilder, GivesSolidsTheirSurfaceAndVolumesTheirData) {
    const Sources sources;
    // The ice has its own collision value, which has to arrive unchanged. The ramp has none, so it
    // gets the usual 7. The sphere is indented below the ramp, so its place is relative to the
    // ramp's.
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "floor ICE size 8 8 picture CARD collision 0x10000007\n"
                                               "ramp SLOPE at 0 0.5 0 size 1 1 2 picture CARD\n"
                                               "  solid sphere at 3 0 0 radius 0.25\n"
                                               "volume GATE agent VolumeAgent_Z link 2 SLOPE float 11 1.5 out 40\n");
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    // The world is brought up to date without any time passing, before the lines are tested
    // against it.
    Attic()->Update(0);
    // The ramp is 1 high, 2 long and centred at height 0.5, so it rises from 0 at z -1 to 1 at z
    // 1. At z 0.5 it is three quarters of the way up, at 0.75. The sphere's centre is at 0.5 and
    // its radius is 0.25, so its top is at 0.75 too.
    const struct {
        Vec3f from, to, hit;
        u64 flags;
    } Cases[] = {
        {{2, 2, 0}, {2, -1, 0}, {2, 0, 0}, 0x10000007},
        {{0, 2, 0.5f}, {0, -1, 0.5f}, {0, 0.75f, 0.5f}, 7},
        {{2, 0.2f, 0}, {0, 0.2f, 0}, {0.5f, 0.2f, 0}, 7},
        {{3, 2, 0}, {3, -1, 0}, {3, 0.75f, 0}, ColKind::MeshSpheres | PrimitiveFlag::Solid},
    };
    // The first line falls at x 2, between the ramp, which ends at x 0.5, and the sphere, which
    // begins at 2.75, so it meets the floor. The third one runs level at height 0.2 and meets the
    // ramp's side, half of its width from the middle.
    for (const auto& c : Cases) {
        ColLineResult_Z hit;
        // The point and the flags mean something only after a hit, so the test stops here if there
        // is none.
        ASSERT_TRUE(Attic()->GetCollisionLines(Segment_Z(c.from, c.to), hit, BodyQuery));
        EXPECT_THAT(hit.Point, IsAt(c.hit));
        EXPECT_EQ(hit.Flags, c.flags);
    }
    const auto& gate = static_cast<CollisionVol_Z&>(*Find("GATE").GetObject());
    s32 message = 0;
    EXPECT_TRUE(gate.GetOutMessage(message));
    EXPECT_EQ(message, 40);
    // The numbers in the scene's text are those by which the game asks: link 2 is node parameter
    // 2, and float 11 is float parameter 11.
    EXPECT_EQ(gate.GetNodeParam(2).Get(), &Find("SLOPE"));
    EXPECT_EQ(gate.GetFloatParam(11), 1.5f);
}

/// A picture on the ground can get more pixels than its recipe says, because the camera comes close to it. Soft
/// pictures and opaque upright ones keep theirs.
TEST(DiscBuilder, PaintsPicturesOnTheGroundFinely) {
    const Sources sources;
    // All three pictures start with 32 by 16 pixels and the same red ground, so a difference in
    // the result comes from how they are drawn and used.
    sources.Write("sample/pictures/attic.txt", "picture RUG 32 16\n  fill #802020\n  disc #F0F0F0 16 8 6\n"
                                               "picture POSTER 32 16\n  fill #802020\n  disc #F0F0F0 16 8 6\n"
                                               "picture MIST 32 16\n  fill #802020\n  glow #F0F0F010 16 8 6\n");
    // The rug lies on a small floor and on a large one. Both use one picture, so it needs enough
    // pixels for the larger floor.
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "floor SMALL size 0.2 0.1 picture RUG\n"
                                               "floor LARGE size 2 1 picture RUG collision 0x4\n"
                                               "wall UPRIGHT size 2 1 picture POSTER\n"
                                               "floor LOW size 2 1 picture MIST\n");
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    // A picture that isn't found counts as 0 wide. The expectation then fails with a number, and
    // the test doesn't crash.
    const auto widthOf = [](const char* picture) {
        const auto* bitmap = static_cast<Bitmap_Z*>(FindResourcePtr(Name_Z(picture)));
        return bitmap ? bitmap->GetWidth() : 0;
    };
    // The rug gets 16 times its width, 32 * 16 = 512. On the large floor, which is 2 wide, that
    // makes 256 pixels for each unit.
    EXPECT_EQ(widthOf("ATTIC>RUG_PICTURE"), 512);
    EXPECT_EQ(widthOf("ATTIC>POSTER_PICTURE"), 32);
    EXPECT_EQ(widthOf("ATTIC>MIST_PICTURE"), 32);
}

TEST(DiscBuilder, DarkensTheGroundAroundThingsThatStayThere) {
    const Sources sources;
    // The floor reaches from -4 to 4, so half of the box ON_THE_EDGE is beyond it. HANGS has its
    // bottom at 0.3 - 0.05 = 0.25 above the ground. The boxes stand at least 2 apart, so that the
    // shade of one isn't counted for another.
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "floor FLOOR size 8 8 picture CARD\n"
                                               "box STAYS at 2 0.2 0 size 0.4 0.4 0.4 picture CARD\n"
                                               "box ON_THE_EDGE at 4 0.2 0 size 0.4 0.4 0.4 picture CARD\n"
                                               "box HANGS at 2 0.3 2 size 0.4 0.1 0.4 picture CARD\n"
                                               "box MOVES at -2 0.2 0 size 0.4 0.4 0.4 picture CARD\n"
                                               "  animation 1\n"
                                               "    key 1 moved 0 1 0\n"
                                               "box BARE at 0 0.2 2 size 0.4 0.4 0.4 picture CARD unshaded\n"
                                               "box GOES at 0 0.2 -2 size 0.4 0.4 0.4 picture CARD\n"
                                               "  text CONDITION_OBJECT;HIDEBYRTC\n");
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    Attic()->Update(0);
    // How many of the mesh's vertices lie on the ground around a box.
    const auto count = [](const char* shown, const Vec3f& box, f32 beyond = -9) {
        // The node is looked up by name, so the same count works for the common mesh of shades and
        // for a box that has its own.
        const Node_Z& node = Find(shown);
        s32 found = 0;
        for (const Vec3f_S16_Z& vertex : static_cast<const Mesh_Z*>(node.UseObject())->GetColVertices()) {
            // The vertices are in the mesh's own space. They are brought into the world first and
            // then measured from the middle of the box.
            const Vec3f place = node.GetWorldMatrix() * vertex.Get(), off = place - box;
            // The larger of the two distances makes this a square ring. The box reaches 0.2, so a
            // limit of 0.22 leaves out its own corners, and 0.7 ends the ring well before the next
            // box.
            const f32 far = Max(Abs(off.x), Abs(off.z));
            // A vertex counts when it is on the ground, in the ring and beyond the given x. The
            // default of -9 is to the left of the whole floor, so it leaves nothing out.
            found += Abs(place.y) < 0.01f && far > 0.22f && far < 0.7f && place.x > beyond;
        }
        return found;
    };
    const char* all = "GROUND SHADES";
    EXPECT_GT(count(all, {2, 0, 0}), 0);
    EXPECT_GT(count(all, {2, 0, 2}), 0) << "the box hangs low";
    EXPECT_GT(count(all, {4, 0, 0}), 0);
    // The floor ends at x 4. The small margin allows for vertices on the edge itself, and a shade
    // farther out would float in the air.
    EXPECT_EQ(count(all, {4, 0, 0}, 4.01f), 0) << "there is no ground";
    // The next three boxes give the common mesh nothing: the first moves, the second is marked as
    // unshaded, and the third can be hidden by its text.
    EXPECT_EQ(count(all, {-2, 0, 0}), 0);
    EXPECT_EQ(count(all, {0, 0, 2}), 0);
    EXPECT_EQ(count(all, {0, 0, -2}), 0);
    // The third box does have a shade, but it is part of the box's own mesh. If it were in the
    // common mesh, it would stay on the ground when the box is hidden.
    EXPECT_GT(count("GOES", {0, 0, -2}), 0) << "this shade goes with its box";
}

TEST(DiscBuilder, DarkensTheGroundAlikeOnBothSidesOfARamp) {
    const Sources sources;
    // The picture is white everywhere, so a dark pixel can't come from the drawing on it.
    sources.Write("sample/pictures/attic.txt", "picture CARD 4 4 glow 1\n  fill #FFFFFF\n");
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "node SUB_ROOT\n"
                                               "  floor FLOOR size 8 8 picture CARD\n"
                                               "  ramp SLOPE at 0 0.2 0 size 1 0.4 2 picture CARD\n");
    // The script's last command switches to the free camera. Waiting for that ensures that the
    // level is active before the camera is moved.
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\nSetGame ATTIC 1 CameraAgent_Z\n"
                                          "ActivateGame ATTIC\nSwitchCameraUser 0\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return gData.GameMgr->IsCameraUser(0); }));
    const Viewport_Z& view = gData.MainRdr->GetViewport(0);
    // The target is a little to one side of the point below the camera. If it were exactly below,
    // the view would run along the axis that points up.
    view.GetCameraObject()->SetTarget({0, 0, 0.01f});
    view.GetCamera().Get()->SetFromWorldTrans({0, 2.5f, 0});
    view.GetCamera().Get()->Update();
    play.Frame();
    const Picture seen = play.Look("ramp_from_above");
    // The ramp and the floor are white, so only its shade is darker.
    s32 nbDark = 0, nbUnlike = 0;
    // The left half of the picture is compared with the mirrored right half. If the picture is 640
    // wide, x 0 is compared with 639, and x 319 with 320. This works because the camera is above
    // the middle of the ramp.
    for (u32 y = 0; y < seen.height; ++y) {
        for (u32 x = 0; x < seen.width / 2; ++x) {
            // One of the colour values is enough, since the things in view are white and the shade
            // only makes them darker.
            const s32 left = seen.At(x, y)[1], right = seen.At(seen.width - 1 - x, y)[1];
            // Dark pixels are counted on the left side alone. They show that there is a shade and
            // how large it is.
            nbDark += left < 240;
            nbUnlike += std::abs(left - right) > 15;
        }
    }
    // Without any shade both sides would be alike as well, so a certain amount of it is asked for
    // first.
    EXPECT_GT(nbDark, 3000);
    // Edges are never drawn quite alike on both sides. Up to a tenth of the dark area may
    // therefore differ by more than 15.
    EXPECT_LT(nbUnlike, nbDark / 10);
}

TEST(DiscBuilder, LeavesNoSeamBetweenMeshesOfShades) {
    const Sources sources;
    // The box's side is at 7.8 + 0.4004 / 2 = 8.0002, very close to where the two meshes meet but
    // not quite there. Such a small difference is easily rounded one way in one mesh and the other
    // way in the next.
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "floor FLOOR size 20 2 picture CARD\n"
                                               "box BOX at 7.8 0.2 0 size 0.4004 0.4 0.4 picture CARD\n");
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    Attic()->Update(0);
    // The soft shadows around this box are in two meshes, which meet near x 8, at one side of the box. The vertices of
    // both must have the same x there, or a seam would show.
    s32 nbMeshes = 0;
    // The set keeps exact values, so two numbers that differ in their last digit are two entries.
    std::set<f32> ends;
    Node_Z* top = Attic()->GetRoot().Get();
    // This visits every node below the root, because both meshes have the same name and a search
    // by name would give just one.
    for (Node_Z* node = top; node; node = node->GetFollowing(top)) {
        if (node->GetName() != Name_Z("GROUND SHADES")) continue;
        ++nbMeshes;
        // Vertices within 0.0015 of x 8 are taken as those at the join, which includes both 8 and
        // the box's side at 8.0002.
        for (const Vec3f_S16_Z& vertex : static_cast<const Mesh_Z*>(node->UseObject())->GetColVertices())
            if (const f32 x = (node->GetWorldMatrix() * vertex.Get()).x; Abs(x - 8) < 0.0015f) ends.insert(x);
    }
    // With a single mesh there would be no join, and the next check would prove nothing.
    EXPECT_EQ(nbMeshes, 2);
    EXPECT_THAT(ends, testing::SizeIs(1));
}

// Each case changes or adds one text of a sample that can otherwise be built. The message must
// name the place where the author has to look, which can be in another text: a picture that covers
// too little is reported at the box that uses it.
TEST(DiscBuilder, SaysWhereAMistakeIs) {
    const struct {
        const char *file, *text, *says;
    } Cases[] = {
        {"levels/attic.scene", "level ATTIC\n\nbox BOX picture CARDD\n", "attic.scene:3: no picture CARDD"},
        {"levels/attic.scene", "level ATTIC\npole BAR from 0 -1 0 to 0 1 0 unseen\n",
         "attic.scene:2: a pole must be level"},
        {"levels/attic.scene", "level ATTIC\npole BAR from 0 0 0 to 1 0 0 unseen\n",
         "attic.scene:2: a pole's place must be its middle"},
        {"levels/attic.scene", "level ATTIC\nrope LINE from 0 0 0 to 1 0 0 gives 0.5 unseen\n",
         "attic.scene:2: LINE can't \"give\" unless it \"sags\""},
        {"levels/attic.scene", "level ATTIC\nbox BOX at 0 high 0 picture CARD\n",
         "attic.scene:2: y must be a number, not high"},
        {"levels/attic.scene", "level ATTIC\nbox BOX at 0 40 0 picture CARD\n",
         "attic.scene:2: y must be between -31 and 31"},
        {"levels/attic.scene", "level ATTIC\nnode A\nnode a\n",
         "attic.scene:3: there is already a node a in levels/attic.scene:2"},
        {"levels/attic.scene", "level ATTIC\nnode A colour red\n", "attic.scene:2: what is \"colour\"?"},
        {"levels/attic.scene", "level ATTIC\nbal BALL\n", "attic.scene:2: what is \"bal\"?"},
        {"levels/attic.scene", "level ATTIC\nbx BOX\n", "attic.scene:2: what is \"bx\": did you mean box?"},
        {"levels/attic.scene", "level ATTIC\nbox BOX pictur CARD\n", "2: what is \"pictur\": did you mean picture?"},
        {"things/doll.model", "model DOLL\nbal radius 1 picture CARD\n", "2: what is \"bal\": did you mean ball?"},
        {"levels/attic.scene", "level ATTIC\nvolume DOOR size 1 1 1\n", "attic.scene:2: DOOR has no agent"},
        {"levels/attic.scene", "level ATTIC\nvolume DOOR agent VolumeAgent_Z link 0 BEL\n",
         "attic.scene:2: no node BEL"},
        {"levels/attic.scene", "level ATTIC\ntext HELLO\n", "attic.scene:2: \"text\" must be indented below its thing"},
        {"levels/attic.scene", "level ATTIC\n\tnode A\n", "attic.scene:2: it begins with a tab"},
        {"levels/attic.scene", "\xEF\xBB\xBFlevel ATTIC\n", "attic.scene:1: it begins with a byte order mark"},
        {"levels/attic.scene", "level ATTIC\nvolume A agent EvenmentVolAgent_G\n",
         "2: no volume has an agent EvenmentVol"},
        {"levels/attic.scene", "level ATTIC\nfog MIST depth 3\n",
         "attic.scene:2: a fog hides what is indented below it"},
        {"levels/attic.scene", "level ATTIC\nnode A\n  text VISION;SPEED 3\n  text VOLUMELIGHT\n",
         "attic.scene:3: SPEED means nothing to A"},
        {"levels/attic.scene", "level ATTIC\nnode A\n  text GEN_NMY;CHASE\n",
         "attic.scene:3: GEN_NMY needs a name after it"},
        {"levels/attic.scene", "level ATTIC\nnode SUB_ROOT\n  node NEST\n  text GEN_NMY WASP;CHASE\n",
         "attic.scene:4: GEN_NMY belongs below a \"node\""},
        {"levels/attic.scene", "level ATTIC\nnode A\n  text CONDITION_OBJECT;HIDE_O_HIDEN B\n",
         "HIDE_O_HIDEN means nothing to A: did you mean HIDE_O_HIDDEN?"},
        {"levels/attic.scene", "level ATTIC\nnode A\n  text HIDE_O_HIDDEN B\n", "needs CONDITION_OBJECT"},
        {"levels/attic.scene", "level ATTIC\nvolume A agent VolumeAgent_Z animates CARD\n", "2: CARD doesn't move"},
        {"levels/attic.scene", "level ATTIC\nnode GATE\n  animation 1\n    note 1 hides GAET\n",
         "attic.scene:4: no node GAET: did you mean GATE?"},
        {"levels/attic.scene", "level ATTIC\nnode A\n  animation 1\n    note 1 sound CHIM\n", "4: no sound CHIM"},
        {"levels/attic.scene", "level GREAT_ATTIC\n", "attic.scene:1: a level's name"},
        {"levels/attic.scene", "level ATTIC\n\ndoor SHED\n", "attic.scene:3: no model DOORWAY"},
        {"levels/attic.scene", "level ATTIC\nsublevel A is attic.scene\n",
         "attic.scene:1: it must begin with \"sublevel"},
        {"levels/attic.scene", "level ATTIC\nthing DOLL\n", "attic.scene:2: no model DOLL"},
        {"things/doll.model", "model DOLL\nbones L R\n  ball picture CARD\n", "doll.model:3: a ball needs a radius"},
        {"levels/attic.scene", "level ATTIC\nbeam CANE from 0 0 0 to 1 0 0 unseen\n  text BLOCKED\n",
         "attic.scene:3: BLOCKED means nothing to rope"},
        {"levels/attic.scene", "level ATTIC\nbeam CANE from 0 0 0 to 1 0 0\n", "attic.scene:2: CANE can't be seen"},
        {"levels/attic.scene", "level ATTIC\nnode A\n  text ROUND 0,4\n",
         "attic.scene:3: a number must be written with a"},
        {"levels/attic.scene", "level ATTIC\nvolume A agent ImpactVolumeAgent_G\n  text NRJLOST\n",
         "attic.scene:3: NRJLOST needs a number after it"},
        {"levels/attic.scene", "level ATTIC\nnode LIQUID_FLOW#1\n  text DROPS 3\n",
         "attic.scene:3: DROPS means nothing to LIQUID_FLOW"},
        {"levels/attic.scene", "level ATTIC\nvolume A agent ImpactVolumeAgent_G\n  text NRJLOST 1 FIRE\n",
         "attic.scene:3: a ; is missing before FIRE"},
        {"levels/cellar.scene", "level ATTIC\nbox BOX picture CARD\n",
         "levels/cellar.scene:1: there is already a level"},
        {"levels/attic (copy).scene", "level ATTIC\nbox BOX picture CARD\n",
         "levels/attic (copy).scene:1: there is already a level"},
        {"pictures/more.txt", "picture NAME 4 4 for ../../NAME\n", "DATAS/../../NAME.DGC would be outside of the disc"},
        {"movies/name.movie", "movie ../../NAME 80 16 lasts 1\n", "../../NAME.BIK would be outside of the disc"},
        {"movies/name.movie", "movie /tmp/NAME 80 16 lasts 1\n", "/TMP/NAME.BIK would be outside of the disc"},
        {"levels/attic.scene", "level ATTIC // \xE9\nnode \xE9\nnode \xE8\n",
         "levels/attic.scene:2: it has letters that aren't UTF-8"},
        {"disc/user.tsc", "TransText 5 \"i i\n", "user.tsc:1: put the text in quotation marks"},
        {"levels/attic.scene", "level ATTIC\nnode NEST\n  text NB 2;GEN_NMY WASP;CHASE\n",
         "attic.scene:2: no model WASP in a library"},
        {"things/lever.model", "model IT_Switch\ntext SETMAXPOS three\nball radius 1 picture CARD\n",
         "lever.model:1: SETMAXPOS needs a number after it"},
        {"things/crate.model", "model IT_Carrying\nball radius 1 picture CARD\n",
         "crate.model:1: IT_Carrying needs the sphere DURL"},
        {"things/doll.model", "model DOLL\non ARM\n", "doll.model:2: no bone ARM"},
        {"things/doll.model", "model DOLL\ntext TT 5\nbox size 1 1 1 picture CARD\n", "doll.model:1: no text 5"},
        {"things/doll.model", "model DOLL\nbox size 1 1 1 picture CARD solid\n", "doll.model:1: only scenery"},
        {"levels/attic.scene", "level ATTIC\nnode A\n  grip through 0 0 0 1 0 0\n",
         "attic.scene:3: it belongs below a surface"},
        {"levels/attic.scene", "level ATTIC\nsurface A picture CARD\n  track through 0 0 0\n",
         "attic.scene:3: it needs two places"},
        {"levels/attic.scene", "level ATTIC\nsurface A picture CARD\n  grip through 0 0 0 1 0 0\n",
         "attic.scene:2: A has a grip, but no patch"},
        {"levels/attic.scene", "level ATTIC\ninclude attic.scene\nbox BOX picture CARD\n",
         "attic.scene:2: the files include each other"},
        {"levels/attic.scene", "level ATTIC\nbox BOX picture card\n",
         "attic.scene:2: no picture card: did you mean CARD?"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 hide BOXX\n", "a.cut:2: BOXX isn't a character"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 2 wait 1\n", "a.cut:2: \"wait\" is a step of the script"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 end hide BOX\n", "comes after the script's end"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 await BOX\n", "BOX isn't on his way"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 play BOX 7 end\n", "a.cut:2: BOX has no move 7"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 shot of BOX end\n", "a.cut:1: the camera would stay"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 strips in\n", "a.cut:1: the strips would stay"},
        {"pictures/attic.txt", "picture CARD 5 4\n", "attic.txt:1: the width must be 4, 8, 16"},
        {"pictures/attic.txt", "picture CARD 4 4\nfil #000000\n", "attic.txt:2: no recipe fil: did you mean fill?"},
        {"pictures/attic.txt", "picture CARD 4 4 covers 0.01 1\n", "attic.scene:2: CARD repeats more than 63 times"},
        {"font.txt", "font BIG_FONT\nletters i\n#\n", "font.txt:2: rows of dots are missing"},
        {"font.txt", "font BIG_FONT\nletters i\n#\n.\n##\n#\n#\n#\n#\n.\n.\nmark DOT\n#\n...\nmarked DOT i j\n",
         "font.txt:5: a letter's rows must be equally long"},
        {"font.txt", "font BIG_FONT\nsign CROSS NOTHING\n", "font.txt:2: there is no such picture"},
        {"font.txt", "font BIG_FONT\nsign JUMP NOTHING\n", "font.txt:2: texts have no such button"},
        {"disc/user.tsc", "// Start\nOpenBF WORLD\\ATIC\n", "user.tsc:2: no archive WORLD/ATIC"},
        {"disc/user.tsc", "FitOnObject BOXX\n", "user.tsc:1: no thing BOXX"},
        {"disc/user.tsc", "AddCharacter NIBNIBNIBNIB\n", "user.tsc:1: NIBNIBNIBNIB is too long"},
        {"disc/user.tsc", "LoadINPUT\n", "user.tsc:1: it opens INPUT/INPUT.GC, which isn't there"},
        {"disc/user.tsc", "PrintMemStatus; AddMUSIK X\n",
         "user.tsc:1: there is no command AddMUSIK: did you mean AddMUSIC?"},
        {"disc/user.tsc", "TransText 5 \"i\"\nTransText 5 \"i\"\n", "user.tsc:2: there is already a text 5"},
        {"disc/user.tsc", "TransText 5 \"i \"i i\" i\"\n", "user.tsc:1: put the text in quotation marks"},
        {"disc/user.tsc", "TransText 5 i i\n", "user.tsc:1: put the text in quotation marks"},
        {"disc/user.tsc", "TransText \"i\"\n", "user.tsc:1: the number of the text belongs here"},
        {"disc/user.tsc", "TransText 1o2 \"i\"\n", "user.tsc:1: the number of the text belongs here, not 1o2"},
        {"disc/user.tsc", "TransText 5 \"{i}\"\n", "user.tsc:1: {i} won't be filled in"},
        {"disc/user.tsc", "CloneClass DOLL Enemys_G\n", "disc/user.tsc:1: there is no class Enemys_G"},
        {"disc/user.tsc", "TransText 5 \"^96i\"\n", "user.tsc:1: a colour must be written ^963, not ^96i"},
        {"disc/user.tsc", "RemapTextAdd STR_JUMP CROSS\nTransText 5 \"STR_JMP\"\n",
         "user.tsc:2: no button STR_JMP: did you mean"},
        {"disc/user.tsc", "TransText 5 \"^963i~\xC3\xA9\"\n", "user.tsc:1: the font has no \xC3\xA9"},
        {"disc/user.tsc", "AddLevel ATTIC ATTIC 1 5\n", "attic.scene:1: ATTIC has no node SUB_ROOT"},
        {"disc/user.tsc", "LoadFOnt SMALL_FONT\n", "user.tsc:1: no font SMALL_FONT"},
        {"music/ring.tune", "tune RING\nphrase aa bb\nphrase bb cc\nphrase cc aa\npart sine\naa\n", "contains itself"},
        {"music/ring.tune", "tune RING\nphrase waits waits F5\npart sine\nwaits\n",
         "2: the phrase waits contains itself"},
        {"music/ring.tune", "tune RING\nphrase high F5 H5\npart sine\nF5 high\n", "ring.tune:2: H5 is neither a note"},
    };
    for (const auto& c : Cases) {
        // Each case starts with new sources, so a text that one case has broken doesn't affect the
        // next.
        const Sources sources;
        sources.Write(std::string("sample/") + c.file, c.text);
        const Mistakes mistakes = sources.Build();
        // The next line reads the first mistake, so the test has to stop if there is none.
        ASSERT_FALSE(mistakes.empty()) << c.says;
        // One mistake can lead to others. The one that an author reads first has to be the one
        // that he made.
        EXPECT_THAT(mistakes[0], HasSubstr(c.says));
        // Mistakes have to be found before the folder of the disc is created. These sources were
        // never built before, so no folder may exist.
        EXPECT_FALSE(std::filesystem::exists(sources.path / "disc")) << "no half of a disc is left";
    }
}

TEST(DiscBuilder, ComparesEachLanguageWithTheFirst) {
    const Sources sources;
    // All lines are equally high. Their height is measured with a few letters, of which this font has only the "a".
    sources.Write("sample/font.txt", "font BIG_FONT\nletters a i\n# #\n. .\n# #\n# #\n# #\n# #\n# #\n. .\n. .\n");
    // The first language sets the measure: text 5 has two lines, separated by ~, and text 6
    // returns to the normal colour with ^000.
    sources.Write("sample/disc/trtext/tt01.gc", "TransText 5 \"i~i\"\nTransText 6 \"^963iii^000\"\n");
    // The second language has many more lines in text 5, and its text 6 leaves the colour switched
    // on. Its text 7 doesn't exist in the first language.
    sources.Write("sample/disc/trtext/tt02.gc",
                  "TransText 5 \"i~i~i~i~i~i~i~i~i~i~i~i\"\nTransText 6 \"^963iii\"\nTransText 7 \"i\"\n");
    // The three messages are all that is said, but their order isn't fixed.
    EXPECT_THAT(sources.Build(), testing::UnorderedElementsAre(HasSubstr("phrases: "),
                                                               HasSubstr("tt02.gc:1: text 5 has more lines than"),
                                                               HasSubstr("tt02.gc:2: text 6 needs ^000")));
}

TEST(DiscBuilder, TakesTextsThatOtherLanguagesLackFromTheFirst) {
    const Sources sources;
    // Three languages are declared, but only the first two have a file with texts. The third has
    // to take everything from the first.
    sources.Write("sample/disc/user.tsc", "AddLangDefine 0 1 1 0 ENGLISH\nAddLangDefine 0 2 2 1 FRENCH\n"
                                          "AddLangDefine 0 3 3 2 SPANISH\n");
    // These are whole lines of a script and not just texts. Text 6 contains two spaces in a row, a
    // semicolon and quotation marks, which would be damaged if the line were split and put
    // together again.
    const std::string five = R"(TransText 5 "i~i")", six = R"(TransText 6 "i  \"i;i\"")";
    sources.Write("sample/disc/trtext/tt01.gc", five + "\n" + six + "\n");
    sources.Write("sample/disc/trtext/tt02.gc", "TransText 5 \"iii\"\nTransText 7 \"i\"\n");
    // Only the declarations are read here. No disc is built, so the result can be compared value
    // by value.
    const Declarations declared = ReadDeclarations(sources.path / "sample/disc");
    // The second language has its own text 5, so the first one's must not replace it.
    EXPECT_EQ(declared.languages.at(2).at(5), "iii");
    EXPECT_EQ(declared.languages.at(3), declared.languages.at(1));
    // Borrowed texts are kept as the whole lines of the first language. The second lacks only text
    // 6, and the third lacks both.
    EXPECT_EQ(declared.borrowed, (std::map<s32, Texts>{{2, {{6, six}}}, {3, {{5, five}, {6, six}}}}));
    // No other language has text 7, not even the first, so it is set apart and is missing from the
    // numbers below.
    EXPECT_EQ(declared.unused, (std::map<s32, Texts>{{2, {{7, "i"}}}}));
    EXPECT_EQ(declared.texts, (std::set<s32>{5, 6})) << "the texts that anything may name";
}

TEST(DiscBuilder, ChecksThatALevelAndTheScriptsFitTogether) {
    constexpr char Mission[] = "volume MISSION_SWITCH2 agent MissionVolumeAgent_G\n";
    // This mission lacks several things. Only the first is reported: a link.
    const std::string Panel = MissionWithPictures("MISSION_CONTROLPANEL1", 4) +
                              "  volume DEFINITION_SWITCH agent VolumeAgent_Z link 0 CAMERA_POS\n";
    const struct {
        std::string scene, script, says;
    } Cases[] = {
        {Mission, "", "attic.scene:4: no script declares it: add \"AddMISSION ATTIC MISSION_SWITCH2\" to user.tsc"},
        {Mission, "AddMISSION ATTIC MISSION_SWITCH2\n", "user.tsc:6: nothing ever opens it"},
        {Mission, "AddMISSION ATTIC MISSION_SWITCH2\nUnlockNeed LEVEL ATTIC MISSION ATTIC MISSION_SWITCH2\n",
         "user.tsc:6: nothing ever opens it"},
        {"", "AddMISSION ATTIC MISSION_SWITCH2\n", "user.tsc:6: ATTIC has no volume MISSION_SWITCH2"},
        {"volume MISSION_CHECK1 agent MissionVolumeAgent_G\n", "AddMISSION ATTIC MISSION_CHECK1 ALL 7\n",
         "user.tsc:6: every level has MISSION_CHECK1"},
        {Mission, "AddMISSION ATTIC MISSION_SWITCH2\nAddMISSION ATTIC MISSION_SWITCH2 PC\n",
         "user.tsc:7: there is already a line for MISSION_SWITCH2"},
        {"", "UnlockNeed MISSION ATTIC MISSION_SWITCH2 ALWAYS\n", "user.tsc:6: no mission ATTIC MISSION_SWITCH2"},
        {Mission, "AddMISSION ATTIC MISSION_SWITCH2\nUnlockNeed MISSION ATTIC MISSION_SWITCH2\n",
         "user.tsc:7: a condition is missing at the end"},
        {"volume MISSION_COLLECT1 agent MissionVolumeAgent_G\n", "AddMISSION ATTIC MISSION_COLLECT1\n",
         "attic.scene:4: nothing indented below it can be collected"},
        {std::string(Mission) + "  text TTAFTERSTART 7\n", "",
         "attic.scene:5: TTAFTERSTART 7: no text has this number"},
        {std::string(Mission) + "  text ASKFORSAVE\n  text ORIGINSUCCESSLEVEL MENU NOBODY ATTIC\n", "",
         "attic.scene:6: ORIGINSUCCESSLEVEL NOBODY: there is no such character"},
        {"volume MISSION_COLLECT1 agent MissionVolumeAgent_G\n  text SWITCH_ENTER\n", "",
         "attic.scene:5: SWITCH_ENTER means nothing to MISSION_COLLECT1"},
        {"volume HINT agent EvenementVolAgent_G\n  text PLAYRTC ADVICE\n", "", "5: PLAYRTC ADVICE: no AddRTC gives"},
        {"volume HINT agent EvenementVolAgent_G\n  text PLAYMPEG HELLO\n", "", "5: PLAYMPEG HELLO: VIDEOS/PAL has no"},
        {"volume HINT agent EvenementVolAgent_G float 0 7\n", "", "attic.scene:4: no text 7"},
        {"node A\n  text CONDITION_OBJECT;TELEP_M_100 X B\n", "",
         "attic.scene:5: TELEP_M_100 B: the level has no such thing"},
        {"node NEST at 9 0 0\n  text GEN_NMY WASP\n", "", "attic.scene:4: there is no ground below NEST"},
        {"node Plot1_MENU at 9 0 0\n", "", "attic.scene:4: there is no ground below Plot1_MENU"},
        {"surface UPSIDE_DOWN picture CARD\n  patch corners -1 0 1 1 0 1 1 0 -1 -1 0 -1\n", "",
         "attic.scene:3: there is no ground below Plot1"},
        {"floor F at 0 -1 0 size 4 4 picture CARD\nvolume PIT at 0 -0.5 0 size 1 0.1 1 agent FallVolumeAgent_G\n", "",
         "attic.scene:3: there is an abyss below Plot1"},
        {"volume MISSION_SWITCH25 agent MissionVolumeAgent_G\n", "",
         "4: there is no MISSION_SWITCH25: such missions are called MISSION_SWITCH1 to MISSION_SWITCH24"},
        {Mission,
         "AddMISSION ATTIC MISSION_SWITCH2\nAddMISSION ATTIC MISSION_GOTO1\n"
         "UnlockNeed MISSION ATTIC MISSION_SWITCH2 MISSION ATTIC MISSION_GOTO1\n"
         "UnlockNeed MISSION ATTIC MISSION_GOTO1 MISSION ATTIC MISSION_SWITCH2\n",
         "ATTIC MISSION_GOTO1 waits for ATTIC MISSION_SWITCH2, which waits for it"},
        {Mission,
         "AddLevel SHED SHED 0 0\nAddMISSION SHED MISSION_SWITCH2\n"
         "UnlockNeed LEVEL SHED MISSION SHED MISSION_SWITCH2\n",
         "SHED waits for SHED MISSION_SWITCH2, which waits for it"},
        {"floor F size 4 4 picture CARD\nnode NEST\n  text GEN_NMY WASP;SEE_DIST 0.9\n", "",
         "attic.scene:6: SEE_DIST needs a whole number, not 0.9"},
        {"", "", "user.tsc:4: nothing opens a level: end this script with \"PlayLevel MENU\""},
        {"thing WASP\n  text CHASE\n", "", "CHASE means nothing to a creature without GEN_NMY"},
        {"floor SEA size 4 4 picture CARD\nthing BARK\n", "", "attic.scene:5: the water below a raft needs a bed"},
        {"floor SEA size 4 4 picture CARD\n  solid box size 4 1 4 at 0 -1 0\nthing BARK\n", "",
         ":6: a raft needs a \"surface\" that faces up"},
        {"node NEST\n  text GEN_NMY WASP;NEAR_ATTACK 0.3\n", "", "4: NEAR_ATTACK does nothing without WASP's move 113"},
        {"volume SHED agent ChangeLevelVolumeAgent_G\n", "", "attic.scene:4: no level SHED"},
        {"volume MISSION_TIMECOUNT1 agent MissionVolumeAgent_G\n", "AddMISSION ATTIC MISSION_TIMECOUNT1\n",
         "attic.scene:4: MISSION_TIMECOUNT1 lacks an end volume"},
        {Panel, "AddMISSION ATTIC MISSION_CONTROLPANEL1\n", "lacks a link of DEFINITION_SWITCH"},
        {"volume GATE agent ConditionVolumeAgent_G\n  text OK MISSION ATTIC MISSION_RAFT3\n", "",
         "5: OK ATTIC MISSION_RAFT3"},
        {"", "AddLevel ATTIC MENU 1 0\n", "user.tsc:6: its short code has to be ATTIC"},
        {"", "AddLevel CAVE CAVE 1 0\n", "6: no level CAVE: no .scene file in levels/ begins with \"level CAVE\""},
        {"", "AddMUSIC ATIC RAIN\n", "6: no level ATIC: did you mean ATTIC?"},
        {"", "AddLevelMenu 0 ATTIC NIB\n", "user.tsc:6: no character NIB"},
        {"", "AddCharacter NIB\n", "6: NIB can't be played without a line such as \"CloneClass NIB P_PELO\""},
        {"", "AddCharacter BUNNY\n", "user.tsc:6: BUNNY can't be played"},
        {"", "AddCharacter BARK\n", "bark.model:1: a character that can be played needs the line \"library BARK\""},
        {"", "AddLangDefine 0 6 6 5 DUTSCH\n", "user.tsc:6: there is no language \"DUTSCH\""},
        {"", "AddLogicLevel A 1 ATTIC\nADDLogicMission A DREAM\n", "user.tsc:7: too few words for \"ADDLogicMission"},
        {"", "AddIngameDiaLoG AFTER_IMPACT 1 1 1 0 4 330\n", "user.tsc:6: nobody speaks text 330"},
        {"", "UnlockTT 5 LEVEL ATTIC\nUnlockNeed LEVEL ATTIC ALWAYS\nTransText 5 \"i\"\n", "must come before this one"},
    };
    for (const auto& c : Cases) {
        // Several cases never open a level, which is a mistake of its own, as the case without any
        // text shows. The expected message therefore only has to be among those reported.
        EXPECT_THAT(TwoLevels(c.scene, c.script).Build(), testing::Contains(HasSubstr(c.says)));
    }
}

// A line that can't be understood declares no mission, so the next line names one that doesn't
// seem to exist. Reporting that as well would send the author to a line that is right.
TEST(DiscBuilder, ReportsTheCauseOfOtherMistakesAlone) {
    const std::pair<const char*, const char*> cases[] = {
        {"AddMision ATTIC MISSION_SWITCH2", "there is no command AddMision: did you mean AddMISSION?"},
        {"AddMISSION ATTIC MISSION_SWICH2", "a mission must be named after its type and a number"},
        {"AddMISSION MISSION_SWITCH2 ALL 5", "the name of its level belongs before MISSION_SWITCH2"},
        {"/* AddMISSION ATTIC MISSION_SWITCH2", "this comment has no end"},
        {"/* They are\nin levels/*.scene */\nAddMISSION ATTIC MISSION_SWITCH2", "this comment has no end"},
    };
    for (const auto& [line, says] : cases) {
        const TwoLevels sources("volume MISSION_SWITCH2 agent MissionVolumeAgent_G\n",
                                std::string(line) + "\nUnlockNeed MISSION ATTIC MISSION_SWITCH2 ALWAYS\n");
        EXPECT_THAT(sources.Build(), testing::ElementsAre(HasSubstr(std::string("user.tsc:6: ") + says)));
    }
}

TEST(DiscBuilder, ReportsAMistakeInAFileOfSeveralModelsOnce) {
    const Sources sources;
    // Both models include the same body, so the builder comes across its second line twice. The
    // message names the body and its line, and once is enough for that.
    for (const std::string name : {"A", "B"})
        sources.Write("sample/things/" + name + ".model", "model " + name + "\ninclude shared.body\n");
    sources.Write("sample/things/shared.body", "ball radius 1 picture CARD\non ARM\n");
    EXPECT_THAT(sources.Build(), testing::ElementsAre(HasSubstr("shared.body:2: no bone ARM")));
}

TEST(DiscBuilder, AcceptsACommentUpToTheEndOfAScript) {
    const Sources sources;
    // The comment runs to the end, but it hides nothing that would have run: AddMusik isn't a
    // command. This gives a note, where the test above gets a mistake because a real command is
    // hidden.
    sources.Write("sample/disc/user.tsc", "OpenBF WORLD\\ATTIC\n/* AddMusik\nan idea for later\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    EXPECT_THAT(sources.notes, testing::ElementsAre(HasSubstr("user.tsc:2: this comment has no end")));
}

TEST(DiscBuilder, RefusesAPlayableCharacterInALevelWithAHero) {
    // The script makes TWIN a character that can be played. The attic has the node Plot1, where
    // the hero stands, and the menu has none.
    const TwoLevels sources("floor FLOOR size 4 4 picture CARD\n", "CloneClass TWIN P_PELO\nPlayLevel MENU\n");
    sources.Write("sample/things/twin.model",
                  "model TWIN\nsphere DURL radius 0.1 solid\nball radius 0.1 picture CARD\n");
    // The same model is used in the menu and in a cutscene, and both are accepted. This shows that
    // the model itself isn't the trouble.
    sources.Write("sample/levels/menu.scene", "level MENU\nnode SUB_ROOT\nthing HOST is TWIN\n");
    sources.Write("sample/scenes/a.cut", "cutscene A 5 in ATTIC\nthing DOUBLE is TWIN\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    sources.Write("sample/levels/attic.scene", "level ATTIC\nnode SUB_ROOT\nnode Plot1\n"
                                               "floor FLOOR size 4 4 picture CARD\nthing STATUE is TWIN\n");
    EXPECT_THAT(sources.Build(), testing::ElementsAre(HasSubstr("attic.scene:5: the game can't load a level with")));
}

TEST(DiscBuilder, RefusesAMissionThatNobodyCanWin) {
    // These pieces are indented, so they belong to the mission above them. Friend and Endless
    // differ in the creature that the nest sends out and in how many there are.
    constexpr char Goal[] = "  volume GOAL at 1 0 0 agent EndMissionVolumeAgent_G\n",
                   Friend[] = "  node NEST\n    text GEN_NMY BUNNY\n",
                   Endless[] = "  node NEST\n    text GEN_NMY WASP;NB 255\n";
    // The name becomes part of the mission's own, the text is its condition, and what is below it
    // gives it an end or a nest. Each case leaves out or spoils one thing that winning needs.
    const struct {
        std::string name, text, below, says;
    } Cases[] = {
        {"SWITCH", "ASKFORSAVE", Goal, "its text lacks a word such as SWITCH_ENTER"},
        {"SWITCH", "SWITCH_CARRYOBJECTNAME BARK", Goal, "BARK isn't a thing that he can carry"},
        {"SWITCH", "SWITCH_ENEMYNAMEENTER WASPS", Goal, "WASPS isn't an enemy: did you mean WASP?"},
        {"SWITCH", "SWITCH_ENEMYENTER", std::string(Goal) + Friend, "the BUNNY of NEST isn't an enemy"},
        {"SWITCH", "SWITCH_KILLENEMIES", Endless, "NB 255 makes NEST send out enemies for ever"},
        {"TIMECOUNT", "ASKFORSAVE", "  volume INTER agent EndMissionVolumeAgent_G\n",
         "each of its end volumes is called INTER"},
        {"SWITCH", "SWITCH_POINTJUMP", Goal, "its level has no spot"},
        {"GOTO", "ASKFORSAVE", "", "it lacks an end volume"},
        {"TIMECOUNT", "ENDSOUTSIDE COURSE",
         "  volume GOAL at 9 0 0 agent EndMissionVolumeAgent_G\n  volume COURSE agent VolumeAgent_Z\n",
         "its finish is outside of COURSE"},
    };
    for (const auto& c : Cases) {
        // A name such as SWITCH becomes MISSION_SWITCH1, since a mission is called after its type
        // and a number.
        const std::string mission = "MISSION_" + c.name + "1";
        const auto build = [&](const std::string& more) {
            return TwoLevels("floor FLOOR size 4 4 picture CARD\nvolume " + mission +
                                 " agent MissionVolumeAgent_G\n  text " + c.text + "\n" + c.below,
                             "AddMISSION ATTIC " + mission + "\nUnlockNeed MISSION ATTIC " + mission +
                                 " ALWAYS\nPlayLevel MENU\n" + more)
                .Build();
        };
        EXPECT_THAT(build(""), testing::ElementsAre(HasSubstr("attic.scene:5: nobody can win it: " + c.says)));
        // With a command that wins the mission there is nothing left to report. The rest of the
        // case must therefore be right, and the first message was about winning alone.
        EXPECT_THAT(build("WinCurrentMission " + mission + "\n"), IsEmpty()) << "a script can win the mission";
    }
}

TEST(DiscBuilder, WarnsOfUnlikelyTextsAndStillBuildsTheDisc) {
    // The ferry can move 9 along X, to where the node Plot1_MENU is. Since ground may come there,
    // its absence gives a note. The same node without a ferry is a mistake in the test of levels
    // and scripts.
    constexpr char Floor[] = "floor FLOOR size 4 4 picture CARD\n",
                   Ferry[] = "box FERRY size 1 1 1 picture CARD\n  animation 2\n    key 1 moved 9 0 0\n",
                   OwlScript[] = "AddRTC ATTIC SUGAR INGAMEACTIVPLAYER NOCHECK\nAddMISSION ATTIC MISSION_SEMAPHORE1\n"
                                 "UnlockNeed MISSION ATTIC MISSION_SEMAPHORE1 ALWAYS\n";
    // The mission gets all its pictures and both camera nodes here, so that the cases can each
    // leave out a single line of its text.
    const std::string Owl = MissionWithPictures("MISSION_SEMAPHORE1", 10);
    const struct {
        std::string scene, script, says;
    } Cases[] = {
        {std::string("volume MISSION_SWITCH2 agent MissionVolumeAgent_G\n  text SWITCH_ENTER\n") +
             "  volume GOAL at 9 0 0 agent EndMissionVolumeAgent_G\n",
         "AddMISSION ATTIC MISSION_SWITCH2\nUnlockNeed MISSION ATTIC MISSION_SWITCH2 ALWAYS\n",
         "attic.scene:7: there is no ground near this end"},
        {"volume MISSION_MINIGAME1 at 9 0.25 0 agent MissionVolumeAgent_G\n"
         "  star IT_MARKER at 0 0.15 0 size 0.22 0.22 0.08 picture CARD\n",
         "AddMISSION ATTIC MISSION_MINIGAME1\nUnlockNeed MISSION ATTIC MISSION_MINIGAME1 ALWAYS\n",
         "attic.scene:5: there is no ground near this mission"},
        {std::string("node Plot1_MENU at 9 0 0\n") + Ferry, "", "5: there is no ground below Plot1_MENU"},
        {"volume COURSE size 9 1 9 agent VolumeAgent_Z\nvolume MISSION_TIMECOUNT1 agent MissionVolumeAgent_G\n"
         "  text ENDSOUTSIDE COURSE\n  volume FINISH at 1 0 0 agent EndMissionVolumeAgent_G\n",
         "AddMISSION ATTIC MISSION_TIMECOUNT1\nUnlockNeed MISSION ATTIC MISSION_TIMECOUNT1 ALWAYS\n",
         "ENDSOUTSIDE does nothing: COURSE isn't indented below MISSION_TIMECOUNT1"},
        {"volume REST at 0 5 0 agent CheckpointVolAgent_G\n", "PutParameter 10042 2\n",
         "5: the ground below REST, where the hero arrives, is 5 lower"},
        {"volume MENU agent ChangeLevelVolumeAgent_G\n  text START_BASE ATTIC\n", "",
         "5: MENU has no node Plot1_ATTIC"},
        {Owl + "  text RTC SUGAR;ENEMY SUGAR\n", OwlScript, "MISSION_SEMAPHORE1 lacks the line POS_RTC"},
        {Owl + "  text RTC SUGAR;POS_RTC CAMERA_POS\n", OwlScript, "MISSION_SEMAPHORE1 lacks the line ENEMY"},
        {Owl + "  text RTC SUGAR;POS_RTC CAMERA_POS;ENEMY CAMERA_POS\n", OwlScript,
         "lacks the animated watcher CAMERA"},
        {"", "", "sugar.cut:1: it never plays, because user.tsc has no line \"AddRTC ATTIC SUGAR ...\""},
    };
    for (const auto& c : Cases) {
        const TwoLevels sources(Floor + c.scene, c.script + "PlayLevel MENU\n");
        // Every case has this cutscene, but only the script of the owl declares it. In the other
        // cases there is a note about it as well, and in the last case it is the one that is
        // looked for.
        sources.Write("sample/scenes/sugar.cut", "cutscene SUGAR 5 in ATTIC\n");
        // An empty list of mistakes means that the disc was built. This is the difference from the
        // tests above: the author is told, but not stopped.
        EXPECT_THAT(sources.Build(), IsEmpty()) << c.says;
        EXPECT_THAT(sources.notes, testing::Contains(HasSubstr(c.says)));
    }
}

/// A false alarm would keep an author from building his disc.
TEST(DiscBuilder, AcceptsTextsThatTheGameUnderstands) {
    const Sources sources;
    // The hero's place is 0.71 from the island's middle. The small box that can be seen doesn't
    // reach that far, but its solid cylinder with radius 1 does, so there is ground. The nest at x
    // 9 has none, but its wasp follows the spline, which leads from there to the island.
    sources.Write("sample/levels/attic.scene",
                  "level ATTIC\n"
                  "node SUB_ROOT\n"
                  "box ROUND_ISLAND turned 180 0 0 size 0.1 0.1 0.1 picture CARD\n"
                  "  solid cylinder radius 1 height 1\n"
                  "node Plot1 at 0.5 1 0.5\n"
                  "node NEST at 0.5 1 0\n"
                  "  text GEN_NMY WASP;SEE_DIST 2.0\n"
                  "volume MISSION_SWITCH1 agent MissionVolumeAgent_G\n"
                  "  text SWITCH_ENTER;IFWONINCREASEMISSIONNBTIME 1 ATTIC MISSION_SWITCH1;DESTINATIONLEVEL Attic nib\n"
                  "  text STARTMISSION MISSION_SWITCH2\n"
                  "  volume GOAL agent EndMissionVolumeAgent_G\n"
                  // MISSION_SWITCH1 starts this mission. Whoever enters MISSION_CHECK1 wins it.
                  "volume MISSION_SWITCH2 agent MissionVolumeAgent_G\n"
                  "volume MISSION_CHECK1 agent MissionVolumeAgent_G\n"
                  "  text ORIGINMISSION ATTIC MISSION_SWITCH2\n"
                  // This race starts outside of its course.
                  "volume MISSION_TIMECOUNT1 at -1 1 0 size 0.2 0.2 0.2 agent MissionVolumeAgent_G\n"
                  "  text ENDSOUTSIDE COURSE\n"
                  "  volume COURSE at 1 0 0 size 0.2 0.2 0.2 agent VolumeAgent_Z\n"
                  "  volume FINISH at 1 0 0 agent EndMissionVolumeAgent_G\n"
                  // The game puts the hero on the ground below this node, so the height doesn't hurt him.
                  "node Plot1_HIGH at 0.5 7 0.5\n"
                  "spline WAY from 9 1 0 to 1 1 0\n"
                  "node NEST_OVER_NOTHING at 9 1 0\n"
                  "  text GEN_NMY WASP;CHASEONSPLINE WAY\n"
                  "node FRIEND at 0.5 1 0\n"
                  "  text GEN_NMY BUNNY;GOTONODE PLAYER01 60\n"
                  "thing TUSK is WALRUS\n");
    sources.Write("sample/things/walrus.model",
                  "model WALRUS\nmoves walrus.moves\nbone HEAD\n  ball radius 0.1 picture CARD\n");
    // Move 21 is only declared as being the same as 20. Whoever asks for it must still find it.
    sources.Write("sample/moves/walrus.moves", "move 20 nods 1\n  at 0 HEAD turned 9 0 0\nmove 21 is 20\n");
    // A thing of the scene and a thing of the level both use move 21, which their model has only
    // through that line.
    sources.Write("sample/scenes/nods.cut", "cutscene NODS 5 in ATTIC\nthing CALF is WALRUS\n  acts 21\n"
                                            "at 0 play TUSK 20 perform TUSK 21 end\n");
    sources.Write("sample/scenes/film.cut", "cutscene FILM 5\n");              // a script plays it from its archive
    sources.Write("sample/scenes/enters.cut", "cutscene ENTERS 5 in ATTIC\n"); // the door to the attic plays it
    const char body[] = "library SHARED\nsphere DURL radius 0.1 solid\nball radius 0.1 picture CARD\n";
    sources.Write("sample/things/wasp.model", std::string("model WASP\n") + body);
    sources.Write("sample/things/bunny.model", std::string("model BUNNY\n") + body);
    // Names are written here as the game accepts them, and some lines look odd, such as a
    // RemapTextAdd without words. The script also starts each of the three cutscenes in its own
    // way, so that none seems to be unused.
    sources.Write("sample/disc/user.tsc",
                  "CloneClass WASP Enemies_G\nCloneClass BUNNY Friends_G\nAddLevel ATTIC ATTIC 1 0\n"
                  "CloneClass NIB P_PELO\nAddCharacter NIB\nPutParameter 10042 2\n"
                  "AddMISSION ATTIC MISSION_SWITCH1\nUnlockNeed MISSION ATTIC MISSION_SWITCH1 ALWAYS\n"
                  "AddMISSION ATTIC MISSION_SWITCH2\nAddMISSION ATTIC MISSION_TIMECOUNT1\n"
                  "UnlockNeed MISSION ATTIC MISSION_TIMECOUNT1 ALWAYS\nPlayLevel ATTIC\n"
                  "RemapTextAdd STR_( CROSS\nRemapTextAdd\nTransText 5 \"i\"\n"
                  "AddRTC ATTIC NODS INGAME NOCHECK\nOpenBF RTC\\FILM\nLoadSysRtc RTC\\FILM\n"
                  "AddLevelRTC ATTIC ENTERS\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    // There must be no notes either. The test above shows that a note is what an author gets for
    // something unlikely, and nothing here is.
    EXPECT_THAT(sources.notes, IsEmpty());
}

TEST(DiscBuilder, MovesALevelsThingInACutscene) {
    // The shelf's text gives its place, and the lines are joined directly to "use BOOK". They must
    // therefore begin with a space to continue that line, or with a line break to start a new one.
    // The result is the whole archive of the cutscene.
    const auto film = [](const char* shelf, const char* lines) {
        const Sources sources;
        sources.Write("sample/levels/attic.scene", std::string("level ATTIC\nnode SHELF ") + shelf + "\n  node BOOK\n");
        sources.Write("sample/scenes/a.cut", std::string("cutscene A 5 in ATTIC\nuse BOOK") + lines);
        EXPECT_THAT(sources.Build(), IsEmpty());
        return sources.Read("disc/RTC/A.DGC");
    };
    // Places are relative to the level's origin.
    EXPECT_EQ(film("at 1 2 0", "\n  key 2 at 1 2 3\n"), film("at 0 0 0", "\n  key 2 at 0 0 3\n"));
    // The book is at the shelf's origin. With the shelf at 1 2 0, the key at 1 2 3 is 0 0 3 away
    // from it. With the shelf at 4 0 0, the key at 4 0 3 is just as far away. Equal archives thus
    // show that the key is stored relative to the shelf.
    EXPECT_EQ(film("at 1 2 0", "\n  key 2 at 1 2 3\n"), film("at 4 0 0", "\n  key 2 at 4 0 3\n"));
    // A thing that is only put somewhere needs no key.
    EXPECT_EQ(film("at 1 2 0", " at 1 2 3\n"), film("at 1 2 0", "\n  key 0 at 1 2 3\n"));
    // A turn without a place must leave the book where it is, whether it is given in the line
    // itself or as a key at 0.
    EXPECT_EQ(film("at 1 2 0", " turned 0 90 0\n"), film("at 1 2 0", "\n  key 0 turned 0 90 0\n"));
}

TEST(DiscBuilder, FindsMissingLinksAndNamesThatOccurTwice) {
    DiscContents disc;
    // The list in a block holds the names that the thing needs. The box needs ATTIC>LID, but the
    // only lid is called SHED>LID, so that link leads nowhere.
    disc.Add("WORLD/ATTIC.DGC", "Node_Z", "ATTIC>BOX", LinkBlock("BOX", {"ATTIC>LID"}));
    // This name differs from the box in the attic only by its small letters. It has to count as
    // the same name, although it is in another archive.
    disc.Add("WORLD/SHED.DGC", "Node_Z", "attic>box", LinkBlock("BOX"));
    disc.Add("WORLD/SHED.DGC", "Node_Z", "SHED>LID", LinkBlock("LID", {"FONT"}));
    // The font is in the shared archive, where the lid in the shed can find it. No third mistake
    // may be reported for it.
    disc.Add(DiscContents::SharedArchive, "Fonts_Z", "FONT", LinkBlock("FONT"));
    Mistakes mistakes;
    disc.Check(mistakes);
    EXPECT_THAT(mistakes, testing::ElementsAre(HasSubstr("there are two"), HasSubstr("ATTIC>LID is needed")));
}

TEST(KnownWords, IncludeTheCommandsOfTheRunningProgram) {
    std::vector<std::string> commands;
    {
        EnginePlay play;
        // The commands are copied out of the running program, which ends with this block. The
        // words to compare them with are made afterwards.
        commands = KnownWords::GetCommands();
    }
    const KnownWords known;
    // The check goes one way: each command of the program must be known. A known word that the
    // program lacks isn't noticed here.
    for (const std::string& command : commands) EXPECT_TRUE(KnownWords::IsCommand(command)) << command;
}

TEST(ThingRules, AreTheWordsOfTheClassThatReadsTheText) {
    // A case without a third text expects the text to be accepted. The same words appear with
    // different readers, because what is allowed depends on the class: GOTONODE suits a friend but
    // not an enemy.
    constexpr struct {
        const char *reader, *text, *says = "";
    } Cases[] = {
        // A class has the words of its base classes, unless it reads its text in another way.
        {"CheckpointVolAgent_G", "INACTIVEWHILEJUMPING"},
        {"MISSION_TUTORIAL1", "INACTIVEWHILEJUMPING;ASKFORSAVE;NEEDALLCOLLECT"},
        {"EndMissionVolumeAgent_G", "INACTIVEWHILEJUMPING;RTC LEAP"},
        {"ChangeLevelVolumeAgent_G", "INACTIVEWHILEJUMPING;LOCKED"},
        {"FallVolumeAgent_G", "INACTIVEWHILEJUMPING", "means nothing to FallVolumeAgent_G"},
        {"Friends_G", "GEN_NMY COUSIN;GOTONODE LAMP"},
        {"Enemies_G", "GEN_NMY WASP;GOTONODE LAMP", "GOTONODE means nothing"},
        {"V_Book", "MINPOWER 3;HIDESONS"},
        {"IT_Break", "STOMP;PLAYFX DUST"},
        {"IT_Break", "SHIELD", "SHIELD means nothing"},
        {"IT_Carrying", "STOMP;PLAYFX DUST;SHIELD"},
        {"IT_Carrying", "FLYCOEFGRAVITY", "needs a number after it"},
        // The first column can also be a word of the scene's language, or the name of a node whose text the game reads.
        // Some words are allowed in every text.
        {"rope", "EQUILIBRE;RADIUS 2"},
        {"DEF_CHEMIN", "0 2 1 F00_B01_F02"},
        {"DEF_CHEMIN", "WASHED 400;VISION"},
    };
    const KnownWords known;
    for (const auto& c : Cases) {
        Mistakes mistakes;
        // The line is tied to this case's own list, where the mistakes about it are collected. The
        // list has to be made first.
        SourceLine line("attic.scene", 1, "text", mistakes);
        CheckText(c.reader, c.text, {&line});
        // An empty string stands for a text without mistakes, so both checks below can work with a
        // string in every case.
        const std::string said = mistakes.empty() ? "" : mistakes[0];
        EXPECT_THAT(said, HasSubstr(c.says)) << c.reader << ": " << c.text;
        // Every string contains the empty one, so the check above would pass for an accepted text
        // even if something had been said. This one asks for silence exactly where none is
        // expected to be broken.
        EXPECT_EQ(said.empty(), !*c.says) << c.reader << ": " << c.text;
    }
}
