// The disc that the builder makes: whole, loaded without a complaint, and worth a look.
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "CollisionVol_Z.h"
#include "Console_Z.h"
#include "DiscBuilder.h"
#include "DiscContents.h"
#include "Fonts_Z.h"
#include "Manipulator_Z.h"
#include "MaterialAnim_Z.h"
#include "QueryMasks.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "SystemDatas_Z.h"
#include "UserDefine_Z.h"
#include "VectorMatchers.h"
#include "WorldManager_Z.h"
#include "World_Z.h"
#include "event_log.h"
#include "video_output.h"
#include <gmock/gmock.h>

using testing::HasSubstr;
using testing::IsEmpty;

namespace {

World_Z* FindWorld(const char* name) { return gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(Name_Z(name))); }
World_Z* Attic() { return FindWorld("ATTIC"); }
Node_Z& Find(const char* name) { return *Attic()->GetNodeByName(Name_Z(name)).Get(); }

/// Loads what waits in auxiliary RAM until it is used.
void UseEverything() {
    for (s32 i = 0; i < gData.ClassMgr->GetNbRecords(); ++i) gData.ClassMgr->HandleAt(i).Get();
}

} // namespace

TEST(SampleDisc, EveryArchiveLoadsWithoutAComplaint) {
    switchLog(LogKind::Files, true);
    takeLoggedEvents();
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    for (const auto& entry : std::filesystem::recursive_directory_iterator(SAMPLE_DISC)) {
        if (entry.path().extension() != ".DGC") continue;
        const std::string name = entry.path().lexically_relative(SAMPLE_DISC).replace_extension().string();
        gData.Cons->InterpCommandLine(("OpenBF " + name).c_str());
        ASSERT_TRUE(play.Frames(1) && play.Until([] { return !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); })) << name;
    }
    UseEverything();
    EXPECT_EQ(play.complaints, "");
    for (const LoggedEvent& event : takeLoggedEvents()) EXPECT_THAT(event.text, Not(HasSubstr("missing")));
    switchLog(LogKind::Files, false);
}

TEST(SampleDisc, ThingsStandWhereTheSceneSays) {
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    EXPECT_THAT(Find("BOX").GetWorldTranslation(), IsAt(1, 0.2, 1));
    EXPECT_THAT(Find("Plot1").GetWorldTranslation(), IsAt(0, 0, -2));
    EXPECT_EQ(Find("FLOOR").GetParent(), &Find("SUB_ROOT"));

    // What the disc says about the world is what the first update finds.
    const std::vector<const char*> names = {"SUN", "FLOOR", "BOX", "TRUNK", "WALL_LEFT", "BULB"};
    std::vector<std::pair<Mat4x4, Sphere_Z>> before;
    for (const char* name : names) before.emplace_back(Find(name).GetWorldMatrix(), Find(name).GetWorldSphere());
    Find("ROOT").Changed();
    Attic()->Update(1 / 60.0f);
    for (size_t i = 0; i < names.size(); ++i) {
        SCOPED_TRACE(names[i]);
        const auto& [matrix, sphere] = before[i];
        const Node_Z& node = Find(names[i]);
        for (s32 row = 0; row < 4; ++row) EXPECT_THAT(node.GetWorldMatrix().Row(row), IsAt(matrix.Row(row)));
        EXPECT_THAT(node.GetWorldSphere().Centre, IsAt(sphere.Centre));
        EXPECT_NEAR(node.GetWorldSphere().Radius, sphere.Radius, 0.01f);
    }
}

namespace {
/// A word on one of the HUD's pictures.
struct LoadingScreen : ManipulatorDraw_Z {
    void Draw(const Viewport_Z*) override {
        const s32 font = gData.SystemDatas->GetFontId(Name_Z("BIG_FONT"));
        const MaterialAnim_Z* picture = gData.SystemDatas->GetMaterialByName(Name_Z("INT_FOND_NOIR")).Get();
        if (font < 0 || !picture) return;
        gData.MainRdr->SetActiveMaterial(picture->GetMaterial().Get());
        gData.MainRdr->Draw2DQuad({0, 0}, {640, 480}, {0, 0}, {1, 1}, COLOR_WHITE, COLOR_WHITE, 0.05f);
        const Fonts_Z& letters = *gData.SystemDatas->GetFonts()[font].Get();
        letters.DrawString(text, 72, 412, COLOR_WHITE, COLOR_WHITE, 1, 0.04f);
        width = letters.GetSizeStr(text);
    }
    const char* text = "Loading";
    s32 width = 0;
};
} // namespace

