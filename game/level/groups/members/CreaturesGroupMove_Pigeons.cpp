// Pigeons eat on their perch while no player is near, and wait at their refuge while one is.
#include "CreaturesGroupMove_G.h"
#include "PigeonGroupTriggerZone_G.h"

static constexpr f32 FlightSpeed = 2.66f;

void CreaturesGroupMove_G::BeginPigeon() {
    Begin(&CreaturesGroupMove_G::PigeonUpdate, &CreaturesGroupMove_G::DirSpeedUdate, Large);
    pace = FlightSpeed;
    SetEatingState(false);
}

void CreaturesGroupMove_G::SetEatingState(bool atRefuge) {
    constexpr Range PeckSpeed{0.75f, 0.5f};
    SetState(atRefuge ? MemberState::AtRefuge : MemberState::Eating);
    destination = VEC3F_NULL;
    PlayAnim(Anim::PigeonLand, Anim::Idle);
    SetPlaySpeed(PeckSpeed.Draw());
    DeactivateObject();
}

void CreaturesGroupMove_G::SetFleeingState(bool toRefuge) {
    const auto& flock = ZoneAs<PigeonGroupTriggerZone_G>();
    PlayAnim(Anim::PigeonTakeOff, Anim::MemberMove);
    SetState(toRefuge ? MemberState::ToRefuge : MemberState::FlyingBack);
    destination = toRefuge ? flock.GetRefuge(memberIndex) : flock.GetPerch(memberIndex);
    moves = true;
}

void CreaturesGroupMove_G::PigeonUpdate(const Step& step) {
    const bool resting = TestState(MemberState::Eating) || TestState(MemberState::AtRefuge);
    resting ? Stay(step) : PigeonFly(step);

    // A pigeon that flees always flies all the way to its refuge.
    const bool disturbed = GetZone()->IsPlayerIn();
    const bool flees = disturbed && (TestState(MemberState::Eating) || TestState(MemberState::FlyingBack));
    const bool returns = !disturbed && resting && TestState(MemberState::AtRefuge);
    if (flees || returns) SetFleeingState(flees);
}

void CreaturesGroupMove_G::PigeonFly(const Step& step) {
    constexpr f32 TakeOffTime = 0.5f, TakeOffSpeed = 0.7f, There = 0.05f;
    // Don't let a long frame take the pigeon past its destination: it could then fly back and forth for ever.
    const bool overshoots = (step.to - step.from).GetNorm2() > (destination - step.from).GetNorm2();
    const Step flown = {step.from, overshoots ? destination : step.to, step.dt};
    MovingUpdate(flown);
    SetAnimSpeed();
    courseTime += step.dt;
    pace = courseTime < TakeOffTime ? TakeOffSpeed : FlightSpeed;
    if (DistanceToGo(flown) < There) SetEatingState(TestState(MemberState::ToRefuge));
}
