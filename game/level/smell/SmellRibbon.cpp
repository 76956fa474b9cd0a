#include "SmellRibbon.h"
#include "DrawInfo_Z.h"
#include "GlobalInGameDatas_G.h"
#include "Globals_Z.h"
#include "Material_Z.h"
#include "Renderer_Z.h"
#include "ScriptExternals_G.h"
#include "Spline_Z.h"
#include "Trigo_Z.h"

namespace {

constexpr Color COLOR_SMELLO = {0.15f, 0.1f, 0.75f, 1};
constexpr s32 NbRibbons = 4, MaxVertices = 512; // MaxVertices is for each ribbon
constexpr f32 NearestSeen = 0.25f;              // distance from the eye up to which the trail can't be seen

/// The trail at one point of its curve, in camera space.
struct Section {
    Vec3f centre, up, side;
    f32 halfWidth;
    Vec3f heave, sway; ///< how far it has wavered along `up` and `side`
    f32 alpha;
};

Vertex3D MakeVertex(const Vec3f& position, f32 alpha, f32 u, f32 v) {
    return {position, 1, {COLOR_SMELLO.r, COLOR_SMELLO.g, COLOR_SMELLO.b, alpha}, {u, v}};
}

/// Fades triangles that are seen edge-on or are close to the eye.
void AlphaDownFacesTrancheCam(Vertex3D* strip, s32 triangles) {
    for (s32 i = 0; i < triangles; ++i) {
        Vertex3D &a = strip[i - i % 2], &b = strip[i + 1], &c = strip[i + 2];
        Vec3f normal = (b.position - a.position) ^ (c.position - a.position);
        Vec3f sight = (a.position + b.position + c.position) / 3;
        normal.CNormalize();
        sight.CNormalize();
        const f32 facing = std::sqrt(Abs(normal * sight));
        for (Vertex3D* corner : {&a, &b, &c}) corner->color.a *= facing;
    }
    for (s32 i = 0; i < triangles; ++i) strip[i].color.a *= Clamp((strip[i].position.z - NearestSeen) * 2, 0.0f, 1.0f);
}

void DrawFaded(HudTexture texture, Vertex3D* strip, s32 triangles) {
    const GlobalInGameDatas_G* hud = Hud();
    Material_Z* picture = hud ? hud->GetTexture(texture).Get() : nullptr;
    if (!picture || triangles <= 0) return;
    picture->EnableRenderFlag(RenderFlag::TwoSided);
    gData.MainRdr->SetActiveMaterial(picture);
    AlphaDownFacesTrancheCam(strip, triangles);
    gData.MainRdr->DrawStrip(strip, u32(triangles));
}

struct Wave {
    f32 At(f32 time, f32 along) const { return O_Sin(perSecond * time + perUnit * along); }
    f32 perSecond, perUnit; ///< the angle of the wave, in radians per second and per unit of the trail
};

Section Cut(const DrawInfo_Z& info, const Spline_Z& path, f32 ratio, const Vec3f& centre, f32 time, f32 strength) {
    constexpr f32 HalfWidth = 0.2f, MostWaver = 0.05f;
    constexpr f32 NarrowsWithin = 0.75f, FadesWithin = 0.2f, LeftAtEnd = 0.1f;
    constexpr Wave Heave{0.789f, 1.5f}, Sway{0.378f, 1.195f};
    Vec3f up = info.worldToCamera.MulWithoutTrans(VEC3F_UP);
    up.CNormalize();
    const Vec3f side = info.worldToCamera.MulWithoutTrans(EXT_GetTangentFromSpline(path, ratio)) ^ up;

    // Towards both ends, the trail becomes narrow, calm and faint.
    const f32 along = ratio * path.GetLength(), left = path.GetLength() - along;
    const auto endFade = [&](f32 reach) { return Clamp((along < reach ? along : left) / reach, LeftAtEnd, 1.0f); };
    const f32 waver = MostWaver * Min(1.0f, Min(along, left));
    return {.centre = centre,
            .up = up,
            .side = side,
            .halfWidth = HalfWidth * endFade(NarrowsWithin),
            .heave = up * (waver * Heave.At(time, along)),
            .sway = side * (waver * Sway.At(time, along)),
            .alpha = endFade(FadesWithin) * strength};
}

void DrawSparkle(const Section& at, f32 angle) {
    // Size and opacity of a sparkle, as fractions of the trail's half width and opacity.
    constexpr f32 Size = 0.75f, Alpha = 0.1f;
    const f32 size = Size * at.halfWidth, sine = size * O_Sin(angle), cosine = size * O_Cos(angle);
    const Vec3f x = at.up * sine + at.side * cosine, y = at.up * cosine - at.side * sine;
    const Vec3f centre = at.centre + at.heave + at.sway;
    const f32 alpha = Alpha * at.alpha;
    Vertex3D quad[] = {MakeVertex(centre - x - y, alpha, 0, 0), MakeVertex(centre + x - y, alpha, 1, 0),
                       MakeVertex(centre - x + y, alpha, 0, 1), MakeVertex(centre + x + y, alpha, 1, 1)};
    DrawFaded(HudTexture::SmellPathFront, quad, 2);
}

/// Two flat ribbons and two upright ones. The first of each pair wavers up and down and to the sides. The second only
/// wavers up and down; its texture is mirrored and twice as dense.
struct Ribbons {
    void Add(const Section& at, f32 scroll, f32 repeats) {
        constexpr f32 Gap = 0.01f;
        const f32 alpha = at.alpha * Clamp((at.centre.z - NearestSeen) * 4, 0.0f, 1.0f);
        const auto span = [&](Vertex3D* ribbon, const Vec3f& shift, const Vec3f& across, f32 firstU, f32 v) {
            const Vec3f middle = at.centre + at.heave + shift, half = across * at.halfWidth;
            ribbon[count] = MakeVertex(middle - half, alpha, firstU, scroll + v);
            ribbon[count + 1] = MakeVertex(middle + half, alpha, 1 - firstU, scroll + v);
        };
        span(vertices[0], at.sway + at.up * Gap, at.side, 0, repeats / 2);
        span(vertices[1], at.sway + at.side * Gap, at.up, 0, repeats / 2);
        span(vertices[2], at.up * -Gap, at.side, 1, repeats);
        span(vertices[3], at.side * -Gap, at.up, 1, repeats);
        count += 2;
    }

