#include "LoadingDraw_C.h"
#include "Bitmap_Z.h"
#include "ClassManager_Z.h"
#include "DrawInfo_Z.h"
#include "Fonts_Z.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "HudQuad.h"
#include "Language_Z.h"
#include "LevelData_G.h"
#include "MenuDefinitions_G.h"
#include "Movie_Z.h"
#include "Renderer_Z.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "SystemDatas_Z.h"
#include <cmath>

LoadingDraw_C& LoadingDraw() { return ScriptMgr().GetLoadingDraw(); }

namespace {

// Seconds
constexpr f32 FadeInTime = 0.5f, FadeOutTime = 0.25f;
/// A frame advances the fade-out by at most this many seconds. Slow frames would otherwise skip the fade-out.
constexpr f32 LongestFadeOutStep = 0.016f;
constexpr f32 TurnTime = 0.7f, LingerTime = 0.2f;

constexpr s32 CoinSize = 32, WordLeft = 72;            ///< pixels
constexpr f32 CaptionTop = 0.06f, CoinBottom = 0.925f; ///< fractions of the screen's height
constexpr s32 LoadingText = 300;
constexpr Color CoinBack(0.15f, 0.15f, 0.15f, 1);

/// Paints a brass coin, with a dark groove inside its rim and a bright middle.
void PaintCoin(Bitmap_Z& bitmap) {
    constexpr f32 Radius = CoinSize / 2.0f, Groove = 11.5f;
    u8 pixels[CoinSize][CoinSize][4];
    for (s32 y = 0; y < CoinSize; ++y)
        for (s32 x = 0; x < CoinSize; ++x) {
            const f32 distance = std::hypot(f32(x) + 0.5f - Radius, f32(y) + 0.5f - Radius);
            const f32 glow = Max(1 - distance / Groove, 0.0f);
            const f32 shade = 0.6f + 0.4f * Min(std::fabs(distance - Groove) / 1.5f, 1.0f);
            const f32 blueGreenRedAlpha[] = {shade * (0.3f + 0.6f * glow), shade * (0.72f + 0.28f * glow), shade,
                                             Clamp(Radius - 0.5f - distance, 0.0f, 1.0f)};
            for (s32 i = 0; i < 4; ++i) pixels[y][x][i] = u8(blueGreenRedAlpha[i] * 255);
        }
    bitmap.InitBmap(CoinSize, CoinSize, BitmapFormat::RGBA8, pixels);
    bitmap.EnableFlag(BitmapFlag::BuiltByCode);
    bitmap.SetTransp(BitmapTransp_Z::Blended);
}

Material_Z* FindPicture() {
    const MaterialAnim_Z* found = gData.SystemDatas->GetMaterialByName(Name_Z("LOADING_BITMAP")).Get();
    return found ? found->GetMaterial().Get() : nullptr;
}

/// Finds the font without the HUD, which may not exist yet.
const Fonts_Z* FindFont() {
    const s32 font = gData.SystemDatas->GetFontId(Name_Z("BIG_FONT"));
    return font >= 0 ? gData.SystemDatas->GetFonts()[font].Get() : nullptr;
}

Vec2f SizeOf(const Viewport_Z& viewport) {
    s32 x, y, width, height;
    viewport.GetPosAndSize(x, y, width, height);
    return {f32(width), f32(height)};
}

/// Whether the coin is needed: while a level is being loaded, or a fade covers the whole screen. Files that are read
/// during a level don't count, because the coin would cover the life gauge. Nor does a cutscene that is dark on
/// purpose.
bool IsLoadingOrBlack() {
    if (RtcScriptAgent_G::IsRtcReallyStarted) return false;
    const GlobalInGameDatas_G* hud = Hud();
    const Game_Z* game = gData.GameMgr->GetGame(0);
    const bool isLoading = gData.ClassMgr->IsBigFileOpened() && !(game && game->IsActive());
    return isLoading || !hud || (hud->GetFadeState() != FADE::None && hud->GetFadeLevel() >= 1);
}

/// The opacity of the coin, which fades together with the black screen behind it.
f32 GetSignOpacity() {
    const GlobalInGameDatas_G* hud = Hud();
    return hud && hud->GetFadeState() == FADE::FromBlack ? hud->GetFadeLevel() : 1.0f;
}

} // namespace

void LoadingDraw_C::Init() {
    ManipulatorDraw_Z::Init();
    SetGroup(GroupLoading);
    DrawLoadingText = false;

    coin = Material_ZHdl(gData.ClassMgr->NewObject("Material_Z"));
    const Bitmap_ZHdl picture(gData.ClassMgr->NewObject("Bitmap_Z"));
    if (coin.IsValid() && picture.IsValid()) {
        PaintCoin(*picture.Get());
        coin.Get()->EnableRenderFlag(RenderFlag::ClampU | RenderFlag::ClampV);
        coin.Get()->SetBitmap(picture);
    }
    Activate();
    VpRegister(Renderer_Z::FullScreen);
}

