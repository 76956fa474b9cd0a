#include "InGameCreatures_G.h"
#include "Agent_Z.h"
#include "BoneNode_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"
#include "SystemDatas_Z.h"

namespace {

// Seconds.
constexpr f32 FadeTime = 0.2f, LongestHistory = 0.4f;
constexpr f32 HeadAlpha = 0.8f;
/// The ribbon joins two moving bones, and normally gets one piece from each sample to the next. It gets two if the
/// second bone has moved farther than Halved meanwhile, and four if farther than Quartered. Both distances are squared.
constexpr f32 Halved = 0.1f, Quartered = 0.15f;

/// Draws the quads of the ribbon as triangle strips. Each quad begins at the edge where the last one ended, so the
/// triangles that connect the two have no area.
class Ribbon {
public:
    Ribbon(const Mat4x4& newView, const Vec3f& newColor) : view(newView), color(newColor) {}
    ~Ribbon() { Flush(); }

    void Add(const InGameCreatures_G::Rung& rung, f32 u, f32 alpha) {
        const Color tint(color.x, color.y, color.z, alpha);
        vertices.Add({view * rung.second, 1, tint, {u, 0}});
        vertices.Add({view * rung.first, 1, tint, {u, 1}});
        if (vertices.IsFull()) Flush();
    }

private:
    void Flush() {
        if (vertices.GetSize() > 0) gData.MainRdr->DrawStrip(vertices.begin(), u32(vertices.GetSize() - 2));
        vertices.Empty();
    }

    const Mat4x4& view;
    Vec3f color;
    StaticArray_Z<Vertex3D, 4 * 32> vertices;
};

} // namespace

void InGameCreatures_G::InitTextures() {
    if (Material.IsValid()) return;
    Material = gData.SystemDatas->GetMaterialByName(Name_Z("FX_TRAINEE"));
    if (Material_Z* picture = Material.IsValid() ? Material.Get()->GetMaterial().Get() : nullptr)
        picture->EnableRenderFlag(RenderFlag::TwoSided);
}

void InGameCreatures_G::Reset() {
    Bone1 = Bone2 = nullptr;
    samples.Flush();
    Fade = 0;
}

void InGameCreatures_G::Update(f32 dt) {
    if (!Active && samples.IsEmpty()) return;
    Fade = Clamp(Fade + (Active ? dt : -dt), 0.0f, FadeTime);
    const Node_Z* node = GetOwner().IsValid() ? GetOwner().Get()->GetNode().Get() : nullptr;
    if (!node) return Reset();
    if (!Bone1 || !Bone2) return;

    const Mat4x4& place = node->GetWorldMatrix();
    samples.Add({{place * Bone1->GetWorldTranslation(), place * Bone2->GetWorldTranslation()}, localTime});
    while (!samples.IsEmpty() && localTime - samples[0].time > LongestHistory * Fade / FadeTime) samples.Remove(0);
}

void InGameCreatures_G::BuildCurve(DynArray_Z<Rung>& out) const {
    out.Empty();
    for (s32 i = 1; i < samples.GetSize() - 2; ++i) {
        const f32 length2 = (samples[i + 1].second - samples[i].second).GetNorm2();
        const f32 step = length2 > Quartered ? 0.25f : length2 > Halved ? 0.5f : 1.0f;
        for (f32 t = 0; t < 1; t += step) {
            // A uniform cubic B-spline.
            const f32 s = 1 - t;
            const f32 weights[] = {s * s * s, (3 * t - 6) * t * t + 4, (3 * s - 6) * s * s + 4, t * t * t};
            Rung rung = {VEC3F_NULL, VEC3F_NULL};
            for (s32 k = 0; k < 4; ++k) {
                rung.first += samples[i - 1 + k].first * (weights[k] / 6);
                rung.second += samples[i - 1 + k].second * (weights[k] / 6);
            }
            out.Add(rung);
        }
    }
}

void InGameCreatures_G::Draw(const Viewport_Z* viewport) {
    // The part of the picture that each piece of the ribbon shows: from StretchFrom to StretchTo, in texture
    // coordinates. The head, which is the newest piece and ends at the bones, shows the part from HeadFrom to HeadTo.
    constexpr f32 StretchFrom = 0.5f, StretchTo = 0.95f, HeadFrom = 0.25f, HeadTo = 0.02f;
    Material_Z* picture = Material.IsValid() ? Material.Get()->GetMaterial().Get() : nullptr;
    if (!picture || !Bone1) return;
    BuildCurve(curve);
    if (curve.IsEmpty()) return;

    // The ribbon is transparent at its old end. The head is drawn last.
    gData.MainRdr->SetActiveMaterial(picture);
    Ribbon ribbon(viewport->GetMatrixInv(), picture->GetDiffuse());
    const f32 alphaStep = HeadAlpha / f32(curve.GetSize());
    for (s32 j = 0; j + 1 < curve.GetSize(); ++j) {
        ribbon.Add(curve[j], StretchFrom, alphaStep * f32(j));
        ribbon.Add(curve[j + 1], StretchTo, alphaStep * f32(j + 1));
    }
    ribbon.Add(curve.Last(), HeadFrom, HeadAlpha);
    ribbon.Add(samples.Last(), HeadTo, HeadAlpha);
}
