/*
 * Makes movies from ".movie" texts. The first line of a text sets the size and the length; each
 * later one adds a layer, or mixes sound into a track. A layer keeps only a function that paints
 * its picture, until ToBytes calls it and composes the frames, with later layers on top. Sounds
 * for everyone are in `common` and spoken texts in one track per language; ToBytes joins the two.
 */
#include "Movies.h"
#include "MovieWriter.h"
#include "Speech.h"
#include "Tone.h"

namespace {

using Pixel = BitmapWriter::Pixel;
// A source that says 320 by 240 gives 960 by 720 pixels. Positions and dot sizes grow by the same
// factor.
constexpr s32 Finer = 3; ///< a movie is this many times as wide and as high as its source says

/// A picture or some words that appear for a while. Positions are those of the middle, in pixels.
struct Layer {
    std::function<BitmapWriter()> paint{};
    BitmapWriter picture{4, 4}; ///< what `paint` has painted
    Vec2f from = VEC2F_NULL, to = VEC2F_NULL;
    f32 start = 0, end = 0, fade = 0.4f; ///< seconds

    void Paint(f32 time, f32 movieLength, s32 width, std::span<Pixel> frame) const;
};

void Layer::Paint(f32 time, f32 movieLength, s32 width, std::span<Pixel> frame) const {
    // The end is exclusive, so a layer that ends at 2 never overlaps one that starts at 2. Past
    // this line, `end` is greater than `start`, and the division below can't be by zero.
    if (time < start || time >= end) return;
    // Nothing fades in at the very start of the movie, or out at its very end.
    const f32 in = start > 0 ? (time - start) / fade : 1, out = end < movieLength ? (end - time) / fade : 1;
    // From 0 to 256. With a start of 1 and a fade of 0.4, the opacity at 1.1 is a quarter, 64. If
    // the fades overlap, the weaker one counts.
    const s32 opacity = TruncToS32(256 * Min(Min(in, out), 1.0f));
    const f32 part = (time - start) / (end - start);
    // After half of the time, the layer has gone 0.5 * 1.5 = 0.75 of the way.
    const Vec2f middle = from + (to - from) * (part * (2 - part)); // it slows down as it arrives
    const s32 w = s32(picture.GetWidth()), h = s32(picture.GetHeight()), height = s32(frame.size()) / width;
    const s32 left = TruncToS32(middle.x) - w / 2, top = TruncToS32(middle.y) - h / 2;

    // Cuts off what is outside the frame. If `left` is -10 and the picture is 50 wide, columns 10
    // to 49 remain. For a picture wholly beside the frame, `count` is zero or less and nothing is
    // painted.
    const s32 first = Max(-left, 0), count = Min(w, width - left) - first;
    for (s32 y = Max(-top, 0); y < Min(h, height - top) && count > 0; ++y) {
        const Pixel* paint = &picture.GetPixel(u32(first), u32(y));
        Pixel* pixel = &frame[size_t((top + y) * width + left + first)];
        for (const Pixel* last = paint + count; paint < last; ++paint, ++pixel) {
            // Reaches 256 only for an opaque pixel at full opacity. At an opacity of 128, an
            // opaque 200 over 100 gives 100 + 100 * 128 / 256 = 150.
            const s32 cover = paint->a * opacity / 255;
            const auto blend = [cover](u8 under, u8 over) { return u8(under + (over - under) * cover / 256); };
            if (cover == 256)
                *pixel = *paint;
            else if (cover > 0)
                *pixel = {blend(pixel->r, paint->r), blend(pixel->g, paint->g), blend(pixel->b, paint->b)};
        }
    }
}

/// Paints the frame's number, from 1, as a row of small lamps in the lower left corner. The lowest bit comes first.
void PaintNumber(u32 number, size_t width, std::span<Pixel> frame) {
    // The row begins 24 pixels from the left and ends at 204, so it fits even the smallest movie,
    // 240 by 48. Eight lamps count to 255; frame 256 lights none, and then they start again.
    constexpr size_t Bits = 8, Cell = 8 * Finer, Lamp = 4 * Finer;
    for (size_t x = 0; x < Bits * Cell; ++x)
        for (size_t y = 0; y < Lamp && x % Cell < Lamp; ++y)
            frame[frame.size() - (Cell - y) * width + Cell + x] =
                number >> x / Cell & 1 ? Pixel{200, 150, 70} : Pixel{30, 20, 26};
}

// The constructor must read the heading first, since the later lines need the size and the length.
// ToBytes comes after the last ReadLine, and only once: it adds the tracks to `writer`.
class Movie {
public:
    Movie(const MovieStock& newStock, SourceLine& head);
    void ReadLine(SourceLine& line);
    std::string ToBytes();

