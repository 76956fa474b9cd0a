#include "Font.h"
#include "Fonts_Z.h"
#include "KeyName.h"
#include "Language_Z.h"
#include "Strokes.h"

namespace {

constexpr s32 Rows = Letter::Rows, DrawnRows = Rows - Letter::Above, BelowLine = 2;
constexpr s32 DotSize = 3; ///< texels
constexpr s32 PageWidth = 512, PageHeight = 512;

bool IsOneCharacter(const std::string& text) {
    return !text.empty() && text.size() == Fonts_Z::GetUTF8CharBytes(text.c_str());
}

/// Reads "letters A B C", then nine rows of dots for all of them.
std::vector<Letter> ReadLetters(std::vector<SourceLine>& lines, size_t first) {
    std::vector<Letter> letters;
    SourceLine& head = lines[first];
    while (!head.AtEnd()) {
        const std::string name = head.Word("a letter");
        if (name != "space" && !IsOneCharacter(name)) head.Fail("a letter must be one character, or \"space\"");
        letters.push_back({.text = name == "space" ? " " : name});
    }
    if (first + DrawnRows >= lines.size()) return head.Fail("rows of dots are missing"), std::vector<Letter>();
    for (size_t row = 0; row < DrawnRows; ++row) {
        SourceLine& line = lines[first + 1 + row];
        for (Letter& letter : letters) {
            std::string& dots = letter.dots[Letter::Above + row];
            dots = line.Word("a letter's row");
            if (dots.find_first_not_of(".#") != std::string::npos) line.Fail("letters must be drawn with . and #");
            if (s32(dots.size()) != letter.GetWidth()) line.Fail("a letter's rows must be equally long");
            dots.resize(size_t(letter.GetWidth()), '.');
        }
        line.CheckEnd();
    }
    for (Letter& letter : letters) letter.dots[0] = letter.dots[1] = std::string(size_t(letter.GetWidth()), '.');
    return letters;
}

/// The two rows of dots below "mark ACUTE".
using Mark = std::array<std::string, 2>;
Mark ReadMark(std::vector<SourceLine>& lines, size_t first) {
    Mark mark;
    for (size_t row = 0; row < mark.size(); ++row) {
        if (first + row >= lines.size()) return lines.back().Fail("two rows of dots are missing"), mark;
        mark[row] = lines[first + row].Word("the mark's row");
        lines[first + row].CheckEnd();
    }
    return mark;
}

/// Adds a mark to a letter. On a small letter, the mark replaces everything above the letter's body. A capital makes
/// room for it: it loses a row that is the same as the one above.
Letter WithMark(const Letter& plain, const Mark& mark, const std::string& name) {
    constexpr size_t Top = Letter::Above;
    Letter letter = plain;
    letter.text = name;
    const size_t width = std::max({letter.dots[Top].size(), mark[0].size(), mark[1].size()});
    for (std::string& row : letter.dots) { // letter and mark are centred
        row.insert(0, (width - row.size()) / 2, '.');
        row.resize(width, '.');
    }
    const std::string clear(width, '.');
    const bool isCapital = plain.text[0] >= 'A' && plain.text[0] <= 'Z';
    if (isCapital) {
        const auto top = letter.dots.begin() + Top, line = letter.dots.end() - BelowLine;
        auto twin = std::adjacent_find(top, line);
        if (twin == line) twin = top + 1;
        std::move_backward(top, twin, twin + 1);
    }
    letter.dots[Top] = letter.dots[Top + !isCapital] = clear;
    for (size_t row = 0; row < mark.size(); ++row) {
        std::string& dots = letter.dots[row + !isCapital];
        dots = clear;
        dots.replace((width - mark[row].size()) / 2, mark[row].size(), mark[row]);
    }
    return letter;
}

/// How much ink a texel has, from 0 to 255. The first dot covers the first `dotSize` texels.
u8 GetAlpha(const Strokes& strokes, f32 x, f32 y, f32 dotSize) {
    constexpr f32 HalfWidth = 0.55f; // in dots: slightly bold, so that it can be read on a television
    const auto toDots = [dotSize](f32 texel) { return (texel + 0.5f) / dotSize - 0.5f; };
    const f32 inside = (HalfWidth - strokes.GetDistance({toDots(x), toDots(y)})) * dotSize;
    return TruncToU8(Clamp(inside + 0.5f, 0.0f, 1.0f) * 255 + 0.5f);
}

using Pixel = BitmapWriter::Pixel;

/// Characters side by side. A texel between them keeps each from showing at the edge of the next.
struct Page {
    static constexpr s32 Height = DrawnRows * DotSize, HighHeight = Rows * DotSize;

    /// A function for the pixels of a character, which is painted later.
    using PixelAt = std::function<Pixel(s32 x, s32 y)>;

