/// The base of most things that the game draws over the scene of a viewport: the HUD of a player, the HUD that all
/// players share, menus, the screen for disc errors.
///
/// - It draws, in this order: its subtitle, its pages, the sepia filter, its fade. Over a movie, it draws only the
///   subtitle.
/// - The functions for icons, boxes and texts draw at once, so call them only within a Draw. They allocate no memory.
/// - A disc needn't have everything: a shape without its picture is plain, and a text without its font isn't drawn.
///
/// Where things are
///     Fade.h                 the fade and the black bars ("strips" in names)
///     drawing/HudShapes.h    icons, boxes, pie gauges
///     drawing/TextWindow.h   texts of several lines, and their escapes
///     pages/InterfacePage.h  windows that appear and disappear, made of those
#pragma once

#include "Fade.h"
#include "InGameDatas_Z.h"
#include "Sound_G.h"
#include "TextWindow.h"

class InterfacePage;
class Sound_Z;

/// The kind of disc error that is on the screen; 0 for none.
inline constinit s32 PermanentDrawCurError = 0;

struct TimeFormat {
    bool hash = false;  ///< true: 01'#30''; false: 01' 30''; no page uses it
    bool colon = false; ///< true: 01:30; false: 01' 30''
    bool hundredths = false;
};
using TimeText = String_Z<32>;

class BaseInGameDatas_G : public InGameDatas_Z {
public:
    static constexpr s32 FullScreen = 6; ///< the viewport over all others
    static constexpr f32 HoldForEver = Fade::HoldForEver;
    static constexpr u8 NoFont = 255;
    static inline constinit u8 BigFontID = NoFont, SmallFontID = NoFont;
    static inline constinit bool InterfaceWindowDraw = true; ///< whether to draw the HUD's windows; nothing reads it

    /// Pages must be added before this call.
    void Init() override;
    /// Looks up the font, and the pictures that are still missing.
    void InitAfterSharedLoad();
    void ActivateDatas(s32 viewport) override;
    /// Called when the HUD's player is reset. The fade and the black bars continue.
    void Reset() override;
    bool MarkHandles() override;
    void Update(f32 dt) override;
    using InGameDatas_Z::Draw;
    void Draw(const Viewport_Z* viewport) override;

    // ---- The fade. The game's sounds fade with it, except in a cutscene or when the HUD covers only a part of the
    // screen.
    void StartFadeFromBlack(f32 seconds, const FadeOptions& options = {});
    void StartFadeToBlack(f32 seconds, const FadeOptions& options = {});
    void SetBlackScreen();
    void SetWhiteScreen() { fade.Cover(true); }
    /// Ends the fade at once. With `sendMessage`, an agent that is waiting for the screen to be clear gets its message
    /// now.
    void DisableFade(bool sendMessage);
    /// Stops the fade, or lets it continue. A fade that is started in the meantime doesn't move, either.
    void SetBlockFader(bool blocked) { fade.SetBlocked(blocked); }
    bool IsFaderBlocked() const { return fade.IsBlocked(); }
    FADE GetFadeState() const { return fade.GetState(); }
    /// From 0 (clear) to 1 (covered).
    f32 GetFadeLevel() const { return fade.GetLevel(); }
    /// Seconds that the fade still waits before it moves.
    f32 GetFadeHold() const { return fade.hold; }
    void SetFadeHold(f32 seconds) { fade.hold = seconds; }

    // ---- The black bars of cutscenes. `size` is the height of each, as a fraction of the viewport's. At present,
    // nothing waits for the end of their movement.
    /// Shows the black bars and hides the players' HUDs. Ignored while the bars are appearing or in place.
    void StartStripOn(f32 seconds, f32 size, const EndMessage& end = {});
    void StartStripOff(f32 seconds, f32 size, const EndMessage& end = {}) { strips.Remove(seconds, size, end); }
    STRIP GetStripState() const { return strips.GetState(); }
    f32 GetStripSize() const { return strips.GetSize(); }

    // ---- The sepia filter: its opacity goes from `level` to `target`, by 1 per second. At present, it is never shown.
    void StartSepiaFilter(f32 level, f32 target) { sepia = {level, target}; }
    void StopSepiaFilter(f32 level, f32 target) { sepia = {level, target}; }

