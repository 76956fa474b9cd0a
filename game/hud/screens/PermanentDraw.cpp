/*
 * Each frame's Draw asks the movie manager and then the stream manager for a disc error, and lets
 * HoldProgram start, continue or end the hold that belongs to it. With an error, only a message on
 * black is drawn, and the movie's messages wait. Without one, FollowMovie turns the cutscene
 * messages that have come due into subtitles and the logo's state, which are then drawn. All
 * timing runs here with the dt of Draw, since Update does nothing.
 */
#include "PermanentDraw.h"
#include "DVXGameMgr_G.h"
#include "DrawInfo_Z.h"
#include "GameTitle.h"
#include "GlobalInGameDatas_G.h"
#include "Globals_Z.h"
#include "HudQuad.h"
#include "Language_Z.h"
#include "LoadingDraw_C.h"
#include "MenuDefinitions_G.h"
#include "MenuManager_G.h"
#include "Movie_Z.h"
#include "Phrase.h"
#include "ProgramControl_Z.h"
#include "Renderer_Z.h"
#include "Rtc_Z.h"
#include "SoundManager_Z.h"
#include "StreamManager_Z.h"
#include "SystemDatas_Z.h"
#include "TrackMessage_Z.h"
#include <algorithm>
#include <optional>
#include <string_view>

namespace {

/// The messages in the cutscene that belongs to a movie.
enum MovieMessage : s32 { ShowSubtitle = TrackMessage::Dialog, ShowLogo = 237, HideLogo = 238 };

// Links an error to the number of its text on the disc, as TT takes it.
struct ErrorText {
    FileError_Z error;
    s32 text;
};
/// The first text also serves for errors that aren't listed.
constexpr ErrorText ErrorTexts[] = {
    {DiscRetry, 423}, {DiscNone, 421}, {DiscWrong, 421}, {DiscCoverOpen, 420}, {DiscFatal, 424}};

/// Converts a text to Latin-1, which the built-in font needs. Some of the built-in texts are already in Latin-1, others
/// are in UTF-8.
String_Z<300> ToLatin1(std::string_view text) {
    String_Z<300> latin;
    // `to + 1` keeps the last byte of the buffer free for the terminating zero, so a longer text
    // is cut off.
    for (size_t from = 0, to = 0; from < text.size() && to + 1 < latin.Capacity(); ++from, ++to) {
        u8 c = u8(text[from]);
        // The lead bytes 0xC2 and 0xC3 cover just the characters from 0x80 to 0xFF. For example,
        // 0xC3 0xA9 gives 0x30C0 | 0x29 = 0x30E9, whose low byte 0xE9 is the Latin-1 code. A lead
        // byte without a continuation byte after it is taken as Latin-1 and stays as it is.
        if ((c == 0xC2 || c == 0xC3) && from + 1 < text.size() && (u8(text[from + 1]) & 0xC0) == 0x80)
            c = u8(c << 6 | (text[++from] & 0x3F));
        latin.Get()[to] = char(c);
    }
    return latin;
}

/// Takes the first line off the text.
std::string_view TakeLine(std::string_view& text) {
    const std::string_view line = text.substr(0, text.find_first_of("~\n"));
    // The separator goes too, but the last line may have none, hence the Min. A text that isn't
    // empty loses at least one character here, so loops that run until it is empty come to an end.
    text.remove_prefix(Min(line.size() + 1, text.size()));
    return line;
}

} // namespace

void PermanentDraw::Init() {
    ManipulatorDraw_Z::Init();
    SetGroup(GroupOverlay);
    ActivateDatas(FullScreen);
    PermanentDrawCurError = 0;
}

void PermanentDraw::Draw(const DrawInfo_Z& info) {
    FileError_Z error = gData.MovieMgr->GetLastError();
    if (error == DiscOk) error = gData.StreamMgr->GetError();
    PermanentDrawCurError = s32(error);
    // Also called without an error, because that is how a hold ends.
    HoldProgram(error, info.dt);
    ReadViewport();
    if (error != DiscOk) return DrawErrorLoading(GetErrorText(error), *info.viewport);

    FollowMovie();
    if (logoShown) DrawLogo(*info.viewport);
    UpdateSubtitle(info.dt);
    DrawSubtitle(info.viewport);
}

