/// The HUD of one player, over his viewport. It has all its pages from the start; missions write into them.
/// A page is shown only after ShowInGameInt(true), and only if its needToBeDrawn is set. Usually UpdateNeedToBeDrawn
/// sets it, which isn't called in every frame.
#pragma once

#include "BaseInGameDatas_G.h"
#include "PageCollect.h"
#include "PageControlPanel.h"
#include "PageHeist.h"
#include "PageLife.h"
#include "PageMGJauge.h"
#include "PageMultiRaft.h"
#include "PagePushButton.h"
#include "PageSemaphore.h"
#include "PageShootTarget.h"
#include "PageTimeCount.h"
#include "PageWireConnect.h"
#include "PlayerPages.h"
#include "StealthPages.h"

class Game_Z;

class InGamePlayer_G : public BaseInGameDatas_G {
public:
    enum Group : u32 { Radar = 1, Divers = 4, InGame = 8 }; ///< only InGame has pages

    void Init() override;
    /// Sets the viewport over which the HUD is drawn. If it is negative, the HUD isn't drawn.
    void SetViewPort(s32 viewport);
    using BaseInGameDatas_G::Draw;
    void Draw(const Viewport_Z* viewport) override;

    void ShowInGameInt(bool show) { Show(InGame, show); }
    void ShowRadarInt(bool show) { Show(Radar, show); }
    void ShowDiversInt(bool show) { Show(Divers, show); }
    void HideAllGroups() { shownGroups = 0; }
    bool IsShown(Group group) const { return (shownGroups & group) != 0; }
    /// Does nothing: this HUD has no arrow.
    void ShowFlecheInt(bool, bool) {}

    // Player_G sets these two when a player joins a game. Nothing reads them: GetOwner tells whose HUD it is.
    s32 playerIndex = -1;
    Handle_Z<Game_Z> game;

    PageContext context;
    PageLife life;
    PageDrawTimer timer;
    PageDrawRadar radar;
    PageHumanSight humanSight;
    PageHumanDanger humanDanger;
    PageShakePad shakePad;
    PageWrongWay wrongWay;

    // ---- Pages for missions
    PageTutorial tutorial;
    PageCollect collect;
    PageTimeCount timeCount;
    PageColony colony;
    PagePushButton pushButton;
    PagePushButtonJauge pushButtonJauge;
    PageContainer container;
    PageHeist heist;
    PageSemaphore semaphore;
    PageShootTarget shootTarget;
    PageControlPanel controlPanel;
    PageWireConnect wireConnect;
    PageMGJauge mgJauge;
    PageMultiRaft multiRaft;

private:
    void InitAllPages();
    void Show(Group group, bool show) { shownGroups = show ? shownGroups | group : shownGroups & ~u32(group); }

    u32 shownGroups = Radar | Divers;
};
