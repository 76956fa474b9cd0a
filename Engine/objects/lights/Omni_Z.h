/// A point light or, with ObjectFlag::Spot, a spot light. Up to three of them light an object or, on a surface, each
/// patch.
///
/// Whenever a world is drawn, the lights that touch the view are listed (InFrustrum). Meshes, skins and surfaces then
/// take their own lights from that list (SetOmnis).
#pragma once

#include "Node_Z.h"

class MaterialAnim_Z;
struct OmniFrust_Z;
struct OmniStruct_Z;
using MaterialAnim_ZHdl = Handle_Z<MaterialAnim_Z>;

class Omni_Z : public Object_Z {
public:
    static Omni_Z* Of(const Node_Z* node) { return static_cast<Omni_Z*>(ShownBy(node, OMNI_Z)); }

    static constexpr s32 MaxChosen = 3; ///< lights for one object or patch

    Omni_Z();

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;

    /// The colour's fourth component scales the others. Call Changed afterwards.
    void SetColor(const Color& c) { color = c; }
    const Color& GetColor() const { return color; }
    void Changed();
    /// Changes red, green and blue, but keeps the fourth component. Needs no call of Changed.
    void SetTint(const Vec3f& c);
    const Vec3f& GetEffectiveColor() const { return effectiveColor; }
    void SetStart(f32 distance) { start = distance; }
    void SetEnd(f32 distance);
    f32 GetStart() const { return start; }
    f32 GetEnd() const { return end; }
    void SetConeAngle(f32 radians) { coneAngle = radians; }
    f32 GetConeAngle() const { return coneAngle; }
    /// Sets a picture that the light projects, on consoles that can do so.
    void SetMaterialAnim(const MaterialAnim_ZHdl& animation) { materialAnim = animation; }
    /// The projected picture; the system's default when there is none, or when it has no material.
    const MaterialAnim_ZHdl& GetMaterialAnim() const;

    /// Fills the record of a light that touches the view. `sphere` is the light's reach, in camera space.
    static void InFrustrum(const Sphere_Z& sphere, Node_Z* node, Omni_Z* omni, OmniFrust_Z& record);
    /// Chooses up to three lights for the node being drawn, from those that reach it, have a flag of `include` and
    /// aren't excluded by the object. Answers their number. With `keepAll` it only lists the lights, and SubOmnis
    /// chooses for each part of the object.
    static s32 SetOmnis(const Box_Z& box, DrawInfo_Z& info, bool keepAll = false, u32 include = ~0u);
    static s32 SubOmnis(const Sphere_Z& sphere, const Box_Z& box, DrawInfo_Z& info, u32 include, u32 exclude);

private:
    static OmniStruct_Z ToLocal(const OmniFrust_Z& light, Node_Z& node);

    Color color = {1, 1, 1, 1};
    Vec3f effectiveColor = VEC3F_ONE;
    f32 coneAngle = 0; ///< of a spot light, from its axis, in radians
    f32 start = 0;     ///< at this distance, a point light is as bright as its colour; nearer, even brighter
    f32 end = 1;       ///< only objects within this distance are lit
    Link_Z<MaterialAnim_Z> materialAnim;
};
