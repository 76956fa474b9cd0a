/*
 * Shows a lone player whether his hero is seen, in danger or held. The first two pages share a
 * dial: its coloured slices are drawn directly, at the place of the rim item, and the page's items
 * then go over them. The sighting runs on one clock, sightTime, which UpdatePage advances and from
 * which drawing reads every size and opacity of the opening animation. Both dial pages renew the
 * answer of NeedToBeDrawn in each update, because the hero's stealth state can change at any
 * moment.
 */
#include "StealthPages.h"
#include "BaseInGameDatas_G.h"
#include "Camera_Z.h"
#include "MaterialAnim_Z.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "VibrationManager_C.h"

namespace {

enum : s32 { PortraitItem, RimItem, EchoItem, MarkItem, FlashItem };
enum : s32 { LeftItem, RightItem };

// Slices are given in fractions of a turn from the top, which is a quarter turn before angle 0.
constexpr f32 Turn = 2 * Pi, Top = -Turn / 4;
constexpr Color Red(0.3f, 0, 0, 1), Green(0, 0.3f, 0, 1);

// Sizes, as fractions of the page's size.
constexpr f32 RimSize = 0.6f, PortraitSize = 0.46f, MarkSize = 0.37f;
// Equal margins on both sides: a size of 0.6 gives {0.2, 0.2, 0.6, 0.6}.
constexpr HudPlace Centred(f32 size) { return {(1 - size) / 2, (1 - size) / 2, size, size}; }

/// A point of a curve that starts when the hero is seen: after `time` seconds, the curve has this value. Between two
/// points, the value changes evenly. Before the first point and after the last, it doesn't change.
struct Key {
    f32 time, value;
};
// Needs at least one key, and keys in ascending order of time, since the first key later than
// `time` ends the search. MarkBounce at 0.1 seconds is halfway from 0.5 to 0.9, so 0.7.
f32 ValueAt(std::span<const Key> keys, f32 time) {
    if (time <= keys.front().time) return keys.front().value;
    for (size_t i = 1; i < keys.size(); ++i)
        if (const Key from = keys[i - 1], to = keys[i]; time < to.time)
            return std::lerp(from.value, to.value, (time - from.time) / (to.time - from.time));
    return keys.back().value;
}
constexpr Key MarkBounce[] = {{0, 0.5f}, {0.2f, 0.9f}, {0.4f, 0.6f}, {0.45f, 0.55f}, {0.5f, 0.7f}, {0.65f, MarkSize}};
// The portrait fades in during the last stretch of MarkBounce, while the mark settles to its final
// size.
constexpr Key PortraitOpacity[] = {{0.5f, 0}, {0.65f, 1}};
constexpr Key FlashOpacity[] = {{0.15f, 0}, {0.2f, 0.8f}, {0.25f, 0}};
constexpr Key EchoOpacity[] = {{0.15f, 0}, {0.2f, 1}, {0.25f, 0.5f}, {0.55f, 0}};
constexpr Key EchoSize[] = {{0, 0}, {0.25f, 0.8f}, {0.55f, 1}};

// The screen rectangle is renewed at once, because DrawSlice and DrawArrows read it in the same
// frame, before the items are drawn.
void Resize(InterfaceItem* item, f32 size) {
    item->place = Centred(size);
    item->UpdateScreenRect();
}

} // namespace

PlayerMove_G* StealthPage::GetPlayer() const {
    const Player_G* player = AgentCast<Player_G>(GetHud().GetOwner().Get());
    return player ? player->GetPlayerMove() : nullptr;
}

// Null as soon as there is more than one player, which makes NeedToBeDrawn false for the pages
// here that ask it.
const PlayerMove_G* StealthPage::GetLonePlayer() const {
    return ScriptMgr().GetNbPlayer() == 1 ? GetPlayer() : nullptr;
}

// ---- The dial

void WatcherPage::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    // The bottom edge is at 1.025, slightly below the viewport. The dial itself is smaller than
    // the page and centred in it.
    place = {0.8f, 0.75f, 0.2f, 0.275f};
}

void WatcherPage::ChangeMaterial(const MaterialAnim_ZHdl& portrait) {
    // An invalid handle keeps the portrait that is there already.
    if (portrait.IsValid()) GetItem(PortraitItem)->quad.material = portrait.Get()->GetMaterial();
}

// Draws the part of the dial between two fractions of a turn: 0 to 0.25 is the first quarter from
// the top. The page's alpha replaces that of the colour, so the slice fades with the page.
void WatcherPage::DrawSlice(f32 from, f32 to, const Color& color) {
    const HudRect& rect = GetItem(RimItem)->screenRect;
    // The width is a divisor below.
    if (rect.Width() <= 0) return;
    const Color shown(color.r, color.g, color.b, GetAlpha());
    BaseInGameDatas_G::DrawCakePart({.centre = rect.Centre(),
                                     .outerRadius = rect.Width() / 2 - 3,
                                     .verticalScale = rect.Height() / rect.Width(),
                                     .segments = 32,
                                     .startAngle = Top + from * Turn,
                                     .endAngle = Top + to * Turn,
                                     .startColor = shown,
                                     .endColor = shown,
                                     .material = GetHud().GetTexture(HudTexture::White),
                                     .texturePerSegment = true});
}

