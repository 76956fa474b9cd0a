/*
 * Draws single, nearly motionless particles on a stage and judges them by the pixels of the
 * picture. Each test first points the camera, then adds effects with a material of their own, and
 * either measures the bright area or reads the pixel in the centre. Effects stay on the stage
 * after their Effect object is gone, so later pictures in the same test still contain them.
 */
#include "Effect.h"
#include "MaterialWriter.h"
#include "Stage.h"

using namespace EmitterFlag;

namespace {

struct DrawnParticles : testing::Test {
    /// Adds an effect with one particle that hardly moves.
    Effect Add(const char* name, const Vec3f& place, SprayWriter spray, const MaterialWriter& look = {}) {
        spray.material = std::string(name) + "_LOOK";
        BaseObject_Z& material =
            *gData.ClassMgr->NewResource(Name_Z("Material_Z"), Name_Z(spray.material.c_str())).Get();
        LoadRecord(material, look);
        material.EndLoad();
        // The speed is scaled down instead of set to zero, so the particle keeps a direction of
        // motion, which AlongMotion needs: 100 becomes 0.1.
        spray.maxParticles = 1, spray.speed *= 0.001f, spray.flags |= Burst;
        Effect effect(stage.world, name, {{spray}}, place);
        effect.agent.Replay();
        stage.level.NoFrustrumClipping(Node_ZHdl(effect.node.GetHandle()));
        return effect;
    }
    /// The size of the bright part of the picture, in pixels.
    Vec2f DrawnSize() {
        const Picture picture = stage.Draw();
        // The box starts inside out. If no pixel is bright enough, the difference is -1001 and the
        // last line turns it into zero.
        Vec2f min = {1000, 1000}, max = {-1, -1};
        for (u32 y = 0; y < picture.height; ++y)
            for (u32 x = 0; x < picture.width; ++x)
                if (const Vec2f at = {f32(x), f32(y)}; picture.At(x, y)[0] > 50) min = Min(min, at), max = Max(max, at);
        return Max(max - min, VEC2F_NULL);
    }

    Stage stage;
};

} // namespace

TEST_F(DrawnParticles, AreTurnedAsTheirEmitterSays) {
    constexpr f32 Quarter = 1.5707964f;
    // A standing particle one unit high shrinks to cos 30° = 0.866. A flat one is foreshortened by
    // sin 30° = 0.5, so a depth of 2 looks like 1 and a depth of 1 like 0.5.
    const struct {
        const char* name;
        SprayWriter spray;
        Vec2f shown; ///< its size in units, seen from 30 degrees above
    } Cases[] = {
        {"FACING", {}, {2, 1}},
        {"TURNED", {.spin = Quarter * 60}, {1, 2}},
        {"UPRIGHT", {.flags = Upright}, {2, 0.866f}},
        {"FLAT", {.flags = Flat}, {1, 1}},
        {"ALONG", {.a = Quarter, .c = Quarter, .flags = Flat | AlongMotion}, {2, 0.5f}},
    };
    // The distance is the root of 10² + 17.32², which is 20, the factor used below to turn pixels
    // into units.
    stage.Look({0, 10, -17.32f}, VEC3F_NULL);
    for (auto [name, spray, shown] : Cases) {
        spray.width = 2, spray.speed = 100;
        const Effect effect = Add(name, VEC3F_NULL, spray, {.opacity = 0.9f});
        const Vec2f size = DrawnSize();
        const Viewport_Z& viewport = stage.renderer.GetViewport(0);
        EXPECT_NEAR(size.x * 20 / viewport.GetHSize(), shown.x, 0.1) << name;
        EXPECT_NEAR(size.y * 20 / viewport.GetVSize(), shown.y, 0.1) << name;
        // Without this, the particle would also be in the next picture and widen the box measured
        // there.
        effect.node.Hide(false);
    }
}

TEST_F(DrawnParticles, AreSortedAmongTransparentThingsAndHiddenBySolidOnes) {
    stage.Look(VEC3F_NULL, VEC3F_FRONT);
    // The near particle is added first, so drawing in the order of adding would be wrong. Blended
    // last it gives a red of 0.25 * 255 = 64; under the far one only a tenth of that would remain.
    Add("NEAR", {0, 0, 4}, {.colorCurve = {{0, {255, 0, 0}}}}, {.opacity = 0.25f});
    Add("FAR", {0, 0, 6}, {.colorCurve = {{0, {0, 0, 255}}}}, {.opacity = 0.9f});
    Add("BEHIND", {0, 0, -2}, {});
    Picture picture = stage.Draw();
    EXPECT_GT(picture.At(320, 240)[0], 50) << "drawn last, the far one would cover it";
    EXPECT_GT(picture.At(320, 240)[2], 50);
    EXPECT_LT(picture.At(320, 240)[1], 10);

    Add("SOLID", {0, 0, 3}, {.colorCurve = {{0, {0, 255, 0}}}});
    picture = stage.Draw();
    EXPECT_GT(picture.At(320, 240)[1], 240);
    EXPECT_LT(picture.At(320, 240)[0], 10);
}

TEST_F(DrawnParticles, AllocateNothingInASteadyFrameAndRebuildLostLists) {
    stage.Look({0, 0, -5}, VEC3F_NULL);
    Add("DOT", VEC3F_NULL, {}, {.opacity = 0.9f});
    const f32 width = DrawnSize().x;
    // The count is taken after a first picture, because that one may still allocate what later
    // frames reuse.
    const s32 allocations = MemManager.GetFrameNbAlloc();
    stage.Draw();
    EXPECT_EQ(MemManager.GetFrameNbAlloc(), allocations);

    gData.GCParticlesMgr->Update(3);
    gData.Minimize();
    // A visible width is required first, or two empty pictures would pass as equal.
    EXPECT_GT(width, 50);
    EXPECT_NEAR(DrawnSize().x, width, 1);
}
