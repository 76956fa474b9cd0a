#include "LinkMoves_G.h"
#include "StateTools_G.h"

namespace {

f32 Progress(const PlayerMove_G* c, f32 duration) { return duration > 0 ? Min(c->TimeInState / duration, 1.0f) : 1; }

Vec3f OnTheWay(const PlayerMove_G* c, f32 part) { return c->LinkStart + (c->LinkTarget - c->LinkStart) * part; }

void BeginWay(PlayerMove_G* c, const Vec3f& target) {
    c->LinkStart = c->GetPos();
    c->LinkTarget = target;
}

f32 TimeToRun(PlayerMove_G* c, f32 distance) {
    const f32 speed = c->GetRunSpeed();
    return speed > 1e-6f ? distance / speed : distance;
}

/// The height of the arc's top above its start.
f32 Apex(const PlayerMove_G* c) {
    constexpr f32 Clearance = 0.8f; // of the hero's height
    return Max(c->LinkTarget.y - c->LinkStart.y, 0.0f) + Clearance * c->Agent->GetPersoHeight();
}

} // namespace

void PST_TOOLS_CalcTimeForLinkNoUp(PlayerMove_G* c, const Vec3f& target) {
    BeginWay(c, target);
    c->LinkTime = TimeToRun(c, (target - c->LinkStart).HGetNorm());
}

void PST_TOOLS_UpdateTimeForLinkNoUp(PlayerMove_G* c, const Vec3f& target) {
    c->LinkTarget = target;
    c->SetMyPos(OnTheWay(c, Progress(c, c->LinkTime)));
}

void PST_TOOLS_CalcTimeForLink(PlayerMove_G* c, const Vec3f& target) {
    BeginWay(c, target);
    const Vec3f way = target - c->LinkStart;
    c->LinkTime = TimeToRun(c, Max(way.HGetNorm(), Apex(c) - way.y / 2));
}

void PST_TOOLS_UpdateTimeForLink(PlayerMove_G* c, const Vec3f& target) {
    c->LinkTarget = target;
    const f32 part = Progress(c, c->LinkTime), apex = Apex(c);
    Vec3f place = OnTheWay(c, part);
    if (apex > 0) {
        // -1 at the start, 0 at the apex
        const f32 phase = part * (1 + std::sqrt(Max(1 - (target.y - c->LinkStart.y) / apex, 0.0f))) - 1;
        place.y = c->LinkStart.y + apex * (1 - phase * phase);
    }
    c->SetMyPos(place);
}

void BeginLeapTo(PlayerMove_G* c, const Vec3f& target, s32 anim) {
    InitAirborneState(c);
    c->SetTotalSpeed(VEC3F_NULL);
    PST_TOOLS_SetAnim(c, anim);
    PlaySound(c, Sound::JumpOnto);
    PST_TOOLS_CalcTimeForLink(c, target);
}

void PST_ToolsInitSmoothPos(PlayerMove_G* c, const Vec3f& target, bool takeSpeed) {
    if (takeSpeed) {
        c->SmoothMoveSpeed = c->TotalSpeed.GetNorm();
        c->SetTotalSpeed(VEC3F_NULL);
    }
    BeginWay(c, target);
}

void PST_Tools_SmoothPos(PlayerMove_G* c, f32 maxTime) {
    const f32 distance = (c->LinkTarget - c->LinkStart).GetNorm();
    const f32 duration = distance < maxTime * c->SmoothMoveSpeed ? distance / c->SmoothMoveSpeed : maxTime;
    c->SetMyPos(OnTheWay(c, Progress(c, duration)));
}

f32 PST_Tools_DistToSmoothPos(const PlayerMove_G* c) { return (c->LinkTarget - c->GetPos()).GetNorm(); }

bool HasArrived(const PlayerMove_G* c) {
    constexpr f32 Within = 0.01f;
    return PST_Tools_DistToSmoothPos(c) < Within;
}
