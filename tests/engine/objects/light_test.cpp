/*
 * Puts lights and fog on nodes of a small world and checks the values that reach the nodes' data
 * or the draw. `Lights` makes the objects and gives a node data of its own, into which an update
 * of the world then writes the object's values. `Omnis` adds point lights to the candidates in
 * `info`, from which SetOmnis, or SubOmnis for a part, chooses the few that light a box.
 */
#include "DrawInfo_Z.h"
#include "HFog_Z.h"
#include "LightWriter.h"
#include "Light_Z.h"
#include "MaterialAnim_Z.h"
#include "Omni_Z.h"
#include "Records.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"
#include "VectorMatchers.h"
#include "World.h"
#include <memory>

namespace {
constexpr f32 Quarter = 1.5707963f;

struct Lights : testing::Test {
    World world;
    Node_Z& room = world.AddNode("ROOM");
    DrawInfo_Z info;

    template <class T>
    T& Make(const char* cls, const char* name) {
        // Nothing checks that `cls` names the class T; a wrong pair gives a reference of the wrong
        // type.
        return *static_cast<T*>(world.Create(cls, name).Get());
    }
    /// Makes a node show a light or fog, with data of its own.
    template <class Data>
    Data& Show(Object_Z& object, const char* dataClass, Node_Z& node) {
        const Handle_Z<Data> data(world.Create(dataClass, "DATA"));
        node.SetObject(&object);
        node.SetObjectDatas(data);
        // Marks the node, so that the next Run writes the object's values into the new data.
        node.Changed();
        return *data.Get();
    }
};
} // namespace

// ---- Sunlight and fog

TEST_F(Lights, ALightWritesItsValuesForEveryNodeThatShowsIt) {
    Light_Z& sun = Make<Light_Z>("Light_Z", "SUN");
    LoadRecord(sun,
               LightWriter{.towards = {0, 2, 0}, .color = {1, 0.5f, 0.25f}, .intensity = 2, .position = {0, 0, 1}});
    Node_Z& east = world.AddNode("EAST", &room, {5, 0, 0});
    Node_Z& west = world.AddNode("WEST", &room, {-5, 0, 0});
    east.SetRotation(Quat(Quarter, VEC3F_RIGHT));
    const LightData_Z& eastern = Show<LightData_Z>(sun, "LightData_Z", east);
    const LightData_Z& western = Show<LightData_Z>(sun, "LightData_Z", west);
    world.Run();
    const Vec3f turned = east.GetWorldRotation() * VEC3F_UP;
    EXPECT_THAT(eastern.Values.Direction, IsAt(turned.x, turned.y, turned.z));
    EXPECT_THAT(western.Values.Direction, IsAt(0, 1, 0));
    EXPECT_THAT(western.Values.Position, IsAt(-5, 0, 1));
    // The colour times the intensity of 2 is 2 1 0.5, and the 2 is cut to 1.
    EXPECT_THAT(western.Values.Color, IsAt(1, 1, 0.5f)) << "at most 1";
    EXPECT_TRUE(western.Values.Flags & ObjectFlag::SwitchedOn);

    sun.SetAmbiant({2, 0.5f, -1});
    east.Changed();
    world.Run();
    // The limit holds upwards only: 2 becomes 1, but -1 stays.
    EXPECT_THAT(western.Values.Ambient, IsAt(1, 0.5f, -1)) << "an update of one node reaches all";

    // One node now shows fog instead, so its data is of another class.
    HFog_Z& fog = Make<HFog_Z>("HFog_Z", "FOG");
    const HFogData_Z& fogData = Show<HFogData_Z>(fog, "HFogData_Z", west);
    sun.SetColor(VEC3F_NULL);
    east.Changed();
    world.Run();
    // The black colour has to pass this node by: light values written into fog data would
    // overwrite the fields of another class.
    EXPECT_THAT(fogData.Values.Color, IsAt(1, 1, 1));
    EXPECT_THAT(eastern.Values.Color, IsAt(0, 0, 0));
}

