/// Films a play for a person to look at. While a Strip exists, it takes pictures at half size, up to MaxPictures. At
/// its end it writes them as one picture, NAME.png, into the folder that the environment variable PICTURES names.
/// Without that variable it does nothing.
///
///     Strip film(play, "jump");
///     nib.JumpTo("BOX");
#pragma once

#include "Play.h"
#include "video_output.h"

class Strip : private Play::Watcher {
public:
    static constexpr size_t MaxPictures = 24;

    /// `every`: the time from one picture to the next, in thirtieths of a second.
    Strip(Play& play, const std::string& name, s32 every = 3);
    ~Strip() override;

private:
    void AfterFrame() override;

    Play& play;
    std::filesystem::path file;
    const s32 every; ///< in frames
    const bool wasDrawing;
    s32 frames = 0;
    std::vector<Picture> pictures;
};
