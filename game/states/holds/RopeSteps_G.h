/// Functions that the states on ropes and on beams share. Most of them need a `CurrentRope`, so call CheckRopeGone
/// first.
#pragma once

#include "ObjRopes_G.h"
#include "States_G.h"

class PlayerMove_G;

/// Lets the hero fall if he has no rope any more. True if so.
bool CheckRopeGone(PlayerMove_G* c);
/// The hero's place on the rope, as `RopePos` says.
ColRopeInfo_G PlaceOnRope(const PlayerMove_G* c);
/// The point on top of the rope at the hero's place.
Vec3f StandingPoint(const PlayerMove_G* c);
void PutPersoOnRope(PlayerMove_G* c);

/// Turns the hero along the rope. Of the rope's two directions, he takes the one that is closer to where he faces, or
/// with `invert` the other one.
void OrientMoveOnRope(PlayerMove_G* c, bool invert = false);
/// Tilts the hero to the side of the rope by the angle `lean`.
void TiltOnRope(PlayerMove_G* c, f32 lean);
/// Moves the hero along the rope for one frame; false when the stick isn't pushed. At an open end he falls off. When
/// the stick doesn't point ahead, he stays where he is, and this asks for `turnState` if there is one.
bool MovePlayerOnRope(PlayerMove_G* c, f32 dt, f32 speed, State turnState = State::INVALIDSTATE);

// ---- Parts of states
/// Starts the hero's leap onto the rope.
void BeginLeap(PlayerMove_G* c, s32 anim);
/// Starts a state on the rope with this animation, and sets the hero's speed to 0: the state places him itself.
void BeginOnRope(PlayerMove_G* c, s32 anim);
/// Makes the hero ignore the ground, which would pull him off the rope. Always false, so that a state can return it.
bool StayOffGround(PlayerMove_G* c);
/// Lets go of the rope and asks for that state. Always true, so that a state can return it.
bool LeaveRope(PlayerMove_G* c, State next);
bool CheckHitOnRope(PlayerMove_G* c);
/// For states in which the hero waits. Asks for `walk` when the stick points ahead, and for `turn` when it points back.
/// `backwards`: how far back the stick must be pushed, from 0 to 1.
bool CheckStickOnRope(PlayerMove_G* c, State walk, State turn, f32 backwards);
bool IsStickPushed(const PlayerMove_G* c);
/// These two move the hero while he walks or turns round. Both ask for `wait` when he has finished.
bool WalkOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait);
bool TurnOnRope(PlayerMove_G* c, f32 dt, f32 speed, State wait);
