// On a raft, with a spoon for an oar. The raft reads the stick and carries the hero. His states play the animations,
// and let him sprint and strike. The jumps off a raft are in Jumps_G.cpp.
#include "BonePlace.h"
#include "IT_Break.h"
#include "PhysicWorld_G.h"
#include "Player_G.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"
#include "StateTools_G.h"
#include "V_RaftMove.h"

namespace {

bool PST_TOOLS_RaftDoesPunch(const PCommand_Z& command) { return command.Buttons[Button::Fight].JustPressed; }
bool PST_TOOLS_RaftDoesDash(const PCommand_Z& command) { return command.Buttons[Button::Context].JustPressed; }

void BeCarried(PlayerMove_G* c, f32 dt) {
    c->HeldThisFrame = true;
    PST_TOOLS_ManageEffects(c, dt);
    c->SetTotalSpeed(VEC3F_NULL);
    c->SetWatchTotalSpeed(VEC3F_NULL);
}

void Act(PlayerMove_G* c, s32 anim) {
    PST_TOOLS_SwitchAnim(c, anim);
    PST_TOOLS_SetAnimSpeed(c, 1);
}

/// Plays the hero's animation on the raft. In a turn, the side on which he paddles depends on the direction; otherwise
/// it is random.
void Paddle(PlayerMove_G* c, const V_RaftMove& raft, bool steered) {
    constexpr f32 Turning = 0.5f, StrokeLasts = 1.25f, LongAgo = 1000;
    constexpr f32 Sprinting = 1.25f, Leisurely = 0.66f; // speeds of the animation
    if (c->RaftForcedAnim != Anim::None) {
        Act(c, c->RaftForcedAnim);
        c->RaftAnimTime = LongAgo;
        return;
    }
    const s32 left = raft.GetRiderAnim(c->RaftSprint ? RaftAnim::LeftRapide : RaftAnim::Left);
    const s32 right = raft.GetRiderAnim(c->RaftSprint ? RaftAnim::RightRapide : RaftAnim::Right);
    const bool inStroke = c->CurrentAnim == left || c->CurrentAnim == right;
    if (!inStroke || c->RaftAnimTime > StrokeLasts * PST_GETCURANIMDURATION(c)) {
        const bool turns = Abs(c->RaftSteer) > Turning;
        s32 wanted = raft.GetRiderAnim(RaftAnim::Wait);
        if (turns)
            wanted = c->RaftSteer < 0 ? left : right;
        else if (steered)
            wanted = Alea(0, 1) ? right : left;
        if (PST_TOOLS_SwitchAnim(c, wanted) || (steered && !turns)) c->RaftAnimTime = 0;
    }
    PST_TOOLS_SetAnimSpeed(c, c->RaftSprint ? Sprinting : Leisurely);
}

/// Strikes with the spoon. It pushes aside things that float in front of the hero, and breaks things beside him and in
/// front of him.
void Strike(PlayerMove_G* c) {
    constexpr f32 Reach = 0.3f, Height = 0.1f, Strength = 20, Lasts = 0.05f, Radius = 0.075f;
    constexpr u32 Flags = FieldFlag::Burns | FieldFlag::Impact | FieldFlag::OfCreature;
    const Vec3f here = c->GetPos(), front = c->GetFront(), side = c->GetRot() * VEC3F_RIGHT;
    if (PhysicWorld_G* physics = PhysicWorld())
        physics->AddForceField(c->Node, here + front * Reach + c->GetRot() * VEC3F_UP * Height, side, Strength, Lasts,
                               Radius, Flags);

    if (const auto grip = GetBonePlace(*c->Node, BoneId::Link)) {
        const Segment_Z spoon = Segment_Z::Along({here.x, grip->y, here.z}, side, Reach);
        for (IT_Break* thing : IT_Break::instances) thing->TestBreak(BreakBy::Stick, spoon, c);
    }
    IT_Break::CollisionWithPlayer(BreakBy::Swing, front * c->Agent->GetPersoHeight());
}

} // namespace

bool PST_Func_Raft(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 SprintLasts = 0.5f, LeastStick = 0.01f;
    if (c->StateLeaving) {
        c->Agent->RemoveLinkedObject(RaftSpoon);
        c->CurrentRaft = {};
        return false;
    }
    const V_RaftMove* raft = c->CurrentRaft.Get();
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->SetTotalSpeed(VEC3F_NULL);
        if (raft) PST_TOOLS_SetAnim(c, raft->GetRiderAnim(RaftAnim::Wait));
        c->RaftAnimTime = 0;
        c->Agent->AddLinkedObject(BoneId::Link, RaftSpoon);
    }
    if (const Player_G* player = AgentCast<Player_G>(c->Agent); player && player->RaftFlags[RaftFlag::Locked]) {
        if (raft) Act(c, raft->GetRiderAnim(RaftAnim::Wait));
        return false;
    }
    if (ScriptMgr().GetNbPlayer() <= 1 && command.Buttons[Button::Jump].JustPressed)
        return c->Request(State::RAFTEXITJUMP);
    if (PST_TOOLS_RaftDoesPunch(command)) return c->Request(State::RAFT_FRAPPE);
    if (CheckHits(c)) return true;

    BeCarried(c, dt);
    const f32 stick = command.WantedMove.GetNorm();
    c->RaftSprintTime -= dt;
    if (stick > LeastStick && PST_TOOLS_RaftDoesDash(command)) c->RaftSprintTime = SprintLasts;
    c->RaftSprint = c->RaftSprintTime > 0;
    if (raft) Paddle(c, *raft, stick > StickTouched);
    c->RaftAnimTime += dt;
    c->GroundFlags = 0;
    return false;
}

bool PST_Func_Raft_Frappe(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Lasts = 0.5f;
    if (c->StateLeaving) {
        c->Agent->RemoveLinkedObject(RaftSpoon);
        return false;
    }
    if (c->StateEntered) {
        c->Agent->AddLinkedObject(BoneId::Link, RaftSpoon);
        Strike(c);
    }
    // `CurrentRaft` is null in the first frame, because the state RAFT clears it at its end. The raft sets it again in
    // its next step.
    if (const V_RaftMove* raft = c->CurrentRaft.Get()) PST_TOOLS_SwitchAnim(c, raft->GetRiderAnim(RaftAnim::Frappe));
    BeCarried(c, dt);
    if (c->TimeInState > Lasts) return c->Request(State::RAFT);
    c->GroundFlags = 0;
    return false;
}
