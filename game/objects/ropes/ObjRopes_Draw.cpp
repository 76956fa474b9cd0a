// A rope is a tube of six sides: rings around its vertices, and a strip from ring to ring.
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "HFog_Z.h"
#include "MaterialAnim_Z.h"
#include "Node_Z.h"
#include "ObjRopes_G.h"
#include "Occluder_Z.h"
#include "Renderer_Z.h"

namespace {

constexpr s32 Sides = 6;
constexpr f32 Sin60 = 0.8660254f;
constexpr Vec2f Corners[Sides + 1] = {{1, 0},          {0.5f, Sin60},  {-0.5f, Sin60}, {-1, 0},
                                      {-0.5f, -Sin60}, {0.5f, -Sin60}, {1, 0}};

class Tube {
public:
    Tube(const ObjRopes_G& newRope, const Node_Z& newNode, const DrawInfo_Z& newInfo)
        : rope(newRope), node(newNode), info(newInfo), fog(HFog_Z::GetFogVec(info, node.GetHFog())) {}

    /// Adds a ring. The strip holds two rings, one in its even and one in its odd vertices. A new ring replaces the
    /// older of the two.
    void Extend(const ObjRopesVertex_G& vertex) {
        const Vec3f centre = info.worldToCamera * (node.GetWorldMatrix() * vertex.position);
        const Vec3f along = node.GetWorldRotation() * vertex.flatTangent;
        Vec3f side = along ^ VEC3F_UP;
        if (!side.CNormalize()) side = VEC3F_RIGHT;
        const Vec3f across = info.worldToCamera.MulWithoutTrans(side * rope.radius);
        const Vec3f up = info.worldToCamera.MulWithoutTrans((side ^ along) * rope.radius);

        const s32 turn = rings++ % 2;
        const Color color(rope.color.r, rope.color.g, rope.color.b, AlphaAt(centre.z));
        for (s32 i = 0; i <= Sides; ++i) {
            Vertex3D& corner = strip[2 * i + turn];
            corner = {centre + across * Corners[i].x + up * Corners[i].y, 1, color, {f32(i) / Sides, f32(turn)}};
            if (node.GetHFog()) gData.MainRdr->ApplyFogOnVertex(corner, fog);
        }
        if (rings > 1) gData.MainRdr->DrawStrip(strip, 2 * Sides);
    }

private:
    f32 AlphaAt(f32 depth) const {
        // With `fadeAlpha`, a rope fades in the distance: its opacity is AlphaPerWidth times its radius on the screen,
        // as a fraction of half the screen. Where it is nearer to the camera than AtTheEye, it is opaque.
        constexpr f32 AtTheEye = 0.01f, AlphaPerWidth = 100;
        if (!rope.fadeAlpha || !(Abs(depth) > AtTheEye)) return 1;
        return Min(AlphaPerWidth * Abs(rope.radius / info.Tang / depth), 1.0f);
    }

    const ObjRopes_G& rope;
    const Node_Z& node;
    const DrawInfo_Z& info;
    const Vec4f fog;
    Vertex3D strip[2 * (Sides + 1)];
    s32 rings = 0;
};

} // namespace

void ObjRopes_G::Draw(const DrawInfo_Z& info) const {
    const Node_Z* frame = node.Get();
    Material_Z* picture = material.IsValid() ? material.Get()->GetMaterial().Get() : nullptr;
    if (hidden || !frame || !picture) return;
    const Sphere_Z inWorld = frame->GetWorldMatrix() * sphere;
    const Sphere_Z seen = {info.worldToCamera * inWorld.Centre, inWorld.Radius};
    u32 crossed;
    if (!SphereVsFrustrum(info.camera->GetFrustrum(), seen, crossed)) return;
    if (info.occluder && Occluder_Z::IsOccludedSphere(info.camera->GetOccludedFrustum(), inWorld)) return;

    // Not every vertex of a distant rope gets a ring. The number of vertices left out between two rings grows with the
    // square of the distance.
    constexpr f32 SkippedPerSquareUnit = 0.2f;
    const f32 beyond = seen.Centre.GetNorm2() - seen.Radius * seen.Radius;
    const s32 step = 1 + Clamp(TruncToS32(SkippedPerSquareUnit * beyond), 0, vertices.GetSize());
    gData.MainRdr->SetActiveMaterial(picture);
    Tube tube(*this, *frame, info);
    for (const ObjRopesSegment_G& segment : segments)
        for (s32 k = segment.first; k < segment.last; k += step) tube.Extend(vertices[k]);
    tube.Extend(vertices[vertices.GetSize() - 1]);
}
