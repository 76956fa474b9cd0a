/// Films a play for the eye: while it lives it keeps every few frames at half size, and at its end writes them as one
/// picture, NAME.png in the folder that the environment's PICTURES names. Without that it costs nothing.
///
///     Strip film(play, "jump");
///     nib.JumpTo("BOX");
#pragma once

#include "Play.h"
#include "video_output.h"

class Strip : private Play::Watcher {
public:
    static constexpr size_t MaxPictures = 24;

    Strip(Play& play, const std::string& name, s32 every = 3);
    ~Strip() override;

private:
    void AfterFrame() override;

    Play& play;
    std::filesystem::path file;
    const s32 every;
    const bool filledBefore;
    s32 frames = 0;
    std::vector<Picture> pictures;
};
