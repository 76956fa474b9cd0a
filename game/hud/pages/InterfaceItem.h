/// An item of a page. It can have a picture, a box and a text, which are drawn in this order and at the same place.
/// No page uses these yet: Pulse, Flash, a plain quad, a part of a picture, and texts that scroll, have a fixed height
/// or use the small font.
#pragma once

#include "TextWindow.h"

class InterfacePage;

/// A rectangle, in fractions of the size of whatever contains it.
struct HudPlace {
    f32 x = 0, y = 0, width = 1, height = 1;
};

/// How an item is animated. During the animation, it is in the middle of its page, and about as large as the page.
enum class ITEMANIMATIONTYPE : s32 {
    None,
    Halo,   ///< grows while it fades in and out, and is hidden afterwards
    Bounce, ///< grows, shrinks, and returns to its size
    Echo    ///< bounces while it fades in and out, and is hidden afterwards
};

struct InterfaceItem {
    struct Quad {
        HudTexture texture = HudTexture::None;
        Handle_Z<Material_Z> material{}; ///< used instead of the texture
        bool plain = false;              ///< draws a plain quad, without a picture
        Color color = COLOR_WHITE;       ///< its alpha applies to the whole quad
        Color endColor = COLOR_WHITE;
        Gradient gradient = Gradient::Downwards;
        HudRect textureRect = WholeTexture;
    };
    struct Box {
        BoxStyle style = BoxStyle::None;
        Color color = COLOR_WHITE;
        f32 sizeFactor = 1; ///< multiplies the size of its corners
        f32 topCut = 0;
    };
    struct Text {
        s32 id = -1;
        const char* pointer = nullptr; ///< the text itself, used instead of the id
        f32 size = 1;
        TextAlignment alignment = TextAlignment::Centre;
        Color color = COLOR_WHITE;
        bool smallFont = false, shadow = false;
        bool fixedHeight = false; ///< a single line is always at the same height, whatever letters it has
        bool window = false;      ///< true: several lines; false: one line, shrunk to fit
        bool centreVertically = false, scrollWhenTooLong = false;
        f32 scrollPosition = 0;
    };
    /// The item fades out and in, again and again.
    struct Pulse {
        bool running = false;
        f32 period = 1, time = 0;
    };
    /// The item takes on a colour, keeps it and loses it again. Times are in seconds.
    struct Flash {
        bool running = false;
        Color color = COLOR_WHITE;
        f32 in = 0, hold = 0, out = 0;
        f32 time = 0, factor = 0;
    };
    struct Animation {
        ITEMANIMATIONTYPE type = ITEMANIMATIONTYPE::None;
        f32 delay = 0, duration = 0, time = 0;
    };

    void SetQuadColor(const Color& color) { quad.color = quad.endColor = color; }
    /// Blends the quad's colours with `color`. A `share` of 0 keeps them, and 1 replaces them. The alphas are added.
    void FadeUniformColor(const Color& color, f32 share);
    void PlayAnimation(ITEMANIMATIONTYPE type, f32 delay, f32 duration) { animation = {type, delay, duration, 0}; }
    void UpdateItem(f32 dt);
    void UpdateAnimation(f32 dt);

    /// The item's rectangle, in pixels of the viewport, or with `normalized` in fractions of the viewport's size.
    HudRect GetItemMinAndMax(bool normalized) const;
    /// Must be called after a change of the item's place.
    void UpdateScreenRect() { screenRect = GetItemMinAndMax(false); }
    Handle_Z<Material_Z> GetBitmap() const;
    void DrawItem(const Viewport_Z* viewport) const;

    s32 id = -1;
    HudPlace place{}; ///< on its page
    Quad quad{};
    Box box{};
    Text text{};
    f32 fill = WholeFill; ///< the fraction of the quad and the box that is drawn, from the left
    f32 depth = HudDepth;
    bool hidden = false;
    Pulse pulse{};
    Flash flash{};
    Animation animation{};
    InterfacePage* page = nullptr;
    HudRect screenRect{};
};