// ---- Seen

void PageHumanSight::InitPage(BaseInGameDatas_G& hud) {
    WatcherPage::InitPage(hud);
    AddItem({.id = RimItem, .place = Centred(RimSize), .quad = {.texture = HudTexture::AlertRim}});
    AddItem({.id = EchoItem, .place = Centred(0.8f), .quad = {.texture = HudTexture::AlertWhite}});
    AddItem({.id = MarkItem, .place = Centred(0.8f), .quad = {.texture = HudTexture::Alert}});
    AddItem({.id = FlashItem, .place = Centred(0.8f), .quad = {.texture = HudTexture::AlertWhite}});
    // Added last, so that it covers the mark as it becomes opaque.
    AddItem({.id = PortraitItem, .place = Centred(PortraitSize), .quad = {.texture = HudTexture::Alert}});
}

bool PageHumanSight::NeedToBeDrawn() const {
    constexpr f32 LeastTime = 0.2f;
    const PlayerMove_G* player = GetLonePlayer();
    // A glimpse counts for at least 0.2 seconds: at 0.1 the page is still wanted even if nobody
    // sees the hero any more, at 0.25 only SeenLevel or Seen can keep it.
    return player && player->CurrentState != State::SEENBYHUMAN &&
           ((sightTime > 0 && sightTime < LeastTime) || player->Stealth.SeenLevel > 0 || player->Stealth.Seen);
}

/// Ends the sighting once nobody sees the hero and the dial has no red left, unless he is being caught. The next
/// sighting then starts from the beginning.
void PageHumanSight::UpdateNeedToBeDrawn() {
    InterfacePage::UpdateNeedToBeDrawn();
    const PlayerMove_G* player = GetLonePlayer();
    const bool isCaught = player && player->CurrentState == State::SEENBYHUMAN;
    if (!needToBeDrawn && !isCaught) StartOver();
}

void PageHumanSight::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    const PlayerMove_G* player = GetPlayer();
    if (player && (sightTime > 0 || player->Stealth.SeenLevel > 0 || player->Stealth.Seen)) {
        // The time is still zero only when a sighting begins, so the sound and the rumble come
        // once and not in each frame. They must stay before the addition below.
        if (Player_G* hero = player->GetPlayer(); hero && sightTime < 1e-6f) {
            if (!hero->GetSoundIsPlaying(Sound::Spotted)) hero->SetSound(Sound::Spotted);
            VibrationMgr().Play(hero->GetPlayerPad(), Rumble::Short);
        }
        // Once started, the time runs on even if the viewer loses sight of the hero, until
        // StartOver.
        sightTime += dt;
    }
    // Comes after the time has advanced, because NeedToBeDrawn compares sightTime with its least
    // time.
    UpdateNeedToBeDrawn();
}

void PageHumanSight::DrawInterfacePage(const Viewport_Z* viewport) {
    const PlayerMove_G* player = GetPlayer();
    if (!player) return;
    InterfaceItem *portrait = GetItem(PortraitItem), *rim = GetItem(RimItem);
    const f32 size = ValueAt(MarkBounce, sightTime), opacity = ValueAt(PortraitOpacity, sightTime);
    portrait->hidden = opacity <= 0;
    portrait->SetQuadColor({0.5f, 0.5f, 0.5f, opacity});

    rim->hidden = sightTime <= 0;
    if (!rim->hidden) {
        // With a SeenLevel of 0.5, 0.55 of the dial is red and the rest green. It is all red from
        // about 0.91.
        const f32 filled = Min(1.1f * player->Stealth.SeenLevel, 1.0f); // full just before he is caught or shot at
        // The rim follows the bouncing mark but never gets smaller than RimSize: 1.05 at 0.2
        // seconds, and 0.6 at the end, where 0.15 + 0.37 would be too little. It is resized before
        // the slices, which take their radius from it.
        Resize(rim, Max(0.15f + size, RimSize));
        DrawSlice(0, filled, Red);
        DrawSlice(filled, 1, Green);
        if (!DrawArrows(*player)) return;
    }
    Resize(GetItem(MarkItem), size);
    ShowWhite(FlashItem, ValueAt(FlashOpacity, sightTime), 0.9f);
    ShowWhite(EchoItem, ValueAt(EchoOpacity, sightTime), ValueAt(EchoSize, sightTime));
    InterfacePage::DrawInterfacePage(viewport);
}

