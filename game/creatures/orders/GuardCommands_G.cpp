// The orders of enemies that can keep watch: one walks along the level's wandering paths, the other stands and throws.
// Both move without gravity.
#include "Anim_G.h"
#include "CommandFuncs_G.h"
#include "Enemies_G.h"
#include "EnemyDummyGen.h"
#include "GuardVision_G.h"
#include "LevelAgent_G.h"
#include "Log_Z.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "Random_Z.h"
#include "Spline_Z.h"
#include "States_G.h"
#include "WanderingPath_G.h"
#include "WanderingTools_G.h"

namespace {

void PutAtDummy(CreaturesMove_G* c, const Enemies_G& enemy) {
    if (const Node_Z* dummy = enemy.GetDummyNode()) c->SetMyPos(dummy->GetWorldTranslation());
}

/// Whether the enemy decides anything in this frame. If it doesn't, it sees nothing, either.
bool Think(CreaturesMove_G* c, Enemies_G& enemy) {
    const bool thinks = ComputeEnemy(c);
    if (thinks)
        enemy.SetRunningGravity(0);
    else
        StopWatching(c);
    return thinks;
}

// ---- The wanderer

/// Starts to wander, at the enemy's dummy. But an enemy that was removed while it was wandering continues on the same
/// path, which its dummy remembers.
void BeginWandering(CreaturesMove_G* c, const Enemies_G& enemy, PCom_Z& order) {
    c->WanderEndReached = false;
    c->CommandTimer = 0;
    order.speed = 1;
    if (const EnemyDummyGen* dummy = enemy.GetDummy(); dummy && dummy->Wander.index >= 0) {
        c->CommandNode = dummy->Wander.spline;
        c->WanderIndex = dummy->Wander.index;
        c->WanderForward = dummy->Wander.forward;
        return;
    }
    PutAtDummy(c, enemy);
    c->CommandNode = {};
    if (!PST_TOOL_GetNearestWanderingSpline(c))
        LogLine("Node %s: the level has no wandering spline",
                (enemy.GetDummyNode() ? enemy.GetDummyNode() : c->Node)->GetDebugName());
}

/// Chooses the next spline. False while a mission keeps the enemy at the end of the current one.
bool LeaveEnd(CreaturesMove_G* c) {
    if (!PST_TOOL_CondMissionSpline(c)) return false;
    if (PST_TOOL_HasCondMissionSpline(c)) c->ForceCurrentState(State::WAIT);
    c->WanderEndReached = false;
    c->CommandTimer = PST_TOOL_GetWanderingSplineWait(c);
    PST_TOOL_GetNextWanderingSpline(c);
    c->CommandNode = {};
    return true;
}

void EnterSpline(CreaturesMove_G* c) {
    if (!PST_TOOL_SetUpWanderingSpline(c)) return;
    c->CommandNode = WanderingPath().splines[c->WanderIndex].spline;
    c->CommandProgress = c->WanderForward ? 0 : 1;
}

bool IsBusy(const CreaturesMove_G* c) {
    return c->IsInState(SP_STARTLED) || c->CurrentState == State::STATIC_ACTION ||
           c->CurrentState == State::SURPRISEDBYRUNNERCAUGHTEND || c->CurrentState == State::UTURNBYCOMMAND;
}

/// Makes the enemy steer to a point that is one stride ahead of it on the spline. This point moves on with the enemy,
/// so the enemy reaches it only where the spline ends.
void AimAlongPath(CreaturesMove_G* c, PCom_Z& order, const Spline_Z& spline) {
    // The stride is ShortestStride times the enemy's height, plus the way that it walks in LookAhead seconds. It is
    // never longer than the enemy is tall, nor than MostOfPath times the spline's length.
    constexpr f32 ShortestStride = 0.25f, LookAhead = 0.5f, MostOfPath = 0.1f;
    constexpr f32 AtStart = 1e-6f, AtEnd = 0.999f; // ratios
    const f32 height = c->Agent->GetPersoHeight(), length = spline.GetLength();
    const f32 stride = ShortestStride * height + LookAhead * c->VerySmoothEffectiveSpeed.GetNorm();
    const f32 carrot = Min(Min(height, stride), MostOfPath * length);
    c->CommandProgress = NearestRatio(spline, *c->CommandNode.Get(), c->Position);
    const f32 ratio = Clamp(c->CommandProgress + (c->WanderForward ? carrot : -carrot) / length, 0.0f, 1.0f);
    spline.GetValueOnTrack(c->CommandNode, ratio, order.pos);

    const bool onItsWay =
        c->WanderForward ? c->CommandProgress < AtEnd && ratio < 1 : c->CommandProgress > AtStart && ratio > 0;
    order.radius = onItsWay ? NeverArrives : ArrivalRadiusFor(carrot);
}

/// If the point is behind the creature, starts a U-turn. Otherwise answers false.
bool TurnRoundTo(CreaturesMove_G* c, const Vec3f& point) {
    constexpr f32 DeadAstern = -0.99f, Nudge = 0.1f;
    const Vec3f front = FrontOf(*c->Node);
    Vec3f way = point - c->Position;
    if (way * front >= 0) return false;
    c->CommandOffset = point;
    if (way.CHNormalize() && way * front < DeadAstern) // turn left or right at random
        c->CommandOffset += c->GetRot() * VEC3F_LEFT * (Random() > 0.5f ? Nudge : -Nudge);
    c->ForceCurrentState(State::UTURNBYCOMMAND);
    return true;
}

// ---- The thrower

void PushAway(const CreaturesMove_G* c, PlayerMove_G& hero) {
    constexpr f32 Reach = 0.2f, Waist = 0.1f;
    Vec3f toGuard = c->Position + VEC3F_UP * Waist - hero.GetPos();
    if (toGuard.GetNorm2() >= Reach * Reach || !toGuard.CNormalize()) return;
    hero.EventFlags |= CreatureEvent::Blow;
    hero.ImpactVector = toGuard;
    hero.ImpactDamage = 1;
}

/// Makes the enemy face the same direction as its dummy again, once it no longer has to look for the hero.
void ResumePost(CreaturesMove_G* c, const Enemies_G& enemy, const PlayerMove_G& hero) {
    const bool heroDies = hero.CurrentState == State::DEATHBLUR;
    if (MayKeepWatch(c) && !heroDies) {
        c->EventFlags |= CreatureEvent::LookingForPlayer;
        return;
    }
    const bool atOnce = heroDies && LevelAgent().PlayerInteractionsFreezed();
    if (!c->HasEvent(CreatureEvent::LookingForPlayer) || (c->CurrentState != State::WAIT && !atOnce)) return;
    c->EventFlags &= ~u64(CreatureEvent::LookingForPlayer);
    if (const Node_Z* post = enemy.GetDummyNode()) c->SetPositionToFace(post->GetWorldTranslation() + FrontOf(*post));
}

} // namespace

