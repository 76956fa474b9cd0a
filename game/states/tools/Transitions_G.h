/// Changes of state that many states share. Each `Check` function asks for the next state and answers true if its
/// condition holds. Otherwise it answers false. A state calls those that it needs, the most urgent first:
///
///     if (CheckCarry(c, command) || CheckHits(c) || CheckJump(c, command)) return true;
#pragma once

#include "States_G.h"

class CreaturesMove_G;
struct PCommand_Z;

// ---- What the pad asks for
bool PST_DoesJump(const CreaturesMove_G* c, const PCommand_Z& command);
/// Whether the hero can dash, his hands are free, Button::Dash is held and the stick is pushed almost all the way.
bool PST_DoesDash(const CreaturesMove_G* c, const PCommand_Z& command);
bool PST_TOOLS_DoesPunch(const CreaturesMove_G* c, const PCommand_Z& command);
bool PST_DoesSmelloSearch(const CreaturesMove_G* c, const PCommand_Z& command);

bool CheckJump(CreaturesMove_G* c, const PCommand_Z& command);
bool CheckDash(CreaturesMove_G* c, const PCommand_Z& command);
bool CheckPunch(CreaturesMove_G* c, const PCommand_Z& command);
bool CheckSearch(CreaturesMove_G* c, const PCommand_Z& command);
bool CheckCarry(CreaturesMove_G* c, PCommand_Z& command);
bool CheckWallClimb(CreaturesMove_G* c, PCommand_Z& command);

// ---- Hits
bool CheckPlayerHit(CreaturesMove_G* c);
bool CheckHiddenHit(CreaturesMove_G* c, State next = State::IMPACTHIDE);
bool CheckEnemyHit(CreaturesMove_G* c);
/// Checks for all hits: CheckPlayerHit, CheckHiddenHit and CheckEnemyHit.
bool CheckHits(CreaturesMove_G* c);
bool CheckHitsWithoutHide(CreaturesMove_G* c);
/// Call this when a creature lands. A hero who has dropped too far is hurt.
bool CheckHardLanding(CreaturesMove_G* c);

// ---- Enemies
/// Checks whether an enemy notices the hero. One that has lost him goes back to its patrol, unless it carries
/// something.
bool CheckNotice(CreaturesMove_G* c, f32 dt);
bool CheckAttacks(CreaturesMove_G* c);
/// Checks whether an enemy notices the hero, has lost him or attacks him.
bool CheckEnemy(CreaturesMove_G* c, f32 dt);

// ---- The ground
/// Whether the hero stands on somebody or something that pushes him off.
bool PST_TOOLS_IsRepulsed(const CreaturesMove_G* c);
/// Whether the hero is about to step over an edge by mistake.
bool PST_TOOLS_NearFalling(CreaturesMove_G* c, const PCommand_Z& command);

bool CheckRepulsed(CreaturesMove_G* c);
bool CheckEdge(CreaturesMove_G* c, const PCommand_Z& command);
/// Asks for FALL once the creature drops fast enough.
bool CheckFall(CreaturesMove_G* c);
/// Asks for FALL as soon as there is no ground under the creature's feet.
bool CheckLostGround(CreaturesMove_G* c);
bool CheckSlide(CreaturesMove_G* c);
bool CheckSlideObject(CreaturesMove_G* c);
/// Checks for slides, ice and glue. `onFoot`: a slide counts only if the creature touched the ground in the last frame.
bool CheckSurfaces(CreaturesMove_G* c, bool onFoot = true);

// ---- Others
/// For a state that isn't made for this kind of creature: sends the creature back to WAIT.
bool BackToWait(CreaturesMove_G* c);
/// Asks for `next` once `StateDuration` is over.
bool CheckTimeUp(CreaturesMove_G* c, State next = State::WAIT);
