// In glue the hero only creeps, and can't jump out of it.
#include "StateTools_G.h"

namespace {

// Switches the hero between standing, creeping and a vain try to jump. STICKYWAIT and STICKYRUN
// hand over to each other by the strength of the stick, and both go to WAIT once there is no glue
// under him. STICKYJUMPTRY returns to STICKYWAIT when its time is up, unless a hit ends it first.
// It doesn't check the ground itself, so lost glue is noticed only after it.
void GetStuck(PlayerMove_G* c, s32 anim) {
    PST_TOOLS_InitNormalState(c);
    PST_TOOLS_SetAnim(c, anim);
    c->SetTotalSpeed(VEC3F_NULL);
}

bool CheckFreed(PlayerMove_G* c) { return !PST_Tools_IsSkickyUnder(c) && c->Request(State::WAIT); }

bool CheckJumpTry(PlayerMove_G* c, const PCommand_Z& command) {
    return command.Buttons[Button::Jump].JustPressed && c->Request(State::STICKYJUMPTRY);
}

} // namespace

bool PST_Tools_IsSkickyUnder(const CreaturesMove_G* c) {
    return c->IsOnGround() && c->Agent->HasSticky() && GroundKindOf(c->GroundFlags) == GroundKind::Sticky;
}

bool PST_Func_StickyWait(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) GetStuck(c, Anim::StickyWait);
    PST_TOOLS_ManageEffects(c, dt);
    SpeakWhenBored(c);
    if (CheckHits(c)) return true;
    // Comes before CheckFreed, so a hero who is off the glue with the stick pushed passes through
    // STICKYRUN, whose first check sends him to WAIT.
    if (c->RunForce.GetNorm() > StartsCreeping) return c->Request(State::STICKYRUN);
    return CheckFreed(c) || CheckCarry(c, command) || CheckSearch(c, command) || CheckJumpTry(c, command);
}

bool PST_Func_StickyRun(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) GetStuck(c, Anim::StickyRun);
    if (CheckFreed(c) || CheckHits(c)) return true;
    if (c->RunForce.GetNorm() < StopsCreeping) return c->Request(State::STICKYWAIT);
    if (CheckSearch(c, command)) return true;

    PST_TOOLS_ManageEffects(c, dt);
    const Vec3f velocity = c->RunForce * c->GetPlayerPP(Slot::StickyRunSpeed);
    c->SetTotalSpeed(velocity);
    c->SetWatchTotalSpeed(velocity);
    // Keeps the animation in pace with the movement: if the stick force is 0.5, the speed slot 0.4
    // and this factor 5, he moves at 0.2 and the animation speed is 1.
    PST_TOOLS_SetAnimSpeed(c, velocity.GetNorm() * c->GetPlayerPP(Slot::StickyAnimSpeedFactor));
    return CheckJumpTry(c, command);
}

bool PST_Func_StickyJumpTry(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        BeginTimedState(c, Anim::StickyJumpTry);
        return false;
    }
    if (CheckHits(c) || CheckTimeUp(c, State::STICKYWAIT)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}
