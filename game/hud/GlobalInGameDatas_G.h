/// What lies over the picture of all players, for the whole run: the fade between levels, the cinema strips, the
/// countdown and hints. It starts black, and owns the sounds of menus.
#pragma once

#include "AutoCompletion_G.h"
#include "BaseInGameDatas_G.h"
#include "PageInfosText.h"

class GlobalInGameDatas_G : public BaseInGameDatas_G {
public:
    void Init() override;
    void InitInGame3D() { InitAfterSharedLoad(); }
    void GameActivated() { ClearTextInfos(); }
    void Update(f32 dt) override;
    using BaseInGameDatas_G::Draw;
    void Draw(const Viewport_Z* viewport) override;

    /// A hint in a box at the bottom; or aside, where it leaves free what lies at the hero's feet. It replaces another,
    /// but doesn't start again while it is shown.
    void AddInGameTextInfos(s32 text, f32 seconds, bool aside = false) { infos.SetInfos(text, seconds, aside); }
    void ClearTextInfos() { infos.ClearInfos(); }
    const PageInfosText& GetTextInfos() const { return infos; }

    /// Large, at the top; or aside, where it leaves the middle free. It waits while a menu, a fade or a cutscene keeps
    /// the player from acting. Whoever repeats it keeps it there.
    void Announce(const char* text, f32 seconds, bool aside = false);
    /// In that player's part of the picture.
    void AnnounceTo(s32 player, const char* text, f32 seconds);
    /// Empty when there is nothing to say.
    const char* GetAnnouncement() const { return announcement.remaining > 0 ? announcement.text.Get() : ""; }

    /// At the top of a cutscene: which button skips it, while it is held. 0 takes it away.
    void OfferSkip(f32 seconds) { skipOffer = seconds; }
    bool OffersSkip() const { return skipOffer > 0; }

    /// Its last second says "Go!": 4 shows 3, 2, 1 before. It waits in a pause. Ignored while one runs.
    void StartCountdown(f32 seconds);
    void StopCountdown() { countdown.running = false; }
    bool IsCountingDown() const { return countdown.running; }

    AutoCompletion_G autoCompletion;

private:
    void DrawAnnouncement(const Viewport_Z* viewport);
    void DrawSkipOffer(const Viewport_Z* viewport);
    void UpdateCountdown(f32 dt);
    void DrawCountdown(const Viewport_Z* viewport);
    void DrawPlayerSpeed(const Viewport_Z* viewport);
    /// White, in a window that is given in shares of the screen.
    void DrawHeadline(const Viewport_Z* viewport, const char* text, const HudRect& place, f32 size,
                      TextAlignment alignment = TextAlignment::Centre);

    struct {
        bool running;
        f32 remaining, previous; ///< seconds
    } countdown = {};
    struct {
        String_Z<192> text;
        f32 remaining, age; ///< seconds
        bool aside;
        s32 player; ///< -1: for all
    } announcement = {};
    f32 skipOffer = 0; ///< seconds
    PageInfosText infos;
};

/// Null until a script has had it made.
GlobalInGameDatas_G* Hud();
