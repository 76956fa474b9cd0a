// Texts in loaded fonts.
#include "Console_Z.h"
#include "FontWriter.h"
#include "Fonts_Z.h"
#include "InputPlatForm_Z.h"
#include "MaterialWriter.h"
#include "Records.h"
#include "Stage.h"
#include "SystemDatas_Z.h"
#include "built_in_font.h"

namespace {

/// Records the quads of a text.
struct Pen : Renderer_Z {
    struct Quad {
        Vec2f min, max, uv0, uv1;
        Color top, bottom;
    };
    // Keeps the quad instead of drawing it, so the tests can read exact positions and texture
    // coordinates.
    void Draw2DQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Color& top,
                    const Color& bottom, f32) override {
        quads.push_back({min, max, uv0, uv1, top, bottom});
    }
    void SetActiveMaterial(Material_Z* material) override { pages.push_back(material); }
    std::vector<Quad> quads;
    std::vector<Material_Z*> pages;
};

// Creates the object under its name, so that objects loaded later can refer to it by that name.
BaseObject_Z& Load(const char* cls, const char* name, const ByteWriter& record) {
    BaseObject_Z& object = *gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name)).Get();
    LoadRecord(object, record);
    object.EndLoad();
    return object;
}

/// Two pages of 64 x 32 texels. The letters are 10 wide and 20 high, 'i' 4 wide; the second page holds 'é'.
Fonts_Z& LoadLetters() {
    // Pictures come before the materials that name them, and both before the font, which names the
    // materials.
    for (const char* page : {"PAGE0", "PAGE1"}) {
        const std::string picture = std::string(page) + "_PICTURE";
        Load("Bitmap_Z", picture.c_str(), BitmapWriter(64, 32));
        Load("Material_Z", page, MaterialWriter{.bitmaps = {picture}});
    }
    FontWriter font{.pages = {"PAGE0", "PAGE1"}};
    font.AddRow("ABC ", 0, {0, 0}, {10, 20}).AddRow("i\x01", 0, {40, 0}, {4, 20}).AddRow("\u00E9", 1, {0, 0}, {10, 20});
    // Moves 'B' down by 2, which the tests of heights and places rely on.
    font.characters[1].offset = 2;
    return static_cast<Fonts_Z&>(Load("Fonts_Z", "DB:>LETTERS.TFONT", font));
}

struct Texts : testing::Test {
    World world;
    Pen pen;
    Fonts_Z& font = LoadLetters();
    Renderer_Z* const before = std::exchange(gData.MainRdr, &pen);
    // The body runs before the members are destroyed, so the global pointer no longer refers to
    // the pen when the pen and the world go away.
    ~Texts() override { gData.MainRdr = before; }

    // DrawString moves the pen in the parameters it is given. They are a copy here, returned so
    // that a test can read where the text ended.
    FontParam_Z Draw(FontParam_Z param) {
        pen.quads.clear();
        pen.pages.clear();
        font.DrawString(param);
        return param;
    }
};

TEST_F(Texts, AreReadAsUTF8) {
    // A code is the character's UTF-8 bytes put together, not its Unicode number: é is 0xC3A9
    // rather than 0xE9. Broken input gives code 1. A character that is cut off still reports the
    // length its first byte announces, 3 for the two bytes here, so that length can reach beyond
    // the end of the text.
    const struct {
        const char* text;
        u32 code, bytes;
    } Cases[] = {{"A", 'A', 1},  {"\u00E9", 0xC3A9, 2}, {"\u20AC", 0xE282AC, 3}, {"\U0001F600", 0xF09F9880, 4},
                 {"\xA9", 1, 1}, {"\xFF", 1, 1},        {"\xE2\x82", 1, 3},      {"", 0, 1}};
    for (const auto& c : Cases) {
        EXPECT_EQ(Fonts_Z::GetUTF8CharCode(c.text), c.code) << c.text;
        EXPECT_EQ(Fonts_Z::GetUTF8CharBytes(c.text), c.bytes) << c.text;
    }
}