    std::string path;

private:
    Layer& ReadLayer(SourceLine& line);
    void Show(SourceLine& line);
    void Write(SourceLine& line);
    void Speak(SourceLine& line);
    void Mix(Samples& track, const Samples& samples, f32 start, f32 level, SourceLine& line);
    f32 ReadStart(SourceLine& line) const { return line.Take("from") ? line.Number("the time", 0, length) : 0; }

    MovieStock stock;
    MovieWriter writer;
    f32 length = 0;
    bool isNumbered = false;
    std::vector<Layer> layers;
    Samples common;                     ///< heard in every language
    std::map<s32, Samples> speech = {}; ///< heard in one language, by its number
};

/// movie PATH width height lasts seconds [numbered]
/// - "numbered": small lamps in a corner count the frames.
Movie::Movie(const MovieStock& newStock, SourceLine& head) : stock(newStock) {
    if (!head.Take("movie")) head.Fail("a movie must begin with \"movie\" and its path");
    path = head.Word("the movie's path") + ".BIK";
    // Dividing and multiplying by 2 makes the size even: 321 becomes 320, and then 960.
    writer.width = u32(head.Number("the width", 80, 640)) / 2 * 2 * Finer;
    writer.height = u32(head.Number("the height", 16, 480)) / 2 * 2 * Finer;
    // CheckEnd goes first, so that a wrong word in this place is reported itself.
    if (!head.Take("lasts")) head.CheckEnd(), head.Fail("missing: how long it lasts");
    length = head.Number("the length", 0.2f, 120);
    isNumbered = head.Take("numbered");
    head.CheckEnd();
    writer.nbFrames = u32(length * MovieWriter::FrameRate + 0.5f);
    // `common` has its full length from the start, because Mix takes the length of every track
    // from it.
    common.resize(ToSamples(length));
}

/// [at x y] [to x y] [from seconds] [until seconds] [fades seconds]
Layer& Movie::ReadLayer(SourceLine& line) {
    const auto place = [&line] {
        // The braces matter: they guarantee that x is read before y, which the arguments of an
        // ordinary call wouldn't.
        return Vec2f{line.Number("x", -2000, 2000), line.Number("y", -2000, 2000)} * f32(Finer);
    };
    // The reference is good only until the next layer is added, which can move the others in
    // memory.
    Layer& layer = layers.emplace_back();
    layer.from = line.Take("at") ? place() : Vec2f(f32(writer.width), f32(writer.height)) * 0.5f;
    layer.to = line.Take("to") ? place() : layer.from;
    layer.start = ReadStart(line);
    // The end can't be before the start. If they are equal, the layer never appears.
    layer.end = line.Take("until") ? line.Number("the end", layer.start, length) : length;
    if (line.Take("fades")) layer.fade = line.Number("the fade", 0.01f, length);
    return layer;
}

void Movie::Show(SourceLine& line) {
    const std::string name = line.Word("a picture");
    const auto picture = stock.pictures.find(name);
    if (picture == stock.pictures.end()) return line.Fail("no picture " + name);
    ReadLayer(line).paint = [&found = picture->second] { return found.Paint(Finer); };
}

void Movie::Write(SourceLine& line) {
    const Color color = line.Paint();
    const f32 dotSize = line.Take("size") ? line.Number("the size of a dot", 1, 12) : 2;
    Layer& layer = ReadLayer(line);
    if (!line.Take("text")) return line.CheckEnd(), line.Fail("missing: the text");
    // The text is the rest of the line, with one space between words.
    std::string text = line.Word("the text");
    while (!line.AtEnd()) text += " " + line.Word("the text");
    const Letter letters = Join(stock.letters, text, line);
    // At size 2, letters 160 dots wide need 160 * 2 * 3 = 960 pixels, which just fits a movie of
    // 320. The position isn't considered.
    if (f32(letters.GetWidth()) * dotSize * Finer > f32(writer.width)) line.Fail("the text is wider than the movie");
    // Captures copies, since these variables are gone when ToBytes calls this.
    layer.paint = [=] { return letters.Paint(color, dotSize * Finer); };
}

void Movie::Mix(Samples& track, const Samples& samples, f32 start, f32 level, SourceLine& line) {
    // The first text in a language comes with an empty track, which gets its length here. For
    // `common`, this changes nothing.
    track.resize(common.size());
    if (ToSamples(start) + samples.size() > track.size()) line.Fail("it ends after the movie does");
    MixInto(track, samples, ToSamples(start), level);
    CheckLevel(track, line);
}

/// voice pitch [pace n] [level n] [from seconds] says TEXT
void Movie::Speak(SourceLine& line) {
    const Voice voice = ReadVoice(line);
    const f32 start = ReadStart(line);
    if (!line.Take("says")) return line.CheckEnd(), line.Fail("missing: which text it says");
    const s32 number = s32(line.Number("the text's number", 0, 99'999));
    // One line speaks in every language of the stock, each time with that language's text and into
    // its own track.
    for (const auto& [language, texts] : stock.languages) {
        if (!texts.contains(number)) return line.Fail("no text " + std::to_string(number));
        SourceLine words = line.Saying(GetSpokenText(texts.at(number)));
        Mix(speech[language], voice.Read(words, language).play(), start, 1, line);
    }
}

void Movie::ReadLine(SourceLine& line) {
    if (line.Take("show")) {
        Show(line);
    } else if (line.Take("write")) {
        Write(line);
    } else if (line.Take("hear")) {
        const std::string name = line.Word("a sound");
        const auto sound = stock.sounds.find(name);
        if (sound == stock.sounds.end()) return line.Fail("no sound " + name);
        // Read before the call below, as C++ doesn't fix the order in which arguments are
        // evaluated, and "from" must precede "level".
        const f32 start = ReadStart(line);
        Mix(common, sound->second.record.samples, start, line.Take("level") ? line.Number("the level", 0, 1) : 1, line);
    } else if (line.Take("voice")) {
        Speak(line);
    }
    // An unknown first word matches no branch and is reported here.
    line.CheckEnd();
}

std::string Movie::ToBytes() {
    for (Layer& layer : layers) layer.picture = layer.paint();
    if (speech.empty()) writer.tracks.push_back(common);
    // Each language gets a copy of the common sounds with its speech on top, in the order of the
    // language numbers.
    for (const auto& [language, track] : speech) MixInto(writer.tracks.emplace_back(common), track, 0, 1);
    // Layers below the first one that changes are painted only once.
    std::vector<Pixel> backdrop(size_t(writer.width) * writer.height);
    // Still layers above the first changing one are painted for each frame, too, or they would end
    // up below it.
    const auto moving = std::ranges::find_if(layers, [this](const Layer& layer) {
        return layer.start > 0 || layer.end < length || layer.from.x != layer.to.x || layer.from.y != layer.to.y;
    });
    // Time 0 will do for these: they are there from start to end, don't move and have no fades.
    for (const Layer& layer : std::span(layers.begin(), moving)) layer.Paint(0, length, s32(writer.width), backdrop);

    // Refers to local variables, so it must not be called after this method returns. `number`
    // counts from 0, but the lamps from 1.
    writer.paint = [&](u32 number, std::span<Pixel> frame) {
        std::ranges::copy(backdrop, frame.begin());
        for (const Layer& layer : std::span(moving, layers.end()))
            layer.Paint(f32(number) / MovieWriter::FrameRate, length, s32(writer.width), frame);
        if (isNumbered) PaintNumber(number + 1, writer.width, frame);
    };
    return writer.ToBytes();
}

} // namespace

void AddMovies(const std::filesystem::path& folder, const MovieStock& stock, DiscContents& disc, Mistakes& mistakes) {
    for (const std::filesystem::path& file : ListSources(folder, ".movie")) {
        std::vector<SourceLine> lines = ReadSource(file, mistakes);
        if (lines.empty()) continue;
        Movie movie(stock, lines[0]);
        for (SourceLine& line : std::span(lines).subspan(1)) movie.ReadLine(line);
        // Painting and encoding wait until this function is called. It is mutable because ToBytes
        // changes the movie.
        const auto make = [movie](SourceLine& head) mutable {
            const std::string bytes = movie.ToBytes();
            if (bytes.empty()) head.Fail("this machine's FFmpeg can't write MPEG-4 into AVI files");
            return bytes;
        };
        disc.AddFile(movie.path, make, lines[0]);
    }
}
