/// The shapes that the HUD can draw: icons, boxes and pie gauges. The caller fills a record, and it is drawn at once.
/// Positions are in pixels from the viewport's upper left corner. COLOR_WHITE is 0.5, not 1, and shows a picture as it
/// is; larger values make it brighter.
///
/// No page uses these yet: shapes in the scene (in3D), a picture that is scaled, flipped or turned by itself, the
/// selected and the alternate look of a box, a gauge with one picture for the whole ring (radialTexture).
#pragma once

#include "Handle_Z.h"
#include "Hud_G.h"
#include "Math_Z.h"

class Material_Z;
class Viewport_Z;

constexpr f32 HudDepth = 0.05f;
constexpr f32 GaugeDepth = 0.0505f;
/// The default of `fillX` and `fillY`, which draws the whole shape. 1 does the same.
constexpr f32 WholeFill = 1.1f;

struct HudRect {
    f32 xMin = 0, yMin = 0, xMax = 0, yMax = 0;

    constexpr f32 Width() const { return xMax - xMin; }
    constexpr f32 Height() const { return yMax - yMin; }
    constexpr Vec2f Centre() const { return {(xMin + xMax) / 2, (yMin + yMax) / 2}; }
    constexpr HudRect Scaled(f32 x, f32 y) const { return {xMin * x, yMin * y, xMax * x, yMax * y}; }
    bool operator==(const HudRect&) const = default;
};
constexpr HudRect WholeTexture = {0, 0, 1, 1};

/// Where a shape or a text is drawn.
struct COMMON_INFOS {
    /// True: draws in the scene instead of on the screen. The viewport's upper left corner is then at origin3D, and the
    /// two axes are its width and its height.
    bool in3D = false;
    Vec3f origin3D = VEC3F_NULL, xAxis3D = VEC3F_NULL, yAxis3D = VEC3F_NULL;
    f32 depth = HudDepth;
    HudRect rect;
};

enum class Gradient : u8 { None, Downwards, Rightwards };

struct ICONDRAW : COMMON_INFOS {
    const Viewport_Z* viewport = nullptr; ///< null: the one that is being drawn
    Handle_Z<Material_Z> material;        ///< null: a plain quad
    f32 angle = 0;                        ///< radians, clockwise; a turned icon has no gradient, fill or flip
    bool rotateTexture = false;           ///< the picture turns instead of the rectangle, anticlockwise
    Color color = COLOR_WHITE;            ///< its alpha also applies to a gradient
    HudRect textureRect = WholeTexture;
    Vec2f textureScale = VEC2F_ONE, textureOffset = VEC2F_NULL;
    bool flipX = false, flipY = false;
    Gradient gradient = Gradient::None;
    Color gradientFrom = COLOR_WHITE, gradientTo = COLOR_WHITE;
    f32 fillX = WholeFill, fillY = WholeFill; ///< the fraction that is drawn, from the left and from the top
};

/// A 3D object on a menu screen. Nothing uses this yet.
struct InGame3DParam {
    void Reset() { *this = {}; }

    bool shown = true;
    s32 object = 0;
    f32 focal = 90; ///< degrees
    f32 placement[29] = {};
};

struct BOXDRAW : COMMON_INFOS {
    const Viewport_Z* viewport = nullptr; ///< null: the one that is being drawn
    BoxStyle style = BoxStyle::None;
    bool selected = false, alternate = false;
    f32 fill = 1;   ///< the fraction that is drawn, from the left
    f32 topCut = 0; ///< the fraction that is left out, from the top
    Color color = COLOR_WHITE;
    f32 borderFactor = 1; ///< multiplies the size of the corners: usually 32 pixels on a screen 640 pixels wide
};

/// Pixels between the edge of a box and its text.
struct TextMargins {
    f32 left = 0, right = 0, top = 0, bottom = 0;
};

/// A piece of a ring.
struct CAKEPARTDRAW {
    Vec2f centre = VEC2F_NULL;
    f32 innerRadius = 0, outerRadius = 0;
    f32 verticalScale = 1;
    s32 segments = 1;
    f32 startAngle = 0, endAngle = 0; ///< radians, clockwise from the right
    Color startColor = COLOR_WHITE;   ///< its alpha applies to the whole gauge
    Color endColor = COLOR_WHITE;
    Handle_Z<Material_Z> material;
    bool texturePerSegment = false; ///< false: one picture runs along the whole arc
    bool constantThickness = false; ///< true: its two sides are parallel; false: they point to the centre
    /// True: the picture shows the whole ring. The next three fields say where the ring is in the picture.
    bool radialTexture = false;
    Vec2f textureCentre = {0.5f, 0.5f};
    f32 textureInnerRadius = 0, textureOuterRadius = 0.5f;
};

/// Rotates the vector, clockwise on the screen.
void Rotate_Vecteur(Vec2f& vector, f32 angle);

/// Blends all four channels. A `share` of 0 gives `from`, and 1 gives `to`.
constexpr Color BlendColors(const Color& from, const Color& to, f32 share) {
    const Color way = to - from;
    return from + Color(way.r * share, way.g * share, way.b * share, way.a * share);
}