    // ---- Pages
    /// The page must live as long as the HUD.
    void AddPage(InterfacePage& page) { pages.Add(&page); }
    /// Asks each page whether it wants to be shown, and stores the answer in the page.
    void UpdateNeedToBeDrawn();
    static void HideInGameWindows(bool hide) { InterfaceWindowDraw = !hide; }

    // ---- Shapes
    static void DrawIconInVp(const ICONDRAW& icon);
    static void DrawCakePart(const CAKEPARTDRAW& cake);
    /// Draws the box, or nothing for BoxStyle::None.
    void DrawBox(const BOXDRAW& box) const;
    void DrawOneBox(const BOXDRAW& box) const;
    static TextMargins GetBoxMargeText(BoxStyle style);
    /// The style of that name; BoxStyle::None when there is none. For menu screens that a disc defines itself, which
    /// the program doesn't support.
    static BoxStyle FindBoxStyle(const Name_Z& name);

    // ---- Texts
    void DrawTextInWindow(const Viewport_Z* viewport, TEXTWINDOW& window);
    /// Cuts the text into lines; without a font there are none.
    static void CalcSizeForTextInWindow(const TEXTWINDOW& window, TEXTWINDOWSIZE& layout);
    static TimeText GetTimeFromFloat(f32 seconds, const TimeFormat& format);
    /// Sets up a window for subtitles.
    void InitTextWindowForDialog(TEXTWINDOW& window, const char* text) const;
    /// How many seconds to show a text when no recorded voice gives the length.
    static f32 GetReadingTime(const char* text);
    /// Shows a copy of the text as the subtitle, with a shadow.
    void StartDialog(const char* text, f32 seconds);
    void StopDialog() { subtitleShown = false; }
    /// The current page of the subtitle; null when no subtitle is shown.
    const char* GetSubtitle() const { return subtitleShown ? subtitle.window.text : nullptr; }

    // ---- Pictures, fonts and sounds; null when the disc doesn't have them
    Handle_Z<Material_Z> GetTexture(HudTexture texture) const;
    static const Fonts_Z* GetFont(bool small = false);
    /// A sound for menus or missions. Only GlobalInGameDatas_G loads these sounds; any other HUD answers null.
    Handle_Z<Sound_Z> GetSound(HudSound sound) const;

    // ---- Measures
    /// Converts fractions of the viewport's size into pixels.
    HudRect ToPixels(const HudRect& shares) const { return shares.Scaled(area.Width(), area.Height()); }
    /// The part of the screen that the viewport takes, in pixels.
    const HudRect& GetArea() const { return area; }
    /// The width of the screen, as a multiple of ReferenceWidth.
    static f32 GetScreenScale();
    static constexpr f32 ReferenceWidth = 640;
    /// Seconds since Init or Reset.
    f32 GetRunTime() const { return runTime; }

protected:
    /// Reads the viewport's current position and size.
    void ReadViewport();
    void InitSounds();
    void UpdateSubtitle(f32 dt);
    void DrawSubtitle(const Viewport_Z* viewport);
    void DrawStrip() const;
    void DrawSepiaFilter() const;

    DynArray_Z<InterfacePage*, 4> pages; ///< in the order in which they are drawn
    Fade fade{*this};
    bool holdFadeWhileStreaming = false; ///< a fade keeps the screen covered while a part of the level is loaded

private:
    static constexpr s32 NbCachedLayouts = 4;

    void MarkHandleSounds() const;
    void UpdateFade(f32 dt);
    void FadeVolume() const;
    void DrawFade() const;
    HudRect GetAreaBetweenStrips() const;
    const TEXTWINDOWSIZE& GetCachedLayout(const TEXTWINDOW& window);
    void DrawLayout(const Viewport_Z* viewport, TEXTWINDOW& window, const TEXTWINDOWSIZE& layout) const;

    HudRect area;
    f32 runTime = 0;

    Strips strips{*this};
    struct {
        f32 level, target;
    } sepia = {};

    Text_G subtitle;
    bool subtitleShown = false;
    TEXTWINDOWSIZE layouts[NbCachedLayouts];
    s32 lastLayout = -1;

    Handle_Z<Material_Z> textures[s32(HudTexture::Count)];
    Handle_Z<Sound_Z> sounds[s32(HudSound::Count)];
};
