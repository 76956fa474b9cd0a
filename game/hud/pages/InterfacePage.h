/// A window of a HUD: items in a rectangle, which appears, stays and disappears.
/// A page class builds its items in InitPage, and its NeedToBeDrawn says whether it wants to be shown. The HUD does the
/// rest. A player's HUD doesn't ask NeedToBeDrawn in every frame, but for example when a mission starts or ends, or
/// when an option changes.
/// No page uses these yet: fitIntoMargins, forcedMargins, a call to TouchPage that brings back a hidden page.
#pragma once

#include "DynArray_Z.h"
#include "InterfaceItem.h"

class BaseInGameDatas_G;

/// Goes smoothly from 0 to 1 and back in each period.
f32 Blink(f32 time, f32 period);

enum class INTERFACEPAGE_STATE : s32 {
    Hidden, ///< neither updated nor drawn
    Gone,   ///< it has finished disappearing; it is still updated, and TouchPage brings it back
    Appearing,
    Shown,
    Disappearing
};

enum class AppearMode : s32 { None, Fade, Zoom, FromLeft, FromRight, FromTop, FromBottom };

/// A column that fills from the bottom.
struct Jauge_Parameter {
    const Viewport_Z* viewport = nullptr;
    HudPlace place{};                                 ///< in the viewport
    std::span<const Handle_Z<Material_Z>> segments{}; ///< from the top of the fill downwards
    f32 level = 0;                                    ///< 0 to 1
};

class InterfacePage {
public:
    InterfacePage() = default;
    InterfacePage(const InterfacePage&) = delete;
    InterfacePage& operator=(const InterfacePage&) = delete;
    virtual ~InterfacePage() = default;

    virtual void InitPage(BaseInGameDatas_G& hud) { owner = &hud; }
    virtual void ResetPage() { ChangeState(INTERFACEPAGE_STATE::Hidden); }
    virtual void UpdatePage(f32 dt);
    virtual void DrawInterfacePage(const Viewport_Z* viewport);
    virtual bool NeedToBeDrawn() const = 0;
    /// Stores the answer of NeedToBeDrawn.
    virtual void UpdateNeedToBeDrawn() { needToBeDrawn = NeedToBeDrawn(); }

    /// Answers how many items the page has now. They are drawn in the order in which they were added.
    s32 AddItem(const InterfaceItem& item);
    /// The first item with that id. If the page lacks it, because the heap was full, answers a spare item that isn't
    /// drawn; so it's never null. Don't keep the pointer while items are added.
    InterfaceItem* GetItem(s32 id);

    // ---- Appearing and disappearing
    INTERFACEPAGE_STATE GetState() const { return state; }
    bool IsVisible() const { return state >= INTERFACEPAGE_STATE::Appearing; }
    void ChangeState(INTERFACEPAGE_STATE newState);
    /// Hides or shows the page. `force` only matters for a page with a display time: such a page is then hidden at once
    /// instead of gradually, and shown again even if its time was over.
    void SetHided(bool hide, bool force);
    /// Starts the display time again. A page that is disappearing or gone comes back.
    void TouchPage(bool evenIfHidden);

    // ---- Where it is
    /// The page's rectangle, in pixels of the viewport, or with `normalized` in fractions of the viewport's size. With
    /// `withMargins`, the rectangle is moved away from the viewport's edges.
    HudRect GetMinAndMax(bool normalized, bool withMargins) const;
    /// Answers where `rect`, a part of the page, is really drawn: if the page is too close to an edge of the viewport,
    /// all of it is moved inwards. In fractions of the viewport's size.
    HudRect KeepMargins(const HudRect& rect) const;
    f32 CALC_MARGIN_POS_X(f32 x) const;
    f32 CALC_MARGIN_POS_Y(f32 y) const;
    f32 CALC_MARGIN_SIZE(f32 size) const;
    void UpdateMinAndMax();
    f32 GetAlpha() const { return alpha; }
    f32 GetScale() const { return scale; }
    BaseInGameDatas_G& GetHud() const { return *owner; }

    /// Makes a thing that was picked up at `point` fly to the page, unless the point is behind the camera.
    void StartPickupAnim(const Vec3f& point);
    void DrawVerticalJauge(const Jauge_Parameter& gauge) const;

    /// The last answer of NeedToBeDrawn, or the value that a mission has set instead.
    bool needToBeDrawn = false;

protected:
    /// Moves, scales or fades the page while it appears or disappears. `progress` is 0 while the page is hidden, and 1
    /// when it has fully appeared.
    void CalcAppearFactors(f32 progress);
    void SetScale(f32 factor) { scale = factor; }

    HudPlace place; ///< in the viewport
    AppearMode appearMode = AppearMode::Fade;
    f32 appearTime = 0.25f, disappearTime = 0.25f;
    f32 displayTime = -1;        ///< seconds until it disappears by itself; 0 or less: it stays
    f32 shownTime = 0;           ///< seconds since it appeared, or since the last TouchPage
    bool fitIntoMargins = false; ///< squeezed between the margins instead of moved
    struct {
        bool left, right, bottom, top;
    } forcedMargins = {};           ///< for each edge: move the page away from it even when the page isn't near it
    Vec2f pickupStart = VEC2F_NULL; ///< in fractions of the page's size
    f32 pickupTime = 1e6f;          ///< seconds since StartPickupAnim

private:
    /// How much of a transition that takes `duration` seconds is done, from 0 to 1.
    f32 Progress(f32 duration) const { return duration > 0 ? Min(timeInState / duration, 1.0f) : 1; }
    void UpdateState();
    f32 KeepMargin(f32 position, f32 pageMin, f32 pageMax, bool forcedMin, bool forcedMax) const;

    BaseInGameDatas_G* owner = nullptr;
    DynArray_Z<InterfaceItem, 4> items;
    InterfaceItem spare; ///< what GetItem answers for an item that is missing
    INTERFACEPAGE_STATE state = INTERFACEPAGE_STATE::Hidden;
    f32 timeInState = 0;
    Vec2f slide = VEC2F_NULL;
    f32 scale = 1, alpha = 1;
};