TEST_F(Texts, CodesInATextTakeNoRoom) {
    // Widths are sums of 10 for a letter and 4 for 'i'. The signs ~ and | take no room, nor does ^
    // with its three digits. § with three digits sets the size in percent: AB at 150 is drawn 30
    // wide, but measured as 20 because measuring ignores the size. ² likewise adds a quad and 10
    // to the drawn width only.
    const struct {
        const char* text;
        s32 measured;
        f32 drawn;
        size_t quads;
    } Cases[] = {
        {"", 0, 0, 0},
        {"ABi", 24, 24, 3},
        {"A\u00E9?A", 30, 30, 3}, // no question mark in this font
        {"~A|B~", 20, 20, 2},
        {"^123A", 10, 10, 1},
        {"\u00A7150AB", 20, 30, 2},
        {"A\u00B2B", 20, 30, 3},
        // The next three texts are cut off: nothing is read beyond their end.
        {"A^1", 10, 10, 1},
        {"A\u00A715", 10, 10, 1},
        {"A\xE2\x82", 14, 14, 2}, // an incomplete character is drawn as the character with code 1
        {"%s%n", 0, 0, 0},
    };
    for (const auto& c : Cases) {
        EXPECT_EQ(font.GetSizeStr(c.text), c.measured) << c.text;
        EXPECT_FLOAT_EQ(Draw({.text = c.text, .x = 100}).penX - 100, c.drawn) << c.text;
        EXPECT_EQ(pen.quads.size(), c.quads) << c.text;
    }
    EXPECT_EQ(font.GetSizeChar("i"), 4);
    // A character that the font lacks has the width -1, although in a text it counts as nothing.
    EXPECT_EQ(font.GetSizeChar("?"), -1);
    s32 top, bottom;
    font.GetSizeYStr("AB", top, bottom);
    EXPECT_EQ(top, 0);
    // 'B' starts 2 lower than 'A' and is 20 high.
    EXPECT_EQ(bottom, 22);
}

TEST_F(Texts, CharactersArePlacedAsTheirRecordSays) {
    Draw({.text = "AB\u00E9", .x = 5, .y = 7, .scale = 2});
    // 'A' takes 10 x 2, so 'B' starts at 5 + 20 = 25. Its offset of 2 is scaled as well. The
    // texture coordinates are moved by a quarter of a texel and divided by the page's size of 64 x
    // 32.
    const Pen::Quad& b = pen.quads[1];
    EXPECT_FLOAT_EQ(b.min.x, 25);
    EXPECT_FLOAT_EQ(b.min.y, 7 + 2 * 2);
    EXPECT_FLOAT_EQ(b.max.x, 45);
    EXPECT_FLOAT_EQ(b.max.y, 11 + 40);
    EXPECT_FLOAT_EQ(b.uv0.x, 10.25f / 64);
    EXPECT_FLOAT_EQ(b.uv1.y, 20.25f / 32);
    EXPECT_EQ(pen.pages, (std::vector<Material_Z*>{font.GetPage(0), font.GetPage(1)})) << "each page is bound once";
}

TEST_F(Texts, AreCutOffAtTheirBand) {
    // The letter would reach from 95 to 115. The band takes 5 off both ends, and the texture
    // coordinates shrink by the same 5 texels, so the rest isn't squeezed.
    Draw({.text = "A", .clipTop = 100, .clipBottom = 110, .y = 95});
    ASSERT_EQ(pen.quads.size(), 1u);
    const Pen::Quad& cut = pen.quads[0];
    EXPECT_FLOAT_EQ(cut.min.y, 100);
    EXPECT_FLOAT_EQ(cut.max.y, 110);
    EXPECT_FLOAT_EQ(cut.uv0.y, 5.25f / 32);
    EXPECT_FLOAT_EQ(cut.uv1.y, 15.25f / 32);
    // Even a letter that lies wholly outside the band moves the pen on.
    EXPECT_FLOAT_EQ(Draw({.text = "A", .clipTop = 100, .clipBottom = 110, .y = 70}).penX, 10);
    EXPECT_TRUE(pen.quads.empty()) << "above the band";
}

