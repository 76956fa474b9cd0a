/// Plays a movie: movie_kit.h decodes it, and the renderer draws it. While a movie is open, EffectFlag::VSync is off,
/// as the movie has its own frame rate.
#pragma once

#include "MovieManipulator_Z.h"
#include "movie_kit.h"

class GCMovieManipulator_Z final : public MovieManipulator_Z {
public:
    using MovieManipulator_Z::Draw;

    ~GCMovieManipulator_Z() override;
    void Draw(const DrawInfo_Z& info) override;

private:
    const char* OpenMovie(const char* file) override;
    FileError_Z ProbeDisc() const override;
    void CloseMovie() override;
    bool ShowNextFrame() override;
    Progress GetProgress() const override;
    void GoToFrame(u32 frame) override { BinkGoto(movie, frame); }
    void PauseMovie(bool on) override { BinkPause(movie, on); }
    void SetSoundTrack(s32 language, f32 volume) override;

    Bink* movie = nullptr;
    MovieTextures textures;
    bool hasPicture = false;
    bool hadVSync = false;
};
