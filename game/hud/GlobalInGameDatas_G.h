/// The HUD that all players share: the fade, the black bars, the countdown, hints, and the sounds of menus. It exists
/// until the program ends. At first, it covers the screen with black.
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

    /// Shows a hint in a box at the bottom, or at the side with `aside`, so that the ground at the hero's feet stays
    /// visible. The hint replaces any other. If the same one is already shown, nothing changes.
    void AddInGameTextInfos(s32 text, f32 seconds, bool aside = false) { infos.SetInfos(text, seconds, aside); }
    void ClearTextInfos() { infos.ClearInfos(); }
    const PageInfosText& GetTextInfos() const { return infos; }

    /// Shows a large text at the top, or at the side with `aside`, so that the middle stays free. The text is hidden,
    /// and its time stops, while a menu, a fade or a cutscene keeps the player from acting. Repeating the call keeps
    /// the text there.
    void Announce(const char* text, f32 seconds, bool aside = false);
    /// Does the same in one player's part of the screen.
    void AnnounceTo(s32 player, const char* text, f32 seconds);
    /// The current announcement; empty when there is none.
    const char* GetAnnouncement() const { return announcement.remaining > 0 ? announcement.text.Get() : ""; }

    /// Shows at the top of the screen which button skips the cutscene when held. 0 removes the text.
    void OfferSkip(f32 seconds) { skipOffer = seconds; }
    bool OffersSkip() const { return skipOffer > 0; }

    /// Counts down the seconds. During the last one it says "Go!", so 4 seconds show 3, 2, 1, "Go!". It waits during a
    /// pause. Ignored while a countdown is running.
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
    /// Draws a white text in a window. `place` is in fractions of the screen's size.
    void DrawHeadline(const Viewport_Z* viewport, const char* text, const HudRect& place, f32 size,
                      TextAlignment alignment = TextAlignment::Centre);

    struct {
        bool running;
        f32 remaining, previous; ///< seconds left, now and in the last frame
    } countdown = {};
    struct {
        String_Z<192> text;
        f32 remaining, age; ///< seconds
        bool aside;
        s32 player; ///< -1: for all
    } announcement = {};
    f32 skipOffer = 0; ///< seconds for which the offer to skip is still shown
    PageInfosText infos;
};

/// Null until a script has created it.
GlobalInGameDatas_G* Hud();