TEST_F(Texts, AnOutlineLiesBehindEachCharacterAndIconsKeepTheirColours) {
    const Color red(0.5f, 0, 0, 0.5f), black(0, 0, 0, 0);
    Draw({.text = "A\x01", .outline = true, .outlineOffset = 2, .topColor = red, .bottomColor = red});
    // Each of the two characters has four quads for its outline and then its own, so 4 is the
    // letter and 9 the icon. The outline has half the alpha of the text.
    ASSERT_EQ(pen.quads.size(), 10u);
    EXPECT_FLOAT_EQ(pen.quads[0].min.x, -2);
    EXPECT_FLOAT_EQ(pen.quads[3].min.y, 2);
    EXPECT_FLOAT_EQ(pen.quads[0].top.a, 0.25f);
    EXPECT_EQ(pen.quads[4].top.g, 0);
    // An icon takes only the alpha of a text in one colour; 0.5 is the neutral value that leaves
    // its own colours as they are.
    EXPECT_EQ(pen.quads[9].top.g, 0.5f);
    EXPECT_EQ(pen.quads[9].top.a, 0.5f);
    // With different colours at the top and the bottom, the icon is tinted like a letter.
    Draw({.text = "\x01", .topColor = red, .bottomColor = black});
    EXPECT_EQ(pen.quads[0].top.g, 0);
}

TEST_F(Texts, ShowKeysWhenThePlayerUsesTheKeyboard) {
    struct Keyboard : InputPlatForm_Z {
        bool HasFrenchLetters() const override { return isFrench; }
        bool isFrench = false;
    } input;
    FontWriter signs{.pages = {"PAGE0"}};
    signs.AddRow("A\x01\x02", 0, {0, 0}, {10, 20});
    const auto addKey = [&](u32 set, f32 width) {
        // A key's code has two bytes, the number of its set and the code of the icon that it
        // replaces, here 1. The widths differ so that a measured text tells which set was used.
        signs.characters.push_back({.text = {char(set / Fonts_Z::KeyIcons), 1}, .corner1 = {width, 20}});
    };
    addKey(Fonts_Z::KeyIcons, 30);
    addKey(Fonts_Z::GetKeyIcons(LangGerman), 40);
    addKey(Fonts_Z::FrenchLetters, 50);
    LoadRecord(font, signs);
    font.EndLoad();
    InputPlatForm_Z* const usual = std::exchange(gData.InputMgr, &input);
    EXPECT_EQ(font.GetSizeStr("A\x01\x02"), 10 + 30 + 10) << "the second has no key";
    SwitchLanguage(LangGerman, -1, 0, 0);
    EXPECT_EQ(font.GetSizeStr("\x01"), 40) << "the key's name in German";
    // A language number without a set of its own must still lead to a usable icon.
    SwitchLanguage(0x7FFFFFFF, -1, 0, 0);
    EXPECT_GT(font.GetSizeStr("\x01"), 0) << "a language that no disc can have";
    input.isFrench = true;
    // French letters go before the set of the language.
    EXPECT_EQ(font.GetSizeStr("\x01"), 50);
    ShutLanguage();
    input.ShowKeys(false);
    EXPECT_EQ(font.GetSizeStr("A\x01\x02"), 30);
    // The keyboard is a local object, so the global pointer has to be put back before it ends.
    gData.InputMgr = usual;
}

TEST_F(Texts, ADamagedFontDrawsTheLettersThatItHas) {
    FontWriter broken{.pages = {"PAGE0"}};
    // The second letter names a page that doesn't exist. It keeps its width, so the pen gets to
    // 20, but only 'A' gives a quad.
    broken.AddRow("A", 0, {0, 0}, {10, 20}).AddRow("B", 0xFFFFFFFF, {0, 0}, {10, 20});
    const ByteWriter record = broken;
    DataReader_Z in = ReadFrom(record);
    font.Load(in);
    font.EndLoad();
    EXPECT_TRUE(in.IsFailed());
    EXPECT_FLOAT_EQ(Draw({.text = "AB"}).penX, 20);
    EXPECT_EQ(pen.quads.size(), 1u);

    // The count promises far more characters than the record holds. Nothing is left of the letters
    // loaded before either, so the text has no width.
    LoadCutRecord(font, ByteWriter().U32(0x7FFFFFFF).Zeros(100));
    EXPECT_FLOAT_EQ(Draw({.text = "AB"}).penX, 0);
}

