/// A level with one camera for each viewport, drawn by the real renderer without a display. A test places blocks in it,
/// which are drawn like meshes, and reads back the picture.
///
///     Stage stage;
///     stage.AddBlock("CRATE", {0, 0, 5}, {1, 0, 0, 1});
///     stage.Look({0, 0, 0}, {0, 0, 1});
///     const Picture picture = stage.Draw();
#pragma once

#include "GCRenderer_Z.h"
#include "HFog_Z.h"
#include "Light_Z.h"
#include "Material_Z.h"
#include "OmniStruct_Z.h"
#include "Omni_Z.h"
#include "World.h"
#include "World_Z.h"
#include "video_output.h"
#include <functional>
#include <vector>

/// A cube, two units long on each side. Full light shows it in its colour.
class Block : public Object_Z {
public:
    explicit Block(const Color& color);
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;

    Color color;
    Material_Z paint;
};

/// Draws whatever a test wants to be drawn.
class Actor : public Object_Z {
public:
    explicit Actor(std::function<void(DrawInfo_Z&)> act);
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;

    bool hasActed = false;

private:
    std::function<void(DrawInfo_Z&)> act;
};

/// Runs the real renderer without a display, for as long as this object exists.
class HeadlessRenderer {
public:
    HeadlessRenderer();
    ~HeadlessRenderer();

private:
    Renderer_Z* const before;

public:
    GCRenderer_Z& renderer;
};

class Stage {
public:
    explicit Stage(u32 heapSize = TestHeap::DefaultSize);
    ~Stage();

    Block& AddBlock(const char* name, const Vec3f& place, const Color& color);
    /// Calls `act` while the world is drawn, once for each viewport. A Draw that doesn't call it fails the test.
    void WhenDrawing(const char* name, std::function<void(DrawInfo_Z&)> act);
    /// Adds a node that shows the object, lit by the sun.
    Node_Z& Place(const char* name, const Vec3f& place, Object_Z& object);
    /// Adds a point light for all blocks. `direction` matters only if the test makes it a spot light
    /// (ObjectFlag::Spot).
    Omni_Z& AddLamp(const char* name, const Vec3f& place, const Vec3f& direction = VEC3F_FRONT);
    /// Points the camera of a viewport.
    void Look(const Vec3f& from, const Vec3f& to, s32 viewport = 0);
    /// Runs a frame, and answers its picture as it was drawn, before it is sent to the screen. The picture is also
    /// written into the folder that the environment variable PICTURES names, if there is one.
    Picture Draw();

    World world;
    HeadlessRenderer screen;
    GCRenderer_Z& renderer = screen.renderer;
    World_Z& level;
    LightData_Z& sun; ///< shines on every block, from above and along +z
    HFogData_Z& fog;  ///< not active until a test says so

private:
    friend class Block;
    std::vector<OmniFrust_Z> lamps;
    std::vector<Actor*> actors;
    Node_Z* cameras[Renderer_Z::NbViewports] = {};
    GXTexObj white;
    s32 nbPictures = 0;
};
