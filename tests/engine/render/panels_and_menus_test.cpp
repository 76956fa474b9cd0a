// What the engine can draw over the scene: panels whose items are described in a text, windows that show an object, and
// menus.
#include "CameraZone_Z.h"
#include "FontWriter.h"
#include "GameLevel.h"
#include "InGameDatas_Z.h"
#include "InGameObjects_Z.h"
#include "Language_Z.h"
#include "MaterialWriter.h"
#include "Menu_Z.h"
#include "Records.h"
#include "Scenery.h"
#include "Stage.h"
#include "SystemDatas_Z.h"
#include "VectorMatchers.h"
#include "ZoneWriter.h"
#include <gmock/gmock.h>

namespace {

// The tests load their own description under this one name, and panels and menus are then told to
// read it.
constexpr char Text[] = "DB:>MENU.TXT";

void Load(const char* cls, const char* name, const ByteWriter& record) {
    BaseObject_Z& object = *gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name)).Get();
    LoadRecord(object, record);
    object.EndLoad();
}
// The record is the length in 32 bits, followed by the characters without a closing zero.
void LoadText(const std::string& text) { Load("Txt_Z", Text, ByteWriter().U32(u32(text.size())).Bytes(text)); }

/// Loads a font with one letter: A is a white block, 10 wide and 20 high.
void LoadFont() {
    // The page is white all over, so a letter's size on the screen can be measured by its colour
    // alone. The letter takes 10 by 20 pixels from the top left corner.
    BitmapWriter page(16, 32);
    for (u32 i = 0; i < 16 * 32; ++i) page.SetPixel(i % 16, i / 16, {255, 255, 255});
    Load("Bitmap_Z", "PICTURE", page);
    Load("Material_Z", "PAGE", MaterialWriter{.bitmaps = {"PICTURE"}});
    Load("Fonts_Z", "DB:>BLOCKS.TFONT", FontWriter{.pages = {"PAGE"}}.AddRow("A", 0, {0, 0}, {10, 20}));
    // A failure here leaves only this function, and the test that called it goes on.
    ASSERT_TRUE(gData.SystemDatas->LoadFont("DB:>BLOCKS.TFONT"));
}

// The description must have been loaded before. The class name also serves as the object's name.
Menu_Z& LoadMenu(World& world, const char* cls) {
    Menu_Z& menu = *Handle_Z<Menu_Z>(world.Create(cls, cls)).Get();
    EXPECT_TRUE(menu.LoadMenuDesc(Text));
    return menu;
}

std::string Repeated(const std::string& text, s32 count) { return count > 0 ? text + Repeated(text, count - 1) : ""; }

/// The bounds of all pixels that pass the test: left, top, right + 1, bottom + 1.
template <class Passes>
std::array<u32, 4> BoundsOf(const Picture& picture, Passes passes) {
    // Starts inside out, so that the first pixel that passes sets all four bounds. If none passes,
    // right and bottom stay 0, which the tests use to say that nothing is seen.
    std::array<u32, 4> bounds = {picture.width, picture.height, 0, 0};
    for (u32 y = 0; y < picture.height; ++y)
        for (u32 x = 0; x < picture.width; ++x)
            if (passes(picture.At(x, y)))
                bounds = {Min(bounds[0], x), Min(bounds[1], y), Max(bounds[2], x + 1), Max(bounds[3], y + 1)};
    return bounds;
}
// The lower limit is far below 255, so that shaded surfaces count as well.
bool IsRed(const u8* pixel) { return pixel[0] > 60 && pixel[1] < 20 && pixel[2] < 20; }
bool IsGreen(const u8* pixel) { return pixel[1] > 60 && pixel[0] < 20 && pixel[2] < 20; }

} // namespace

