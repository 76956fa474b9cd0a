// Climbing a wall. While the hero holds on, he doesn't collide: rays find the wall, and he is put where they hit it.
// `StateDir` points into the wall. `StatePos` is where he holds it; in WALLCLIMBLAND, it is where he goes to take hold.
#include "AirSteps_G.h"
#include "LinkMoves_G.h"
#include "Lod_Z.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"
#include "Smooth_Z.h"
#include "StateTools_G.h"
#include "Trigo_Z.h"
#include "World_Z.h"

namespace {

constexpr f32 Reach = 0.2f;
constexpr f32 HoldGap = 0.05f;     // between the hero and the wall
constexpr f32 LandingGap = 0.07f;  // between the hero and the wall when he takes hold; also how far back he steps off
constexpr f32 Chest = 0.15f;       // above his feet
constexpr f32 ClimbingPace = 0.8f; // of the run speed
constexpr f32 TurnRate = 1.75f;    // for Smooth: how fast he follows a bend of the wall
constexpr u64 Collisions = MoverFlag::HitsThings | MoverFlag::HitsWorld;

/// One animation for each direction of the stick, in eighths of a turn clockwise from straight down.
constexpr s32 WalClimbAnimTab[] = {Anim::WallDown,   Anim::WallDownLeft,  Anim::WallLeft,
                                   Anim::WallUpLeft, Anim::WallUp,        Anim::WallUpRight,
                                   Anim::WallRight,  Anim::WallDownRight, Anim::WallDown};

s32 PST_TOOLS_GetWallClimbAnimation(const PCommand_Z& command) {
    return TruncToS32((O_Atan2(command.Stick.x, command.Stick.z) + Pi) * 4 / Pi + 0.5f);
}

void PST_TOOLS_ManageWallClimbAnimation(PlayerMove_G* c, const PCommand_Z& command) {
    constexpr f32 Blend = 0.15f; // seconds
    PST_TOOLS_SwitchAnimSmooth(c, WalClimbAnimTab[PST_TOOLS_GetWallClimbAnimation(command)], Blend);
}

bool IsSteered(const PCommand_Z& command) {
    constexpr f32 Least2 = 0.1f;
    return command.Stick.GetNorm2() > Least2;
}

bool Meets(PlayerMove_G* c, const Vec3f& from, const Vec3f& direction, f32 length) {
    ColLineResult_Z hit;
    return PST_TOOLS_GetCreatureCollisionRay(c, Segment_Z::Along(from, direction, length), hit);
}

bool MeetsClimbable(CreaturesMove_G* c, const Vec3f& from, const Vec3f& direction, f32 length, ColLineResult_Z& wall) {
    return PST_TOOLS_GetCreatureCollisionRay(c, Segment_Z::Along(from, direction, length), wall) &&
           GroundKindOf(wall.Flags) == GroundKind::Climbable;
}

/// Looks for a climbable wall in front of the chest and the feet. `wall` is the point in front of the feet.
bool FindWall(CreaturesMove_G* c, const Vec3f& feet, const Vec3f& direction, f32 length, ColLineResult_Z& wall) {
    return MeetsClimbable(c, feet + VEC3F_UP * Chest, direction, length, wall) &&
           MeetsClimbable(c, feet, direction, length, wall);
}

bool FindHold(PlayerMove_G* c, const PCommand_Z& command, ColLineResult_Z& wall) {
    return PST_TOOLS_CanClimbWall(c, command, wall, false, true, VEC3F_NULL, 0);
}

/// Whether there is room at `place` for the hero's collision sphere, CS01. Always false for a figure without this
/// sphere.
bool FitsAt(PlayerMove_G* c, const Vec3f& place) {
    const Lod_Z* figure = Lod_Z::Of(c->Node);
    s32 index = 0;
    const SphereCol_Z* body = figure ? figure->ItSphere(index, Name_Z("CS01")) : nullptr;
    if (!body) return false;
    const ParkedCollision_Z parked(c->Node);
    ColSphereResults contacts;
    return !c->GetWorld()->GetCollisionSphere({place + body->Shape.Centre, body->Shape.Radius}, contacts,
                                              {BodyQuery.Include, 0});
}

/// Puts the hero on the ground below that point, if there is any and he fits there.
bool StepOffBelow(PlayerMove_G* c, const Vec3f& point) {
    constexpr f32 Depth = 0.5f;
    ColLineResult_Z ground;
    if (!PST_TOOLS_GetCreatureCollisionRay(c, Segment_Z::Along(point, VEC3F_DOWN, Depth), ground) ||
        !FitsAt(c, Vec3f(ground.Point)))
        return false;
    c->SetMyFuturePos(Vec3f(ground.Point));
    return true;
}

bool PST_TOOLS_CanClimbWallGetUp(PlayerMove_G* c) {
    constexpr f32 HighestEdge = 0.3f, AboveEdge = 0.4f, BeyondEdge = 0.08f;
    return !Meets(c, c->Position + VEC3F_UP * HighestEdge, c->StateDir, Reach) &&
           StepOffBelow(c, c->Position + VEC3F_UP * AboveEdge + c->StateDir * BeyondEdge);
}

bool PST_TOOLS_CanClimbWallGetDown(PlayerMove_G* c) {
    constexpr f32 Waist = 0.1f;
    return StepOffBelow(c, c->Position - c->StateDir * LandingGap + VEC3F_UP * Waist);
}

void HangAt(PlayerMove_G* c, const Vec3f& place) {
    c->SetMyFuturePos(place);
    c->SetWatchTotalSpeed(VEC3F_NULL);
    c->SetMyPositionToFaceNow(c->GetPos() + c->StateDir);
}

/// Lets the hero collide again, in the last call of a state on the wall. Always false, so that the state can return it.
bool LetGo(PlayerMove_G* c) {
    c->EnableFlag(Collisions);
    return false;
}

/// A sideways step along the wall, `amount` long. Zero when the hero's feet or head would hit something.
Vec3f StepAside(PlayerMove_G* c, f32 amount) {
    constexpr f32 OffWall = 0.15f; // the rays that look for obstacles are this much farther from the wall than the hero
    const Vec3f step = (VEC3F_DOWN ^ c->StateDir) * amount;
    if (step.GetNorm2() <= 1e-6f) return VEC3F_NULL;
    const Vec3f way = step * (1 / Abs(amount)), feet = c->Position - c->StateDir * OffWall;
    const bool blocked =
        Meets(c, feet, way, Reach) || Meets(c, feet + VEC3F_UP * c->Agent->GetPersoHeight(), way, Reach);
    return blocked ? VEC3F_NULL : step;
}

bool EndOnFoot(PlayerMove_G* c, f32 dt) {
    if (CheckTimeUp(c) || CheckPlayerHit(c)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

} // namespace

bool HasLostWall(CreaturesMove_G* c) {
    if (c->CurrentState != State::WALLCLIMBWAIT && c->CurrentState != State::WALLCLIMBMOVE) return false;
    const Vec3f chest = c->Position + VEC3F_UP * Chest;
    ColLineResult_Z wall;
    // His chest may be behind an overhanging wall. So look from behind him, too.
    return !MeetsClimbable(c, chest, c->StateDir, Reach, wall) &&
           !MeetsClimbable(c, chest - c->StateDir * Reach, c->StateDir, 3 * Reach, wall);
}

bool PST_TOOLS_CanClimbWall(CreaturesMove_G* c, const PCommand_Z& command, ColLineResult_Z& wall, bool needButton,
                            bool reAim, const Vec3f& offset, f32 extraLength) {
    if (needButton && !command.Buttons[Button::Context].Pressed) return false;
    const Vec3f feet = c->Position + offset;
    const f32 length = Reach + extraLength;
    if (!FindWall(c, feet, c->GetFront(), length, wall)) return false;

    Vec3f across(-wall.Normal.x, 0, -wall.Normal.z);
    ColLineResult_Z nearest;
    if (reAim && across.CNormalize() && FindWall(c, feet, across, length, nearest)) wall = nearest;
    return true;
}

bool PST_Func_WallClimbLand(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_SetAnim(c, Anim::WallWait);
        PST_TOOLS_InitNormalState(c);
        ColLineResult_Z wall;
        if (!FindHold(c, command, wall)) return c->Request(State::WAIT);
        c->StateDir = -Vec3f(wall.Normal);
        c->StatePos = Vec3f(wall.Point) - c->StateDir * LandingGap;
        PlaySound(c, Sound::Grab);
        PST_TOOLS_CalcTimeForLinkNoUp(c, c->StatePos);
    }
    PST_TOOLS_UpdateTimeForLinkNoUp(c, c->StatePos);
    if (c->TimeInState > c->LinkTime) return c->Request(State::WALLCLIMBWAIT);
    if (CheckPlayerHit(c)) return true;
    c->SetTotalSpeed(VEC3F_NULL);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}

bool PST_Func_WallClimbWait(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return LetGo(c);
    if (c->StateEntered) {
        PST_TOOLS_SetAnim(c, Anim::WallWait);
        PST_TOOLS_InitNormalState(c);
    }
    if (c->StateEntered && c->PreviousState != State::WALLCLIMBMOVE) {
        ColLineResult_Z wall;
        if (!FindHold(c, command, wall)) return c->Request(State::WAIT);
        c->StatePos = Vec3f(wall.Point);
        c->LastWallNormal = {wall.Normal.x, 0, wall.Normal.z};
        c->LastWallNormal.CNormalize();
        c->StateDir = -c->LastWallNormal;
        PlaySound(c, Sound::Grab);
        HangAt(c, c->StatePos - c->StateDir * HoldGap);
    }
    SpeakWhenBored(c);
    if ((!c->StateEntered && CheckJump(c, command)) || CheckPlayerHit(c)) return true;
    if (!c->StateEntered && IsSteered(command)) return c->Request(State::WALLCLIMBMOVE);
    if (CheckGrab(c)) return true;
    c->DisableFlag(Collisions);
    c->SetTotalSpeed(VEC3F_NULL);
    return false;
}

bool PST_Func_WallClimbMove(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Clearance = 0.05f; // the room that he needs: above his head to climb up, below his feet to climb down
    constexpr f32 LeastRise = 1e-3f;
    if (c->StateLeaving) return LetGo(c);
    if (c->StateEntered) PST_TOOLS_InitNormalState(c);
    if (!c->StateEntered && CheckJump(c, command)) return true;
    if (!IsSteered(command)) return c->Request(State::WALLCLIMBWAIT);
    if (CheckGrab(c) || CheckPlayerHit(c)) return true;

    const Vec3f here = c->Position;
    f32 rise = Abs(command.Stick.z * dt) > LeastRise ? command.Stick.z * dt : 0;
    if (rise > 0 && Meets(c, here + VEC3F_UP * c->Agent->GetPersoHeight(), VEC3F_UP, Clearance)) rise = 0;
    if (rise < 0 && Meets(c, here, VEC3F_DOWN, Clearance)) {
        if (PST_TOOLS_CanClimbWallGetDown(c)) return c->Request(State::WALLCLIMBGETDOWN);
        rise = 0;
    }
    const Vec3f step = (StepAside(c, command.Stick.x * dt) + VEC3F_UP * rise) * (ClimbingPace * c->GetRunSpeed());

    Vec3f target = here;
    ColLineResult_Z wall;
    if (PST_TOOLS_CanClimbWall(c, command, wall, false, false, step - c->StateDir * Reach, 2 * Reach)) {
        c->StatePos = Vec3f(wall.Point);
        c->LastWallNormal = Vec3f(wall.Normal);
        c->StateDir = Smooth(c->StateDir, Vec3f(-wall.Normal.x, 0, -wall.Normal.z), TurnRate, dt);
        target = c->StatePos - c->StateDir * HoldGap;
    } else if (rise > 0 && PST_TOOLS_CanClimbWallGetUp(c)) {
        return c->Request(State::WALLCLIMBGETUP);
    }
    HangAt(c, target);
    if ((target - here).GetNorm2() > 1e-6f)
        PST_TOOLS_ManageWallClimbAnimation(c, command);
    else
        PST_TOOLS_SwitchAnim(c, Anim::WallWait);
    c->DisableFlag(Collisions);
    return false;
}

// When these two states begin, the hero has already been put on top of the wall or at its foot. Their animations begin
// with his figure still on the wall, and bring it to that place.

bool PST_Func_WallClimbGetUp(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        StartTimedAnim(c, Anim::WallGetUp);
        PlaySound(c, Sound::Climb);
    }
    return CheckGrab(c) || EndOnFoot(c, dt);
}

bool PST_Func_WallClimbGetDown(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) StartTimedAnim(c, Anim::WallGetDown);
    return EndOnFoot(c, dt);
}
