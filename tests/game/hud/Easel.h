/// The sample's font and pictures, a HUD of the test's own, and a renderer that only records the quads that it should
/// draw.
#pragma once

#include "BaseInGameDatas_G.h"
#include "GlobalInGameDatas_G.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include <functional>
#include <gmock/gmock.h>

struct DrawnQuad {
    HudRect rect; ///< two opposite corners of the quad
    HudRect texture;
    Vec3f firstColor, lastColor;
    f32 alpha;
    const Material_Z* material;
};
using DrawnQuads = std::vector<DrawnQuad>;

class QuadRecorder : public Renderer_Z {
public:
    void Draw2DQuad(const Vec2f& min, const Vec2f& max, const Vec2f& uv0, const Vec2f& uv1, const Color& top,
                    const Color& bottom, f32) override {
        quads.push_back({{min.x, min.y, max.x, max.y},
                         {uv0.x, uv0.y, uv1.x, uv1.y},
                         Vec3f(top),
                         Vec3f(bottom),
                         top.a,
                         activeMaterial});
    }
    // Reduces the quad to its first and last corners and hands them to the other overload, so both
    // kinds of call end up in `quads` in drawing order. Points 1 and 2 and their colors are
    // dropped, and `alpha` travels in the first color, the only one whose alpha is recorded.
    void Draw2DQuad(const Vec2f (&points)[4], const Vec3f (&colors)[4], const Vec2f (&uv)[4], f32 depth,
                    f32 alpha) override {
        Draw2DQuad(points[0], points[3], uv[0], uv[3], {colors[0].x, colors[0].y, colors[0].z, alpha}, Color(colors[3]),
                   depth);
    }
    DrawnQuads quads;
};

class Easel : public testing::Test {
protected:
    Easel() {
        EXPECT_TRUE(play.Until([] { return Hud() != nullptr; }));
        hud.Init();
    }

    /// The quads that `draw` draws on a screen of 640 x 480.
    static DrawnQuads Record(const std::function<void()>& draw) {
        QuadRecorder recorder;
        recorder.SetSize(640, 480);
        recorder.SetActiveViewport(Renderer_Z::FullScreen);
        // Code called by `draw` that goes through gData.MainRdr reaches the recorder instead of
        // the real renderer, which is put back as soon as `draw` returns.
        Renderer_Z* const real = std::exchange(gData.MainRdr, &recorder);
        draw();
        gData.MainRdr = real;
        return recorder.quads;
    }

    // Members are built in the order of their declaration, and `play` needs the path of `disc`, so
    // the disc must stay first.
    SampleDisc disc{SampleDisc::EndingIn("")};
    Play play{disc.path};
    BaseInGameDatas_G hud;
};

inline void PrintTo(const HudRect& rect, std::ostream* out) {
    *out << rect.xMin << ' ' << rect.yMin << " to " << rect.xMax << ' ' << rect.yMax;
}

MATCHER_P4(IsRect, xMin, yMin, xMax, yMax, "") {
    // The tolerance applies to one edge at a time: 10.001 passes for 10, but 10.003 doesn't.
    const auto near = [](f32 a, f32 b) { return Abs(a - b) < 0.002f; };
    return near(arg.xMin, f32(xMin)) && near(arg.yMin, f32(yMin)) && near(arg.xMax, f32(xMax)) &&
           near(arg.yMax, f32(yMax));
}
