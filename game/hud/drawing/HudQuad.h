/// What icons and boxes are made of: a quad with the active material, flat or in the scene.
#pragma once

#include "HudShapes.h"
#include "Renderer_Z.h"

struct HudQuad {
    /// In the order of a triangle strip.
    enum Corner { TopLeft, TopRight, BottomLeft, BottomRight, NbCorners };

    HudQuad(const HudRect& rect, const HudRect& texture, const Color& color);
    /// Draws the quad. A turned quad in the scene is drawn as two faces instead of a strip.
    void Draw(const COMMON_INFOS& place, const Viewport_Z& viewport, bool turned = false) const;

    Vec2f points[NbCorners];
    Vec2f uv[NbCorners];
    Vec3f colors[NbCorners];
    f32 alpha;
};

/// A wide screen stretches what is drawn on it. While an object of this class exists, the HUD's shapes are squeezed
/// horizontally to make up for that. They are squeezed towards `centreX`, which is in pixels from the viewport's left
/// edge.
class KeptShapes {
public:
    explicit KeptShapes(f32 centreX);
    ~KeptShapes();
    KeptShapes(const KeptShapes&) = delete;
    KeptShapes& operator=(const KeptShapes&) = delete;

private:
    const Renderer_Z::Narrowing before;
};

/// Answers `viewport`, or the viewport that is being drawn when that is null.
const Viewport_Z& ViewportOr(const Viewport_Z* viewport);
