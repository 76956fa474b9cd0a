// Small states that start a creature, keep it inactive or hold it back, and the hero's search by smell.
#include "Game_Z.h"
#include "IT_Carrying.h"
#include "LevelAgent_G.h"
#include "RtcScriptAgent_G.h"
#include "Smell_G.h"
#include "StateTools_G.h"

namespace {

void StartSniffing(CreaturesMove_G* c) {
    const IT_Carrying* load = IT_Carrying::CarriedBy(*c);
    if (!load) return PST_TOOLS_SetAnim(c, Anim::Sniff);
    PST_TOOLS_SetAnim(c, CarryAnim(CarryMove::Wait, load->GetOptions()));
    if (!load->IsOfKind(CarryKind::Cover)) PST_TOOLS_SetMixAnim(c, Anim::SniffOverlay);
}

} // namespace

bool PST_Func_Init(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    PST_TOOLS_ResetSpeed(c);
    c->SetWatchTotalSpeed(VEC3F_NULL);
    c->EnableFlag(MoverFlag::SticksToGround);
    PST_TOOLS_RemoveAllEffects(c);
    PST_TOOLS_SetAnim(c, c->Agent->GetAnimationWait());
    return c->Request(c->Agent->GetStartingState());
}

bool PST_Func_Invalid(CreaturesMove_G* c, f32 dt, PCommand_Z& command) { return false; }

bool PST_Func_INACTIVE(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    // An inactive creature collides with nothing, so gravity would take it through the floor.
    PST_TOOLS_ResetSpeed(c);
    c->SetWatchTotalSpeed(VEC3F_NULL);
    return false;
}

bool PST_Func_WaitRtc(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) return false;
    PlayerMove_G* player = c->AsPlayer();
    if (player && player->Respawning) FadeInAfterRespawn(player);
    // A jump or fall goes on until the creature lands or floats. A creature that stood stays where it is, even if the
    // cutscene hides the ground for a moment.
    if (c->IsOnGround() || PST_TOOLS_GetWaterDepth(c) > 0)
        c->SetTotalSpeed(VEC3F_NULL);
    else if (c->TotalSpeed != VEC3F_NULL)
        c->SetTotalSpeed(c->TotalSpeed + c->down * (dt * c->Agent->GetRunningGravity()));
    PST_TOOLS_ManageEffects(c, dt);
    const bool held = RtcScriptAgent_G::IsPlayingRtc || LevelAgent().PlayerInteractionsFreezed();
    return !held && c->Request(State::WAIT);
}

bool PST_Func_UturnByCommand(CreaturesMove_G* c, f32 dt, PCommand_Z& command) {
    constexpr f32 Slowly = 5.026548f; // the creature's turning speed in this state, in radians a second
    if (c->StateLeaving) {
        c->ClearPositionToFace();
        c->TurnSpeed = CreatureFacing::UsualTurnSpeed;
        return false;
    }
    const Game_Z* game = c->Agent->GetGame().Get();
    if (!game || !game->GetPlayerMove(0).IsValid()) return c->Request(State::WAIT);
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->SetPositionToFace(c->CommandOffset);
        c->TurnSpeed = Slowly;
        Vec3f towards = c->CommandOffset - c->Position;
        if (!towards.CHNormalize()) return c->Request(State::WAIT);
        StartTimedAnim(c, (c->GetRot() * VEC3F_RIGHT) * towards >= 0 ? Anim::TurnRight : Anim::TurnLeft);
    }
    if (CheckTimeUp(c)) return true;
    StandStill(c, dt);
    return false;
}

bool PST_Func_Repulsed(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    // The hero stands on something that pushes him off. In seconds: when the player can make him jump off, and when he
    // jumps off by himself.
    constexpr f32 MayJump = 2, MustJump = 3;
    if (c->StateLeaving) return false;
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        c->JumpDescending = false;
        PST_TOOLS_SetAnim(c, Anim::Teeter);
    }
    if (CheckHits(c) || (c->TimeInState > MayJump && CheckJump(c, command))) return true;
    if (c->GroundNode.IsValid() && !PST_TOOLS_IsRepulsed(c)) return c->Request(State::WAIT);
    if (c->TimeInState > MustJump) return c->Request(State::DEGAGJUMP);
    StandStill(c, dt);
    return false;
}

bool PST_Func_SmelloSearch(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateLeaving) {
        Smell().End();
        c->Agent->StopSound(Sound::Sniff);
        ClearMixAnim(c);
        return false;
    }
    if (c->StateEntered) {
        PST_TOOLS_InitNormalState(c);
        StartSniffing(c);
        Smell().Begin();
    }
    PlaySound(c, Sound::Sniff);

    const IT_Carrying* load = IT_Carrying::CarriedBy(*c);
    if (!PST_DoesSmelloSearch(c, command)) return c->Request(load ? State::CARRYWAIT : State::WAIT);
    if (PST_DoesImpactPlayer(c)) {
        DropLoad(c);
        return c->Request(State::IMPACT);
    }
    StandStill(c, dt);
    return false;
}
