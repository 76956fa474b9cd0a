/// The functions that run the states, listed by the file that defines them. The function of the current state is called
/// once per frame. Most look like this:
///
///     if (c->StateLeaving) { ...; return false; }               // end what the state has started
///     if (c->StateEntered) { ... }                              // usually PST_TOOLS_InitNormalState and an animation
///     if (CheckHits(c) || CheckJump(c, command)) return true;   // the ways to other states, the most urgent first
///     PST_TOOLS_UpdateWalkSpeed(c, dt);                         // the work of the frame
///
/// - The next state runs in the same frame, so that a press of a button has an effect at once.
/// - A state has no data of its own. It keeps its values in the creature (CreatureScratch), where they are valid from
///   the state's first call to its last.
/// - A figure may lack an animation. A state that waits for the end of that animation still ends.
///
/// A StateFunc can run for any creature. A HeroFunc is for a state that only the hero can be in: it gets his own mover,
/// with his ropes, rafts and remarks (PlayerMove_G.h).
///
/// The folder tools/ has the functions that the states share. Start reading at ground/Locomotion_G.cpp. To add a state,
/// add it to States_G.h as described there. Then add a function here and a row to StateTable_G.cpp.
#pragma once

#include "StateTable_G.h"

// ground/Control_G.cpp
StateFunc PST_Func_Init, PST_Func_Invalid, PST_Func_INACTIVE, PST_Func_WaitRtc, PST_Func_UturnByCommand;
HeroFunc PST_Func_Repulsed, PST_Func_SmelloSearch;
// ground/Locomotion_G.cpp
StateFunc PST_Func_Wait, PST_Func_Walk, PST_Func_Run, PST_Func_RunEnd;
HeroFunc PST_Func_NearFall, PST_Func_RunUturnStart, PST_Func_RunUturnEnd;
// ground/Dash_G.cpp
HeroFunc PST_Func_Dash, PST_Func_DashFall, PST_Func_DashBump, PST_Func_DashUturnStart, PST_Func_DashUturnEnd;
// ground/Puppet_G.cpp
StateFunc PST_Func_StaticWait, PST_Func_StaticAction;
// ground/Punch_G.cpp
HeroFunc PST_Func_Punch;

// air/Jumps_G.cpp
StateFunc PST_Func_Fall, PST_Func_Jump;
HeroFunc PST_Func_DoubleJump, PST_Func_DashJump, PST_Func_DegagJump, PST_Func_RaftExitJump, PST_Func_RaftExitDoubleJump;
// air/Gliding_G.cpp
HeroFunc PST_Func_Fly, PST_Func_FlyLand;
// air/Springboards_G.cpp
HeroFunc PST_Func_BumpersLink, PST_Func_BumpersEject, PST_Func_BumpersJump, PST_Func_BumpersCancel;

// surfaces/Ice_G.cpp
HeroFunc PST_Func_SkidWait, PST_Func_SkidRun, PST_Func_SkidJump, PST_Func_SkidDoubleJump;
// surfaces/Glue_G.cpp
HeroFunc PST_Func_StickyWait, PST_Func_StickyRun, PST_Func_StickyJumpTry;
// surfaces/Slide_G.cpp
StateFunc PST_Func_GlisMove, PST_Func_GlisMoveImpact, PST_Func_GlisMoveOnObject, PST_Func_GlisJump;
// surfaces/WallClimb_G.cpp
HeroFunc PST_Func_WallClimbWait, PST_Func_WallClimbMove, PST_Func_WallClimbGetUp, PST_Func_WallClimbGetDown,
    PST_Func_WallClimbLand;

// missions/ControlPanel_G.cpp
HeroFunc PST_Func_ControlPanelWait, PST_Func_ControlPanelStrafLeft, PST_Func_ControlPanelStrafRight,
    PST_Func_ControlPanelActionLeft, PST_Func_ControlPanelActionRight;
// missions/PushLift_G.cpp
HeroFunc PST_Func_PushLiftStart, PST_Func_PushLiftCurrent, PST_Func_PushLiftEnd;
// missions/Held_G.cpp
HeroFunc PST_Func_Semaphore_Init, PST_Func_Semaphore_Core, PST_Func_ShootTarget_Init, PST_Func_FishingWait;

