/*
 * Smooths the frame rate and draws two independent overlays, each switched by its own program
 * flag. Draw runs once per frame and updates the rate even while nothing is shown. The statistics
 * are formatted into `lines` by BuildLines about ten times a second, and DrawStatistics draws
 * those stored lines in every frame between. The sign of `phase` decides whether the caches show
 * their current use or their peaks. The messages are read afresh from the console's buffer each
 * time.
 */
#include "RendererOverlay_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"

namespace {
constexpr Color Text = {1, 1, 1, 1};
constexpr Color Backdrop = {0.1f, 0.2f, 0.2f, 0.6f}, PeakBackdrop = {1, 0, 0, 0.4f};
constexpr f32 LineHeight = 8;
constexpr f32 PhaseTime = 1;      // seconds; the current use and the peaks take turns, each for this long
constexpr f32 RefreshTime = 0.1f; // seconds

// A red border appears when the frame rate is too low: more than this many frames per second below the full rate.
constexpr f32 SlowBy = 1;
constexpr Color SlowBorder = {1, 0, 0, 0.5f};
constexpr f32 BorderWidth = 16;
} // namespace

void RendererOverlay_Z::Draw(Renderer_Z& renderer, f32 dt) {
    // A frame without duration would divide by zero, so it leaves the rate alone. A `dt` of 0.02
    // counts as 50 frames per second.
    if (dt > 0) smoothedRate = FastSmooth(smoothedRate, 1 / dt, 1.1f, dt);
    if (gData.HasProgramFlag(ProgramFlag::DisplayFps)) DrawStatistics(renderer, dt);
    if (gData.HasProgramFlag(ProgramFlag::KeepMessages)) DrawMessages(renderer);
}

// ---- Statistics

static void DrawBorder(Renderer_Z& renderer, f32 w, f32 h) {
    // The sides fit between the top and bottom bars. The colour is half transparent, so
    // overlapping corners would look darker.
    constexpr f32 Depth = 0.1f;
    renderer.DrawQuad({0, 0}, {w, BorderWidth}, SlowBorder, Depth);
    renderer.DrawQuad({w - BorderWidth, BorderWidth}, {w, h - BorderWidth}, SlowBorder, Depth);
    renderer.DrawQuad({0, h - BorderWidth}, {w, h}, SlowBorder, Depth);
    renderer.DrawQuad({0, BorderWidth}, {BorderWidth, h - BorderWidth}, SlowBorder, Depth);
}

void RendererOverlay_Z::DrawStatistics(Renderer_Z& renderer, f32 dt) {
    s32 width, height;
    renderer.GetSize(width, height);
    const f32 right = f32(width), bottom = f32(height);
    // 60 or 50, halved when a frame lasts two retraces. At 30, the border appears below 29.
    const f32 fullRate = renderer.GetFreq() / (gData.HasGameFlag(GameFlag::TwoRetraces) ? 2.0f : 1.0f);
    if (smoothedRate < fullRate - SlowBy) DrawBorder(renderer, right, bottom);

    const bool showsPeaks = phase < 0;
    phase += showsPeaks ? -dt : dt;
    untilRefresh -= dt;
    // Starts at 0, so the first call builds the lines before they are drawn.
    if (untilRefresh <= 0) {
        untilRefresh = RefreshTime;
        BuildLines(showsPeaks);
    }

    // The statistics are two columns of text, each in front of a box. The first line of a column is at the bottom.
    constexpr f32 Near = Renderer_Z::DefaultNear, Behind = Near + 0.001f;
    const auto draw = [&](s32 from, s32 to, f32 x) {
        for (s32 i = from; i < to; ++i)
            renderer.DrawString({x, bottom - 24 - LineHeight * f32(i - from)}, lines[i], Text, Near, 1);
    };
    draw(Time, Matrices, right - 226);
    // The boxes are drawn after the text, and their greater depth keeps them behind it. Six lines
    // start 24 to 64 pixels above the bottom, so this box reaches up to 68.
    renderer.DrawQuad({right - 230, bottom - 68}, {right - 6, bottom - 12}, Backdrop, Behind);
    draw(Matrices, NbLines, right - 376);
    renderer.DrawQuad({right - 380, bottom - 52}, {right - 228, bottom - 12}, showsPeaks ? PeakBackdrop : Backdrop,
                      Behind);
    // Changes sides with a tiny value instead of 0, because the sign tells what is shown: 0 would
    // count as current use, and the peaks would never appear.
    if (Abs(phase) > PhaseTime) phase = showsPeaks ? 0.000001f : -0.000001f;
}

