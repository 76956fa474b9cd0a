/*
 * Steps through a Bink movie and draws its latest picture as textured quads. OpenMovie makes the
 * textures that ShowNextFrame fills and Draw reads; `hasPicture` keeps Draw idle until the first
 * picture has arrived. Draw doesn't advance the movie, so one picture can be drawn repeatedly.
 * CloseMovie frees the textures and restores the renderer's flag.
 */
#include "GCMovieManipulator_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "Program_Z.h"

GCMovieManipulator_Z::~GCMovieManipulator_Z() {
    if (movie) CloseMovie();
}

const char* GCMovieManipulator_Z::OpenMovie(const char* file) {
    movie = BinkOpen(file);
    if (!movie) return BinkGetError();
    // Saved before the textures are made, because CloseMovie needs it if that fails.
    hadVSync = gData.MainRdr->IsEffectFlag(EffectFlag::VSync);
    gData.MainRdr->DisableEffectFlag(EffectFlag::VSync);
    if (!Create_Bink_textures(textures, *movie)) {
        CloseMovie();
        return "no room for its pictures";
    }
    BinkRegisterFrameBuffers(movie, &textures);
    return nullptr;
}

void GCMovieManipulator_Z::CloseMovie() {
    // The pointer is cleared at once, so that the destructor doesn't close the movie again.
    BinkClose(std::exchange(movie, nullptr));
    Free_Bink_textures(textures);
    hasPicture = false;
    if (hadVSync && gData.MainRdr) gData.MainRdr->EnableEffectFlag(EffectFlag::VSync);
}

FileError_Z GCMovieManipulator_Z::ProbeDisc() const {
    if (IsResetPressed()) return FileFailed; // the program is about to end
    const FileError_Z state = FileHdl_Z::CheckDisk();
    // DiscOk is never the answer: a disc in good order is reported as FileFailed.
    return state == DiscOk ? FileFailed : state;
}

void GCMovieManipulator_Z::SetSoundTrack(s32 language, f32 volume) {
    // A negative language becomes a huge unsigned number, so it falls back to track 0, like one
    // beyond the last track.
    const u32 chosen = u32(language) < movie->NumTracks ? u32(language) : 0;
    for (u32 track = 0; track < MovieTracks; ++track)
        BinkSetVolume(movie, track, track == chosen ? TruncToS32(volume * MovieFullVolume) : 0);
}

bool GCMovieManipulator_Z::ShowNextFrame() {
    if (BinkWait(movie)) return false;
    BinkDoFrame(movie);
    // When a frame is skipped, the previous one stays on the screen.
    if (!BinkShouldSkip(movie)) {
        Sync_Bink_textures(textures);
        hasPicture = true;
    }
    BinkNextFrame(movie);
    return true;
}

MovieManipulator_Z::Progress GCMovieManipulator_Z::GetProgress() const {
    // The rate is a fraction: 30000 over 1001 gives about 29.97 frames a second.
    return {movie->FrameNum, movie->Frames, f32(movie->FrameRate) / f32(movie->FrameRateDiv), movie->Ended,
            movie->ReadError};
}

void GCMovieManipulator_Z::Draw(const DrawInfo_Z& info) {
    if (!hasPicture) return;
    const MovieLayout_Z layout =
        LayOutMovie({{info.x, info.y}, {info.x + info.width, info.y + info.height}},
                    f32(movie->Width) / f32(movie->Height), Renderer_Z::GetScreenRatio(), flags);
    GCRenderer_Z& renderer = GetGCRenderer();
    renderer.FlushActiveViewport(); // draws the 2D quads that have been gathered, so that the movie covers them
    renderer.SetActiveMaterial(nullptr);
    renderer.NoFog();
    renderer.SetRenderBlendOp(0);
    renderer.DrawState(DrawStateFlag::ColorWrite | DrawStateFlag::NoAlphaTest);
    renderer.SetRenderContext(RenderContext::Movie);
    setMovieStage();
    for (u32 i = 0; i < std::size(textures.planes); ++i) GXLoadTexObj(textures.planes[i].texture, GXTexMapID(i));

    const auto draw = [&renderer](const MovieLayout_Z::Area& area, f32 light) {
        constexpr f32 Neutral = 128.0f / 255, Depth = 1;
        // A light of 1 gives 128 / 255, about 0.5, in each channel, and the bars' light of 0 gives
        // 0.
        const Color color(Neutral * light, Neutral * light, Neutral * light, 1);
        renderer.ImmediatQuad({0, 0}, {1, 1}, area.min, area.max, {1, 1}, color, Depth);
    };
    draw(layout.picture, brightness);
    for (const MovieLayout_Z::Area& bar : layout.bars) draw(bar, 0);

    renderer.SetRenderContext(RenderContext::Textured);
    // The textures were loaded without the renderer, so what it remembers of the active material
    // no longer holds.
    renderer.ForgetMaterial();
    renderer.DrawState(OpaqueState);
}
