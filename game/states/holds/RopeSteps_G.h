/// The steps that the states on ropes and on beams are made of. All but CheckRopeGone need a `CurrentRope`.
#pragma once

#include "ObjRopes_G.h"
#include "States_G.h"

class PlayerMove_G;

/// He falls when he has none, or when its part of the level has gone.
bool CheckRopeGone(PlayerMove_G* c);
/// Where `RopePos` is.
ColRopeInfo_G PlaceOnRope(const PlayerMove_G* c);
/// On top of the rope there.
Vec3f StandingPoint(const PlayerMove_G* c);
void PutPersoOnRope(PlayerMove_G* c);

/// He faces along the rope: the way that he is nearer to, or with `invert` the other.
void OrientMoveOnRope(PlayerMove_G* c, bool invert = false);
/// His body stands on the rope at that angle to its side.
void TiltOnRope(PlayerMove_G* c, f32 lean);
/// One frame of walking; false when the stick is idle. He falls off an open end. Unless the stick points ahead he stays
/// where he is, and `turnState` follows if there is one.
bool MovePlayerOnRope(PlayerMove_G* c, f32 dt, f32 speed, State turnState = State::INVALIDSTATE);

// ---- Parts of states
/// The start of his leap onto it.
void BeginLeap(PlayerMove_G* c, s32 anim);
/// The start of a state in which he moves only with the rope.
void BeginOnRope(PlayerMove_G* c, s32 anim);
/// No ground draws him off it in this frame; false.
bool StayOffGround(PlayerMove_G* c);
/// He lets go and goes on with that state; true.
bool LeaveRope(PlayerMove_G* c, State next);
bool CheckHitOnRope(PlayerMove_G* c);
/// For who waits: `walk` when the stick points ahead, `turn` when it points back by more than `backwards`.
bool CheckStickOnRope(PlayerMove_G* c, State walk, State turn, f32 backwards);
bool IsStickPushed(const PlayerMove_G* c);
/// The ends of the states that walk, and that turn round; both lead to `wait`.
bool WalkOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait);
bool TurnOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait);
