/*
 * Checks how a material's settings become its render flags, its texture matrix and its per-frame
 * behaviour, and how animations change a material over time. The fixtures make objects by class
 * name, fill them from in-memory records and finish them with EndLoad before a test looks at them.
 * Animation tests build on the material fixture: they bind a fresh material to an animation, start
 * it, then move its time and read the results back from the material. The World in the fixture is
 * set up before the tests reach for the managers in gData.
 */
#include "MaterialManager_Z.h"
#include "MaterialWriter.h"
#include "Records.h"
#include "WaterHeightMap_Z.h"
#include "World.h"

namespace {

struct Materials : testing::Test {
    World world;

    // The cast is unchecked, so T must be the class that cls names. EndLoad comes after the record
    // has been read, and the object is handed out only when both are done.
    template <class T>
    T& Make(const char* cls, const char* name, const ByteWriter& record) {
        T& object = *static_cast<T*>(world.Create(cls, name).Get());
        LoadRecord(object, record);
        object.EndLoad();
        return object;
    }
    Material_Z& Plain(const MaterialWriter& record = {}) { return Make<Material_Z>("Material_Z", "FLOOR", record); }
    Bitmap_ZHdl Picture(BitmapTransp_Z transparency) {
        Bitmap_ZHdl picture(world.Create("Bitmap_Z", "PLANKS"));
        picture.Get()->SetTransp(transparency);
        return picture;
    }
};

TEST_F(Materials, OpacityFlagsAndPictureDecideHowAMaterialIsBlended) {
    struct Case {
        f32 opacity;
        u32 flags;
        BitmapTransp_Z picture;
        u32 expected;
    };
    using enum BitmapTransp_Z;
    // Blending wins over the alpha test: a cut-out picture at opacity 0.99 is blended, and only at
    // full opacity is it alpha tested. Add and Subtract ask for blending even when opacity is 1.
    for (const Case& c :
         {Case{1, 0, Opaque, 0}, Case{0.99f, 0, CutOut, RenderFlag::Blend}, Case{1, 0, CutOut, RenderFlag::AlphaTest},
          Case{1, 0, Blended, RenderFlag::Blend}, Case{1, RenderFlag::Add, Opaque, RenderFlag::Blend},
          Case{1, RenderFlag::Subtract, CutOut, RenderFlag::Blend}}) {
        Material_Z& material = Plain({.opacity = c.opacity, .renderFlags = c.flags});
        material.SetBitmap(Picture(c.picture));
        // The mask drops the Add and Subtract bits, which stay in the flags and would spoil the
        // comparison.
        EXPECT_EQ(material.GetRdrFlag() & (RenderFlag::Blend | RenderFlag::AlphaTest), c.expected);
    }
}

TEST_F(Materials, TheTextureTurnsAndGrowsAboutItsMiddle) {
    constexpr f32 QuarterTurn = 1.5708f;
    Material_Z& material = Plain({.rotation = QuarterTurn, .offset = {0.25f, 0}, .scale = {2, 3}});
    material.UpdateTMatrix();
    const Vec3f(&m)[3] = material.GetTMatrix();
    // The middle (0.5, 0.5) only moves by the offset, to (0.75, 0.5). One step along x from there
    // ends 3 lower in y, and one step along y ends 2 further in x. So the turn comes first and the
    // scale applies to the turned axes; the other order would swap the 2 and the 3.
    const struct {
        Vec2f from, to;
    } Cases[] = {{{0.5f, 0.5f}, {0.75f, 0.5f}}, {{1.5f, 0.5f}, {0.75f, -2.5f}}, {{0.5f, 1.5f}, {2.75f, 0.5f}}};
    for (const auto& [from, to] : Cases) {
        const Vec3f moved = m[0] * from.x + m[1] * from.y + m[2];
        EXPECT_NEAR(moved.x, to.x, 0.01f);
        EXPECT_NEAR(moved.y, to.y, 0.01f);
    }
}

struct Waves : MaterialUser_Z {
    // Static, since the manager makes the users through a plain function and the test never holds
    // them.
    static inline int living = 0, updates = 0;
    Waves() { ++living; }
    ~Waves() override { --living; }
    void Update(Material_Z*) override { ++updates; }
    static MaterialUser_Z* Create() { return new Waves; }
};

TEST_F(Materials, AMaterialHasTheUserOfItsCodeUntilItGetsAnotherCode) {
    constexpr u32 Code = 20, Other = 21;
    // Registered before the material is loaded, because the user already exists when loading ends.
    gData.MaterialMgr->RegisterMaterialUser(Code, Waves::Create);
    Material_Z& material = Plain({.renderFlags = Code});
    EXPECT_EQ(Waves::living, 1);
    // Code 0 doesn't count as another code, so the user survives Changed. Code 21, for which this
    // test registers nothing, removes it.
    material.SetCode(0);
    material.Changed();
    EXPECT_EQ(Waves::living, 1);
    material.SetCode(Other);
    material.Changed();
    EXPECT_EQ(Waves::living, 0);
}

TEST_F(Materials, WaterHasWavesThatJoinAtItsEdges) {
    gData.MainRdr = new Renderer_Z;
    Material_Z& water = Plain({.auxParams = {0, 0, 1, 0}, .params = {2, 0, 0, 0}, .renderFlags = MaterialCode::Waves});
    auto* waves = static_cast<WaterHeightMap_Z*>(water.GetUser());
    ASSERT_NE(waves, nullptr);
    waves->Update(&water);
    VertexBuffer_Z* shown = waves->GetVertexBuffer();
    // No frame passes between the two updates, so the second must leave the same buffer on show.
    waves->Update(&water);
    EXPECT_EQ(waves->GetVertexBuffer(), shown) << "the waves change only once a frame";

    constexpr s32 Side = WaterHeightMap_Z::Side;
    const auto* vertices = static_cast<const WaterHeightMap_Z::Vertex*>(shown->Lock(0, Side * Side * 16));
    // The vertices lie row by row, so row r, column c is at r * Side + c. The first and last row
    // must have equal heights, and the first and last column equal normals, or a seam would show
    // where copies of the water meet.
    for (s32 i = 0; i < Side; ++i) {
        EXPECT_EQ(vertices[i].height, vertices[(Side - 1) * Side + i].height);
        EXPECT_EQ(vertices[i * Side].normal.x, vertices[i * Side + Side - 1].normal.x);
    }
    EXPECT_NEAR(vertices[1 * Side + 2].height, 1.443f, 0.01f) << "on the crest of the swell";
    // The material lets go of its waves while the renderer still exists. The global is then
    // cleared so that it doesn't point to a deleted object.
    water.Clean();
    delete gData.MainRdr;
    gData.MainRdr = nullptr;
}

struct MaterialAnimations : Materials {
    Material_ZHdl material;
    // Each call makes a new material and replaces the handle in `material`, so after two calls it
    // refers to the second one. The material is set before the start, so that the animation has
    // something to act on.
    MaterialAnim_Z& Play(MaterialAnimWriter record) {
        material = Material_ZHdl(Plain().GetHandle());
        MaterialAnim_Z& animation = Make<MaterialAnim_Z>("MaterialAnim_Z", "DRIFT", record);
        animation.SetMaterial(material);
        animation.DoStart();
        return animation;
    }
};

TEST_F(MaterialAnimations, TracksMoveTheMaterialAndLoop) {
    MaterialAnim_Z& animation = Play({.duration = 2,
                                      .rotation = {{0, 0.5f}},
                                      .diffuse = {{0, {0, 0, 0}}, {2, {1, 0.5f, 0}}},
                                      .opacity = {{0, 1}, {1, 0.25f}},
                                      .params = {{0, {250, 1, 2, 3}}},
                                      .renderFlags = {{0, RenderFlag::Add}, {1, 0}}});
    // At time 1 of 2 the diffuse red is halfway from 0 to 1. Params.x is in hundredths, so 250
    // arrives as 2.5. The flag key at 1 has taken Add away, and Blend is there only because of the
    // opacity of 0.25.
    animation.Update(1);
    EXPECT_FLOAT_EQ(material.Get()->GetDiffuse().x, 0.5f);
    EXPECT_FLOAT_EQ(material.Get()->GetParams().x, 2.5f);
    EXPECT_EQ(material.Get()->GetRdrFlag(), RenderFlag::Blend) << "the material is a quarter opaque";
    EXPECT_NEAR(material.Get()->GetTMatrix()[0].x, std::cos(0.5f), 1e-3f);
    // 1 + 5.5 = 6.5, which is three rounds of 2 and 0.5 over.
    animation.Update(5.5f);
    EXPECT_FLOAT_EQ(animation.GetTime(), 0.5f);
    // 0.5 + 3.5 = 4 is a whole number of rounds. It counts as the end of a round, with red at 1,
    // and not as the start of the next, where red would be 0.
    animation.Update(3.5f);
    EXPECT_FLOAT_EQ(material.Get()->GetDiffuse().x, 1) << "at the end of a round";
}

TEST_F(MaterialAnimations, PicturesTakeTurns) {
    const BaseObject_ZHdl day = gData.ClassMgr->NewResource(Name_Z("Bitmap_Z"), Name_Z("DAY"));
    const BaseObject_ZHdl night = gData.ClassMgr->NewResource(Name_Z("Bitmap_Z"), Name_Z("NIGHT"));
    // Pictures don't mix: each key holds until the next one. FLOOR is the name of the material,
    // not of a bitmap, so that key leaves the material without a picture.
    MaterialAnim_Z& animation = Play({.duration = 4, .bitmap = {{0, "DAY"}, {2, "NIGHT"}, {3, "FLOOR"}}});
    animation.SetAnimTime(1);
    EXPECT_EQ(material.Get()->GetBitmap(0), day);
    animation.SetAnimTime(2.5f);
    EXPECT_EQ(material.Get()->GetBitmap(0), night);
    animation.SetAnimTime(3);
    EXPECT_TRUE(material.Get()->GetBitmap(0).IsNull()) << "that is no picture";
}

TEST_F(MaterialAnimations, AnAnimationThatPlaysOnceStopsAtItsEndAndMayStartAgain) {
    MaterialAnim_Z& animation = Play({.state = MaterialAnimFlag::Once, .duration = 2});
    // The time stops at the duration, 2, and the 0.5 beyond it is dropped.
    animation.Update(2.5f);
    EXPECT_FLOAT_EQ(animation.GetTime(), 2);
    EXPECT_FALSE(animation.HasState(MaterialAnimFlag::Playing));
    animation.DoStart();
    EXPECT_TRUE(animation.HasState(MaterialAnimFlag::Playing));
    EXPECT_FLOAT_EQ(animation.GetTime(), 0);

    MaterialAnim_Z& single = Play({.state = MaterialAnimFlag::Once | MaterialAnimFlag::NoRestart, .duration = 2});
    single.Update(2.5f);
    single.DoStart();
    EXPECT_FALSE(single.HasState(MaterialAnimFlag::Playing));
}

TEST_F(MaterialAnimations, AnAnimationWithoutLengthDoesNotHang) {
    // Wrapping the time by a length of 0 would never get it below the end, so the time has to stay
    // at 0.
    MaterialAnim_Z& animation = Play({.duration = 0});
    animation.Update(1);
    EXPECT_EQ(animation.GetTime(), 0);
}

TEST_F(MaterialAnimations, ACopyHasAMaterialOfItsOwn) {
    MaterialAnim_Z& animation = Play({.duration = 2, .opacity = {{0, 1}, {2, 0}}});
    MaterialAnim_Z& copy = *animation.Clone().Get();
    // Halfway from 1 to 0 the copy's material has opacity 0.5. The first material keeps 1, so
    // cloning the animation must clone its material too.
    copy.SetAnimTime(1);
    EXPECT_FLOAT_EQ(copy.GetMaterial().Get()->GetOpacity(), 0.5f);
    EXPECT_FLOAT_EQ(material.Get()->GetOpacity(), 1);
}

TEST_F(MaterialAnimations, TheManagerPlaysAnimationsThatNoOwnerDrives) {
    MaterialAnim_Z& own = Play({.state = MaterialAnimFlag::DrivenByOwner, .duration = 9});
    MaterialAnim_Z& free = Play({.state = 0, .duration = 9});
    // `free` is announced twice on purpose. Its time is 1 after the update, not 2, so it is listed
    // only once.
    for (MaterialAnim_Z* animation : {&own, &free, &free}) animation->AfterEndLoad();
    gData.MaterialMgr->Update(1);
    EXPECT_EQ(own.GetTime(), 0);
    EXPECT_EQ(free.GetTime(), 1);
    gData.MaterialMgr->SetPaused(true);
    gData.MaterialMgr->Update(1);
    EXPECT_EQ(free.GetTime(), 1);

    // Only the manager still refers to the animation `free`. That doesn't keep `Collect` from deleting it.
    const MaterialAnim_ZHdl found = gData.MaterialMgr->GetMaterialAnimFromMaterial(free.GetMaterial());
    EXPECT_EQ(found.Get(), &free);
    world.Collect();
    world.Collect();
    // Only the handle may be asked here, as the reference `free` no longer has an object behind
    // it.
    EXPECT_FALSE(found.IsValid());
}

} // namespace
