/*
 * Makes a ball that is a rigid body and rolls ahead of the player. The agent only creates the
 * mover and remembers where to put the ball back. The mover adds the player's push to weight and
 * friction whenever its forces are gathered.
 */
#include "IT_BALL.h"
#include "PlayerQueries_G.h"
#include "Vectors_G.h"

void IT_BALL::Init() {
    IT_DYNBASE_G::Init();
    NewObjectMove("IT_BallMove_G");
}

void IT_BALL::RegisterWithGame(const Game_ZHdl& newGame) {
    IT_DYNBASE_G::RegisterWithGame(newGame);
    instances.Add(this);
    if (const Node_Z* own = GetNode().Get()) RespawnPos = own->GetWorldTranslation();
}

void IT_BALL::Teleport() {
    if (PhysicObj_G* body = GetBody()) body->ResetAndSetPos(RespawnPos);
}

void IT_BallMove_G::SetBallDefaults() {
    Density = 500;
    AlwaysInView = NeverSleep = true;
    NearAwakeDistance = 5;
    ContactCoefs = {};
    EnableFlag(MoverFlag::Volumes);
}

void IT_BallMove_G::Init() {
    PhysicObj_G::Init();
    SetBallDefaults();
}

void IT_BallMove_G::Reset() {
    PhysicObj_G::Reset();
    SetBallDefaults();
}

void IT_BallMove_G::GetForces() {
    AddWeight();
    Damping();
    AirFriction(0.2f * Mass, 0.002f * Mass);

    // A spring pushes the ball away from a point behind the player, so that it rolls ahead of him.
    constexpr f32 Behind = 0.2f, Length = 0.3f, Stiffness = 200;
    Vec3f player, front;
    if (!GetPlayerPos(player) || !GetPlayerFront(front)) return;
    const Vec3f away = State.Pos - (player - front * Behind);
    const f32 squeezed = Length - away.GetNorm();
    // The mass cancels out in the acceleration. At 0.1 from the point behind the player,
    // `squeezed` is 0.2, which gives 0.2 * 200 = 40 units a second, per second.
    if (squeezed > 0) Forces.Force += Unit(away) * (Mass * squeezed * Stiffness);
}

void IT_BallMove_G::AfterUpdate(f32 dt) { LeaveCollisions(); }