// ---- Disc errors

void PermanentDraw::HoldProgram(FileError_Z error, f32 dt) {
    constexpr f32 BetweenTries = 1; // seconds
    // NoError means that nothing is held. Only the first frame of an error saves the sound and
    // pause state; later frames would save the muted, paused state instead.
    if (nextTry == NoError) {
        if (error == DiscOk) return;
        savedMuteState = gData.SoundMgr->GetMuteState();
        wasPaused = ProgramPause();
        gData.SoundMgr->SetMuteState(MuteMask::All);
        // Zero lets the first attempt happen in this same call, further down.
        nextTry = 0;
    }
    // The error is looked at again only when the wait is over, so the program resumes up to a
    // second after the disc is readable. With a dt of 0.4, the wait goes 1, 0.6, 0.2, 0, and the
    // call after that decides.
    if (nextTry > 0) {
        nextTry = Max(nextTry - dt, 0.0f);
    } else if (error == DiscOk) {
        gData.SoundMgr->SetMuteState(savedMuteState);
        // A pause that was there before the error has to outlast it.
        if (!wasPaused) ProgramUnPause();
        nextTry = NoError;
    } else {
        if (!gData.StreamMgr->IsRetrying()) gData.StreamMgr->Retry();
        gData.MovieMgr->Retry();
        nextTry = BetweenTries;
    }
}

// Needs a chosen language, the HUD and a loaded font; GetErrorText and DrawErrorLoading both ask
// this, so that text and font match.
bool PermanentDraw::SmartDraw() { return DrawLoadingText && Hud() && GetFont(); }

String_Z<300> PermanentDraw::GetErrorText(FileError_Z error) {
    const ErrorText* row = std::ranges::find(ErrorTexts, error, &ErrorText::error);
    if (row == std::end(ErrorTexts)) row = ErrorTexts;

    String_Z<300> text;
    // A disc text that is empty or begins with "Empty" counts as missing, and the built-in text is
    // used instead.
    if (const std::string_view own = TT(row->text); !own.empty() && !own.starts_with("Empty") && SmartDraw()) {
        FormatText(text.Get(), text.Capacity(), own.data(), GetShownTitle());
        return text;
    }
    // With a single language on the disc, the message follows the game's language, otherwise the
    // console's.
    const bool hasOneLanguage = MenuDefinitions().ArrayLang.GetSize() == 1;
    const s32 language = hasOneLanguage ? GetLanguage(true) : ConsoleConfiguration::GetLanguage();
    // Takes the error of the row, not the argument: an unlisted error then gets the built-in text
    // of the first row.
    FormatText(text.Get(), text.Capacity(), GetStringTabError(LanguageEnum_Z(language), row->error), GameTitle);
    return text;
}

void PermanentDraw::DrawErrorLoading(const char* text, const Viewport_Z& viewport) const {
    if (!*text) return;
    const Vec2f size(GetArea().Width(), GetArea().Height());
    gData.MainRdr->SetActiveMaterial(nullptr);
    gData.MainRdr->Draw2DQuad(VEC2F_NULL, size, VEC2F_NULL, VEC2F_ONE, COLOR_BLACK, COLOR_BLACK, HudDepth);
    if (!SmartDraw()) return DrawDefaultError(text);

    const auto aroundMiddle = [middle = size * 0.5f](f32 halfWidth, f32 halfHeight) {
        return HudRect{middle.x - halfWidth, middle.y - halfHeight, middle.x + halfWidth, middle.y + halfHeight};
    };
    const KeptShapes kept(size.x / 2);
    GlobalInGameDatas_G& hud = *Hud();
    BOXDRAW box;
    box.viewport = &viewport;
    box.rect = aroundMiddle(192, 120);
    box.style = BoxStyle::TextBox;
    box.color = Color(1, 0, 0, 1);
    box.borderFactor = 3;
    hud.DrawOneBox(box);

    TEXTWINDOW window;
    window.text = text;
    // Leaves a margin of 32 units at the sides and 54 above and below inside the box.
    window.rect = aroundMiddle(160, 66);
    window.alignment = TextAlignment::Centre;
    window.centreVertically = window.evenLines = true;
    window.continuousScroll = false;
    hud.DrawTextInWindow(&viewport, window);
}

