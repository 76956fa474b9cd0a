/*
 * Collects half-size pictures while the play runs and lays them out on one sheet at the end. It
 * works as a watcher of the Play, and turns drawing on only for the frames that a picture needs,
 * so that the others stay fast.
 */
#include "Strip.h"
#include <cstdlib>
#include <gtest/gtest.h>

Strip::Strip(Play& newPlay, const std::string& name, s32 newEvery)
    : play(newPlay), every(Play::FramesIn(f32(newEvery) / 30)), wasDrawing(play.IsDrawing()) {
    const char* folder = std::getenv("PICTURES");
    if (!folder) return;
    file = std::filesystem::path(folder) / (name + ".png");
    play.SetDrawing(true);
    play.watchers.push_back(this);
}

void Strip::AfterFrame() {
    // The first frames that the screen shows were drawn before the film started.
    const s32 frame = ++frames - Play::FramesUntilShown;
    // If `every` is 6, the pictures are taken after frames 2, 8, 14 and so on. Drawing goes on
    // again after frame 6, so frames 7 and 8 are drawn in time for the second one.
    if (frame >= 0 && frame % every == 0 && pictures.size() < MaxPictures) pictures.push_back(shownPicture());
    play.SetDrawing(pictures.size() < MaxPictures && frames % every < Play::FramesUntilShown);
}

Strip::~Strip() {
    std::erase(play.watchers, static_cast<Play::Watcher*>(this));
    play.SetDrawing(wasDrawing);
    if (pictures.empty()) return;

    // The rows are rounded up: 5 pictures give 4 columns and 2 rows.
    const u32 count = u32(pictures.size()), columns = std::min(count, 4u), rows = (count + columns - 1) / columns;
    const u32 width = pictures[0].width / 2, height = pictures[0].height / 2;
    Picture sheet = {columns * width, rows * height, std::vector<u8>(size_t(columns) * width * rows * height * 4)};
    for (u32 i = 0; i < count; ++i)
        for (u32 y = 1; y < height; ++y) // a black line between two pictures
            for (u32 x = 1; x < width; ++x) {
                const size_t to = (size_t(i / columns * height + y) * sheet.width + i % columns * width + x) * 4;
                // Averages a block of 2 by 2 pixels. A pixel has four bytes, so c + 4 is the same
                // channel of its right neighbour.
                const u8 *upper = pictures[i].At(2 * x, 2 * y), *lower = pictures[i].At(2 * x, 2 * y + 1);
                for (u32 c = 0; c < 3; ++c)
                    sheet.pixels[to + c] = u8((upper[c] + upper[c + 4] + lower[c] + lower[c + 4]) / 4);
            }
    EXPECT_TRUE(writePng(sheet, file)) << file;
}
