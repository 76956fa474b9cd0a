#include "IT_COLLECTMove_G.h"
#include "Globals_Z.h"
#include "IT_COLLECT_G.h"
#include "LevelAgent_G.h"
#include "Parameters_Z.h"
#include "Player_G.h"
#include "Renderer_Z.h"
#include "ThingTools_G.h"
#include "Trigo_Z.h"

namespace {

constexpr f32 FadeTime = 0.3f; ///< seconds
constexpr f32 RefusedAlpha = 0.2f;
constexpr f32 SmallestScale = 0.01f;
constexpr f32 ArcHeight = 0.3f;
constexpr f32 CameraRange = 3; ///< farther away, it neither spins nor reacts to being refused, unless it was dropped

} // namespace

void IT_COLLECTMove_G::Init() {
    ObjectMove_Z::Init();
    SetGroup(GroupCollectMove);
    ResetOwn();
}

void IT_COLLECTMove_G::Reset() {
    ObjectMove_Z::Reset();
    ResetOwn();
}

void IT_COLLECTMove_G::ResetOwn() {
    DisableFlag(MoverFlag::Hits | MoverFlag::Volumes | MoverFlag::Shadow | MoverFlag::PushesBones |
                MoverFlag::GroundKind | MoverFlag::GroundLight | MoverFlag::Depth);
    refusalClock = -1;
    animationClock = 0;
    farFromCamera = true;
}

IT_COLLECT_G* IT_COLLECTMove_G::GetItem() const { return AgentCast<IT_COLLECT_G>(GetAgent().Get()); }

void IT_COLLECTMove_G::PlaceAt(const Vec3f& position) {
    SetPos(position);
    UpdateNode();
}

void IT_COLLECTMove_G::SetAlpha(f32 alpha) {
    if (ObjectDatas_Z* look = LookOf(GetNode().Get())) look->SetDfltColorAlpha(alpha);
}

void IT_COLLECTMove_G::Place(const MoveStep_Z&, f32 dt) {
    IT_COLLECT_G* item = GetItem();
    const bool animated = !item || item->animated;
    Fly(dt);
    farFromCamera = waitLeft < 0 && IsBeyondCamera();
    if (farFromCamera) {
        if (animated && fadeClock < FadeTime) AnimObject(dt);
        return;
    }
    if (refusalClock >= 0) UpdateRefusal(dt);
    if (item && !item->takeable) UpdateWait(*item, dt);
    if (animated) AnimObject(dt);
    animationClock += dt;
}

bool IT_COLLECTMove_G::IsBeyondCamera() const {
    const Node_Z* camera = gData.MainRdr->GetViewport(0).GetCamera().Get();
    return camera && (camera->GetWorldTranslation() - GetPos()).GetNorm2() > CameraRange * CameraRange;
}

// ---- Spinning

void IT_COLLECTMove_G::Resize(f32 swell) {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    // If the node no longer has the scale that it got here, an animation or a cutscene has resized it since. Another
    // parent only changes how it is rounded.
    constexpr f32 Rounding = 1e-5f;
    if (Abs(own->GetScale() - shownSize) > Rounding) size = own->GetScale();
    shownSize = size * scale * swell;
    own->SetScale(shownSize);
    own->Changed();
}

void IT_COLLECTMove_G::AnimObject(f32 dt) {
    constexpr f32 Swell = 0.1f, SwellSpeed = 5; // by what fraction of its size it pulses; radians a second
    const Quat spin(0, O_Sin(animationClock), 0, O_Cos(animationClock));
    SetPosAndRot(GetPos(), spin);
    Resize(1 + Swell * O_Sin(SwellSpeed * animationClock));
    if (fadeClock < FadeTime) {
        fadeClock += dt;
        SetAlpha(Min(fadeClock / FadeTime, 1.0f));
    }
    UpdateNode();
}

void IT_COLLECTMove_G::CollectAppear(bool atOnce) {
    constexpr f32 AllButFaded = 0.299f;
    animationClock = 0;
    fadeClock = atOnce ? AllButFaded : 0;
    if (const IT_COLLECT_G* item = GetItem(); item && item->animated) AnimObject(0);
    if (Node_Z* own = GetNode().Get()) own->UnHide(false);
}

// ---- Flying to a player

Player_G* IT_COLLECTMove_G::GetTargetPlayer() const { return target.Get(); }

void IT_COLLECTMove_G::SetTargetPlayer(const Player_G* player) {
    if (player) {
        target = Handle_Z<Player_G>(player->GetHandle());
        velocity = VEC3F_NULL;
        return;
    }
    const IT_COLLECT_G* item = GetItem();
    if (std::exchange(target, {}).IsValid() && item) PlaceAt(item->home);
}

void IT_COLLECTMove_G::Fly(f32 dt) {
    const Player_G* player = target.Get();
    const Node_Z* goal = player && player == MainPlayer() ? player->GetNode().Get() : nullptr;
    // While the player can't take it, as in a cutscene, it waits. It would only fly to and fro through him.
    if (!goal || LevelAgent().PlayerInteractionsFreezed()) return;
    // It keeps only its speed towards the player, so that it never circles.
    const Vec3f position = GetPos(), way = goal->GetWorldTranslation() - position;
    const Vec3f direction = way.GetNorm2() > NoLength ? way / way.GetNorm() : way;
    velocity = direction * (direction * velocity) + way * (GetParameter(s32(Slot::CollectPull)) * dt);
    // In a long frame, it would fly past him, and then to and fro forever.
    const Vec3f step = velocity * dt;
    PlaceAt(position + (step * way < way.GetNorm2() ? step : way));
}

// ---- Being refused

void IT_COLLECTMove_G::Refuse() {
    recoveryClock = 0;
    refusalClock = Max(refusalClock, 0.0f);
}

void IT_COLLECTMove_G::UpdateRefusal(f32 dt) {
    const f32 opaque = refusalClock < FadeTime ? 1 - refusalClock / FadeTime : recoveryClock / FadeTime;
    SetAlpha(RefusedAlpha + (1 - RefusedAlpha) * opaque);
    if (refusalClock >= FadeTime) recoveryClock += dt;
    refusalClock += dt;
    if (recoveryClock <= FadeTime) return;
    refusalClock = -1;
    SetAlpha(1);
}

// ---- Being dropped

void IT_COLLECTMove_G::StartWait(f32 seconds, const Vec3f& from) {
    waitDuration = waitLeft = Max(seconds, 0.0f);
    waitStart = from;
    scale = SmallestScale;
    SetPos(from);
    Resize(1);
    UpdateNode();
}

void IT_COLLECTMove_G::UpdateWait(IT_COLLECT_G& item, f32 dt) {
    waitLeft = Max(waitLeft - dt, 0.0f);
    item.takeable = waitLeft == 0;
    const f32 done = item.takeable ? 1.0f : 1 - waitLeft / waitDuration;
    const f32 lift = ArcHeight * (1 - 4 * (done - 0.5f) * (done - 0.5f));
    scale = Max(done, SmallestScale);
    SetPos(waitStart + (item.home - waitStart) * done + VEC3F_UP * lift);
    Resize(1);
    UpdateNode();
}