TEST(SampleDisc, HasLettersAndPicturesForTheScreen) {
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    gData.ClassMgr->RegisterClass("LoadingScreen", "ManipulatorDraw_Z", NewObject_Z<LoadingScreen>);
    auto& screen = static_cast<LoadingScreen&>(*gData.ClassMgr->NewObject("LoadingScreen").Get());
    screen.SetGroup(GroupOverlay); // over the game's own
    screen.Activate();
    screen.VpRegister();
    play.Frames(3);
    const Picture loading = shownPicture();
    EXPECT_GT(screen.width, 100);
    EXPECT_LT(screen.width, 200 - 72) << "beside the icon, in the corner";
    screen.text = "Loading: @ABC {xyz} 0123456789?";
    play.Frames(3);
    const Picture longer = shownPicture();
    if (const char* folder = std::getenv("PICTURES")) writePng(longer, std::filesystem::path(folder) / "loading.png");
    constexpr u8 Bright = 230; // nothing else is, down there
    const auto countBright = [&](const Picture& picture) {
        s32 count = 0;
        for (u32 y = 412; y < 444; ++y)
            for (u32 x = 72; x < 640; ++x) count += picture.At(x, y)[2] > Bright;
        return count;
    };
    EXPECT_GT(countBright(loading), 200);
    EXPECT_GT(countBright(longer), 2 * countBright(loading));
}

// ---- The builder ----------------------------------------------------------------------------------------------------

namespace {
/// The smallest sample there is; a test breaks it.
struct Sources : TemporaryFolder {
    Sources() {
        Write("sample/pictures/attic.txt", "picture CARD 4 4\n  fill #D2A268\n");
        Write("sample/font.txt", "font BIG_FONT\nletters i\n#\n.\n#\n#\n#\n#\n#\n.\n.\n");
        Write("sample/levels/attic.scene", "level ATTIC\nbox BOX picture CARD\n");
        Write("sample/disc/user.tsc", "OpenBF WORLD\\ATTIC\n");
    }
    Mistakes Build() const { return BuildDisc(path / "sample", path / "disc"); }
};
} // namespace

TEST(DiscBuilder, MakesTheSameDiscAgain) {
    const Sources sources;
    EXPECT_THAT(sources.Build(), IsEmpty());
    const std::string attic = sources.Read("disc/WORLD/ATTIC.DGC");
    sources.Write("disc/WORLD/OLD.DGC", "of a level that is gone");
    EXPECT_THAT(sources.Build(), IsEmpty());
    EXPECT_EQ(sources.Read("disc/WORLD/ATTIC.DGC"), attic);
    EXPECT_FALSE(std::filesystem::exists(sources.path / "disc/WORLD/OLD.DGC"));
    EXPECT_EQ(sources.Read("disc/USER.TSC"), "OpenBF WORLD\\ATTIC\n");
}

TEST(DiscBuilder, GivesThingsTheirTexts) {
    const Sources sources;
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "volume SHED agent VolumeAgent_Z\n"
                                               "  text CHARACTER NIB;START_BASE DOOR\n"
                                               "  node LATCH\n"
                                               "  text LOCKED\n");
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    UserDefine_Z* text = Find("SHED").GetUserDefine();
    ASSERT_TRUE(text);
    std::vector<std::string> lines;
    u32 length;
    for (const char* line = text->GetFirstCommand(length); line; line = text->GetNextCommand(length))
        lines.emplace_back(line, length);
    EXPECT_THAT(lines, testing::ElementsAre("CHARACTER NIB", "START_BASE DOOR", "LOCKED"));
    EXPECT_FALSE(Find("LATCH").GetUserDefine());
}

