/// What the states on ropes and on beams share. All but CheckRopeGone need a `CurrentRope`.
#pragma once

#include "ObjRopes_G.h"
#include "States_G.h"

class PlayerMove_G;

/// Lets the hero fall when he has no rope, or when its part of the level has gone.
bool CheckRopeGone(PlayerMove_G* c);
/// The hero's place on the rope, by `RopePos`.
ColRopeInfo_G PlaceOnRope(const PlayerMove_G* c);
/// The point on top of the rope at that place.
Vec3f StandingPoint(const PlayerMove_G* c);
void PutPersoOnRope(PlayerMove_G* c);

/// Turns the hero along the rope: the way that is nearer to where he faces, or with `invert` the other way.
void OrientMoveOnRope(PlayerMove_G* c, bool invert = false);
/// Tilts the hero to the side of the rope by the angle `lean`.
void TiltOnRope(PlayerMove_G* c, f32 lean);
/// Moves the hero along the rope for one frame; false when the stick isn't pushed. At an open end he falls off. When
/// the stick doesn't point ahead, he stays where he is and `turnState` follows, if there is one.
bool MovePlayerOnRope(PlayerMove_G* c, f32 dt, f32 speed, State turnState = State::INVALIDSTATE);

// ---- Parts of states
/// Starts the hero's leap onto the rope.
void BeginLeap(PlayerMove_G* c, s32 anim);
/// Starts a state in which the hero moves only with the rope.
void BeginOnRope(PlayerMove_G* c, s32 anim);
/// Ignores the ground in this frame, so that it doesn't pull the hero off the rope. Always false.
bool StayOffGround(PlayerMove_G* c);
/// Lets go of the rope and asks for that state. Always true.
bool LeaveRope(PlayerMove_G* c, State next);
bool CheckHitOnRope(PlayerMove_G* c);
/// For states that wait. Asks for `walk` when the stick points ahead, and for `turn` when it points back by more than
/// `backwards`.
bool CheckStickOnRope(PlayerMove_G* c, State walk, State turn, f32 backwards);
bool IsStickPushed(const PlayerMove_G* c);
/// The last steps of states that walk and of states that turn round. Both lead to `wait`.
bool WalkOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait);
bool TurnOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait);
