/// Levels of detail: one object that shows another mesh at each distance.
#pragma once

#include "ColPrimitive_Z.h"
#include "Light_Z.h"

class LodData_Z : public ObjectDatas_Z {
public:
    /// The light changes: blend to it, or with a null handle to what the node's surroundings give.
    void SetLightingData(const LightData_ZHdl& light) {}
    /// Blends to the light of what the node stands on; false when the node keeps its own.
    bool SetLightingData(Node_Z* node, Node_Z* ground, f32 dt) { return false; }
    /// Whether it is lit by where it stands at all.
    bool HasLighting() const { return false; }
    // To build: levels of detail.
};

class Lod_Z : public Object_Z {
public:
    /// What throws its shadow; false when nothing does.
    bool GetWorldShadowSphere(Node_Z* node, Sphere_Z& sphere) { return false; }
    /// The next of its spheres that has the name, from number `index` on, which moves behind it; null for none.
    const SphereCol_Z* ItSphere(s32& index, const Name_Z& name) const { return nullptr; }
    // To build: levels of detail.
};
