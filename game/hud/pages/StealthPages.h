/// The pages that tell a lone player how near he is to being caught (Stealth_G), and how to get free.
#pragma once

#include "InterfacePage.h"

class MaterialAnim_Z;
class PlayerMove_G;

/// The base of all these pages.
class StealthPage : public InterfacePage {
protected:
    /// The HUD's player; null when he is gone.
    PlayerMove_G* GetPlayer() const;
    /// The same, but also null when there are several players.
    const PlayerMove_G* GetLonePlayer() const;
};

/// A dial in the lower right corner, with the portrait of whoever is watching.
class WatcherPage : public StealthPage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    /// Changes the portrait. Without a new one, the last portrait stays.
    void ChangeMaterial(const Handle_Z<MaterialAnim_Z>& portrait);

protected:
    /// Draws a slice of the dial, within its rim. `from` and `to` are fractions of a turn, clockwise from the top.
    void DrawSlice(f32 from, f32 to, const Color& color);
};

/// Shown when the hero is seen: an exclamation mark pops up, the dial fills with red, and arrows around its rim point
/// to whoever sees him.
class PageHumanSight : public WatcherPage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;
    void UpdateNeedToBeDrawn() override;

    /// Seconds since the mark popped up; 0 before that.
    f32 GetSightTime() const { return sightTime; }
    void StartOver() { sightTime = 0; }

private:
    /// Draws the arrows. False when the camera looks straight up or down.
    bool DrawArrows(const PlayerMove_G& player);
    void ShowWhite(s32 id, f32 opacity, f32 size);

    f32 sightTime = 0;
};

/// Shown when somebody looks towards the hero but can't catch him, for example because something hides him. The dial is
/// green.
class PageHumanDanger : public WatcherPage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;
};

/// Shown while the hero is held: a left and a right arrow that take turns.
class PageShakePad : public StealthPage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

private:
    f32 shakeTime = 0;
};
