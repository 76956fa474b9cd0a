/*
 * Runs what the pages of one viewport's HUD have in common: their set-up and frame, the font,
 * pictures and sounds they ask for, and the fade, sepia tint and black bars that cover the
 * picture. Update rereads the viewport's rectangle first, because the pages and all covers are
 * laid out in it, and then advances pages, fade, tint and bars. Draw goes through subtitle, pages,
 * tint and fade in that order; the bars are drawn separately, by DrawStrip. A fade also turns the
 * sound down, through FadeVolume.
 */
#include "BaseInGameDatas_G.h"
#include "ClassManager_Z.h"
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "Fonts_Z.h"
#include "GameLogicAgent_G.h"
#include "HudQuad.h"
#include "InterfacePage.h"
#include "Log_Z.h"
#include "Movie_Z.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScriptExternals_G.h"
#include "ScriptManager_G.h"
#include "Sound_Z.h"
#include "SystemDatas_Z.h"

static_assert(BaseInGameDatas_G::FullScreen == Renderer_Z::FullScreen);

void BaseInGameDatas_G::Init() {
    InGameDatas_Z::Init();
    InitAfterSharedLoad();
    SetGroup(GroupHud);
    ReadViewport();
    for (InterfacePage* page : pages) page->InitPage(*this);
}

void BaseInGameDatas_G::ActivateDatas(s32 viewport) {
    if (viewport != viewportIndex) DeactivateDatas();
    InGameDatas_Z::ActivateDatas(viewport);
    ReadViewport();
}

void BaseInGameDatas_G::ReadViewport() {
    s32 x, y, width, height;
    gData.MainRdr->GetViewport(viewportIndex).GetPosAndSize(x, y, width, height);
    area = {f32(x), f32(y), f32(x + width), f32(y + height)};
}

f32 BaseInGameDatas_G::GetScreenScale() {
    s32 width, height;
    gData.MainRdr->GetSize(width, height);
    return f32(width) / ReferenceWidth;
}

// A fade that is running goes on, and so do the black bars; only the fade's limit to the space
// between them is lifted.
void BaseInGameDatas_G::Reset() {
    sepia = {};
    runTime = 0;
    fade.betweenStrips = false;
    for (InterfacePage* page : pages) page->ResetPage();
}

bool BaseInGameDatas_G::MarkHandles() {
    if (!InGameDatas_Z::MarkHandles()) return false;
    MarkHandleSounds();
    return true;
}

// ---- Font, pictures and sounds

void BaseInGameDatas_G::InitAfterSharedLoad() {
    const s32 font = gData.SystemDatas->GetFontId(Name_Z("BIG_FONT"));
    BigFontID = font < 0 ? NoFont : u8(font);
    for (s32 i = 0; i < s32(HudTexture::Count); ++i) {
        // Pictures found earlier are kept, so a repeated call only fills the gaps.
        if (textures[i].IsValid()) continue;
        if (const MaterialAnim_Z* found = gData.SystemDatas->GetMaterialByName(Name_Z(STC_TextureNames[i])).Get())
            textures[i] = found->GetMaterial();
    }
}

Handle_Z<Material_Z> BaseInGameDatas_G::GetTexture(HudTexture texture) const {
    // The cast turns a negative number into a huge one, so a single comparison guards both ends:
    // -1 becomes 4294967295 and yields an empty handle.
    return u32(texture) < std::size(textures) ? textures[s32(texture)] : Material_ZHdl();
}

const Fonts_Z* BaseInGameDatas_G::GetFont(bool small) {
    const SystemDatas_Z::FontArray& fonts = gData.SystemDatas->GetFonts();
    const s32 id = small ? SmallFontID : BigFontID;
    return id < fonts.GetSize() ? fonts[id].Get() : nullptr;
}

void BaseInGameDatas_G::InitSounds() {
    // The order has to follow HudSound, whose values are the indices. The first entry becomes
    // "DB:>SOUNDS>SFX>MENU>I_Me_change.WAV".
    static constexpr const char* arraySoundsName[s32(HudSound::Count)] = {
        "I_Me_change", "I_Me_valid", "I_Me_Invalid", "I_Me_Back", "I_Me_Shift", "I_Me_TurnPage",
        "I_It_3",      "I_It_2",     "I_It_1",       "I_It_GO",   "_ring",      "_timerheist"};
    // Single sounds may be missing without a word; the log gets a line only when none was found.
    bool any = false;
    for (s32 i = 0; i < s32(HudSound::Count); ++i) {
        String_Z<64> path;
        path.Sprintf("%s%s.WAV", "DB:>SOUNDS>SFX>MENU>", arraySoundsName[i]);
        sounds[i] = Handle_Z<Sound_Z>(gData.ClassMgr->AssumeGetResourceObject(path));
        any |= sounds[i].IsValid();
    }
    if (!any) LogLine("Aucun sons ingame -> BigFile vide");
}

void BaseInGameDatas_G::MarkHandleSounds() const {
    for (const Handle_Z<Sound_Z>& sound : sounds) gData.ClassMgr->MarkHandles(sound);
}

Handle_Z<Sound_Z> BaseInGameDatas_G::GetSound(HudSound sound) const {
    return u32(sound) < std::size(sounds) ? sounds[s32(sound)] : Handle_Z<Sound_Z>();
}

// ---- The fade and the black bars

void BaseInGameDatas_G::StartFadeFromBlack(f32 seconds, const FadeOptions& options) {
    if (fade.StartUncovering(seconds, options)) FadeVolume();
}

void BaseInGameDatas_G::StartFadeToBlack(f32 seconds, const FadeOptions& options) {
    if (fade.StartCovering(seconds, options)) FadeVolume();
}