bool WanderingSpline(CreaturesMove_G* c, f32 dt, PCommand_Z& pad, PCom_Z& order) {
    // The highest number that the animation at the end of a path can have. The number comes from a text, and a huge one
    // would overflow when it is added to Anim::PathEnd.
    constexpr s32 MostAnims = 0xFFFF;
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy) return false;
    if (c->NewCommand) BeginWandering(c, *enemy, order);
    if (!Think(c, *enemy)) return false;
    if (c->CurrentState == State::STATIC_WAIT) c->ForceCurrentState(State::WAIT);
    if (enemy->SeeGuard && WatchAsWanderer(c)) return false;

    if (c->WanderEndReached && !LeaveEnd(c)) return false;
    if (!c->CommandNode.IsValid()) EnterSpline(c);
    c->CommandTimer -= dt;
    const Spline_Z* spline = SplineOf(c->CommandNode.Get());
    if (c->CommandTimer >= 0 || !spline || IsBusy(c)) return false;

    AimAlongPath(c, order, *spline);
    if (TurnRoundTo(c, order.pos)) return false;
    c->ForcedY = order.pos.y;
    if (SteerToPos(c, pad, order)) return false;

    c->WanderEndReached = true;
    c->StaticAnim = Anim::PathEnd + Clamp(PST_TOOL_GetWanderingSplineAnim(c), 0, MostAnims);
    c->ForceCurrentState(State::STATIC_ACTION);
    return false;
}

bool ThrowingGuard(CreaturesMove_G* c, f32, PCommand_Z&, PCom_Z&) {
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy) return false;
    if (c->NewCommand) {
        c->WanderEndReached = false;
        PutAtDummy(c, *enemy);
    }
    PlayerMove_G* hero = GetHeroMover();
    if (!Think(c, *enemy) || !hero) return false;
    PushAway(c, *hero);
    WatchAsThrower(c);
    ResumePost(c, *enemy, *hero);
    return false;
}
