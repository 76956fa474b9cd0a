/*
 * Keeps a pool of up to 128 prints, ages them in Update and draws each as a square of two
 * triangles. A print's opacity both fades it out and decides whether it still blocks a new one
 * nearby.
 */
#include "FootPrints_G.h"
#include "DrawInfo_Z.h"
#include "GlobalInGameDatas_G.h"
#include "Material_Z.h"
#include "Renderer_Z.h"
#include "ScriptManager_G.h"

FootPrints_G& FootPrints() { return ScriptMgr().GetFootPrints(); }

void FootPrintsPart::Calc3DParams(const Vec3f& normal, const Vec3f& direction) {
    Vec3f ahead = direction;
    ahead.CHNormalize();
    Side = ahead ^ normal;
    Side.CNormalize();
    // Derived from the normal and Side rather than from `direction`, so that it lies in the ground
    // even on a slope.
    Forward = normal ^ Side;
    Forward.CNormalize();
    Forward *= Size;
    Side *= Size;
}

bool FootPrintsPart::Update(f32 dt) {
    Time += dt;
    if (Time > Lifetime || Lifetime <= 0) return false;
    Alpha = (1 - Time / Lifetime) * BaseAlpha;
    return true;
}

void FootPrints_G::AddFootPrintsPart(FootPrintsPart print) {
    // The distance is squared: it stands for 0.05. A print with a BaseAlpha of 1 and a lifetime of
    // 4 seconds blocks its place for the first second.
    constexpr f32 FreshAlpha = 0.75f, LeastDistance2 = 0.0025f;
    for (const FootPrintsPart& old : prints)
        if (old.Alpha >= FreshAlpha && (old.Position - print.Position).GetNorm2() < LeastDistance2) return;
    print.Time = 0;
    // Sets the first Alpha, and turns away a print without a lifetime.
    if (print.Update(0)) prints.Add(print);
}

void FootPrints_G::Update(f32 dt) {
    for (s32 i = 0; i < prints.GetSize(); ++i)
        if (!prints[i].Update(dt)) prints.Remove(i--);
}

void FootPrints_G::Draw(const DrawInfo_Z& info) {
    const GlobalInGameDatas_G* hud = Hud();
    Material_Z* picture = hud && prints.GetSize() > 0 ? hud->GetTexture(HudTexture::FootPrint).Get() : nullptr;
    if (!picture) return;
    gData.MainRdr->SetBlankMaterial();
    picture->EnableRenderFlag(RenderFlag::TwoSided);
    gData.MainRdr->SetActiveMaterial(picture);

    for (const FootPrintsPart& print : prints) {
        // The toes are at the top of the picture.
        const auto corner = [&](f32 u, f32 v) {
            const Vec3f place = print.Position + print.Side * (2 * u - 1) + print.Forward * (1 - 2 * v);
            return Vertex3D{info.worldToCamera * place, 1, {0.5f, 0.5f, 0.5f, print.Alpha}, {u, v}};
        };
        const Vertex3D quad[] = {corner(0, 0), corner(1, 0), corner(0, 1), corner(1, 1)};
        gData.MainRdr->DrawStrip(quad, 2);
    }
}