// Silences the sound directly, without the tests in FadeVolume, so this also works in a small
// viewport and during a scripted scene.
void BaseInGameDatas_G::SetBlackScreen() {
    fade.Cover(false);
    Profile().SetFadeVolume(0);
}

void BaseInGameDatas_G::DisableFade(bool sendMessage) {
    Profile().SetFadeVolume(1);
    fade.Disable(sendMessage);
}

void BaseInGameDatas_G::FadeVolume() const {
    // Pixels. A viewport that is both wider and higher counts as the full screen, not as a part of a split one.
    constexpr f32 WidestSplit = 600, HighestSplit = 400;
    // One half of a split screen, at 1280 by 360, is wide enough but not high enough, so its fade
    // leaves the sound alone for the other player.
    const bool fillsScreen = area.Width() > WidestSplit && area.Height() > HighestSplit;
    if (fillsScreen && !RtcScriptAgent_G::IsPlayingRtc) Profile().SetFadeVolume(1 - fade.GetLevel());
}

void BaseInGameDatas_G::StartStripOn(f32 seconds, f32 size, const EndMessage& end) {
    // While bars are appearing or in place, the whole call is ignored, including its size and its
    // end message.
    if (strips.GetState() == STRIP::Appearing || strips.GetState() == STRIP::InPlace) return;
    if (GameLogicAgent_G* level = ScriptMgr().GetGameLogicAgent()) level->HideIngameDatas(true);
    strips.Show(seconds, size, end);
}

// ---- The frame

void BaseInGameDatas_G::UpdateNeedToBeDrawn() {
    for (InterfacePage* page : pages) page->UpdateNeedToBeDrawn();
}

void BaseInGameDatas_G::Update(f32 dt) {
    const HudRect before = area;
    ReadViewport();
    if (area != before) // the screen is split differently, or has a new size
        for (InterfacePage* page : pages) page->UpdateMinAndMax();
    UpdateSubtitle(dt);
    if (MainPlayer())
        for (InterfacePage* page : pages)
            if (page->GetState() != INTERFACEPAGE_STATE::Hidden) page->UpdatePage(dt);
    runTime += dt;
    UpdateFade(dt);
    // Moves the level towards the target by at most dt, so a full change takes one second. From
    // 0.5 with a dt of 0.1, a target of 1 gives 0.6, and a target of 0.55 is reached exactly,
    // without overshooting.
    sepia.level = Clamp(sepia.target, sepia.level - dt, sepia.level + dt);
    strips.Update(dt);
}

void BaseInGameDatas_G::UpdateFade(f32 dt) {
    if (fade.Update(dt)) FadeVolume();
    // Rewinding in each frame in which a stream is active holds the fade back, so that it runs its
    // course only after the loading.
    if (holdFadeWhileStreaming && fade.GetState() != FADE::None && IsStreamActive()) fade.Rewind();
}

void BaseInGameDatas_G::Draw(const Viewport_Z* viewport) {
    if (!IsActive()) return;
    DrawSubtitle(viewport);
    // During a movie only the subtitle is drawn: no pages, tint or fade.
    if (gData.MovieMgr->IsPlaying()) return;
    for (InterfacePage* page : pages) {
        if (!page->IsVisible()) continue;
        // Needs a name, although nothing reads it: it has to live until the page has been drawn,
        // at the end of this pass.
        const KeptShapes kept(page->GetMinAndMax(false, true).Centre().x);
        page->DrawInterfacePage(viewport);
    }
    DrawSepiaFilter();
    DrawFade();
}

/// Fills a rectangle, which is in pixels of the screen.
static void Cover(const HudRect& rect, const Color& color, f32 depth) {
    gData.MainRdr->SetBlankMaterial();
    gData.MainRdr->DrawQuad({rect.xMin, rect.yMin}, {rect.xMax, rect.yMax}, color, depth);
}

HudRect BaseInGameDatas_G::GetAreaBetweenStrips() const {
    // The size of a bar is a fraction of the viewport's height: 0.1 of 720 pixels makes 72 at the
    // top and 72 at the bottom.
    const f32 strip = area.Height() * strips.GetSize();
    return {area.xMin, area.yMin + strip, area.xMax, area.yMax - strip};
}

void BaseInGameDatas_G::DrawStrip() const {
    constexpr f32 Depth = 0.051f;
    if (strips.GetSize() <= 0) return;
    const HudRect picture = GetAreaBetweenStrips();
    Cover({area.xMin, area.yMin, area.xMax, picture.yMin}, COLOR_BLACK, Depth);
    Cover({area.xMin, picture.yMax, area.xMax, area.yMax}, COLOR_BLACK, Depth);
}

void BaseInGameDatas_G::DrawSepiaFilter() const {
    const Color olive(0.245f, 0.242f, 0.007f, sepia.level);
    if (sepia.level > 0) Cover(GetAreaBetweenStrips(), olive, HudDepth);
}

void BaseInGameDatas_G::DrawFade() const {
    // Multiplies the fade's level, so that the screen is fully covered a little before the sound is silent.
    constexpr f32 Density = 1.2f;
    if (fade.GetState() == FADE::None || gDebug.NoFadeAndStrip) return;
    const bool white = fade.IsWhite() || (gDebug.DebugWhiteFade && !RtcScriptAgent_G::IsPlayingRtc);
    Color color = white ? COLOR_WHITE : COLOR_BLACK;
    // A level of 0.5 gives an opacity of 0.6; from about 0.83 on, the cover is opaque.
    color.a = Min(fade.GetLevel() * Density, 1.0f);
    Cover(fade.betweenStrips ? GetAreaBetweenStrips() : area, color, HudDepth);
}
