// Whole frames of the sample disc, with camera, HUD and sound: where Nib sees the most, while he runs, in a cutscene
// and in missions.
#include "Audience.h"
#include "FrameMeter.h"
#include "MenuPlayer.h"
#include "MissionPlay.h"
#include "WinChase.h"
#include "WinGallery.h"
#include "WinRaft.h"

namespace {

/// Nib stands where he sees a large part of a level and nothing harms him. The places were chosen from a grid, with
/// eight directions at each: they have the most draws and animated vertices.
void Frame(benchmark::State& state, const char* level, const Vec3f& place, const Vec3f& front) {
    LevelPlay play(level);
    Hero nib(play);
    nib.PutAt(place, front);
    play.Seconds(4);
    const FrameMeter meter(state, play);
    play.Seconds(8);
    if (!nib.Stands()()) state.SkipWithError("Nib doesn't stand");
}
BENCHMARK_CAPTURE(Frame, attic, "ATTIC", {-3.5f, 0, -3.5f}, {1, 0, 1})->Apply(FrameMeter::Once);
BENCHMARK_CAPTURE(Frame, shed, "SHED", {-2.5f, 0, -2.5f}, {1, 0, 1})->Apply(FrameMeter::Once);
BENCHMARK_CAPTURE(Frame, garden, "GARDEN", {4, 0, 6}, {-1, 0, -1})->Apply(FrameMeter::Once);
BENCHMARK_CAPTURE(Frame, study, "STUDY", {8, 0, 6}, {-1, 0, -1})->Apply(FrameMeter::Once);
BENCHMARK_CAPTURE(Frame, gutter, "GUTTER", {-4.5f, 0, -4}, {1, 0, 1})->Apply(FrameMeter::Once);
BENCHMARK_CAPTURE(Frame, drain, "DRAIN", {-0.6f, 0.1f, -4.2f}, {0, 0, 1})->Apply(FrameMeter::Once);
BENCHMARK_CAPTURE(Frame, dream, "DREAM", {-0.5f, 0, 0.5f}, {0, 0, 1})->Apply(FrameMeter::Once);

/// Nib runs in a circle in the attic. Meshes come back from auxiliary RAM when they come into view or near him.
void Running(benchmark::State& state) {
    constexpr Vec3f Middle = {0, 0, -0.6f}; // away from the note, whose text would pause the game
    LevelPlay play("ATTIC");
    Hero nib(play);
    const auto runFor = [&](f32 seconds) {
        for (s32 i = 0; i < Play::FramesIn(seconds); ++i) {
            Vec3f out = nib.Position() - Middle;
            const f32 tooFar = out.HGetNorm() - 1;
            out.CHNormalize();
            nib.Steer((VEC3F_UP ^ out) - out * tooFar);
            play.Frame();
        }
    };
    runFor(10); // so that he has seen everything once
    const FrameMeter meter(state, play);
    runFor(10);
    if (nib.GetState() != State::RUN) state.SkipWithError("Nib doesn't run");
}
BENCHMARK(Running)->Name("Frame/running")->Apply(FrameMeter::Once);

void Cutscene(benchmark::State& state) {
    LevelPlay play("ATTIC");
    const Hero nib(play);
    play.Until(nib.Stands());
    play.Look(); // loads the textures that a player would already have seen
    play.Run("DPlayRtc OPENING");
    if (!play.Until(Shows("OPENING"))) return state.SkipWithError("it doesn't begin");
    const FrameMeter meter(state, play);
    play.Until(IsOver, Play::FramesIn(10));
}
BENCHMARK(Cutscene)->Name("Frame/cutscene")->Apply(FrameMeter::Once);

/// A mission with a camera and a HUD of its own.
void Semaphore(benchmark::State& state) {
    LevelPlay play("STUDY");
    Hero nib(play);
    play.Look(); // as above
    nib.PutAt({-5, 0, -1.8f}, VEC3F_BACK);
    const FrameMeter meter(state, play);
    if (!WinSemaphore(play, nib)) state.SkipWithError("it isn't won");
}
BENCHMARK(Semaphore)->Name("Frame/semaphore")->Apply(FrameMeter::Once);

/// The first half of the chase, with the cat in view.
void Ridge(benchmark::State& state) {
    MissionPlay chase("RIDGE", "MISSION_CHASE1");
    if (!chase.UntilStarted() || !chase.GoOn()) return state.SkipWithError("the chase doesn't begin");
    const FrameMeter meter(state, chase.play);
    if (!RunToGate(chase.play, chase.nib)) state.SkipWithError("Nib doesn't reach the gate");
}
BENCHMARK(Ridge)->Name("Frame/ridge")->Apply(FrameMeter::Once);

/// The first part of the race for two, on a split screen: both look down the whole canal.
void Regatta(benchmark::State& state) {
    LevelPlay play("MENU02");
    MenuPlayer menu(play);
    Hero nib(play), tallow(play, 1);
    if (!menu.UntilOpen() || !menu.Choose("Extras") || !menu.Choose("Race for two") || !play.UntilIn("REGATTA"))
        return state.SkipWithError("the race doesn't begin");
    play.Seconds(4);
    tallow.Press(Pad::A);
    if (!play.Until([&] { return !nib.Agent().RaftFlags[RaftFlag::Locked]; })) return state.SkipWithError("no start");
    const FrameMeter meter(state, play);
    if (!PaddleDownTo(play, nib, 8)) state.SkipWithError("Nib doesn't get away");
}
BENCHMARK(Regatta)->Name("Frame/regatta")->Apply(FrameMeter::Once);

} // namespace
