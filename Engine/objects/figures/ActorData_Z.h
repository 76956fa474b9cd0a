/// What a moving node remembers of the ground below it: the ground's light, and the spot on which the node's shadow
/// falls. When the node moves to other ground, its light blends from the old one to the new one. The node's mover keeps
/// light and shadow up to date.
/// The shadow's size and receivers are for renderers that paint shadows onto the ground; the console's renderer casts
/// shadow volumes instead.
#pragma once

#include "Light_Z.h"

/// What a shadow falls on.
struct ShadowReceiver_Z {
    using Relocatable_Z = void;

    Link_Z<Node_Z> Node;
    Link_Z<Object_Z> Object;
    Link_Z<ObjectDatas_Z> Data;
    /// The parts of the object on which the shadow can fall, by index: patches of a surface, or a single collision box.
    DynArray_Z<s32> Elements;

    void Load(DataReader_Z& in);
};

struct ActorData_Z : HeapObject_Z {
    static constexpr f32 BlendDuration = 0.2f; ///< seconds from one light to the next

    void Load(DataReader_Z& in);
    void EndLoad();

    /// Blends towards the light of the ground that the node is on. The first light is taken at once.
    void SetLightingData(Node_Z* node, Node_Z* ground, f32 dt);
    void SetLightingData(const Vec3f& direction, const Vec3f& ambient, const Vec3f& color);
    /// Sets the light to blend from. With a null handle, the next light is taken at once.
    void SetLightingData(const LightData_ZHdl& light);
    /// Chooses the light to draw with.
    void Lightning(DrawInfo_Z& info);

    /// Puts the shadow where the ground was hit. `point` and `radius` are the shadow sphere, in the world.
    void SetShadowData(Node_Z* node, const Vec3f& point, const ColLineResult_Z& ground, f32 radius);
    /// Computes the size of a painted shadow again, and its place relative to the node. The shadow stays on the same
    /// spot of ground.
    void UpdateShadowData(Node_Z* node, const Vec3f& point, f32 radius);
    void FlushShadowData() { Receivers.Flush(); }

    Vec3f LocalShadowPoint = VEC3F_NULL; ///< in the space of the node
    f32 ShadowSize = 0;                  ///< shrinks with the height above the ground; shadow volumes don't use it
    Vec3f ShadowPoint = VEC3F_NULL;
    f32 BlendTime = 0; ///< seconds since the light began to change; 0 while it doesn't
    Vec3f ShadowNormal = VEC3F_UP;
    u32 Flags = 0; ///< the flags of the node's object (ObjectFlag)
    LightData_Z Light;
    Link_Z<LightData_Z> LightSource; ///< the current light; during a blend, still the old one
    DynArray_Z<ShadowReceiver_Z, 2> Receivers;

private:
    void TakeLight(const LightData_Z& light);
    void PlaceShadow(Node_Z* node, const Vec3f& point, f32 radius);
};
