/// The counters of missions in which things are collected or done: an icon at the left edge with "2/5" on it. Most
/// slide in when their count changes, and when the player asks for the HUD.
#pragma once

#include "InterfacePage.h"

class MaterialAnim_Z;
class Node_Z;

class PageCollect : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override;
    void UpdatePage(f32 dt) override;
    bool NeedToBeDrawn() const override;

    /// Sets the counter. If `from` isn't null, a copy of the icon flies from that node to the page.
    void SetValCollected(s32 collected, s32 newTotal, const Node_Z* from);
    const char* GetText() const { return text; }

    /// Sets the picture of the icon; null stands for the page's own picture. Its halo and its flash get the same
    /// picture, until ChangeHalo and ChangeFlash give them others.
    void ChangeMaterial(const Handle_Z<MaterialAnim_Z>& animation);
    void ChangeHalo(const Handle_Z<MaterialAnim_Z>& animation) { SetMaterial(Halo, animation); }
    void ChangeFlash(const Handle_Z<MaterialAnim_Z>& animation) { SetMaterial(Flash, animation); }

    enum Item : s32 { Halo, Icon, Flash, Count, FlyingCopy };

protected:
    virtual f32 GetPosPageY() const { return 0.05f; }
    /// Seconds after which the page slides out; below 0, it stays.
    virtual f32 GetMinimizeTime() const { return 7.5f; }
    /// Whether a new count or the player can bring the page back.
    virtual bool CanBeTouched() const;
    virtual bool TouchedWithPad() const { return true; }

private:
    void SetMaterial(Item item, const Handle_Z<MaterialAnim_Z>& animation);

    s32 total = 0, lastCollected = -1;
    String_Z<32> text;
};

/// The counter for missions of the types TUTORIAL and COLLECTTRIGGER.
class PageTutorial : public PageCollect {
public:
    bool NeedToBeDrawn() const override;

private:
    f32 GetMinimizeTime() const override { return -1; }
    bool CanBeTouched() const override { return true; }
};

class PageContainer : public PageCollect {
public:
    bool NeedToBeDrawn() const override;

private:
    f32 GetPosPageY() const override { return 0.45f; }
    bool CanBeTouched() const override;
};

class PageColony : public PageCollect {
public:
    bool NeedToBeDrawn() const override;

private:
    f32 GetPosPageY() const override { return 0.25f; }
    bool CanBeTouched() const override { return true; }
};
