#include "Transitions_G.h"
#include "HitTests_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionDef_G.h"
#include "MotionTools_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "SpecialMoves_G.h"

namespace {

bool Go(CreaturesMove_G* c, bool holds, State next) { return holds && c->Request(next); }

/// False for the apprentice (HasFennimar), who can't punch or sniff.
bool IsHero(const CreaturesMove_G* c) { return c->AsPlayer() && !c->Agent->HasFennimar(); }

bool IsWon(const char* level, const char* mission) {
    const MissionDef_G* found = ScriptMgr().GetMission(level, mission);
    return found && found->IsWon();
}

} // namespace

// ---- What the pad asks for

bool PST_DoesJump(const CreaturesMove_G* c, const PCommand_Z& command) {
    return c->Agent->HasJump() && command.Buttons[Button::Jump].JustPressed;
}

bool PST_DoesDash(const CreaturesMove_G* c, const PCommand_Z& command) {
    constexpr f32 LeastStick = 0.9f;
    return c->AsPlayer() && !c->GetCarried().IsValid() && c->Agent->HasDash() &&
           command.Buttons[Button::Dash].Pressed && command.Stick.GetNorm() >= LeastStick;
}

bool PST_TOOLS_DoesPunch(const CreaturesMove_G* c, const PCommand_Z& command) {
    return command.Buttons[Button::Context].JustPressed && IsHero(c) && !LevelAgent().PlayerInteractionsFreezed();
}

bool PST_DoesSmelloSearch(const CreaturesMove_G* c, const PCommand_Z& command) {
    if (!command.Buttons[Button::Search].Pressed || !IsHero(c)) return false;
    // In one level the hero has to learn the search first; after a mission in another one he can't search any more.
    if (IsWon("KN", "MISSION_CHASE1")) return false;
    const LevelData_G* school = ScriptMgr().GetLevelData("MB");
    return !school || school != CurrentLevel() || IsWon("MB", "MISSION_TUTORIAL5");
}

bool CheckJump(CreaturesMove_G* c, const PCommand_Z& command) { return Go(c, PST_DoesJump(c, command), State::JUMP); }
bool CheckDash(CreaturesMove_G* c, const PCommand_Z& command) { return Go(c, PST_DoesDash(c, command), State::DASH); }

bool CheckPunch(CreaturesMove_G* c, const PCommand_Z& command) {
    return Go(c, PST_TOOLS_DoesPunch(c, command), State::PUNCH);
}

bool CheckSearch(CreaturesMove_G* c, const PCommand_Z& command) {
    return Go(c, PST_DoesSmelloSearch(c, command), State::SMELLOSEARCH);
}

bool CheckCarry(CreaturesMove_G* c, PCommand_Z& command) {
    return Go(c, PST_TOOLS_CheckCarryObject(c, command) == CarryWish::Take, State::CARRYSTART);
}

bool CheckWallClimb(CreaturesMove_G* c, PCommand_Z& command) {
    ColLineResult_Z wall;
    return Go(c, PST_TOOLS_CanClimbWall(c, command, wall, true, false, VEC3F_NULL, 0), State::WALLCLIMBLAND);
}

// ---- Hits

bool CheckPlayerHit(CreaturesMove_G* c) { return Go(c, PST_DoesImpactPlayer(c), State::IMPACT); }
bool CheckHiddenHit(CreaturesMove_G* c, State next) { return Go(c, c->HasEvent(CreatureEvent::HitWhileHiding), next); }
bool CheckEnemyHit(CreaturesMove_G* c) { return Go(c, PST_DoesImpactEnemy(c), State::IMPACTENEMIES); }
bool CheckHits(CreaturesMove_G* c) { return CheckPlayerHit(c) || CheckHiddenHit(c) || CheckEnemyHit(c); }
bool CheckHitsWithoutHide(CreaturesMove_G* c) { return CheckPlayerHit(c) || CheckEnemyHit(c); }
bool CheckHardLanding(CreaturesMove_G* c) { return Go(c, PST_DoesImpactHeight(c), State::IMPACTFALL); }

// ---- Enemies

bool CheckNotice(CreaturesMove_G* c, f32 dt) {
    if (PST_TOOLS_DoesNotice(c, dt)) return c->Request(State::NOTICE);
    GiveUpLostHero(c);
    return false;
}