TEST(DiscBuilder, GivesSolidsTheirFeelAndVolumesTheirData) {
    const Sources sources;
    sources.Write("sample/levels/attic.scene", "level ATTIC\n"
                                               "floor ICE size 8 8 picture CARD collision 0x10000007\n"
                                               "ramp SLOPE at 0 0.5 0 size 1 1 2 picture CARD\n"
                                               "  solid sphere at 3 0 0 radius 0.25\n"
                                               "volume GATE agent VolumeAgent_Z link 2 SLOPE float 11 1.5 out 40\n");
    sources.Write("sample/disc/user.tsc", "EnableBF Read\nOpenBF WORLD\\ATTIC\n");
    EXPECT_THAT(sources.Build(), IsEmpty());
    Play play(sources.path / "disc");
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    Attic()->Update(0);
    const struct {
        Vec3f from, to, hit;
        u64 flags;
    } Cases[] = {
        {{2, 2, 0}, {2, -1, 0}, {2, 0, 0}, 0x10000007},
        {{0, 2, 0.5f}, {0, -1, 0.5f}, {0, 0.75f, 0.5f}, 7},
        {{2, 0.2f, 0}, {0, 0.2f, 0}, {0.5f, 0.2f, 0}, 7},
        {{3, 2, 0}, {3, -1, 0}, {3, 0.75f, 0}, ColKind::MeshSpheres | PrimitiveFlag::Solid},
    };
    for (const auto& c : Cases) {
        ColLineResult_Z hit;
        ASSERT_TRUE(Attic()->GetCollisionLines(Segment_Z(c.from, c.to), hit, BodyQuery));
        EXPECT_THAT(hit.Point, IsAt(c.hit));
        EXPECT_EQ(hit.Flags, c.flags);
    }
    const auto& gate = static_cast<CollisionVol_Z&>(*Find("GATE").GetObject());
    s32 message = 0;
    EXPECT_TRUE(gate.GetOutMessage(message));
    EXPECT_EQ(message, 40);
    EXPECT_EQ(gate.GetNodeParam(2).Get(), &Find("SLOPE"));
    EXPECT_EQ(gate.GetFloatParam(11), 1.5f);
}

