/// The ways out that states share. Each `Check` asks for the state that follows and answers true, or does nothing; a
/// state lists those that it has in the order in which they count:
///
///     if (CheckCarry(c, command) || CheckHits(c) || CheckJump(c, command)) return true;
#pragma once

#include "States_G.h"

class CreaturesMove_G;
struct PCommand_Z;

// ---- What the pad asks for
bool PST_DoesJump(const CreaturesMove_G* c, const PCommand_Z& command);
/// The button and a full stick, with free hands.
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
/// Those three.
bool CheckHits(CreaturesMove_G* c);
bool CheckHitsWithoutHide(CreaturesMove_G* c);
/// For a creature that has landed.
bool CheckHardLanding(CreaturesMove_G* c);

// ---- Enemies
/// One that has lost what it was after begins its orders anew.
bool CheckNotice(CreaturesMove_G* c, f32 dt);
bool CheckAttacks(CreaturesMove_G* c);
/// Those two.
bool CheckEnemy(CreaturesMove_G* c, f32 dt);

// ---- The ground
/// Whether a player stands on somebody or something that pushes him off.
bool PST_TOOLS_IsRepulsed(const CreaturesMove_G* c);
/// Whether a player is about to step over an edge without meaning to.
bool PST_TOOLS_NearFalling(CreaturesMove_G* c, const PCommand_Z& command);

bool CheckRepulsed(CreaturesMove_G* c);
bool CheckEdge(CreaturesMove_G* c, const PCommand_Z& command);
/// Once it drops fast enough to count.
bool CheckFall(CreaturesMove_G* c);
/// As soon as the ground is gone.
bool CheckLostGround(CreaturesMove_G* c);
bool CheckSlide(CreaturesMove_G* c);
bool CheckSlideObject(CreaturesMove_G* c);
/// Slides, ice and glue. On foot a slide counts only when the last step met ground.
bool CheckSurfaces(CreaturesMove_G* c, bool onFoot = true);

// ---- Others
/// All that a state does for a creature of a kind that it isn't made for.
bool BackToWait(CreaturesMove_G* c);
/// Once `StateDuration` is over.
bool CheckTimeUp(CreaturesMove_G* c, State next = State::WAIT);
