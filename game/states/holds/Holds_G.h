/// How the hero catches a pole or lands on a ball. For ropes, beams and the points named POINT_JUMP, see
/// PlayerMove_G::CatchHolds.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
class PlayerMove_G;
struct PCommand_Z;

/// Whether the hero catches a pole near his hands. For this, Button::Context must have been pressed in this state, less
/// than `window` seconds ago. The pole becomes his `CurrentRope`.
bool PST_TOOLS_CanGrabPole(PlayerMove_G* c, PCommand_Z& command, f32 window);
/// Whether the hero lands on a ball. That ball becomes his `RiddenBall`.
bool PST_DoesLandBall(CreaturesMove_G* c, PCommand_Z& command);
/// The angle between the direction in which the hero faces and that in which his ball rolls, in eighths of a turn: 0 to
/// 8, where 8 means the same as 0. Answers -1 when the ball hardly moves.
s32 PST_TOOLS_GetBallAnimation(const PlayerMove_G* player);