    void Add(SourceLine& source, const std::string& text, s32 width, s32 height, f32 offset, PixelAt pixelAt) {
        if (left + width > PageWidth) left = 0, top += std::exchange(rowHeight, 0) + 1;
        if (width > PageWidth || top + height > PageHeight) return source.Fail("the letters fill more than a page");
        rowHeight = Max(rowHeight, height);
        prints.push_back({left, top, width, height, std::move(pixelAt)});
        characters.push_back({.text = text,
                              .offset = offset,
                              .corner0 = {f32(left), f32(top)},
                              .corner1 = {f32(left + width), f32(top + height)}});
        left += width + 1;
    }

    BitmapWriter Paint() const {
        BitmapWriter bitmap{PageWidth, PageHeight, BitmapWriter::Blended};
        for (s32 i = 0; i < PageWidth * PageHeight; ++i)
            bitmap.SetPixel(u32(i % PageWidth), u32(i / PageWidth), {255, 255, 255, 0});
        for (const Print& print : prints)
            for (s32 y = 0; y < print.height; ++y)
                for (s32 x = 0; x < print.width; ++x)
                    bitmap.SetPixel(u32(print.left + x), u32(print.top + y), print.pixelAt(x, y));
        return bitmap;
    }

    std::vector<FontWriter::Character> characters;

private:
    struct Print {
        s32 left, top, width, height;
        PixelAt pixelAt;
    };
    std::vector<Print> prints;
    s32 left = 0, top = 0, rowHeight = 0;
};

/// Reads "sign CROSS PICTURE", and what is printed on the picture, if anything. For a long word, the middle of the
/// picture is stretched. "key" instead of "sign" adds the key that stands in for the button on an English keyboard.
/// Where other keyboards call that key something else, icons with those names are added, too.
void AddSign(SourceLine& line, bool isKey, const Pictures& pictures, const Letters& letters, Page& page) {
    constexpr s32 PictureSize = 32, Size = Page::Height, Cut = (PictureSize - Size) / 2;
    constexpr s32 LabelMargin = 5;
    constexpr f32 Offset = -3; // centres it on the capital letters
    const u8 code = GetCharIdFromText(line.Word("a button").c_str());
    if (code == 0 || code == 255) return line.Fail("texts have no such button");
    const auto picture = pictures.find(line.Word("a picture"));
    if (picture == pictures.end()) return line.Fail("there is no such picture");
    const BitmapWriter& face = picture->second.bitmap;
    if (face.GetWidth() != PictureSize || face.GetHeight() != PictureSize)
        return line.Fail("a sign's picture must be 32 x 32");

    const std::string printed = line.AtEnd() ? "" : line.Word("its letters");
    line.CheckEnd();
    const auto add = [&](u32 set, const std::string& letter) {
        const std::string character =
            set > 0 ? std::string{char(set / Fonts_Z::KeyIcons), char(code)} : std::string(1, char(code));
        const Letter label = Join(letters, letter, line);
        const Strokes strokes(label.dots);
        // Letters that reach above the capitals or below the baseline are moved or made smaller, so that they stay on
        // the key.
        const f32 labelDot = label.IsHigh() && label.IsLow() ? 1.6f : 2;
        const s32 labelTop = label.IsHigh() ? 4 : label.IsLow() ? 0 : 2;
        const s32 labelWidth = TruncToS32(f32(Max(label.GetWidth() - 1, 0)) * labelDot + 0.5f);
        const s32 width = Max(Size, labelWidth + 2 * LabelMargin), labelLeft = (width - labelWidth) / 2;
        const auto faceAt = [=](s32 x) { return Min(x, Size / 2) + Max(x - Size / 2 - (width - Size), 0); };
        page.Add(line, character, width, Page::Height, Offset, [=, &face](s32 x, s32 y) {
            Pixel pixel = face.GetPixel(u32(faceAt(x) + Cut), u32(y + Cut));
            const s32 light = 255 - GetAlpha(strokes, f32(x - labelLeft), f32(y - labelTop), labelDot);
            for (u8* channel : {&pixel.r, &pixel.g, &pixel.b}) *channel = u8(*channel * light / 255);
            return pixel;
        });
    };

    add(isKey ? Fonts_Z::KeyIcons : 0, printed);
    const auto addOther = [&](u32 set, const std::string& other) {
        if (isKey && other != printed) add(set, other);
    };
    for (s32 language = LangEnglish; language <= LangDutch; ++language)
        addOther(Fonts_Z::GetKeyIcons(language), GetKeyName(printed.c_str(), language, false).Get());
    addOther(Fonts_Z::FrenchLetters, GetKeyName(printed.c_str(), LangEnglish, true).Get());
}

} // namespace