/// Draws the text in the built-in font, which needs nothing from the disc.
void PermanentDraw::DrawDefaultError(const char* text) const {
    constexpr f32 GlyphSize = 8, LineSpacing = 1.5f;
    const String_Z<300> latin = ToLatin1(text);
    std::string_view rest = latin.Get();
    // When the text holds nothing but blanks and separators, the search finds no position, and Min
    // makes the rest empty.
    rest.remove_prefix(Min(rest.find_first_not_of(" ~\n"), rest.size()));

    size_t nbLines = 0, longest = 0;
    for (std::string_view lines = rest; !lines.empty(); ++nbLines) longest = Max(longest, TakeLine(lines).size());
    // Double size is kept only if the longest line fits. In an area 640 wide, that is up to 40
    // characters of 16 units each; longer lines get 12 units each.
    const f32 scale = f32(longest) * GlyphSize * 2 <= GetArea().Width() ? 2.0f : 1.5f;
    const f32 cell = GlyphSize * scale;

    const Vec2f middle = GetArea().Centre();
    f32 top = middle.y - f32(nbLines) * LineSpacing * cell / 2;
    while (!rest.empty()) {
        const std::string_view taken = TakeLine(rest);
        if (taken.empty()) continue;
        // A view into the text doesn't end at its line, so each line gets its own string. It fits,
        // because the whole text came from a string of the same capacity.
        String_Z<300> line;
        taken.copy(line.Get(), taken.size());
        gData.MainRdr->DrawString(Vec2f(middle.x - f32(taken.size()) * cell / 2, top), line, COLOR_WHITE, HudDepth,
                                  scale);
        top += LineSpacing * cell;
    }
}

// ---- Movies

void PermanentDraw::FollowMovie() {
    const MovieManipulator_Z* movie = gData.MovieMgr->GetMovie(nullptr).Get();
    // Setting the time back to 0 makes the next movie's messages count from its start.
    if (!movie || !Profile().GetSubTitles()) {
        StopDialog();
        lastMovieTime = 0;
        logoShown = false;
        return;
    }

    const f32 time = movie->GetCurTime(), length = movie->GetMaxTime();
    // The time is stored before the checks below, so each frame handles just the messages between
    // the last frame's time and this one.
    const f32 lastTime = std::exchange(lastMovieTime, time);
    const Rtc_Z* cutscene = gData.SystemDatas->GetSysRtcByObjectName(movie->GetName()).Get();
    if (!cutscene || time < 0 || length < 0) return;

    std::optional<s32> subtitleText;
    bool show = false, hide = false;
    cutscene->messages.ForEach(lastTime, time, length, [&](const Message_Z& message, f32) {
        // If several subtitles fall into one frame, the first one wins.
        if (message.id == ShowSubtitle && !subtitleText) subtitleText = s32(message.value);
        show |= message.id == ShowLogo;
        hide |= message.id == HideLogo;
    });
    // Showing wins when both messages fall into one frame; with neither, the logo stays as it was.
    logoShown = show || (logoShown && !hide);
    if (!subtitleText) return;
    const char* text = TT(*subtitleText);
    StartDialog(text, GetReadingTime(text));
}

void PermanentDraw::DrawLogo(const Viewport_Z& viewport) const {
    String_Z<32> name;
    name.Sprintf("PAV_LOGO_%d", GetLanguage(true));
    const MaterialAnim_Z* found = gData.SystemDatas->GetMaterialByName(Name_Z(name)).Get();
    if (!found || !found->GetMaterial().IsValid()) return;

    // Fractions of the screen: a draw ratio of 1 gives a logo from 0.18 to 0.82 across, a ratio of
    // 2 one from 0.34 to 0.66.
    const f32 halfWidth = 0.32f / MenuManager_G::GetDrawRatio(&viewport);
    const HudRect place = ToPixels({0.5f - halfWidth, 0.43f, 0.5f + halfWidth, 0.83f});
    gData.MainRdr->SetActiveMaterial(found->GetMaterial().Get());
    gData.MainRdr->Draw2DQuad({place.xMin, place.yMin}, {place.xMax, place.yMax}, VEC2F_NULL, VEC2F_ONE, COLOR_WHITE,
                              COLOR_WHITE, HudDepth);
}
