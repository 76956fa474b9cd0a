/*
 * Builds a small level around the real renderer and turns each frame into a picture that a test
 * can read. The world comes first, because its heap must exist before the renderer's managers and
 * the level's objects are created. Blocks and actors hang on nodes, and the renderer calls their
 * Draw while Stage::Draw runs. Blocks find their lamps through one static pointer, which the
 * constructor sets to the newest stage.
 */
#include "Stage.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "GCParticlesManager_Z.h"
#include "Globals_Z.h"
#include "SurfaceCache_Z.h"
#include "TextureManager_Z.h"
#include "clock.h"
#include "host_settings.h"
#include <cstdlib>
#include <gtest/gtest.h>

static Stage* stage = nullptr;

Block::Block(const Color& color) : color(color) {
    // A corner lies √3, about 1.73, from the centre, so this sphere just encloses the cube.
    sphere = {VEC3F_NULL, 1.75f};
    flags = ObjectFlag::Draws;
    paint.SetEmissive(VEC3F_NULL);
}

void Block::Draw(DrawInfo_Z& info, ObjectDatas_Z*) {
    // The vector gets its full size at once, because chosenOmnis receives pointers into it that
    // growing would break. Every lamp counts for every block, however far away it is.
    std::vector<OmniStruct_Z> omnis(stage->lamps.size());
    info.chosenOmnis.Empty();
    for (size_t i = 0; i < omnis.size(); ++i) {
        omnis[i].source = &stage->lamps[i];
        info.chosenOmnis.Add(&omnis[i]);
    }

    GCRenderer_Z& renderer = GetGCRenderer();
    renderer.SetLocal2Cam(info.localToCamera);
    renderer.SetLights(info, color);
    renderer.SetRenderContext(RenderContext::LitMesh);
    renderer.SetMaterial(&paint, GXChannelID::Lit);

    static constexpr s8 Normals[6][3] = {{64, 0, 0}, {-64, 0, 0}, {0, 64, 0}, {0, -64, 0}, {0, 0, 64}, {0, 0, -64}};
    bindArray(GXAttribute::Normal, Normals, sizeof *Normals, std::size(Normals));
    describeVertex({.position = GXSource::Direct, .normal = GXSource::Index8});
    begin(GXPrimitive::Quads, VertexFormat::Patch, 24);
    // Sides go in the order of Normals: +x, -x, +y, -y, +z, -z. Side 3 has axis 1 and points to
    // -1, so it lies at y = -1. Swapping a and b on negative sides keeps the winding the same when
    // seen from outside; otherwise one side of each pair would face inwards. Six sides of four
    // corners make the 24 vertices that begin announces.
    for (s32 side = 0; side < 6; ++side) {
        const s32 axis = side / 2;
        const f32 outwards = side % 2 ? -1.0f : 1.0f;
        constexpr f32 Corners[4][2] = {{-1, 1}, {1, 1}, {1, -1}, {-1, -1}};
        for (const auto& [a, b] : Corners) {
            f32 p[3];
            p[axis] = outwards;
            p[(axis + 1) % 3] = outwards > 0 ? a : b;
            p[(axis + 2) % 3] = outwards > 0 ? b : a;
            vertexF32(p[0], p[1], p[2]);
            vertexIndex8(u8(side));
        }
    }
    end();
}

Actor::Actor(std::function<void(DrawInfo_Z&)> act) : act(std::move(act)) {
    sphere = {VEC3F_NULL, 1};
    flags = ObjectFlag::Draws;
}

void Actor::Draw(DrawInfo_Z& info, ObjectDatas_Z*) {
    hasActed = true;
    act(info);
}

static GCRenderer_Z& StartRenderer() {
    hostSettings().headless = true;
    startClock(ClockMode::Virtual, 50);
    auto* renderer = new GCRenderer_Z;
    gData.MainRdr = renderer;
    gData.TextureMgr = new TextureManager_Z;
    gData.GCParticlesMgr = new GCParticlesManager_Z;
    gData.SurfaceCache = new SurfaceCache_Z;
    gData.SurfaceCache->Reset();
    EXPECT_TRUE(renderer->Init(s32(FrameWidth), s32(FrameHeight)));
    renderer->InitViewport(1);
    renderer->DisableEffectFlag(EffectFlag::Bloom); // so that a colour stays as a test has painted it
    // The first frames don't show deferred draws.
    for (s32 i = 0; i < 2; ++i) {
        renderer->BeginRender();
        renderer->EndRender(0);
    }
    return *renderer;
}

// `before` is declared ahead of `renderer`, so it saves the old pointer before StartRenderer
// replaces it.
HeadlessRenderer::HeadlessRenderer() : before(gData.MainRdr), renderer(StartRenderer()) {}

HeadlessRenderer::~HeadlessRenderer() {
    // Shuts down while the managers still exist, then deletes the renderer through gData.MainRdr,
    // which points to the same object.
    renderer.Shut();
    delete gData.MainRdr;
    gData.MainRdr = before;
    delete std::exchange(gData.SurfaceCache, nullptr);
    delete gData.TextureMgr;
    gData.TextureMgr = nullptr;
    delete std::exchange(gData.GCParticlesMgr, nullptr);
}