bool LoadingDraw_C::MarkHandles() {
    if (!ManipulatorDraw_Z::MarkHandles()) return false;
    gData.ClassMgr->MarkHandles(coin);
    return true;
}

void LoadingDraw_C::ShowPicture(bool show) {
    pictureRequested = pictureShown = show;
    fadeTime = NotStarted;
}

void LoadingDraw_C::StartDrawLoadingBitmap() { ShowPicture(true); }

void LoadingDraw_C::EndDrawLoadingBitmap() {
    if (pictureRequested) ShowPicture(false);
}

void LoadingDraw_C::Update(f32 dt) {
    spinTime += dt;
    if (spinTime > TurnTime) {
        spinTime -= TurnTime;
        oddTurn = !oddTurn;
    }
    if (lingerTime >= 0) lingerTime -= dt;
    if (fadeTime >= 0) fadeTime += pictureShown ? dt : Min(dt, LongestFadeOutStep);
}

void LoadingDraw_C::Draw(const DrawInfo_Z& info) {
    if (IsLoadingOrBlack()) lingerTime = LingerTime;
    DrawPicture(*info.viewport);
    if (animationStopped || PermanentDrawCurError != 0 || lingerTime <= 0 || gData.MovieMgr->IsPlaying()) return;

    const KeptShapes kept(0);
    const Vec2f corner(CoinSize, CoinBottom * SizeOf(*info.viewport).y - CoinSize);
    const f32 opacity = GetSignOpacity();
    DrawCoin(corner, opacity);
    const bool knowsLanguage = DrawLoadingText || MenuDefinitions().ArrayLang.GetSize() <= 1;
    const Color white(COLOR_WHITE.r, COLOR_WHITE.g, COLOR_WHITE.b, opacity);
    if (const Fonts_Z* font = FindFont(); font && knowsLanguage)
        font->DrawString(TT(LoadingText), WordLeft, TruncToS32(corner.y), white, white, 1, HudDepth);
}

void LoadingDraw_C::DrawPicture(const Viewport_Z& viewport) {
    if (pictureShown && !FindPicture()) return;
    fadeTime = Max(fadeTime, 0.0f);
    const f32 alpha = pictureShown ? Min(fadeTime / FadeInTime, 1.0f) : 1 - fadeTime / FadeOutTime;
    if (alpha > 0) DrawLoadingBitmap(viewport, alpha);
}

bool LoadingDraw_C::DrawLoadingBitmap(const Viewport_Z& viewport, f32 alpha) {
    Material_Z* picture = FindPicture();
    if (!picture) return false;
    const Vec2f size = SizeOf(viewport);
    const Color color(COLOR_WHITE.r, COLOR_WHITE.g, COLOR_WHITE.b, alpha);
    const f32 cut = (1 - Renderer_Z::KeepShapesAbout(0).width) / 2; // a wide screen shows less of the picture's height
    gData.MainRdr->SetActiveMaterial(picture);
    gData.MainRdr->Draw2DQuad(VEC2F_NULL, size, {0, cut}, {1, 1 - cut}, color, color, HudDepth);

    const LevelData_G* level = CurrentLevel();
    const MaterialLib* library = level ? level->GetMaterialLib(MaterialLib::Loading) : nullptr;
    const Fonts_Z* font = FindFont();
    if (!library || library->Value < 0 || !font) return true;
    const KeptShapes kept(size.x / 2);
    FontParam_Z caption;
    caption.text = TT(library->Value);
    caption.x = (size.x - f32(font->GetSizeStr(caption.text))) / 2;
    caption.y = CaptionTop * size.y;
    caption.outline = true;
    caption.outlineOffset = 2;
    caption.topColor = caption.bottomColor = color;
    caption.depth = HudDepth;
    font->DrawString(caption);
    return true;
}

/// Draws the coin as if it were spinning: it becomes narrow, switches to its other face, and becomes wide again.
void LoadingDraw_C::DrawCoin(const Vec2f& corner, f32 opacity) const {
    const f32 turned = spinTime / TurnTime;
    const f32 inset = 15 * std::sin(Pi * turned);
    Color color = (turned < 0.5f) == oddTurn ? COLOR_WHITE : CoinBack;
    color.a = opacity;
    gData.MainRdr->SetActiveMaterial(coin.Get());
    gData.MainRdr->Draw2DQuad(corner + Vec2f(inset, 0), corner + Vec2f(CoinSize - inset, CoinSize), VEC2F_NULL,
                              VEC2F_ONE, color, color, HudDepth);
}