void PageHumanSight::ShowWhite(s32 id, f32 opacity, f32 size) {
    InterfaceItem* item = GetItem(id);
    // A fully transparent item is hidden, which covers the times before and after its curve.
    item->hidden = opacity <= 0;
    item->SetQuadColor({1, 1, 1, opacity});
    Resize(item, size);
}

/// Draws an arrow to each viewer. The top of the dial stands for the direction in which the camera looks.
bool PageHumanSight::DrawArrows(const PlayerMove_G& player) {
    constexpr f32 HalfWidth = 0.15f; // half the angle that an arrow takes up, in radians
    const Stealth_G::Places viewers = player.Stealth.GetOnSightViewer();
    const Camera_Z* camera = GetPlayerCamera();
    // Without a viewer or a camera there are no arrows, but the caller still draws the rest of the
    // page.
    if (viewers.GetSize() == 0 || !camera) return true;
    const Vec3f ahead = camera->GetTarget() - player.GetCameraPosition();
    // A camera that looks straight up or down has no horizontal direction to measure from. The
    // caller then draws no items in this frame.
    if (ahead.HGetNorm() <= 1e-6f) return false;

    const HudRect& rim = GetItem(RimItem)->screenRect;
    const Color white(COLOR_WHITE.r, COLOR_WHITE.g, COLOR_WHITE.b, GetAlpha());
    for (const Vec3f& viewer : viewers) {
        const Vec3f way = viewer - player.GetPos();
        // Both bearings are 0 towards -z and grow towards +x; their difference turns the dial with
        // the camera. If the camera looks along -z and the viewer is at +x, the arrow is a quarter
        // turn on from the top, at angle 0.
        const f32 angle = Top + std::atan2(way.x, -way.z) - std::atan2(ahead.x, -ahead.z);
        // The arrows lie just outside the rim: if it is 100 pixels wide, its radius is 50, and
        // they reach from 54 to 72.
        BaseInGameDatas_G::DrawCakePart({.centre = rim.Centre(),
                                         .innerRadius = 0.54f * rim.Width(),
                                         .outerRadius = 0.74f * rim.Width() - 2,
                                         .startAngle = angle - HalfWidth,
                                         .endAngle = angle + HalfWidth,
                                         .startColor = white,
                                         .endColor = white,
                                         .material = GetHud().GetTexture(HudTexture::AlertArrow),
                                         .texturePerSegment = true,
                                         .constantThickness = true});
    }
    return true;
}

// ---- In danger

void PageHumanDanger::InitPage(BaseInGameDatas_G& hud) {
    WatcherPage::InitPage(hud);
    AddItem({.id = EchoItem, .place = Centred(MarkSize), .quad = {.texture = HudTexture::Alert}});
    AddItem({.id = PortraitItem, .place = Centred(PortraitSize), .quad = {.texture = HudTexture::Alert}});
    AddItem({.id = RimItem, .place = Centred(RimSize), .quad = {.texture = HudTexture::AlertRim}});
}

bool PageHumanDanger::NeedToBeDrawn() const {
    const PlayerMove_G* player = GetLonePlayer();
    // Gives way to the caught state, as the sight page does.
    return player && player->CurrentState != State::SEENBYHUMAN && player->Stealth.InDanger;
}

void PageHumanDanger::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    if (GetPlayer()) UpdateNeedToBeDrawn();
}

void PageHumanDanger::DrawInterfacePage(const Viewport_Z* viewport) {
    if (!GetPlayer()) return;
    // A whole green disc, drawn before the items so that the portrait and the rim lie on top.
    // There is no level to show here.
    DrawSlice(0, 1, Green);
    InterfacePage::DrawInterfacePage(viewport);
}

// ---- Held

void PageShakePad::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {0.425f, 0.64f, 0.15f, 0.206f}; // below the hero, because the camera is near him while he is held
    AddItem({.id = LeftItem, .quad = {.texture = HudTexture::StruggleLeft}});
    AddItem({.id = RightItem, .quad = {.texture = HudTexture::StruggleRight}});
}

bool PageShakePad::NeedToBeDrawn() const {
    const PlayerMove_G* player = GetLonePlayer();
    return player && player->CurrentState == State::CAUGHTBYHUMAN;
}

void PageShakePad::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    if (GetPlayer()) shakeTime += dt;
}

void PageShakePad::DrawInterfacePage(const Viewport_Z* viewport) {
    if (!GetPlayer()) return;
    constexpr f32 ShakeRate = 20; // radians a second
    // The sine changes its sign every Pi / 20 seconds, so the two pictures take turns about every
    // 0.16 seconds.
    const s32 shown = std::sin(ShakeRate * shakeTime) > 0 ? LeftItem : RightItem;
    for (const s32 id : {LeftItem, RightItem}) {
        InterfaceItem* arrow = GetItem(id);
        arrow->hidden = id != shown;
        arrow->SetQuadColor({1, 1, 1, GetAlpha()});
    }
    InterfacePage::DrawInterfacePage(viewport);
}