TEST(Panels, ReadTheirItemsAndSurviveAnOpenBrace) {
    World world;
    LoadText("ITEM { NAME { Press ITEM_CROSS now } ALIGN HCENTER ALIGN TOP PARAM { A B C D E } FONT {NONE} SCALE 1.5\n"
             "START_COLOR 255 0 51 GREY FALSE CENTER 3 4 } ITEM { NAME { never closed");
    InGameDatas_Z& overlay = *Handle_Z<InGameDatas_Z>(world.Create("InGameDatas_Z", "HUD")).Get();
    // No text of that name was loaded, so this fails without a message, and the panel can still
    // read another.
    EXPECT_FALSE(overlay.LoadDataDesc("DB:>OTHER.TXT"));
    testing::internal::CaptureStderr();
    ASSERT_TRUE(overlay.LoadDataDesc(Text));
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "DB:>MENU.TXT: a brace is not closed\n");

    // The item whose brace is never closed counts too.
    ASSERT_EQ(overlay.GetItems().GetSize(), 2);
    const ItemData& item = overlay.GetItems()[0];
    // The name of a button is replaced by a single character, 0x80, which the font can show as a
    // symbol.
    EXPECT_STREQ(item.name, "Press \x80 now");
    // HCENTER sets both Left and Right. The second ALIGN adds to the first and doesn't replace it,
    // and CENTER adds HasCentre.
    EXPECT_EQ(item.flags, ItemData::Left | ItemData::Right | ItemData::Top | ItemData::HasCentre);
    // Five parameters are given, and the fifth is dropped.
    EXPECT_EQ(item.parameters.GetSize(), 4);
    EXPECT_EQ(item.font, 255);
    EXPECT_EQ(item.scale, 1.5f);
    // Colours run from 0 to 255 in the text and from 0 to 1 in the item: 51 / 255 = 0.2.
    EXPECT_THAT(item.startColor, IsAt(1, 0, 0.2f));
}

TEST(Panels, ShowATurningThingInAWindowInFrontOfEverything) {
    Stage stage;
    stage.AddBlock("WALL", {0, 0, 2}, {0, 1, 0, 1});
    stage.Look(VEC3F_NULL, VEC3F_FRONT);
    Node_Z& prize = stage.world.AddNode("PRIZE", nullptr, {0, 0, 1.2f});
    prize.SetObject(stage.world.Enter(new Block({1, 0, 0, 1}), "BLOCK").Get());
    prize.SetLight(&stage.sun);
    const InGameObjects_ZHdl handle(stage.world.Create("InGameObjects_Z", "WINDOW"));
    InGameObjects_Z& window = *handle.Get();
    // The root comes first, as GetAllNodes collects the nodes below it. Only then is the window
    // put on the screen.
    window.SetRoot(Node_ZHdl(prize.GetHandle()));
    window.GetAllNodes();
    window.ActivateDatas(Renderer_Z::FullScreen);
    // On a screen of 640 by 480 the window starts at a tenth of the width and height and takes up
    // three tenths of each.
    EXPECT_THAT(BoundsOf(stage.Draw(), IsRed), testing::ElementsAre(64, 48, 64 + 192, 48 + 144))
        << "so near, the block fills the window";

    // Further away, the block no longer fills the window, so its outline can be measured. It is
    // now behind the green wall too, and still has to be seen.
    prize.SetTranslation({0, 0, 4});
    const auto face = BoundsOf(stage.Draw(), IsRed);
    auto& turntable =
        *Handle_Z<InGameObjectsManipulator_Z>(stage.world.Create("InGameObjectsManipulator_Z", "TURN")).Get();
    turntable.SetTarget(handle);
    // A whole turn takes 6 seconds, so this is an eighth of one.
    turntable.Update(6.0f / 8);
    turntable.Update(0);
    const auto edge = BoundsOf(stage.Draw(), IsRed);
    // The window runs from 64 to 256, so its middle is at 160. Left and right bounds at equal
    // distances from it add up to 320.
    EXPECT_EQ(face[0] + face[2], 2 * 160u) << "in the middle";
    EXPECT_GT(edge[3] - edge[1], face[3] - face[1]) << "after an eighth of a turn an edge is nearest";

    window.SetFov(1.5f);
    const auto wide = BoundsOf(stage.Draw(), IsRed);
    EXPECT_LT(wide[3] - wide[1], edge[3] - edge[1]);
    // The block stands about 4 units away, so a far clip of 2 leaves nothing of it. It is set back
    // to 10 for the checks that follow.
    window.SetFarClip(2);
    EXPECT_EQ(BoundsOf(stage.Draw(), IsRed)[2], 0u) << "beyond the far clip";
    window.SetFarClip(10);

    // Without a light of its own, the object in the window gets the window's light.
    Node_Z& night = stage.world.AddNode("NIGHT");
    const LightData_ZHdl dark(stage.world.Create("LightData_Z", "NIGHT"));
    night.SetObject(Object_ZHdl(stage.world.Create("Light_Z", "NIGHT")).Get());
    night.SetObjectDatas(dark);
    // A black light tells the two cases apart: the block disappears only if it really uses the
    // window's light.
    Light_Z::Of(&night)->SetColor(VEC3F_NULL);
    prize.SetLight(nullptr);
    window.SetLights(Node_ZHdl(night.GetHandle()), {}, {}, {});
    EXPECT_EQ(BoundsOf(stage.Draw(), IsRed)[2], 0u) << "in the dark";

    window.SetLights({}, {}, {}, {});
    prize.SetLight(&stage.sun);
    // 0.8 + 0.3 = 1.1 is more than the whole width. Such a window isn't drawn at all, not even the
    // part that would fit.
    window.SetPosAndSize(0.8f, 0.1f, 0.3f, 0.3f);
    EXPECT_EQ(BoundsOf(stage.Draw(), IsRed)[2], 0u) << "the window reaches beyond the screen";
}

