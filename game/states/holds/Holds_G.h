/// The tests by which a jump takes hold of a pole or lands on a ball. Ropes, beams and spots are caught by the mover.
#pragma once

#include "NumberTypes.h"

class CreaturesMove_G;
class PlayerMove_G;
struct PCommand_Z;

/// Whether the button was pressed in this state, less than `window` seconds ago, and his hands are near a pole. That
/// is his `CurrentRope` then.
bool PST_TOOLS_CanGrabPole(PlayerMove_G* c, PCommand_Z& command, f32 window);
/// The ball that takes him is his `RiddenBall` then.
bool PST_DoesLandBall(CreaturesMove_G* c, PCommand_Z& command);
/// In eighths of a turn from where he faces to where his ball rolls: 0 to 8, or -1 when it hardly moves.
s32 PST_TOOLS_GetBallAnimation(const PlayerMove_G* player);
