#include "PageCollect.h"
#include "Action_G.h"
#include "ActiveMissions_G.h"
#include "InputPlatForm_Z.h"
#include "MaterialAnim_Z.h"
#include "MissionManager_G.h"
#include "Mission_Container.h"
#include "Node_Z.h"
#include "Player_G.h"
#include <algorithm>

namespace {

using enum MISSION_TYPE;

constexpr f32 FlightTime = 0.15f; ///< seconds from the thing to the icon, which then bounces

bool Runs(MISSION_TYPE type) { return IsMissionActive(type); }

/// Whether a mission of that type is still counting. A mission that has been won continues to run, but its count
/// doesn't change any more.
bool Counts(MISSION_TYPE type) {
    return std::ranges::any_of(Missions().GetMissions(), [type](const MissionTemplate_G* mission) {
        return mission->Type == type && mission->Started && !mission->Won;
    });
}

/// Whether a mission that needs the screen for itself is running.
bool IsScreenTaken() { return Runs(WIRECONNECT) || Runs(SHOOTTARGET) || Runs(SEMAPHORE) || Runs(PUSHBUTTON); }

/// Whether PageTutorial is shown instead of PageCollect.
bool IsTutorialCounted() { return !IsScreenTaken() && (Runs(TUTORIAL) || Runs(COLLECTTRIGGER)); }

} // namespace

void PageCollect::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {0.025f, GetPosPageY(), 0.08f, 0.11f};
    appearMode = AppearMode::FromLeft;
    appearTime = disappearTime = 0.15f;
    displayTime = GetMinimizeTime();
    lastCollected = -1;

    constexpr Color Faint{0.5f, 0.5f, 0.5f, 0.75f}, Bright{1, 1, 1, 1};
    constexpr HudTexture Plain = HudTexture::Collect;
    AddItem({.id = Halo, .quad = {.texture = Plain}, .hidden = true});
    AddItem({.id = Icon, .quad = {.texture = Plain}});
    AddItem({.id = Flash, .quad = {.texture = Plain}, .hidden = true});
    AddItem({.id = Count, .place = {0, 0.6f, 1, 0.6f}, .text = {.pointer = text, .color = Bright, .shadow = true}});
    AddItem({.id = FlyingCopy, .quad = {.texture = Plain, .color = Faint, .endColor = Faint}, .hidden = true});
}

void PageCollect::ResetPage() {
    InterfacePage::ResetPage();
    text.Empty();
}

void PageCollect::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    // Ask only after the page has slid out whether it is still needed, so that the player can see the last count of a
    // mission.
    if (GetState() == INTERFACEPAGE_STATE::Gone) UpdateNeedToBeDrawn();
    const Player_G* player = MainPlayer();
    if (!player || player->HasFennimar()) return;
    if (MissionTemplate_G::HeroAction(Action::Hud).pressed && TouchedWithPad() && CanBeTouched()) TouchPage(false);

    InterfaceItem& copy = *GetItem(FlyingCopy);
    copy.hidden = pickupTime >= FlightTime;
    if (copy.hidden) return;
    const Vec2f left = pickupStart * (1 - pickupTime / FlightTime);
    copy.place = {left.x, left.y, 1, 1};
    copy.UpdateScreenRect();
}

void PageCollect::SetValCollected(s32 collected, s32 newTotal, const Node_Z* from) {
    constexpr f32 Above = 0.15f;
    total = newTotal;
    text.Sprintf("%d/%d", collected, total);
    if (from) StartPickupAnim(from->GetWorldTranslation() + VEC3F_UP * Above);
    if (collected == std::exchange(lastCollected, collected)) return;

    if (CanBeTouched()) TouchPage(false);
    if (collected == 0) return;
    GetItem(Flash)->PlayAnimation(ITEMANIMATIONTYPE::Echo, FlightTime, 0.25f);
    GetItem(Icon)->PlayAnimation(ITEMANIMATIONTYPE::Bounce, FlightTime, 0.25f);
    GetItem(Halo)->PlayAnimation(ITEMANIMATIONTYPE::Halo, FlightTime, 0.5f);
}

void PageCollect::ChangeMaterial(const MaterialAnim_ZHdl& animation) {
    for (const Item item : {Icon, FlyingCopy, Flash, Halo}) SetMaterial(item, animation);
}

void PageCollect::SetMaterial(Item item, const MaterialAnim_ZHdl& animation) {
    const MaterialAnim_Z* driver = animation.Get();
    GetItem(item)->quad.material = driver ? driver->GetMaterial() : Handle_Z<Material_Z>();
}

// ---- When each page is shown

bool PageCollect::NeedToBeDrawn() const {
    return total != 0 && !IsScreenTaken() && !IsTutorialCounted() && !Runs(HEIST) && Counts(COLLECT);
}

bool PageCollect::CanBeTouched() const { return !IsTutorialCounted(); }

bool PageTutorial::NeedToBeDrawn() const { return IsTutorialCounted(); }

bool PageColony::NeedToBeDrawn() const { return !IsScreenTaken() && !Runs(HEIST) && Counts(COLONY); }

bool PageContainer::NeedToBeDrawn() const { return !IsScreenTaken() && CanBeTouched(); }

bool PageContainer::CanBeTouched() const {
    const Mission_Container* container = Missions().GetActive<Mission_Container>();
    return container && container->HasCounter();
}