TEST_F(Lights, FogIsDensestAtItsBottom) {
    auto renderer = std::make_unique<Renderer_Z>();
    // Has to be taken back at the end, as the renderer dies with the test. So use EXPECT in here:
    // a failing ASSERT would return before that.
    gData.MainRdr = renderer.get();
    HFog_Z& fog = Make<HFog_Z>("HFog_Z", "FOG");
    LoadRecord(fog, FogWriter{.color = {0.1f, 0.2f, 0.3f}, .position = {0, 1, 0}, .scale = {8, 4, 8}});
    const HFogData_Z& data = Show<HFogData_Z>(fog, "HFogData_Z", world.AddNode("FOG", &room, {0, 2, 0}));
    world.Run();

    info.worldToCamera = Mat4x4::Identity();
    info.worldToCamera.SetRow(3, {0, -10, 0});
    const Vec4f plane = HFog_Z::GetFogVec(info, &data);
    // The camera is 10 up, so a height is 10 less in its space. The 7s are there to show that x
    // and z don't count.
    const auto at = [&](f32 height) { return Vec3f(7, height - 10, 7) * Vec3f(plane) + plane.w; };
    EXPECT_NEAR(at(3), 0, 1e-3f);
    // The fog begins at 2 + 1 = 3 and is 4 high, so the value rises by 64 a unit, from 0 at 3 to
    // 256 at 7.
    EXPECT_NEAR(at(7), 256, 1e-3f);
    EXPECT_THAT(renderer->GetCurrentFogColor(), IsAt(0.1f, 0.2f, 0.3f));

    // Another colour than the fog's, so that a write by the calls below would show.
    renderer->SetCurrentFogColor(VEC3F_ONE);
    HFogData_Z& off = Make<HFogData_Z>("HFogData_Z", "OFF");
    LoadRecord(off, FogDataWriter{.active = false});
    for (const HFogData_Z* none : {&off, static_cast<HFogData_Z*>(nullptr)}) {
        const Vec4f noFog = HFog_Z::GetFogVec(info, none);
        // With no slope the value is 255 at every point.
        EXPECT_THAT(noFog, IsAt(0, 0, 0));
        EXPECT_EQ(noFog.w, 255.0f);
    }
    EXPECT_THAT(renderer->GetCurrentFogColor(), IsAt(1, 1, 1)) << "unchanged";
    gData.MainRdr = nullptr;
}

TEST_F(Lights, DataIsCopiedAndSurvivesADamagedRecord) {
    LightData_Z& data = Make<LightData_Z>("LightData_Z", "DATA");
    LoadRecord(data, LightDataWriter{.direction = {0, 0, 1}, .position = {1, 2, 3}, .ambient = {0.5f, 0, 0}});
    const LightData_ZHdl copy(data.Clone({}));
    EXPECT_THAT(copy.Get()->Values.Position, IsAt(1, 2, 3));
    EXPECT_THAT(copy.Get()->Values.Ambient, IsAt(0.5f, 0, 0));
    EXPECT_TRUE(copy.Get()->HasFlag(ObjectDataFlag::IsClone));
    LoadCutRecord(data, LightDataWriter{});
    EXPECT_THAT(data.Values.Color, IsAt(1, 1, 1));
}

// ---- Point lights

namespace {
struct Omnis : Lights {
    Node_Z& box = world.AddNode("BOX", &room, {10, 0, 0});
    Handle_Z<Object_Z> shape = world.Enter(new Object_Z, "SHAPE");
    Box_Z bounds;
    // Held by pointer, because `info` keeps the addresses of the records while this vector grows.
    std::vector<std::unique_ptr<OmniFrust_Z>> records;

    Omnis() {
        box.SetObject(shape.Get());
        box.SetScale(2);
        bounds.Axis[0] = VEC3F_RIGHT, bounds.Axis[1] = VEC3F_UP, bounds.Axis[2] = VEC3F_FRONT;
        bounds.Centre = VEC3F_NULL;
        bounds.HalfExtents = VEC3F_ONE;
        info.node = &box;
    }
    /// Adds a point light, and enters it in the list of lights that may reach `box`. `fromBox`: its position relative
    /// to `box`.
    Omni_Z& Light(const Vec3f& fromBox, f32 end, u32 flags = 0) {
        Omni_Z& omni = Make<Omni_Z>("Omni_Z", "LAMP");
        LoadRecord(omni, OmniWriter{.coneAngle = 0.5f, .end = end});
        omni.EnableFlag(flags);
        Node_Z& node = world.AddNode("LAMP", &room, Vec3f(10, 0, 0) + fromBox);
        node.SetObject(&omni);
        world.Run();
        records.push_back(std::make_unique<OmniFrust_Z>());
        Omni_Z::InFrustrum({fromBox, end}, &node, &omni, *records.back());
        info.omniCandidates.Add(records.back().get());
        return omni;
    }
    /// The numbers of the lights chosen, in the order in which they were made.
    std::vector<s32> Chosen() const {
        std::vector<s32> numbers;
        // The outer loop goes by record, so the order in `chosenOmnis` is lost, but a light chosen
        // twice would show twice.
        for (s32 i = 0; i < s32(records.size()); ++i)
            for (const OmniStruct_Z* light : info.chosenOmnis)
                if (light->source == records[i].get()) numbers.push_back(i);
        return numbers;
    }
};
using Numbers = std::vector<s32>;
} // namespace