void RendererOverlay_Z::BuildLines(bool peaks) {
    const u32 seconds = TruncToU32(gData.Time);
    lines[Time].Sprintf("Time: %2dh%02dm%02ds", seconds / 3600 % 3600, seconds / 60 % 60, seconds % 60);
    lines[Rate].Sprintf("Fps: %.1f (%.2fms) %s", smoothedRate, 1000 / smoothedRate,
                        gData.MainRdr->IsEffectFlag(EffectFlag::VSync) ? "Vsynced" : "");
    lines[Fragments].Sprintf("Fragments: %d", MemManager.GetFragments());
    const auto memory = [this](Line line, const char* title, u32 bytes) {
        // Whole tenths avoid floats: 1572864 bytes give 15, shown as 1.5. The product needs 64
        // bits, as ten times a large size overflows a u32.
        const u32 tenths = u32(u64(bytes) * 10 / 0x100000);
        lines[line].Sprintf("%s: %d.%d Mo", title, tenths / 10, tenths % 10);
    };
    memory(LargestBlock, "Largest Block", MemManager.GetLargestFree());
    memory(FreeMemory, "Free Mem", MemManager.GetFreeMem());
    lines[Tracks].StrCpy(gData.SoundMgr->GetUsedTrackString());

    const auto cache = [&](Line line, const char* title, const CacheState_Z& state) {
        // The total is the same in both phases; only the first number changes.
        lines[line].Sprintf("%s: %d/%d", title, peaks ? state.peak : state.used, state.total);
    };
    CacheState_Z matrices;
    gData.MatrixBuffer->GetState(matrices);
    cache(Matrices, "Mat", matrices);
    cache(LightC1, "LightC1", lightC1);
    cache(LightC2, "LightC2", lightC2);
    cache(PatchCD, "PatchCD", patchCD);
}

// ---- Messages

void RendererOverlay_Z::DrawMessages(Renderer_Z& renderer) {
    constexpr s32 MaxLines = 20, MaxLength = 63;
    constexpr f32 Left = 10, Top = 100, MessageHeight = 10;
    const bool waits = gData.Cons->IsFlagEnable(ConsoleFlag::Wait);
    const Color color = {0.4f, waits ? 0 : 0.4f, waits ? 0 : 0.4f, 1};

    // The newest line is at the bottom.
    const char* text = gData.Cons->GetMessageBuffer();
    const auto isBreak = [](char c) { return c == '\n' || c == '\r'; };
    size_t end = text ? std::strlen(text) : 0;
    // Walks backwards from the end of the buffer, one line per turn. In "a\nb\n" it finds "b",
    // then "a". Neighbouring breaks count as one, so empty lines take up no rows.
    for (s32 i = 0; i < MaxLines && end > 0;) {
        while (end > 0 && isBreak(text[end - 1])) --end;
        size_t start = end;
        while (start > 0 && !isBreak(text[start - 1])) --start;
        // Nothing but breaks was left.
        if (start == end) break;
        String_Z<MaxLength + 1> line;
        // The line has no terminator of its own within the buffer, so the precision ends it, after
        // 63 characters at most.
        line.Sprintf("%.*s", s32(Min<size_t>(end - start, MaxLength)), text + start);
        // The newest line lands at y 300, the twentieth at 110.
        renderer.DrawString({Left, Top + MessageHeight * f32(MaxLines - i)}, line, color, 0.1f, 1);
        end = start;
        ++i;
    }
}
