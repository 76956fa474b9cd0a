/// What something that moves keeps about where it stands: a light of its own, which blends from that of one ground to
/// that of the next, and the spot below it on which its shadow falls. Its mover sets both after each ground test.
/// Size and receivers of the shadow are for a renderer that paints shadows onto the ground; the console's casts them.
#pragma once

#include "Light_Z.h"

/// What a shadow falls on.
struct ShadowReceiver_Z {
    using Relocatable_Z = void;

    Link_Z<Node_Z> Node;
    Link_Z<Object_Z> Object;
    Link_Z<ObjectDatas_Z> Data;
    DynArray_Z<s32> Elements; ///< patches or triangles

    void Load(DataReader_Z& in);
};

struct ActorData_Z : HeapObject_Z {
    static constexpr f32 BlendDuration = 0.2f; ///< seconds from one light to the next

    void Load(DataReader_Z& in);
    void EndLoad();

    /// One step of the blend to the light of what the node stands on; the first light is taken at once.
    void SetLightingData(Node_Z* node, Node_Z* ground, f32 dt);
    void SetLightingData(const Vec3f& direction, const Vec3f& ambient, const Vec3f& color);
    /// The light to blend from; with a null handle the next one is taken at once.
    void SetLightingData(const LightData_ZHdl& light);
    /// Chooses the light of the draw.
    void Lightning(DrawInfo_Z& info);

    /// `point`, `radius`: the sphere that throws the shadow, in the world.
    void SetShadowData(Node_Z* node, const Vec3f& point, const ColLineResult_Z& ground, f32 radius);
    /// It has moved over the same spot of ground.
    void UpdateShadowData(Node_Z* node, const Vec3f& point, f32 radius);
    void FlushShadowData() { Receivers.Flush(); }

    Vec3f LocalShadowPoint = VEC3F_NULL; ///< in the space of the node
    f32 ShadowSize = 0;                  ///< shrinks with the height above the ground; shadow volumes do without
    Vec3f ShadowPoint = VEC3F_NULL;
    f32 BlendTime = 0; ///< seconds since the light began to change; 0 while it doesn't
    Vec3f ShadowNormal = VEC3F_UP;
    u32 Flags = 0; ///< of the object
    LightData_Z Light;
    Link_Z<LightData_Z> LightSource; ///< where the values of Light were last taken from
    DynArray_Z<ShadowReceiver_Z, 2> Receivers;

private:
    void TakeLight(const LightData_Z& light);
    void PlaceShadow(Node_Z* node, const Vec3f& point, f32 radius);
};