TEST(DiscBuilder, SaysWhereAMistakeIs) {
    const struct {
        const char *file, *text, *says;
    } Cases[] = {
        {"levels/attic.scene", "level ATTIC\n\nbox BOX picture CARDD\n", "attic.scene:3: no picture CARDD"},
        {"levels/attic.scene", "level ATTIC\npole BAR from 0 -1 0 to 0 1 0\n", "attic.scene:2: a pole is a level bar"},
        {"levels/attic.scene", "level ATTIC\npole BAR from 0 0 0 to 1 0 0\n",
         "attic.scene:2: a pole has its place in its middle"},
        {"levels/attic.scene", "level ATTIC\nrope LINE from 0 0 0 to 1 0 0 gives 0.5\n",
         "attic.scene:2: LINE is taut: only what sags gives"},
        {"levels/attic.scene", "level ATTIC\nbox BOX at 0 high 0 picture CARD\n",
         "attic.scene:2: y is a number, not high"},
        {"levels/attic.scene", "level ATTIC\nbox BOX at 0 40 0 picture CARD\n",
         "attic.scene:2: y is between -31 and 31"},
        {"levels/attic.scene", "level ATTIC\nnode A\nnode a\n", "attic.scene:3: there is another a"},
        {"levels/attic.scene", "level ATTIC\nnode A colour red\n", "attic.scene:2: what is \"colour\"?"},
        {"levels/attic.scene", "level ATTIC\nbal BALL\n", "attic.scene:2: what is a \"bal\"?"},
        {"levels/attic.scene", "level ATTIC\nvolume DOOR size 1 1 1\n", "attic.scene:2: DOOR has no agent"},
        {"levels/attic.scene", "level ATTIC\nvolume DOOR agent A link 0 BEL\n", "attic.scene:2: no node BEL"},
        {"levels/attic.scene", "level ATTIC\ntext HELLO\n", "attic.scene:2: a text stands below its thing"},
        {"levels/attic.scene", "level GREAT_ATTIC\n", "attic.scene:1: a level's name"},
        {"levels/attic.scene", "level ATTIC\nthing DOLL\n", "attic.scene:2: no model DOLL"},
        {"things/doll.model", "model DOLL\nbones L R\n  ball picture CARD\n", "doll.model:3: a ball needs a radius"},
        {"levels/attic.scene", "level ATTIC\nbeam CANE from 0 0 0 to 1 0 0\n  text BLOCKED\n",
         "attic.scene:2: BLOCKED means nothing to rope"},
        {"levels/attic.scene", "level ATTIC\nvolume A agent ImpactVolumeAgent_G\n  text NRJLOST\n",
         "attic.scene:2: NRJLOST lacks its number"},
        {"levels/attic.scene", "level ATTIC\nnode LIQUID_FLOW#1\n  text DROPS 3\n",
         "attic.scene:2: DROPS means nothing to LIQUID_FLOW"},
        {"levels/attic.scene", "level ATTIC\nnode NEST\n  text NB 2;GEN_NMY WASP;CHASE\n",
         "attic.scene:2: no model WASP in a library"},
        {"things/lever.model", "model IT_Switch\ntext SETMAXPOS three\nball radius 1 picture CARD\n",
         "lever.model:1: SETMAXPOS lacks its number"},
        {"things/crate.model", "model IT_Carrying\nball radius 1 picture CARD\n",
         "crate.model:1: IT_Carrying needs the sphere DURL"},
        {"things/doll.model", "model DOLL\non ARM\n", "doll.model:2: no bone ARM"},
        {"things/doll.model", "model DOLL\nbox size 1 1 1 picture CARD solid\n", "doll.model:1: only scenery"},
        {"levels/attic.scene", "level ATTIC\nnode A\n  grip through 0 0 0 1 0 0\n",
         "attic.scene:3: it stands below a surface"},
        {"levels/attic.scene", "level ATTIC\nsurface A picture CARD\n  track through 0 0 0\n",
         "attic.scene:3: it runs through two places"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 hide BOXX\n", "a.cut:2: BOXX is no character"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 2 wait 1\n", "a.cut:2: \"wait\" is a step of the script"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 end hide BOX\n", "comes after the script's end"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 await BOX\n", "BOX isn't on his way"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 shot of BOX end\n", "a.cut:1: the camera would stay"},
        {"scenes/a.cut", "cutscene A 5 in ATTIC\nat 0 strips in\n", "a.cut:1: the strips would stay"},
        {"pictures/attic.txt", "picture CARD 5 4\n", "attic.txt:1: the width is 4, 8, 16"},
        {"pictures/attic.txt", "picture CARD 4 4\nfil #000000\n", "attic.txt:2: no recipe fil"},
        {"font.txt", "font BIG_FONT\nletters i\n#\n", "font.txt:2: rows of dots are missing"},
        {"font.txt", "font BIG_FONT\nsign CROSS NOTHING\n", "font.txt:2: there is no such picture"},
        {"font.txt", "font BIG_FONT\nsign JUMP NOTHING\n", "font.txt:2: texts know no such button"},
        {"disc/user.tsc", "// Start\nOpenBF WORLD\\ATIC\n", "user.tsc:2: no archive WORLD/ATIC"},
        {"disc/user.tsc", "FitOnObject BOXX\n", "user.tsc:1: no thing BOXX"},
        {"disc/user.tsc", "AddCharacter NIBNIBNIBNIB\n", "user.tsc:1: NIBNIBNIBNIB is too long"},
        {"disc/user.tsc", "LoadINPUT\n", "user.tsc:1: it opens INPUT/INPUT.GC, which is not there"},
        {"disc/user.tsc", "LoadFOnt SMALL_FONT\n", "user.tsc:1: no font SMALL_FONT"},
    };
    for (const auto& c : Cases) {
        const Sources sources;
        sources.Write(std::string("sample/") + c.file, c.text);
        const Mistakes mistakes = sources.Build();
        ASSERT_FALSE(mistakes.empty()) << c.says;
        EXPECT_THAT(mistakes[0], HasSubstr(c.says));
        EXPECT_FALSE(std::filesystem::exists(sources.path / "disc")) << "half a disc";
    }
}

TEST(DiscBuilder, KnowsEveryLinkAndName) {
    DiscContents disc;
    disc.Add("WORLD/ATTIC.DGC", "Node_Z", "ATTIC>BOX", LinkBlock("BOX", {"ATTIC>LID"}));
    disc.Add("WORLD/SHED.DGC", "Node_Z", "attic>box", LinkBlock("BOX"));
    disc.Add("WORLD/SHED.DGC", "Node_Z", "SHED>LID", LinkBlock("LID", {"FONT"}));
    disc.Add(DiscContents::SharedArchive, "Fonts_Z", "FONT", LinkBlock("FONT"));
    Mistakes mistakes;
    disc.Check(mistakes);
    EXPECT_THAT(mistakes, testing::ElementsAre(HasSubstr("there are two"), HasSubstr("ATTIC>LID is needed")));
}