    Vertex3D vertices[NbRibbons][MaxVertices];
    s32 count = 0;
};

} // namespace

void DrawSmelloSpline(const DrawInfo_Z& info, const Spline_Z& path, const Vec3f& hero, f32 time, f32 strength) {
    constexpr f32 MostRepeats = 62, ScrollSpeed = 0.1f;
    constexpr f32 FinestStep = 0.05f, CoarsestStep = 0.5f, FinestWithin = 0.1f, CoarsensOver = 2.9f;
    // A longer path isn't drawn. On a very long one, the steps of the loop below would be too small to change `ratio`,
    // and the loop might never end.
    constexpr f32 LongestPath = 1e4f;
    const f32 length = path.GetLength();
    if (!(length >= 1e-6f && length <= LongestPath)) return;
    const f32 scroll = std::fmod(ScrollSpeed * time, 1.0f);

    Ribbons ribbons;
    for (f32 ratio = 0; ribbons.count < MaxVertices;) {
        Vec3f point = VEC3F_NULL;
        path.GetValueOnTrack(ratio, point);
        if (const Vec3f centre = info.worldToCamera * point; centre.z > 0) {
            const Section section = Cut(info, path, ratio, centre, time, strength);
            ribbons.Add(section, scroll, Min(length, MostRepeats) * ratio);
            DrawSparkle(section, 2 * ratio + time);
        }
        if (!(ratio < 1)) break;
        const f32 far = Clamp(((point - hero).GetNorm() - FinestWithin) / CoarsensOver, 0.0f, 1.0f);
        ratio = Min(ratio + (FinestStep + far * (CoarsestStep - FinestStep)) / length, 1.0f);
    }
    for (Vertex3D* ribbon : ribbons.vertices) DrawFaded(HudTexture::SmellPath, ribbon, ribbons.count - 2);
}
