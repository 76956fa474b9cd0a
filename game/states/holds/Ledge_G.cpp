// At a ledge. The engine's mover holds the hero there and puts him on top. Most hits don't stop him, but being
// caught in a chase does.
#include "AirSteps_G.h"
#include "StateTools_G.h"

// Times the catch and then the climb. While the hero hangs on, his speed is reset in every frame
// and he is turned towards the grip, a point in the ledge's own space that is converted anew each
// time, so he also follows a ledge that moves. When the catch is over, EndCollisionNode decides
// between CLIMB and WAIT.
static void FaceGrip(PlayerMove_G* c) {
    const Node_Z* ledge = c->GetLink().node.Get();
    if (!ledge) return;
    Vec3f way = ledge->GetWorldMatrix() * c->GetLink().localPoint - c->GetPos();
    if (way.CHNormalize()) c->SetWatchTotalSpeed(way);
}

bool PST_Func_Grab(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        c->DisableFlag(MoverFlag::Clinging);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->DisableFlag(MoverFlag::CatchesEdges);
        StartTimedAnim(c, Anim::LedgeGrab);
        PlaySound(c, Sound::Grab);
    }
    PST_TOOLS_ResetSpeed(c);
    // This comes before the chase test, so a catch that is over leads to CLIMB or WAIT even if he
    // is caught in the same frame.
    if (c->TimeInState > c->StateDuration) {
        if (c->EndCollisionNode(false)) return c->Request(State::CLIMB);
        c->EndCollisionNode(true);
        return c->Request(State::WAIT);
    }
    if (CheckCaughtInChase(c)) return true;
    PST_TOOLS_ManageEffects(c, dt);
    FaceGrip(c);
    return false;
}

bool PST_Func_Climb(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        StartTimedAnim(c, Anim::LedgeClimb);
        PST_TOOLS_InitNormalState(c);
        PlaySound(c, Sound::Climb);
    }
    if (CheckTimeUp(c) || CheckCaughtInChase(c)) return true;
    PST_TOOLS_ResetSpeed(c);
    PST_TOOLS_ManageEffects(c, dt);
    return false;
}
