// The disc that the builder makes is complete, and loads without errors.
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Fonts_Z.h"
#include "Manipulator_Z.h"
#include "MaterialAnim_Z.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "SystemDatas_Z.h"
#include "VectorMatchers.h"
#include "Worlds.h"
#include "event_log.h"
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

/// Loads the data of every object. Some of it is in auxiliary RAM until something uses the object.
void UseEverything() {
    // Get is called only for its effect of bringing the data in.
    for (s32 i = 0; i < gData.ClassMgr->GetNbRecords(); ++i) gData.ClassMgr->HandleAt(i).Get();
}

} // namespace

TEST(SampleDisc, EveryArchiveLoadsWithoutErrors) {
    // Switched on before the engine starts, so the files read during the start are logged too. The
    // take that follows discards events from earlier tests.
    switchLog(LogKind::Files, true);
    takeLoggedEvents();
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    for (const auto& entry : std::filesystem::recursive_directory_iterator(SAMPLE_DISC)) {
        if (entry.path().extension() != ".DGC") continue;
        // The command wants a path relative to the disc and without its extension: the file
        // GUTTER.DGC in the folder WORLD becomes WORLD, a separator and GUTTER.
        const std::string name = entry.path().lexically_relative(SAMPLE_DISC).replace_extension().string();
        gData.Cons->InterpCommandLine(("OpenBF " + name).c_str());
        // Each archive must finish loading before the next is opened. The name in the message
        // tells which one failed.
        ASSERT_TRUE(play.Frames(1) && play.Until([] { return !gData.Cons->IsFlagEnable(ConsoleFlag::Wait); })) << name;
    }
    // Comes before the checks, so that errors in data that is loaded late are caught as well.
    UseEverything();
    EXPECT_EQ(play.complaints, "");
    for (const LoggedEvent& event : takeLoggedEvents()) EXPECT_THAT(event.text, Not(HasSubstr("missing")));
    // The log's switch outlives this test, so it is turned off for the ones after it.
    switchLog(LogKind::Files, false);
}

TEST(SampleDisc, ThingsAreWhereTheSceneSays) {
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    EXPECT_THAT(Find("BOX").GetWorldTranslation(), IsAt(1, 0.2, 1));
    EXPECT_THAT(Find("Plot1").GetWorldTranslation(), IsAt(0, 0, -2));
    EXPECT_EQ(Find("FLOOR").GetParent(), &Find("SUB_ROOT"));

    // The positions and spheres that are stored on the disc are the ones that the first update calculates.
    const std::vector<const char*> names = {"SUN", "FLOOR", "BOX", "TRUNK", "WALL_LEFT", "BULB"};
    std::vector<std::pair<Mat4x4, Sphere_Z>> before;
    // Copies, because the update below writes to the same nodes.
    for (const char* name : names) before.emplace_back(Find(name).GetWorldMatrix(), Find(name).GetWorldSphere());
    // Marks the whole tree as changed, so that the update works out the matrices and spheres anew
    // instead of keeping the stored ones.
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
/// Draws a text over one of the HUD's pictures.
struct LoadingScreen : ManipulatorDraw_Z {
    void Draw(const Viewport_Z*) override {
        const s32 font = gData.SystemDatas->GetFontId(Name_Z("BIG_FONT"));
        const MaterialAnim_Z* picture = gData.SystemDatas->GetMaterialByName(Name_Z("INT_FOND_NOIR")).Get();
        // If the font or picture is missing, nothing is drawn and width stays 0, which fails the
        // test's check on the width.
        if (font < 0 || !picture) return;
        gData.MainRdr->SetActiveMaterial(picture->GetMaterial().Get());
        // The picture fills the 640 by 480 screen at depth 0.05. The text is drawn after it at
        // 0.04, which puts it in front.
        gData.MainRdr->Draw2DQuad({0, 0}, {640, 480}, {0, 0}, {1, 1}, COLOR_WHITE, COLOR_WHITE, 0.05f);
        const Fonts_Z& letters = *gData.SystemDatas->GetFonts()[font].Get();
        letters.DrawString(text, 72, 412, COLOR_WHITE, COLOR_WHITE, 1, 0.04f);
        // Kept for the test, which can read it only after a frame has been drawn.
        width = letters.GetSizeStr(text);
    }
    // Only the pointer is kept, so the text must outlive the drawing. The test uses string
    // literals.
    const char* text = "Loading";
    s32 width = 0;
};
} // namespace

TEST(SampleDisc, HasLettersAndPicturesForTheScreen) {
    EnginePlay play;
    ASSERT_TRUE(play.Until([] { return Attic() != nullptr; }));
    // NewObject finds a class by its registered name, so this must come first. The function given
    // here makes a LoadingScreen, which is why the cast on the next line holds.
    gData.ClassMgr->RegisterClass("LoadingScreen", "ManipulatorDraw_Z", NewObject_Z<LoadingScreen>);
    auto& screen = static_cast<LoadingScreen&>(*gData.ClassMgr->NewObject("LoadingScreen").Get());
    screen.SetGroup(GroupOverlay); // above what the game draws
    screen.Activate();
    screen.VpRegister();
    play.Frame();
    const Picture loading = play.Look();
    EXPECT_GT(screen.width, 100);
    // The text starts at x = 72 and must end before x = 200, which leaves it less than 128.
    EXPECT_LT(screen.width, 200 - 72) << "beside the icon, in the corner";
    screen.text = "Loading: @ABC {xyz} 0123456789?";
    play.Frame();
    const Picture longer = play.Look("loading");
    constexpr u8 Bright = 230; // in the lower part of the screen, only the text is brighter
    const auto countBright = [&](const Picture& picture) {
        s32 count = 0;
        // The area starts where the text is drawn, at (72, 412), and covers 32 rows to the right
        // edge of the screen.
        for (u32 y = 412; y < 444; ++y)
            for (u32 x = 72; x < 640; ++x) count += picture.At(x, y)[2] > Bright;
        return count;
    };
    EXPECT_GT(countBright(loading), 200);
    // The longer text has 31 characters and the first one 7. Letters, digits or signs that the
    // font lacked would leave too few bright pixels.
    EXPECT_GT(countBright(longer), 2 * countBright(loading));
}