TEST(Menus, ScrollWithTheSelectionAndKeepANeighbourInSight) {
    World world;
    LoadText("MENU_TYPE SCROLL_ANIM NB_ELEM 4 ITEM { GREY TRUE ACCESS TRUE }" + Repeated(" ITEM { ACCESS TRUE }", 9));
    for (const char* cls : {"Menu2D_Z", "Menu3D_Z"}) {
        Menu_Z& menu = LoadMenu(world, cls);
        // Item 0 is grey, so the selection starts at the next one.
        EXPECT_EQ(menu.GetSelected(), 1);
        // Four items are in sight. Selecting 5 shows 3 to 6, so that 6 can be seen below it.
        // Selecting 9 shows 6 to 9, as nothing follows. Going back to 6 shows 5 to 8, with 5 above
        // it, and 0 has nothing above.
        for (const auto& [item, first] : {std::pair{5, 3}, {9, 6}, {6, 5}, {0, 0}}) {
            menu.Select(item);
            EXPECT_EQ(menu.GetFirstShown(), first) << item;
        }
        menu.GetDesc().items[2].flags |= MenuItem_Z::Hidden;
        menu.UpdateDisplayInfo();
        // The hidden item lies within the range and counts, so the range grows to five, 0 to 4, to
        // keep four items visible.
        EXPECT_EQ(menu.GetNbShown(), 5);
    }
}

TEST(Menus, NeverShowMoreThanTheyHave) {
    for (const char* text : {"NB_ELEM 9 ITEM { } ITEM { }", "MENU_TYPE SCROLL_ANIM NB_ELEM 1 ITEM { } ITEM { }"}) {
        World world;
        LoadText(text);
        const Menu_Z& menu = LoadMenu(world, "Menu_Z");
        // The first item shown and the number shown add up to the end of the list. That is 2
        // whether NB_ELEM asks for more items than there are or for fewer.
        EXPECT_EQ(menu.GetFirstShown() + menu.GetNbShown(), 2) << text;
    }
}

TEST(Menus, OnlyFlatMenusKnowTextsByNumber) {
    World world;
    SetLanguage(LangEnglish, LangEnglish, 0, 0);
    AddString(101, "The attic: %d");
    LoadText("ITEM { NAME { TT(101) } PARAM { BULBS } }");
    // The flat menu looks up text 101 and puts the value of BULBS, 0 here, in place of %d. The
    // other menu shows the name as it is written.
    EXPECT_STREQ(LoadMenu(world, "Menu2D_Z").MakeString(0), "The attic: 0");
    EXPECT_STREQ(LoadMenu(world, "Menu3D_Z").MakeString(0), "TT(101)");
    FreeLanguage();
}

TEST(Menus, AreDrawnLineByLineAndStayAsBrightWhenTheyStartAgain) {
    Stage stage;
    LoadFont();
    // The start and end colours are the same, so the colour doesn't depend on the moment at which
    // the picture is taken.
    LoadText("START_LINE 2 START_COLOR 255 0 0 END_COLOR 255 0 0 START_COLOR_SELECT 0 255 0 END_COLOR_SELECT 0 255 0\n"
             "ITEM { NAME { AAA } ALIGN RIGHT } ITEM { NAME { AAAA } ACCESS TRUE CENTER 50 50 }");
    Menu_Z& menu = LoadMenu(stage.world, "Menu2D_Z");
    menu.ActivateMenu(Renderer_Z::FullScreen);
    // Starting again several times must not dim the text or change its place.
    for (s32 i = 0; i < 3; ++i) menu.InitMenu(0);
    const Picture picture = stage.Draw();
    // Three letters are 30 wide and end 32 pixels before the right edge, at 608. The line begins 3
    // * 20 = 60 below the top margin of 16.
    EXPECT_THAT(BoundsOf(picture, IsRed), testing::ElementsAre(608 - 30, 16 + 60, 608, 16 + 80));
    // The only item with ACCESS is selected, hence green. Its four letters are 40 wide, centred on
    // half the width, and stand on half the height.
    EXPECT_THAT(BoundsOf(picture, IsGreen), testing::ElementsAre(320 - 20, 240 - 20, 320 + 20, 240));
}

