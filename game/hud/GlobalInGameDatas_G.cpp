/*
 * Runs the shared overlay: each frame, Update advances the clocks of the countdown, the
 * announcement and the skip offer, and Draw shows those that still have time left. The public
 * calls only store a text or a time, so they can be made outside a Draw. The large texts all go
 * through DrawHeadline, which takes fractions of the screen and leaves the rest to the base class.
 */
#include "GlobalInGameDatas_G.h"
#include "DebugSwitches_G.h"
#include "HudQuad.h"
#include "InGamePlayer_G.h"
#include "Language_Z.h"
#include "LevelAgent_G.h"
#include "Movie_Z.h"
#include "Node_Z.h"
#include "ObjectMove_Z.h"
#include "Phrase.h"
#include "Player_G.h"
#include "ScriptManager_G.h"

GlobalInGameDatas_G* Hud() { return ScriptMgr().GetInGameDatas(); }

void GlobalInGameDatas_G::Init() {
    AddPage(infos);
    BaseInGameDatas_G::Init();
    SetGroup(GroupGlobalHud);
    holdFadeWhileStreaming = true;
    InitSounds();
    autoCompletion.Init();
    fade.Cover(false);
    StartFadeToBlack(0);
}

void GlobalInGameDatas_G::Update(f32 dt) {
    autoCompletion.Update(dt);
    if (countdown.running && !ScriptMgr().IsPaused()) UpdateCountdown(dt);
    // Both clocks stop together, so an announcement that is hidden while still growing goes on
    // from the same size.
    if (announcement.remaining > 0 && !LevelAgent().PlayerInteractionsFreezed()) {
        announcement.remaining -= dt;
        announcement.age += dt;
    }
    if (OffersSkip()) skipOffer -= dt;
    BaseInGameDatas_G::Update(dt);
}

void GlobalInGameDatas_G::Draw(const Viewport_Z* viewport) {
    if (!IsActive()) return autoCompletion.Draw();
    if (gData.MovieMgr->IsPlaying()) return BaseInGameDatas_G::Draw(viewport);

    if (gDebug.PersoSpeed) DrawPlayerSpeed(viewport);
    // Must precede the base Draw, which draws the pages.
    for (InterfacePage* page : pages) page->SetHided(!page->NeedToBeDrawn(), false);
    // Drawn before the base's layers, so that the subtitle, the pages and the fade lie over the
    // bars.
    if (!gDebug.NoFadeAndStrip) DrawStrip();
    BaseInGameDatas_G::Draw(viewport);
    // From here on, everything is drawn after the fade and thus stays visible on a covered screen.
    if (countdown.running && !ScriptMgr().IsPaused()) DrawCountdown(viewport);
    if (announcement.remaining > 0) DrawAnnouncement(viewport);
    if (OffersSkip()) DrawSkipOffer(viewport);
    autoCompletion.Draw();
}

void GlobalInGameDatas_G::DrawHeadline(const Viewport_Z* viewport, const char* text, const HudRect& place, f32 size,
                                       TextAlignment alignment) {
    TEXTWINDOW window;
    window.text = text;
    window.rect = ToPixels(place);
    window.size = size;
    window.alignment = alignment;
    window.shadow = window.evenLines = true;
    const KeptShapes kept(AlignedLeft(alignment, window.rect.xMin, window.rect.xMax, 0));
    DrawTextInWindow(viewport, window);
}

void GlobalInGameDatas_G::DrawPlayerSpeed(const Viewport_Z* viewport) {
    const Player_G* player = MainPlayer();
    const Node_Z* node = player ? player->GetNode().Get() : nullptr;
    const ObjectMove_Z* mover = player ? player->GetObjectMove().Get() : nullptr;
    if (!node || !mover) return;
    const Vec3f position = node->GetWorldTranslation();
    String_Z<256> text;
    text.Sprintf("Spd %f~Pos %0.1f %0.1f %0.1f", mover->GetSpeed().GetNorm(), position.x, position.y, position.z);
    DrawHeadline(viewport, text, {0.1f, 0.05f, 0.9f, 0.3f}, 1);
}

// ---- Announcements

