/// A window of a HUD: items in a rectangle, which appears, stays and disappears.
/// A page class builds its items in InitPage and says in NeedToBeDrawn whether it wants to be seen. Its HUD does the
/// rest, and asks again whenever a mission comes or goes or an option changes.
/// For pages to come, and used by none today: fitIntoMargins, forcedMargins, a touch that brings back a hidden page.
#pragma once

#include "DynArray_Z.h"
#include "InterfaceItem.h"

class BaseInGameDatas_G;

/// Goes smoothly from 0 to 1 and back in each period.
f32 Blink(f32 time, f32 period);

enum class INTERFACEPAGE_STATE : s32 {
    Hidden, ///< neither updated nor drawn
    Gone,   ///< its time is over: it is updated, and a touch brings it back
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
    /// Asks it, and keeps the answer.
    virtual void UpdateNeedToBeDrawn() { needToBeDrawn = NeedToBeDrawn(); }

    /// Answers how many the page has now. They are drawn in this order.
    s32 AddItem(const InterfaceItem& item);
    /// The first with that id, or null. It moves when items are added.
    InterfaceItem* GetItem(s32 id);

    // ---- Coming and going
    INTERFACEPAGE_STATE GetState() const { return state; }
    bool IsVisible() const { return state >= INTERFACEPAGE_STATE::Appearing; }
    void ChangeState(INTERFACEPAGE_STATE newState);
    /// A page with a display time leaves slowly and doesn't come back once it has gone, unless it is forced.
    void SetHided(bool hide, bool force);
    /// Its display time starts again, and it comes back if it was leaving or gone.
    void TouchPage(bool evenIfHidden);

    // ---- Where it is
    /// In pixels of the viewport, or `normalized` in shares of it. So far everybody asks for shares, without margins.
    HudRect GetMinAndMax(bool normalized, bool withMargins) const;
    /// Moves a rectangle, in shares of the viewport, as the page has to move to stay off the screen's edges.
    HudRect KeepMargins(const HudRect& rect) const;
    f32 CALC_MARGIN_POS_X(f32 x) const;
    f32 CALC_MARGIN_POS_Y(f32 y) const;
    f32 CALC_MARGIN_SIZE(f32 size) const;
    void UpdateMinAndMax();
    f32 GetAlpha() const { return alpha; }
    f32 GetScale() const { return scale; }
    BaseInGameDatas_G& GetHud() const { return *owner; }

    /// Something that was picked up there flies to the page; nothing does when the point is behind the camera.
    void StartPickupAnim(const Vec3f& point);
    void DrawVerticalJauge(const Jauge_Parameter& gauge) const;

    /// The last answer of NeedToBeDrawn, or what a mission has put in its place.
    bool needToBeDrawn = false;

protected:
    /// `progress`: 0 away, 1 there.
    void CalcAppearFactors(f32 progress);
    void SetScale(f32 factor) { scale = factor; }

    HudPlace place; ///< in the viewport
    AppearMode appearMode = AppearMode::Fade;
    f32 appearTime = 0.25f, disappearTime = 0.25f;
    f32 displayTime = -1;        ///< seconds after the last touch at which it leaves; 0 or less: it stays
    f32 shownTime = 0;           ///< seconds since it came or was touched
    bool fitIntoMargins = false; ///< squeezed between the margins instead of moved
    struct {
        bool left, right, bottom, top;
    } forcedMargins = {};           ///< moved off that edge even when it isn't near it
    Vec2f pickupStart = VEC2F_NULL; ///< in shares of the page
    f32 pickupTime = 1e6f;          ///< seconds since then

private:
    /// Of a transition that takes so many seconds.
    f32 Progress(f32 duration) const { return duration > 0 ? Min(timeInState / duration, 1.0f) : 1; }
    void UpdateState();
    f32 KeepMargin(f32 position, f32 pageMin, f32 pageMax, bool forcedMin, bool forcedMax) const;

    BaseInGameDatas_G* owner = nullptr;
    DynArray_Z<InterfaceItem, 4> items;
    INTERFACEPAGE_STATE state = INTERFACEPAGE_STATE::Hidden;
    f32 timeInState = 0;
    Vec2f slide = VEC2F_NULL;
    f32 scale = 1, alpha = 1;
};