// carry/Lifting_G.cpp
HeroFunc PST_Func_CarryStart, PST_Func_CarryPickUp, PST_Func_CarryEnd, PST_Func_CarryEndBack, PST_Func_CarryEndDrop;
// carry/Carrying_G.cpp
StateFunc PST_Func_CarryWait, PST_Func_CarryWalk;
HeroFunc PST_Func_CarryHide;
// carry/Stick_G.cpp
HeroFunc PST_Func_CarryUseStick;

// holds/Rope_G.cpp
HeroFunc PST_Func_LandRope, PST_Func_LandRopeJumpEnd, PST_Func_LandRopeJump, PST_Func_AggripRope, PST_Func_UpAggripRope,
    PST_Func_WaitRope, PST_Func_UturnRope, PST_Func_WalkRope, PST_Func_JumpRope, PST_Func_FallAggripRope;
// holds/Beam_G.cpp
HeroFunc PST_Func_LandBeamRun, PST_Func_LandBeamRunJumpEnd, PST_Func_LandBeamRunJump, PST_Func_WaitBeamRun,
    PST_Func_WalkBeamRun, PST_Func_JumpBeamRun, PST_Func_UTurnBeamRun;
// holds/Spot_G.cpp
HeroFunc PST_Func_LandPointJump, PST_Func_LandPointJumpJump, PST_Func_LandPointJumpJumpEnd, PST_Func_WaitPointJump,
    PST_Func_JumpPointJump;
// holds/Ledge_G.cpp
HeroFunc PST_Func_Grab, PST_Func_Climb;
// holds/Raft_G.cpp
HeroFunc PST_Func_Raft, PST_Func_Raft_Frappe;
// holds/Pole_G.cpp
HeroFunc PST_Func_PoleGrab, PST_Func_PoleLoop, PST_Func_PoleJump, PST_Func_PoleTurn;
// holds/Ball_G.cpp
HeroFunc PST_Func_LandBall, PST_Func_LandBallEnd, PST_Func_BallWalking;

// enemy/Attacks_G.cpp
StateFunc PST_Func_Notice, PST_Func_NearAttack, PST_Func_AttackSuccess, PST_Func_AttackThrow, PST_Func_AttackBounce,
    PST_Func_AttackCharge, PST_Func_AttackChargeImpact, PST_Func_AttackChargeSlide, PST_Func_AttackThief,
    PST_Func_TapetteAttack;
// enemy/Watching_G.cpp
StateFunc PST_Func_SurprisedByRunner, PST_Func_SurprisedByRunnerTurn, PST_Func_SurprisedByRunnerEnd,
    PST_Func_SurprisedByRunnerCaught, PST_Func_SurprisedByRunnerCaughtEnd, PST_Func_SurpriseThrowingGuard,
    PST_Func_PrepareThrowingGuard, PST_Func_ShootThrowingGuard, PST_Func_TauntThrowingGuard;
// enemy/Hider_G.cpp
StateFunc PST_Func_HideWait, PST_Func_HideRattle, PST_Func_HideAttack, PST_Func_HideAttackEnd, PST_Func_HideDeath,
    PST_Func_HideDeathAnim;

// harm/HeroHit_G.cpp
HeroFunc PST_Func_Impact, PST_Func_ImpactFall, PST_Func_FireRun, PST_Func_ImpactHide, PST_Func_ImpactWater;
// harm/Caught_G.cpp
HeroFunc PST_Func_SeenByHuman, PST_Func_CaughtByHuman, PST_Func_ReleasedByDog;
// harm/Respawn_G.cpp
HeroFunc PST_Func_TeleportFall, PST_Func_Drown, PST_Func_CheckPoint, PST_Func_DeathBlur, PST_Func_DeathEnd;
// harm/EnemyHit_G.cpp
StateFunc PST_Func_ImpactEnemies, PST_Func_ImpactEjectEnemies, PST_Func_Dazed, PST_Func_DeathEnemies;