bool CheckAttacks(CreaturesMove_G* c) {
    return Go(c, PST_TOOLS_DoesNearAttack(c), State::NEARATTACK) ||
           Go(c, PST_TOOLS_DoesAttackBounce(c), State::ATTACKBOUNCE) ||
           Go(c, PST_TOOLS_DoesAttackThrow(c), State::ATTACKTHROW) ||
           Go(c, PST_TOOLS_DoesAttackCharge(c), State::ATTACKCHARGE) ||
           Go(c, PST_TOOLS_DoesAttackThief(c), State::ATTACKTHIEF);
}

bool CheckEnemy(CreaturesMove_G* c, f32 dt) { return CheckNotice(c, dt) || CheckAttacks(c); }

// ---- The ground

bool PST_TOOLS_IsRepulsed(const CreaturesMove_G* c) {
    const PlayerMove_G* player = c->AsPlayer();
    Agent_Z* agent = player && player->RepulsedTime != 0 ? AgentOf(c->GroundNode.Get()) : nullptr;
    if (!agent) return false;
    if (agent->IsKind(AgentKind::Repulsing | AgentKind::Creature)) return true;

    // A thing that can be carried pushes the hero off only while somebody carries it.
    const MovingAgent_Z* thing = agent->IsKind(AgentKind::Carryable) ? AgentCast<MovingAgent_Z>(agent) : nullptr;
    ObjectMove_Z* mover = thing ? thing->GetObjectMove().Get() : nullptr;
    const ObjectThrow_Z* load = mover ? mover->AsThrowable() : nullptr;
    return load && load->GetCarrier().IsValid();
}

bool PST_TOOLS_NearFalling(CreaturesMove_G* c, const PCommand_Z& command) {
    // The hero doesn't stop at an edge in the first `JustStood` seconds after standing still. Nor does he stop while
    // the stick is pushed all the way and he is faster than `FullPelt` times his run speed.
    constexpr f32 JustStood = 0.2f, FullPelt = 0.8f;
    if (!c->AsPlayer() || c->TimeSinceState(State::WAIT) < JustStood) return false;
    if (command.Stick.GetNorm() > FullStick && c->SmoothSpeedNorm > FullPelt * c->GetRunSpeed()) return false;

    // He is at an edge if there is no ground half a step and a whole step ahead, and nothing is in the way. The rays
    // that check this begin at the height `Waist` above his feet.
    constexpr f32 HalfStep = 0.05f, Waist = 0.1f;
    Vec3f ahead = command.WantedMove;
    if (!ahead.CHNormalize()) ahead = Facing(c);
    const Vec3f waist = c->Position + VEC3F_UP * Waist;
    const Vec3f near = waist + ahead * HalfStep, far = near + c->GetFront() * HalfStep;
    return !c->GetCollisionLinesGround(Segment_Z::Along(near, VEC3F_DOWN, 2 * Waist)) &&
           !c->GetCollisionLinesGround(Segment_Z::Along(far, VEC3F_DOWN, 2 * Waist)) &&
           !c->GetCollisionLinesGround(Segment_Z::Along(waist, ahead, 2 * HalfStep));
}

bool CheckRepulsed(CreaturesMove_G* c) { return Go(c, PST_TOOLS_IsRepulsed(c), State::REPULSED); }

bool CheckEdge(CreaturesMove_G* c, const PCommand_Z& command) {
    return Go(c, PST_TOOLS_NearFalling(c, command), State::NEARFALL);
}

bool CheckFall(CreaturesMove_G* c) { return Go(c, PST_TOOLS_IsFalling(c, true), State::FALL); }
bool CheckLostGround(CreaturesMove_G* c) { return Go(c, PST_TOOLS_IsFalling(c, false), State::FALL); }

bool CheckSlide(CreaturesMove_G* c) { return Go(c, PST_Tools_IsGlissadeUnder(c), State::GLISMOVE); }

bool CheckSlideObject(CreaturesMove_G* c) { return Go(c, PST_Tools_IsGlissadeObjectUnder(c), State::GLISMOVEONOBJECT); }

bool CheckSurfaces(CreaturesMove_G* c, bool onFoot) {
    return ((!onFoot || c->GroundNode.IsValid()) && CheckSlide(c)) || CheckSlideObject(c) ||
           Go(c, PST_Tools_IsSkidUnder(c), State::SKIDWAIT) || Go(c, PST_Tools_IsSkickyUnder(c), State::STICKYWAIT);
}

// ---- Others

bool BackToWait(CreaturesMove_G* c) { return Go(c, !c->StateLeaving, State::WAIT); }
bool CheckTimeUp(CreaturesMove_G* c, State next) { return Go(c, c->TimeInState > c->StateDuration, next); }
