// The information for developers that is drawn over the scene.
#include "Console_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"
#include "World.h"
#include <gmock/gmock.h>
#include <string>

namespace {

using testing::Contains;
using testing::Not;
using testing::StartsWith;

// Notes what would be drawn. Half transparent quads with full red count as borders, and all others
// as backdrops. Each text is kept behind its height in whole pixels, as in "448 Fps: 30.0".
struct NotingRenderer : Renderer_Z {
    void DrawQuad(const Vec2f&, const Vec2f&, const Color& color, f32) override {
        (color.r == 1 && color.a == 0.5f ? borders : backdrops)++;
    }
    void DrawString(const Vec2f& at, const char* text, const Color&, f32, f32) override {
        lines.push_back(std::to_string(int(at.y)) + " " + text);
    }
    s32 borders = 0, backdrops = 0;
    std::vector<std::string> lines;
};

struct Overlay : testing::Test {
    Overlay() {
        renderer.Init(640, 480);
        gData.MainRdr = &renderer;
        gData.SoundMgr = &sounds;
    }
    // Lines and borders are cleared before each frame, so afterwards they describe the last frame
    // only.
    void Run(f32 seconds, f32 dt) {
        for (f32 t = 0; t < seconds; t += dt) {
            renderer.lines.clear();
            renderer.borders = 0;
            renderer.Draw(Renderer_Z::FullScreen, dt);
        }
    }
    // Declared first, so it exists before the sounds and the renderer and is destroyed after them.
    World world;
    SoundManager_Z sounds;
    NotingRenderer renderer;
};

TEST_F(Overlay, ARedBorderMarksASlowFrameRate) {
    gData.ProgramFlags = ProgramFlag::DisplayFps;
    Run(3, 1 / 60.0f);
    EXPECT_EQ(renderer.borders, 0);
    Run(3, 1 / 30.0f);
    // One quad for each side of the screen.
    EXPECT_EQ(renderer.borders, 4);
    EXPECT_THAT(renderer.lines, Contains(StartsWith("448 Fps: 30.0 (33.3")));
    // With two retraces a picture, 60 / 2 = 30 is the full rate. At 50 Hz it is 25.
    gData.GameFlags |= GameFlag::TwoRetraces;
    Run(0.1f, 1 / 30.0f);
    EXPECT_EQ(renderer.borders, 0) << "as fast as it is meant to be";
    gData.GameFlags |= GameFlag::Timing50Hz;
    Run(5, 1 / 25.0f);
    EXPECT_EQ(renderer.borders, 0) << "on a television of 50 Hz";
}

TEST_F(Overlay, UsedAndPeakCountsTakeTurns) {
    gData.ProgramFlags = ProgramFlag::DisplayFps;
    std::vector<u16> ids;
    for (s32 i = 0; i < 100; ++i) ids.push_back(gData.MatrixBuffer->GetNewMatrix());
    CacheState_Z state;
    // Read while all 100 matrices are taken. Once they are removed, the used count falls below
    // this peak.
    gData.MatrixBuffer->GetState(state);
    for (u16 id : ids) gData.MatrixBuffer->RemoveMatrix(id);
    const std::string peak = "456 Mat: " + std::to_string(state.peak) + "/";
    // The display changes about once a second: used counts after 0.5 seconds, the peak after 1.5,
    // and used counts again after 2.5.
    Run(0.5f, 1 / 60.0f);
    EXPECT_THAT(renderer.lines, Not(Contains(StartsWith(peak))));
    Run(1, 1 / 60.0f);
    EXPECT_THAT(renderer.lines, Contains(StartsWith(peak)));
    Run(1, 1 / 60.0f);
    EXPECT_THAT(renderer.lines, Not(Contains(StartsWith(peak))));
}

struct LongMemory : Console_Z {
    explicit LongMemory(char* text) { messages = text; }
    // The text belongs to the test, so the pointer is cleared before the base class is destroyed.
    ~LongMemory() override { messages = nullptr; }
};

TEST_F(Overlay, NewMessagesAreShownBelowOlderOnes) {
    std::string text;
    for (s32 i = 0; i < 30; ++i) text += "message " + std::to_string(i) + "\r\n";
    text.append(80, '!') += "\r\n\r\n";
    LongMemory console(text.data());
    Console_Z* plain = std::exchange(gData.Cons, &console);
    gData.ProgramFlags = ProgramFlag::KeepMessages;
    Run(0.01f, 1 / 60.0f);
    gData.Cons = plain;
    // Of the 31 messages the newest 20 fit, 10 pixels apart from 300 up to 110. The long one is
    // cut to 63 characters, and the empty line at the end isn't shown.
    ASSERT_EQ(renderer.lines.size(), 20u);
    EXPECT_EQ(renderer.lines[0], "300 " + std::string(63, '!'));
    EXPECT_EQ(renderer.lines[1], "290 message 29");
    EXPECT_EQ(renderer.lines[19], "110 message 11");
}

} // namespace