void GlobalInGameDatas_G::Announce(const char* text, f32 seconds, bool aside) {
    // Compare before the text and the time are overwritten. GetAnnouncement is empty once the time
    // has run out, so an expired text grows anew when repeated, while one still on the screen
    // keeps its age.
    if (strcmp(GetAnnouncement(), text) != 0) announcement.age = 0;
    announcement.text.StrCpy(text);
    announcement.remaining = seconds;
    announcement.aside = aside;
    announcement.player = -1;
}

void GlobalInGameDatas_G::AnnounceTo(s32 player, const char* text, f32 seconds) {
    Announce(text, seconds);
    // Must follow Announce, which resets the player to -1.
    announcement.player = player;
}

void GlobalInGameDatas_G::DrawAnnouncement(const Viewport_Z* viewport) {
    constexpr f32 Size = 1.2f, SizeAside = 0.85f, GrowingTime = 0.2f;
    // Where an announcement to one player begins: below the corner that shows his place in a race.
    constexpr f32 BelowCorner = 0.12f;
    if (LevelAgent().PlayerInteractionsFreezed()) return;
    if (announcement.aside)
        return DrawHeadline(viewport, announcement.text, {0.03f, 0.08f, 0.35f, 0.6f}, SizeAside, TextAlignment::Left);
    // The window grows with the text, so that its lines always break at the same places.
    const f32 grown = 0.6f + 0.4f * Min(announcement.age / GrowingTime, 1.0f);
    const Player_G* player = MainPlayer(announcement.player);
    const InGamePlayer_G* hud = player ? player->GetPlayerHud() : nullptr;
    const HudRect& place = hud ? hud->GetArea() : GetArea();
    // Turns the pixels of the player's area back into the fractions that DrawHeadline expects. For
    // a player with the right half of the screen, the middle is 0.75 and the full half width 0.24,
    // so the text spans 0.51 to 0.99.
    const HudRect part = place.Scaled(1 / GetArea().Width(), 1 / GetArea().Height());
    const f32 middle = part.Centre().x, halfWidth = Min(0.33f, 0.48f * part.Width()) * grown;
    const f32 top = part.yMin + (hud ? BelowCorner : 0.08f);
    DrawHeadline(viewport, announcement.text, {middle - halfWidth, top, middle + halfWidth, top + 0.32f * grown},
                 Size * grown);
}

void GlobalInGameDatas_G::DrawSkipOffer(const Viewport_Z* viewport) {
    constexpr f32 Size = 0.7f;
    const char button[] = {char(GetCharIdFromText("CROSS")), 0};
    String_Z<96> text;
    FormatText(text.Get(), text.Capacity(), Say(Phrase::HoldToSkip), button);
    DrawHeadline(viewport, text, {0.4f, 0.03f, 0.97f, 0.1f}, Size, TextAlignment::Right);
}

// ---- The countdown

void GlobalInGameDatas_G::StartCountdown(f32 seconds) {
    // `previous` starts one second higher, so that the first update always sees a new number. From
    // 3.5 seconds, it compares 3 with 4 and calls "three"; with equal values that call would be
    // missed.
    if (!countdown.running) countdown = {true, seconds, seconds + 1};
}

void GlobalInGameDatas_G::UpdateCountdown(f32 dt) {
    constexpr HudSound Calls[] = {HudSound::Go, HudSound::One, HudSound::Two, HudSound::Three};
    countdown.remaining -= dt;
    countdown.running = countdown.remaining >= 0;
    const s32 number = TruncToS32(countdown.remaining);
    // Sounds play only when the whole number changes and is 0 to 3, so a countdown from 10 is
    // silent at first. The cast to u32 turns a negative number after a very long frame into a huge
    // one, which fails the test.
    if (number != TruncToS32(countdown.previous) && u32(number) < std::size(Calls))
        ScriptMgr().PlayMenuSound(Calls[number]);
    countdown.previous = countdown.remaining;
}

void GlobalInGameDatas_G::DrawCountdown(const Viewport_Z* viewport) {
    const s32 number = TruncToS32(countdown.remaining);
    String_Z<16> text(Say(Phrase::Go));
    if (number >= 1) text.Sprintf("%d", number);
    // Each number swells and shrinks within its second.
    const f32 swell = std::sqrt(Max(std::sin(Pi * (countdown.remaining - f32(number))), 0.0f));
    DrawHeadline(viewport, text, {0.3f, 0.4f - 0.075f * swell, 0.7f, 0.8f}, 3 * swell);
}
