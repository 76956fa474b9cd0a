// The sight, and the stones that fly where it points.
#include "AnimTools_G.h"
#include "Enemies_G.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "ItemMgr_G.h"
#include "Mission_ShootTarget.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "Queries_G.h"
#include "Renderer_Z.h"
#include "Skel_Z.h"
#include "Smooth_Z.h"
#include "ThrownMove_G.h"
#include "World_Z.h"
#include <algorithm>

// Moves the sight by the speed of the frame before, then draws the speed towards the stick. From
// rest, a full push gives 0.14 after one tuned frame (0.2 * 0.7) and nears 0.7 later. The power
// makes this independent of the frame rate: one step of two tuned frames gives 0.252, just like
// two single steps.
void Mission_ShootTarget::MoveCursor(f32 dt) {
    constexpr f32 DeadZone = 0.2f, TopSpeed = 0.7f, Inertia = 0.8f;
    constexpr f32 Left = 0.15f, Right = 0.85f, Top = 0.1f, Bottom = 0.9f;
    const auto push = [](Action action) { return HeroAction(action).value < DeadZone ? 0 : HeroAction(action).value; };
    cursor.x = Clamp(cursor.x + cursorSpeed.x * dt, Left, Right);
    cursor.y = Clamp(cursor.y + cursorSpeed.y * dt, Top, Bottom);
    // Down counts as positive, since `cursor.y` grows towards the bottom of the screen.
    const Vec2f stick(push(Action::Right) - push(Action::Left), push(Action::Down) - push(Action::Up));
    const f32 kept = ExactPow(Inertia, PartOfTunedFrame(dt));
    cursorSpeed = stick * ((1 - kept) * TopSpeed) + cursorSpeed * kept;
}

void Mission_ShootTarget::AimAndThrow(PlayerMove_G& hero, f32 dt) {
    constexpr f32 Reach = 50;
    const s32 viewport = Hero()->GetViewportId();
    const Vec3f direction = viewport < 0 ? VEC3F_NULL : GetShootingDir(gData.MainRdr->GetViewport(viewport), cursor);
    // A missing viewport or camera gives zero, while a real direction has length 1. Past this test
    // the camera's eye must exist, so the line below can use it unchecked.
    if (direction.GetNorm2() == 0) return;
    LookAtTarget(hero, direction);
    reloadTime = Max(reloadTime - dt, 0.0f);
    if (reloadTime > 0 || !HeroAction(Action::Jump).justPressed) return;

    // The target under the sight is on the line from the camera, wherever the hero stands.
    const Segment_Z line = Segment_Z::Along(GetCameraSons(currentSet).eye->GetWorldTranslation(), direction, Reach);
    ColLineResult_Z hit;
    // Keeps the hero's own body out of the way of the line. Nothing may return before the
    // collision is on again.
    hero.CollisionOff();
    const bool met = GetWorld() && GetWorld()->GetCollisionLines(line, hit, AnySolidQuery);
    hero.CollisionOn();
    // If the line meets nothing, he throws at its far end, 50 units from the camera.
    Throw(hero, met ? line.At(hit.Dist) : line.GetEnd());
}

Vec3f Mission_ShootTarget::GetShootingDir(const Viewport_Z& viewport, const Vec2f& point) const {
    constexpr f32 Tiny = 1e-12f;
    const auto [eye, target] = GetCameraSons(currentSet);
    if (!eye || !target) return VEC3F_NULL;
    Vec3f forward = target->GetWorldTranslation() - eye->GetWorldTranslation();
    Vec3f right = forward ^ VEC3F_UP;
    // A camera that looks straight up or down has no sideways direction, and a zero vector can't
    // be normalized.
    if (right.GetNorm2() < Tiny) return VEC3F_NULL;
    forward.Normalize();
    right.Normalize();
    // The middle of the screen (0.5, 0.5) gives `forward` alone. The right edge adds the full
    // horizontal ratio, the top edge the full vertical one; y is turned round because 0 is the
    // top.
    Vec3f direction = forward + right * ((2 * point.x - 1) * viewport.GetHRatio()) +
                      (right ^ forward) * ((1 - 2 * point.y) * viewport.GetVRatio());
    direction.Normalize();
    return direction;
}

void Mission_ShootTarget::LookAtTarget(PlayerMove_G& hero, const Vec3f& direction) const {
    constexpr s32 LowestAim = 299;
    // Heights on the screen, where 0 is the top. For each one that the sight is above, the hero aims a step higher.
    constexpr f32 Heights[] = {0.55f, 0.45f, 0.35f, 0.25f};
    hero.SetPositionToFace(hero.GetPos() + direction);
    // At height 0.5 one limit counts, which gives animation 300; at 0.2 all four do, which gives
    // 303.
    PST_TOOLS_SwitchAnim(&hero, LowestAim + s32(std::ranges::count_if(Heights, [&](f32 y) { return cursor.y <= y; })));
}

void Mission_ShootTarget::Throw(const PlayerMove_G& hero, const Vec3f& at) {
    constexpr f32 HeadHeight = 0.2f, Gravity = 9.81f, Drag = 0.01f, Speed = 5, Lifetime = 2, Reload = 0.3f;
    const Skel_Z* skeleton = Skel_Z::Of(hero.Node);
    const BoneNode_Z* hand = skeleton ? skeleton->GetBoneNode(BoneId::Link) : nullptr;
    // The stone starts at the hand, or a little above the hero's origin if he has no such bone.
    const Vec3f start = hand ? hero.Node->GetWorldMatrix() * hand->GetWorldTranslation()
                             : hero.Node->GetWorldTranslation() + VEC3F_UP * HeadHeight;
    PlaySound(ThrowSound);
    ItemMgr_G* items = ItemMgr();
    Vec3f velocity = VEC3F_NULL;
    // If no path to the point can be found, no item is taken and the reload isn't started, so the
    // next press can throw at once.
    if (!items || !PST_TOOLS_CalcDynParam(velocity, start, at, Gravity, Drag, Speed)) return;

    const Agent_ZHdl item = items->UseItem(Name_Z(Stone));
    ThrownMove_G* stone = ThrownMove_G::Of(item.Get());
    // The item has already been taken, so it must be given back if it can't be thrown.
    if (!stone) return items->LetItem(item);
    stone->ThrowObject(start, velocity, VEC3F_NULL);
    stone->lifetime = Lifetime;
    // The same drag as in the calculation of the velocity, or the stone would miss the point under
    // the sight.
    stone->dragFactor = Drag;
    reloadTime = Reload;
}