Stage::Stage(u32 heapSize)
    : world(heapSize), level(*world.Enter(new World_Z, "LEVEL").Get()), sun(*world.Enter(new LightData_Z, "SUN").Get()),
      fog(*world.Enter(new HFogData_Z, "FOG").Get()) {
    stage = this;
    // Points towards the sun, against the way its light travels. Its length is 1: 0.36 + 0.64.
    sun.Values.Direction = Vec3f(0, 0.6f, -0.8f);
    level.SetFog(HFogData_ZHdl(fog.GetHandle()));
    // The copy also clears the frame buffer, so nothing drawn earlier stays in it.
    GXCopyDisp(this, true);
    // 4 x 4 texels of two bytes each make 32 bytes. They are static because the texture object
    // keeps a pointer to them.
    static constexpr u8 Texels[32] = {255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255,
                                      255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255, 255};
    GXInitTexObj(white, Texels, 4, 4, GXTexFmt::RGB565, GXTexWrapMode::Clamp, GXTexWrapMode::Clamp);
}

Stage::~Stage() { releaseTexture(white); }

Block& Stage::AddBlock(const char* name, const Vec3f& place, const Color& color) {
    Block& block = *world.Enter(new Block(color), (std::string(name) + "_BLOCK").c_str()).Get();
    Place(name, place, block);
    return block;
}

void Stage::WhenDrawing(const char* name, std::function<void(DrawInfo_Z&)> act) {
    actors.push_back(world.Enter(new Actor(std::move(act)), (std::string(name) + "_ACTOR").c_str()).Get());
    Place(name, VEC3F_NULL, *actors.back());
}

Node_Z& Stage::Place(const char* name, const Vec3f& place, Object_Z& object) {
    Node_Z& node = world.AddNode(name, nullptr, place);
    node.SetObject(&object);
    node.SetLight(&sun);
    node.SetHFog(&fog);
    // Draw expects every actor to act, even one whose node is out of the camera's sight.
    level.NoFrustrumClipping(Node_ZHdl(node.GetHandle()));
    return node;
}

Omni_Z& Stage::AddLamp(const char* name, const Vec3f& place, const Vec3f& direction) {
    Omni_Z& omni = *world.Enter(new Omni_Z, (std::string(name) + "_OMNI").c_str()).Get();
    OmniFrust_Z lamp;
    // The place is copied, so moving the node later doesn't change this position. The omni is held
    // by pointer, so a test can still change it through the returned reference.
    lamp.position = place;
    lamp.direction = direction;
    lamp.node = &world.AddNode(name, nullptr, place);
    lamp.omni = &omni;
    lamps.push_back(lamp);
    return omni;
}

void Stage::Look(const Vec3f& from, const Vec3f& to, s32 index) {
    // A reference into the array, so that the first call for a viewport stores its new camera node
    // and later calls only move it. The index must be below NbViewports.
    Node_Z*& node = cameras[index];
    if (!node) {
        const std::string name = "CAMERA" + std::to_string(index);
        node = &world.AddNode(name.c_str());
        node->SetObject(world.Enter(new Camera_Z, (name + "_LENS").c_str()).Get());
        renderer.GetViewport(index).SetCamera(Node_ZHdl(node->GetHandle()));
        renderer.GetViewport(index).SetWorld(World_ZHdl(level.GetHandle()));
    }
    node->SetTranslation(from);
    node->Changed();
    renderer.GetViewport(index).GetCameraObject()->SetTarget(to);
}

// The world runs before the frustums are updated, so that they follow cameras that moved in this
// frame. The flags of all actors are cleared just before drawing and checked right after it; with
// several viewports, one call is enough to pass.
Picture Stage::Draw() {
    constexpr f32 Step = 1 / 60.0f;
    renderer.BeginRender();
    world.Run(1, Step);
    for (s32 i = 0; i < Renderer_Z::NbViewports; ++i) renderer.GetViewport(i).UpdateFrustrum();
    GXLoadTexObj(white, GXTexMapID::Map0);
    for (Actor* actor : actors) actor->hasActed = false;
    // The qualified name calls the base class's Draw, without virtual dispatch.
    renderer.Renderer_Z::Draw(Step);
    for (const Actor* actor : actors) EXPECT_TRUE(actor->hasActed) << actor->GetDebugName() << " was not drawn";
    const Picture picture = readFrame();
    renderer.EndRender(Step);
    gData.SurfaceCache->Update();
    if (const char* folder = std::getenv("PICTURES")) {
        // Needs a running test, whose name starts the file name: the first two pictures of a test
        // "Lamp" become Lamp1.png and Lamp2.png. Each stage counts from 1, so a second stage in
        // the same test writes over them.
        const std::string test = testing::UnitTest::GetInstance()->current_test_info()->name();
        writePng(picture, std::filesystem::path(folder) / (test + std::to_string(++nbPictures) + ".png"));
    }
    return picture;
}
