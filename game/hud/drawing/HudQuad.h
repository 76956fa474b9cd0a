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

/// While an object of this class exists, everything that the HUD draws keeps its shape on a wide screen: it is narrowed
/// around the given column of the viewport.
class KeptShapes {
public:
    explicit KeptShapes(f32 column);
    ~KeptShapes();
    KeptShapes(const KeptShapes&) = delete;
    KeptShapes& operator=(const KeptShapes&) = delete;

private:
    const Renderer_Z::Narrowing before;
};

/// Answers `viewport`, or the viewport that is being drawn when that is null.
const Viewport_Z& ViewportOr(const Viewport_Z* viewport);
