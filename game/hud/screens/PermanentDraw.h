/// Draws over everything else, during the whole run. While the disc can't be read, it pauses the program, tells the
/// player what he can do, and tries again once a second. Over a movie, it shows subtitles and a logo. Their times
/// come from a cutscene with the same name as the movie, which has a message for each.
#pragma once

#include "BaseInGameDatas_G.h"
#include "FileHdl_Z.h"

class PermanentDraw : public BaseInGameDatas_G {
public:
    void Init() override;
    void Update(f32 dt) override {}
    using BaseInGameDatas_G::Draw;
    void Draw(const DrawInfo_Z& info) override;

    /// Whether a message can be shown with the disc's own texts and font.
    static bool SmartDraw();
    static String_Z<300> GetErrorText(FileError_Z error);
    bool IsLogoShown() const { return logoShown; }

private:
    static constexpr f32 NoError = -1;

    void HoldProgram(FileError_Z error, f32 dt);
    void DrawErrorLoading(const char* text, const Viewport_Z& viewport) const;
    void DrawDefaultError(const char* text) const;
    void FollowMovie();
    void DrawLogo(const Viewport_Z& viewport) const;

    f32 nextTry = NoError; ///< seconds until the next attempt to read the disc
    bool wasPaused = false;
    u32 savedMuteState = 0;
    bool logoShown = false;
    f32 lastMovieTime = 0;
};
