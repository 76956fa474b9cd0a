/*
 * Finds how far a window's outline reaches, and shows a subtitle page by page. Text_G cuts its own
 * copy of the text into pages in place, and window.text points into that copy, so the pointer is
 * only good while the object stays where it is.
 */
#include "TextWindow.h"
#include "TextPieces_G.h"
#include <algorithm>

f32 TEXTWINDOW::GetYMin() const {
    return offset.y + (polygon.empty() ? rect.yMin : std::ranges::min(polygon, {}, &Vec2f::y).y);
}

f32 TEXTWINDOW::GetYMax() const {
    return offset.y + (polygon.empty() ? rect.yMax : std::ranges::max(polygon, {}, &Vec2f::y).y);
}

bool TEXTWINDOW::GetXMaxAndMin(f32 y, f32& xMin, f32& xMax) const {
    if (polygon.empty()) {
        xMin = rect.xMin + offset.x, xMax = rect.xMax + offset.x;
        return true;
    }
    s32 crossings = 0;
    const auto cross = [&](f32 x) {
        x += offset.x;
        xMin = crossings ? Min(xMin, x) : x;
        xMax = crossings ? Max(xMax, x) : x;
        ++crossings;
    };
    y -= offset.y;
    for (size_t i = 0; i < polygon.size(); ++i) {
        const Vec2f &from = polygon[i], &to = polygon[(i + 1) % polygon.size()];
        if (y < Min(from.y, to.y) || y > Max(from.y, to.y)) continue;
        // A level edge would divide by zero in the other branch, so both its ends count instead.
        if (from.y == to.y)
            cross(from.x), cross(to.x);
        else
            cross(from.x + (to.x - from.x) * (y - from.y) / (to.y - from.y));
    }
    return crossings >= 2;
}

void Text_G::Start(const char* text, f32 seconds) {
    pages.StrCpy(text);
    // Measured before PreparePages, which writes zeros between the pages.
    length = pages.StrLen();
    duration = seconds;
    time = 0;
    PreparePages();
    window.text = pages;
}

void Text_G::PreparePages() {
    static_assert(MaxPages == MaxTextPieces);
    pageStarts.Empty();
    for (const std::string_view page : PrecalcDecoupage(pages.Get())) {
        const s32 start = s32(page.data() - pages.Get());
        pageStarts.Add(start);
        pages.Get()[size_t(start) + page.size()] = 0;
    }
}

bool Text_G::UpdateText(f32 dt) {
    time += dt;
    if (time >= duration) return false;
    // With 100 bytes and 10 seconds, a page that starts at byte 40 appears after 4 seconds.
    const f32 position = time / duration * f32(length);
    for (const s32 start : pageStarts)
        if (f32(start) <= position) window.text = pages.Get() + start;
    return true;
}