TEST(TextsOnTheScreen, AreSharpAndMixWithTheScene) {
    constexpr u32 Size = 8, Cell = 10, Columns = 12;
    Stage stage;
    BitmapWriter page(128, 128, BitmapWriter::Blended);
    // The empty texels are white with an alpha of 0. Filtering at the edge of a letter then mixes
    // white with white and leaves no dark rim.
    for (u32 i = 0; i < 128 * 128; ++i) page.SetPixel(i % 128, i / 128, {255, 255, 255, 0});
    FontWriter font{.pages = {"PAGE"}};
    for (u32 i = 0; i < 96; ++i) {
        // Cells of 10 hold letters of 8, which leaves an empty border of one texel so that
        // neighbours don't show. Twelve columns and eight rows fit into the 128 x 128 page.
        const u32 left = i % Columns * Cell + 1, top = i / Columns * Cell + 1;
        const Glyph glyph = builtInGlyph(u8(' ' + i));
        // The highest bit of a glyph's row is its leftmost pixel.
        for (u32 y = 0; y < Size; ++y)
            for (u32 x = 0; x < Size; ++x)
                page.SetPixel(left + x, top + y, {255, 255, 255, u8(glyph[y] << x & 0x80 ? 255 : 0)});
        font.AddRow(std::string(1, char(' ' + i)), 0, {f32(left), f32(top)}, {Size, Size});
    }
    Load("Bitmap_Z", "PAGE_PICTURE", page);
    Load("Material_Z", "PAGE", MaterialWriter{.bitmaps = {"PAGE_PICTURE"}});
    auto& letters = static_cast<Fonts_Z&>(Load("Fonts_Z", "DB:>LETTERS.TFONT", font));

    stage.sun.Values.Ambient = VEC3F_ONE;
    stage.AddBlock("WALL", {0, 0, 5}, {0, 0, 1, 1});
    stage.Look({0, 0, 0}, {0, 0, 1});
    stage.WhenDrawing("TEXT", [&](DrawInfo_Z&) {
        FontParam_Z param = {.text = "Find the \u00A7200moth\u00A7100, then rest.", .x = 200, .y = 200, .depth = 1};
        letters.DrawString(param);
        param = {.text = "Continue?", .outline = true, .x = 200, .y = 240, .scale = 3, .depth = 1};
        param.topColor = {0.5f, 0.5f, 0, 1}, param.bottomColor = {0.5f, 0, 0, 1};
        letters.DrawString(param);
        letters.DrawString("faded", 200, 300, {0.5f, 0.5f, 0.5f, 0.5f}, {0.5f, 0.5f, 0.5f, 0.5f}, 2, 1);
    });
    const Picture picture = stage.Draw();
    // One point on the upright of the 'F' and one beside it. The wall is pure blue, so red can
    // only come from the text.
    const u8 *stem = picture.At(200, 203), *beside = picture.At(204, 205);
    EXPECT_GT(stem[0], 180);
    EXPECT_EQ(beside[0], 0);
    EXPECT_GT(beside[2], 250);
}

TEST_F(Texts, FontsAreListedByCommand) {
    RegisterGlobalCommands();
    const auto run = [](const char* line) { return gData.Cons->InterpCommandLine(line); };
    auto& fonts = gData.SystemDatas->GetFonts();
    // Loading a name that can't be found fails, while the command without a name succeeds.
    EXPECT_FALSE(run("LoadFOnt NOTHERE"));
    EXPECT_TRUE(run("LoadFOnt"));
    EXPECT_TRUE(run("LoadFOnt Letters"));
    // The short form of the command names the same font again, which must not list it twice.
    EXPECT_TRUE(run("LFO Letters"));
    ASSERT_EQ(fonts.GetSize(), 1);
    // Collecting would remove a font that nothing refers to, so the list itself has to keep the
    // font and its pages.
    world.Collect();
    EXPECT_EQ(fonts[0].Get(), &font) << "a listed font stays alive";
    EXPECT_TRUE(font.GetPage(1));
    EXPECT_TRUE(run("RemoveFOnt Letters"));
    // The font is no longer listed, so removing it again fails.
    EXPECT_FALSE(run("RemoveFOnt Letters"));
    EXPECT_TRUE(fonts.IsEmpty());
}

} // namespace