TEST_F(Omnis, ArePlacedInTheSpaceOfTheObjectTheyLight) {
    Light({4, 0, 0}, 3);
    ASSERT_EQ(Omni_Z::SetOmnis(bounds, info), 1);
    const OmniStruct_Z& lamp = *info.chosenOmnis[0];
    EXPECT_THAT(lamp.position, IsAt(2, 0, 0)) << "the box is scaled by 2";
    // Lengths shrink with the box's scale too: 3 / 2 = 1.5, and 1.5 squared is 2.25.
    EXPECT_FLOAT_EQ(lamp.end, 1.5f);
    EXPECT_FLOAT_EQ(lamp.inverseRange2, 1 / 2.25f);
}

TEST_F(Omnis, ThreeLightAnObjectAndPreferredOnesComeFirst) {
    Light({20, 0, 0}, 1); // too far away, but with only three lights that isn't checked
    Light({3, 0, 0}, 3);
    Light({0, 3, 0}, 3);
    Omni_Z::SetOmnis(bounds, info);
    EXPECT_EQ(Chosen(), (Numbers{0, 1, 2}));

    Light({0, 0, 3}, 3, ObjectFlag::Preferred);
    Light({0, 0, -3}, 3, ObjectFlag::MostPreferred | ObjectFlag::Preferred);
    EXPECT_EQ(Omni_Z::SetOmnis(bounds, info), 3);
    // Five candidates for three places: light 0 doesn't reach the box, 3 and 4 are preferred, and
    // of the equal 1 and 2 the earlier gets the last place.
    EXPECT_EQ(Chosen(), (Numbers{1, 3, 4}));
    EXPECT_EQ(info.chosenOmnis[0]->source, records[4].get());
}

TEST_F(Omnis, DontLightObjectsThatExcludeTheirGroup) {
    constexpr u32 Group = 0x800;
    static_assert((Group & ObjectFlag::LightGroups) == Group);
    shape.Get()->DisableFlag(ObjectFlag::LightGroups);
    Light({3, 0, 0}, 3, Group);
    Light({0, 3, 0}, 3, ObjectFlag::CastsShadow);
    Omni_Z::SetOmnis(bounds, info);
    EXPECT_EQ(Chosen(), (Numbers{0, 1}));
    // The last argument admits just the lights that have this flag.
    Omni_Z::SetOmnis(bounds, info, false, ObjectFlag::CastsShadow);
    EXPECT_EQ(Chosen(), Numbers{1});
    // On an object a group flag shuts lights out, here light 0.
    shape.Get()->EnableFlag(Group);
    Omni_Z::SetOmnis(bounds, info);
    EXPECT_EQ(Chosen(), Numbers{1});
}

TEST_F(Omnis, AreChosenForEachPartOfAnObject) {
    for (f32 x : {-6.0f, -4.0f, -2.0f, 2.0f, 4.0f}) Light({x, 0, 0}, 2);
    // With `true` the lights in reach are counted but none is chosen; SubOmnis does that for each
    // part.
    EXPECT_EQ(Omni_Z::SetOmnis(bounds, info, true), 5);
    EXPECT_EQ(Chosen(), Numbers{});

    const auto part = [&](f32 x, f32 radius) {
        Box_Z around = bounds;
        around.Centre.x = x;
        around.HalfExtents = VEC3F_ONE * radius;
        Omni_Z::SubOmnis({around.Centre, radius}, around, info, ~0u, 0);
        return Chosen();
    };
    // In the box's space the lamps are at -3, -2, -1, 1 and 2 and reach 1 far. The part spans 1 to
    // 2, so just the last two touch it.
    EXPECT_EQ(part(1.5f, 0.5f), (Numbers{3, 4})) << "the last two of five, each once";
    // All five reach this part, and the first three win.
    EXPECT_EQ(part(0, 4), (Numbers{0, 1, 2}));
    EXPECT_EQ(part(20, 1), Numbers{});
}

TEST_F(Omnis, ProjectTheDefaultPictureUnlessTheyHaveOne) {
    Omni_Z& omni = Light({3, 0, 0}, 3);
    const MaterialAnim_ZHdl usual = gData.SystemDatas->GetDefaultMaterialAnim();
    EXPECT_EQ(omni.GetMaterialAnim(), usual);
    const MaterialAnim_ZHdl stars(world.Create("MaterialAnim_Z", "STARS"));
    omni.SetMaterialAnim(stars);
    EXPECT_EQ(omni.GetMaterialAnim(), usual) << "no material yet";
    // The choice is made when GetMaterialAnim is called, so a material that comes later counts
    // without another SetMaterialAnim.
    stars.Get()->SetMaterial(gData.SystemDatas->GetBlackMaterial());
    EXPECT_EQ(omni.GetMaterialAnim(), stars);
}