TEST(Menus, AreShownOnTheirPictureOverADimmedScreen) {
    Stage stage;
    LoadFont();
    BitmapWriter quarter(64, 32);
    for (u32 i = 0; i < 64 * 32; ++i) quarter.SetPixel(i % 64, i / 64, {255, 0, 0});
    Load("Bitmap_Z", "QUARTER", quarter);
    LoadLook("PLATE", {.bitmaps = {"QUARTER"}});
    // The alpha of 128 lays half of full blue over the black screen, which the corner pixel shows
    // at the end.
    LoadText("BITMAP \"PLATE\" GREY_COLOR 0 0 255 128 START_COLOR_GREY 0 255 0 END_COLOR_GREY 0 255 0\n"
             "FONT { FONT_SMALL } ITEM { NAME { AAAAAAAA } HIDE TRUE }\n"
             "ITEM { NAME { A } GREY TRUE ALIGN LEFT } ITEM { NAME { AA } GREY TRUE ALIGN CENTER LINE_UP 1 }");
    LoadMenu(stage.world, "Menu3D_Z").ActivateMenu(Renderer_Z::FullScreen);
    const Picture picture = stage.Draw();
    // The plate covers 128 by 64 pixels about the middle of the screen, twice the bitmap's size in
    // each direction.
    EXPECT_THAT(BoundsOf(picture, IsRed), testing::ElementsAre(320 - 64, 240 - 32, 320 + 64, 240 + 32));
    // The text starts at the plate's left edge, 256, and one line of 20 below its top, 208. So the
    // hidden item keeps its line. LINE_UP puts the last item on the same line as the one before,
    // where its 20 pixels are centred and end at 330.
    EXPECT_THAT(BoundsOf(picture, IsGreen), testing::ElementsAre(320 - 64, 208 + 20, 320 + 10, 208 + 40));
    EXPECT_NEAR(picture.At(5, 5)[2], 128, 3);
}

TEST(Menus, LieOnASurfaceAsTheLevelsCameraSeesIt) {
    Stage stage;
    LoadFont();
    // The camera is 4 units in front of a board of 2 by 1 units. Its field of view is 90 degrees, so at that distance
    // it sees 4 units up and down. CameraZone_Z adds 5 degrees to the field of view in its record, so the record says
    // 85 degrees.
    constexpr f32 RightAngle = 1.5707963f, AddedToFov = 0.0872665f;
    LoadObject<CameraZone_Z>(
        "CameraZone_Z", {.name = "POST"},
        CameraZoneWriter{.zones = {.points = {{0, 0, 0}, {4, 0, 0}, {0, 0, -4}, {-4, 0, 0}},
                                   .zones = {{9, {{0, 1}, {1, 2}, {2, 3}, {3, 0}}}, {9, {{0, 1}, {1, 2}, {2, 0}}}}},
                         .sets = {{.fov = RightAngle - AddedToFov, .from = 1, .to = 2, .point = 0}},
                         .setsOfZone = {{0}, {0}}});
    LoadLook("SLATE");
    SurfaceWriter board;
    board.AddSheet(Sheet::Flat({1, 0.5f, 0}, {-1, 0.5f, 0}, {-1, -0.5f, 0}, {1, -0.5f, 0}), {.animation = "SLATE"});
    // The world names the camera zones, so they are loaded before it.
    Node_Z& root = *AddWorld("CLASS", WorldWriter{.cameraZones = {"POST"}})->GetRoot().Get();
    stage.world.AddNode("BOARD", &root)
        .SetObject(&LoadObject<Object_Z>("Surface_Z", board.GetHeader("SLATE_SHAPE"), board));
    // Comes after the board has been added below the root, so that the board is included.
    root.InitNode();

    LoadText("WORLD \"CLASS\" OBJECT \"BOARD\" ITEM { ALIGN LEFT LINE_UP 1 } ITEM { ALIGN RIGHT LINE_UP 1 }");
    const auto& items = LoadMenu(stage.world, "Menu2D_Z").GetDesc().items;
    // At the board's distance, 4 units span the 240 pixels from the middle to the top, so one unit
    // is 60 pixels. The board's left edge is 1 unit from the middle and its top half a unit, which
    // gives 60 and 30.
    EXPECT_NEAR(items[0].position.x, 320 - 60, 1);
    EXPECT_NEAR(items[0].position.y, 240 - 30, 1);
    EXPECT_NEAR(items[1].position.x, 320 + 60, 1);
}
