/*
 * Shows an icon for each bonus whose timer is running, at the place where the player's body
 * appears on the screen. UpdatePage shows and hides the icons; DrawInterfacePage moves the whole
 * page, because the place depends on the camera of the viewport being drawn.
 */
#include "PageMultiRaft.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "Player_G.h"
#include "ScreenPlace.h"
#include "Viewport_Z.h"

// DrawInterfacePage multiplies this by 0.75 * width / height, which is 1 at 4:3. In a viewport of
// 1280 x 720 the height becomes about 0.047.
constexpr f32 IconHeight = 0.035f; // as a fraction of the height of a 4:3 viewport

void PageMultiRaft::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {0, 0, 0.1f, IconHeight};
    AddItem({.id = PowerUp::Speed, .place = {0, 0, 0.3f, 1}, .quad = {.texture = HudTexture::Turbo}});
    AddItem({.id = PowerUp::Magnet, .place = {0.35f, 0, 0.3f, 1}, .quad = {.texture = HudTexture::Magnet}});
    AddItem({.id = PowerUp::Inversion, .place = {0.7f, 0, 0.3f, 1}, .quad = {.texture = HudTexture::Invert}});
}

const Player_G* PageMultiRaft::GetPlayer() const { return AgentCast<Player_G>(GetHud().GetOwner().Get()); }

bool PageMultiRaft::NeedToBeDrawn() const { return IsMissionActive(MISSION_TYPE::MULTI_RACE); }

void PageMultiRaft::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    const Player_G* player = GetPlayer();
    for (s32 bonus : {PowerUp::Speed, PowerUp::Magnet, PowerUp::Inversion})
        GetItem(bonus)->hidden = !player || player->PowerUpTimers[bonus] <= 0;
}

void PageMultiRaft::DrawInterfacePage(const Viewport_Z* viewport) {
    const Node_Z* body = GetPlayer() ? GetPlayer()->GetNode().Get() : nullptr;
    if (!body) return;
    Vec2f seen = VEC2F_NULL;
    f32 depth = 0;
    CAM_GetPosInView(viewport, body->GetWorldTranslation(), seen, depth);
    // `place.x` is the left edge, so half the width is taken off to centre the icons on the body.
    place.x = seen.x - place.width / 2;
    place.y = seen.y;
    // The icons keep their shape even when the viewport is only half of the screen.
    place.height = IconHeight * 0.75f * f32(viewport->GetSizeX()) / f32(Max(viewport->GetSizeY(), 1));
    // The items must follow the new place before they are drawn.
    UpdateMinAndMax();
    InterfacePage::DrawInterfacePage(viewport);
}