Letter Join(const Letters& letters, const std::string& text, SourceLine& source) {
    Letter all;
    for (size_t at = 0; at < text.size();) {
        const std::string character = text.substr(at, Fonts_Z::GetUTF8CharBytes(&text[at]));
        const auto letter = letters.find(character);
        if (letter == letters.end()) return source.Fail("the font has no " + character), all;
        at += character.size();
        for (size_t row = 0; row < Rows; ++row) all.dots[row] += letter->second.dots[row] + ".";
    }
    return all;
}

static void AddFont(std::vector<SourceLine> lines, const Pictures& pictures, DiscContents& disc, PaintedFont& painted) {
    if (lines.empty()) return;
    Letters& letters = painted.letters;
    if (!lines[0].Take("font")) return lines[0].Fail("a font must begin with \"font\" and its name");
    const std::string font = lines[0].Word("the font's name");
    lines[0].CheckEnd();

    Page page;
    std::map<std::string, Mark> marks;
    const auto add = [&](const Letter& letter, SourceLine& source) {
        // Where a letter begins in its rectangle of the page, in texels: `Before` from the left, `Over` from the top.
        // Both include a quarter of a texel, because the game reads each character from that much farther right and
        // down. The rest of `Before` is a third of the gap between letters.
        constexpr f32 Before = 1.25f, Over = 0.25f;
        const Strokes strokes(letter.dots);
        const s32 above = letter.IsHigh() ? 0 : Letter::Above * DotSize;
        page.Add(source, letter.text, (letter.GetWidth() + 1) * DotSize, Page::HighHeight - above,
                 f32(above - Letter::Above * DotSize), [=](s32 x, s32 y) {
                     return Pixel{255, 255, 255, GetAlpha(strokes, f32(x) - Before, f32(y + above) - Over, DotSize)};
                 });
        letters[letter.text] = letter;
    };
    for (size_t i = 1; i < lines.size(); ++i) {
        const bool isKey = lines[i].Take("key");
        if (isKey || lines[i].Take("sign")) {
            AddSign(lines[i], isKey, pictures, letters, page);
            continue;
        }
        if (lines[i].Take("mark")) {
            marks[lines[i].Word("the mark's name")] = ReadMark(lines, i + 1);
            i += std::tuple_size_v<Mark>;
            continue;
        }
        if (lines[i].Take("marked")) {
            const auto mark = marks.find(lines[i].Word("a mark"));
            if (mark == marks.end()) return lines[i].Fail("there is no such mark");
            while (lines[i].HasMore()) {
                const auto plain = letters.find(lines[i].Word("a letter"));
                const std::string name = lines[i].Word("the letter with its mark");
                if (plain == letters.end() || !IsOneCharacter(name)) return lines[i].Fail("that isn't a letter");
                add(WithMark(plain->second, mark->second, name), lines[i]);
            }
            continue;
        }
        if (!lines[i].Take("letters")) return lines[i].Fail("the next row of letters should begin here");
        for (const Letter& letter : ReadLetters(lines, i)) add(letter, lines[i]);
        i += DrawnRows;
    }

    const std::string material = font + ">PAGE", pixels = material + "_PICTURE";
    const std::string archive = DiscContents::SharedArchive, resource = "DB:>" + font + ".TFONT";
    disc.AddLater(archive, "Bitmap_Z", pixels, LinkBlock(font), [page] { return page.Paint(); });
    disc.Add(archive, "Material_Z", material, LinkBlock(font, {pixels}), MaterialWriter{.bitmaps = {pixels}});
    disc.Add(archive, "Fonts_Z", resource, LinkBlock(font, {material}),
             painted.record = FontWriter{.characters = page.characters, .pages = {material}});
}

PaintedFont AddFont(const std::filesystem::path& file, const Pictures& pictures, DiscContents& disc,
                    Mistakes& mistakes) {
    PaintedFont painted;
    AddFont(ReadSource(file, mistakes), pictures, disc, painted);
    return painted;
}

BitmapWriter Letter::Paint(const Color& color, f32 dotSize) const {
    const Strokes strokes(dots);
    BitmapWriter bitmap(TruncToU32(f32(GetWidth()) * dotSize), TruncToU32(Rows * dotSize), BitmapWriter::Blended);
    for (u32 y = 0; y < bitmap.GetHeight(); ++y)
        for (u32 x = 0; x < bitmap.GetWidth(); ++x)
            bitmap.SetPixel(x, y,
                            {TruncToU8(color.r * 255), TruncToU8(color.g * 255), TruncToU8(color.b * 255),
                             GetAlpha(strokes, f32(x) - dotSize / 2, f32(y), dotSize)});
    return bitmap;
}
