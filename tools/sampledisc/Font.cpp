/*
 * Reads letters that are drawn with dots in a text, and puts them on one page of a font in the
 * shared archive. The same letters are returned, so that `PaintText` can draw a text into a
 * picture of its own. Both ways go through `GetAlpha`, which asks `Letter::GetInk` how much ink a
 * texel gets, so a change to the smoothing shows in the font as well as in painted texts.
 */
#include "Font.h"
#include "FontWriter.h"

namespace {

constexpr s32 Rows = Letter::Rows;
constexpr s32 DotSize = 3; ///< texels
constexpr s32 PageWidth = 256, PageHeight = 256;

/// "letters A B C", then as many rows of dots for all of them.
std::vector<Letter> ReadLetters(std::vector<SourceLine>& lines, size_t first) {
    std::vector<Letter> letters;
    SourceLine& head = lines[first];
    while (!head.AtEnd()) {
        const std::string name = head.Word("a letter");
        if (name != "space" && name.size() != 1) head.Fail("a letter is one character, or \"space\"");
        // A letter with a wrong name is kept all the same, so that the columns of dots below still
        // belong to the right letters.
        letters.push_back({.text = name == "space" ? " " : name});
    }
    for (size_t row = 0; row < Rows; ++row) {
        if (first + 1 + row >= lines.size()) return head.Fail("rows of dots are missing"), std::vector<Letter>();
        SourceLine& line = lines[first + 1 + row];
        for (Letter& letter : letters) {
            letter.dots[row] = line.Word("a letter's row");
            if (letter.dots[row].find_first_not_of(".#") != std::string::npos)
                line.Fail("letters are drawn with . and #");
            if (letter.dots[row].size() != letter.dots[0].size()) line.Fail("a letter's rows are equally long");
        }
        line.CheckEnd();
    }
    return letters;
}

u8 GetAlpha(const Letter& letter, s32 x, s32 y, f32 dotSize) {
    // Measures from centre to centre, so that the middle of a dot is a whole number. With 3 texels
    // to a dot, texels 0, 1 and 2 lie at -1/3, 0 and 1/3, and texel 4 lies at 1.
    const auto toDots = [dotSize](s32 texel) { return (f32(texel) + 0.5f) / dotSize - 0.5f; };
    return TruncToU8(letter.GetInk(toDots(x), toDots(y)) * 255 + 0.5f);
}

} // namespace

f32 Letter::GetInk(f32 x, f32 y) const {
    // Adding 1 before the cast rounds down even between -1 and 0, where a plain cast would give 0:
    // -1/3 becomes -1. `IsSet` is therefore also asked about dots outside of the letter.
    const s32 x0 = s32(x + 1) - 1, y0 = s32(y + 1) - 1;
    const f32 u = x - f32(x0), v = y - f32(y0);
    const auto at = [&](s32 i, s32 j) { return f32(IsSet(x0 + i, y0 + j)); };
    const f32 ink = (at(0, 0) * (1 - u) + at(1, 0) * u) * (1 - v) + (at(0, 1) * (1 - u) + at(1, 1) * u) * v;
    constexpr f32 Edge = 0.4f, Sharpness = 2; // a little fat, to be read on a television
    // Ink of 0.15 or less gives 0, 0.4 gives one half, and 0.65 or more gives 1.
    return Clamp((ink - Edge) * Sharpness + 0.5f, 0.0f, 1.0f);
}

static void AddFont(std::vector<SourceLine> lines, DiscContents& disc, Letters& letters) {
    if (lines.empty()) return;
    if (!lines[0].Take("font")) return lines[0].Fail("a font begins with \"font\" and its name");
    const std::string font = lines[0].Word("the font's name");
    lines[0].CheckEnd();

    const std::string page = font + ">PAGE", pixels = page + "_PICTURE";
    FontWriter record{.pages = {page}};
    BitmapWriter bitmap(PageWidth, PageHeight, BitmapWriter::Blended);
    // The empty page is white as well, only transparent. Mixing neighbouring texels then changes
    // the alpha but can't darken the edge of a letter.
    for (s32 i = 0; i < PageWidth * PageHeight; ++i)
        bitmap.SetPixel(u32(i % PageWidth), u32(i / PageWidth), {255, 255, 255, 0});

    // Side by side, with a texel in between so that none shows at the edge of the next.
    constexpr s32 Height = Rows * DotSize;
    s32 left = 0, top = 0;
    for (size_t i = 1; i < lines.size(); i += 1 + Rows) {
        if (!lines[i].Take("letters")) return lines[i].Fail("here begins the next row of letters");
        for (const Letter& letter : ReadLetters(lines, i)) {
            // The extra column leaves room for the smoothed right edge. A letter of 5 dots takes
            // 18 texels, and the next one starts 19 texels further on.
            const s32 width = (letter.GetWidth() + 1) * DotSize;
            if (left + width > PageWidth) left = 0, top += Height + 1;
            if (top + Height > PageHeight) return lines[i].Fail("the letters fill more than a page");
            for (s32 y = 0; y < Height; ++y)
                for (s32 x = 0; x < width; ++x) {
                    bitmap.SetPixel(u32(left + x), u32(top + y), {255, 255, 255, GetAlpha(letter, x, y, DotSize)});
                }
            record.characters.push_back({.text = letter.text,
                                         .corner0 = {f32(left), f32(top)},
                                         .corner1 = {f32(left + width), f32(top + Height)}});
            left += width + 1;
            letters[letter.text[0]] = letter;
        }
    }

    // The font links to the page, and the page to its picture, by these names. Nothing is added to
    // the disc before this point, so an early return above leaves no half of a font there.
    const std::string archive = DiscContents::SharedArchive, resource = "DB:>" + font + ".TFONT";
    disc.Add(archive, "Bitmap_Z", pixels, LinkBlock(font), bitmap);
    disc.Add(archive, "Material_Z", page, LinkBlock(font, {pixels}), MaterialWriter{.bitmaps = {pixels}});
    disc.Add(archive, "Fonts_Z", resource, LinkBlock(font, {page}), record);
}

Letters AddFont(const std::filesystem::path& file, DiscContents& disc, Mistakes& mistakes) {
    Letters letters;
    AddFont(ReadSource(file, mistakes), disc, letters);
    return letters;
}

BitmapWriter PaintText(const Letters& letters, const std::string& text, const Color& color, f32 dotSize,
                       SourceLine& source) {
    // Side by side, they are one wide letter.
    Letter all;
    for (const char character : text) {
        const auto letter = letters.find(character);
        // A character without a drawing is reported and left out, and the rest is still painted.
        if (letter == letters.end()) source.Fail(std::string("the font has no ") + character);
        for (size_t row = 0; row < Rows && letter != letters.end(); ++row)
            all.dots[row] += letter->second.dots[row] + ".";
    }
    // Sizes are cut to whole texels: 12 columns of 2.5 texels are 30 wide. The colour is the same
    // everywhere, and only the alpha draws the letters.
    BitmapWriter bitmap(TruncToU32(f32(all.GetWidth()) * dotSize), TruncToU32(Rows * dotSize), BitmapWriter::Blended);
    for (u32 y = 0; y < bitmap.GetHeight(); ++y)
        for (u32 x = 0; x < bitmap.GetWidth(); ++x)
            bitmap.SetPixel(x, y,
                            {TruncToU8(color.r * 255), TruncToU8(color.g * 255), TruncToU8(color.b * 255),
                             GetAlpha(all, s32(x), s32(y), dotSize)});
    return bitmap;
}
