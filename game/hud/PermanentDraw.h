/// Lies over everything for the whole run. While the disc can't be read the program stands still, says what the player
/// can do about it, and tries again once a second.
#pragma once

#include "FileHdl_Z.h"
#include "Manipulator_Z.h"

class PermanentDraw : public ManipulatorDraw_Z {
public:
    void Init() override;
    void Draw(const DrawInfo_Z& info) override;

private:
    static constexpr f32 NoError = -1;

    void DrawError(DiscState_Z error) const;

    f32 nextTry = NoError; ///< seconds until the disc is asked again
    bool wasPaused = false;
    u32 savedMuteState = 0;
    // To build: the message in the game's own letters, subtitles of movies.
};
