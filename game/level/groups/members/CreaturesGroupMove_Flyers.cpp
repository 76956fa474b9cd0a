// Flyers wander, and then take a rest. While somebody is in their zone, they may buzz around the player instead.
#include "CreaturesGroupMove_G.h"
#include "HoveringGroupTriggerZone_G.h"
#include "Random_Z.h"

static constexpr f32 LongestCourse = 1; // seconds after which a wandering or hovering flyer chooses a new destination

// The factor stretches only the usual time, not the spread: usual 4, spread 1 and factor 3 give 11
// to 13 seconds.
static f32 Draw(const HoveringGroupTriggerZone_G::Duration& time, f32 factor = 1) {
    return factor * time.usual + (2 * Random() - 1) * time.spread;
}

void CreaturesGroupMove_G::BeginHovering() {
    Begin(&CreaturesGroupMove_G::HoveringUpdate, &CreaturesGroupMove_G::SpaceSpeedUdate, Small);
    // The only place that restores full pace; waking from a perch doesn't.
    pace = 1;
    PlayAnim(Anim::MemberMove);
    SetWanderingState();
}

void CreaturesGroupMove_G::SetWanderingState() {
    SetState(MemberState::Wandering);
    destination = PosInVolume();
    duration = Draw(ZoneAs<HoveringGroupTriggerZone_G>().wandering);
}

void CreaturesGroupMove_G::SetHoveringState() {
    constexpr f32 TimesAsLong = 3;
    SetState(MemberState::Hovering);
    duration = Draw(ZoneAs<HoveringGroupTriggerZone_G>().wandering, TimesAsLong);
    destination = PosNearPlayer();
}

// Sets no duration, because this state ends on arrival and not by time.
void CreaturesGroupMove_G::SetToPerchState() {
    SetState(MemberState::ToPerch);
    destination = GetZone()->GetDestination();
}

void CreaturesGroupMove_G::HoveringUpdate(const Step& step) {
    stateTime += step.dt;
    courseTime += step.dt;
    if (TestState(MemberState::Wandering)) return Wander(step);
    if (TestState(MemberState::Hovering)) return Hover(step);
    if (TestState(MemberState::ToPerch)) return FlyToPerch(step);

    // Only a perched flyer gets here. Its behaviour runs on although it stands still, which is how
    // its rest can end.
    Stay(step);
    if (stateTime <= duration) return;
    // Undoes DeactivateObject; otherwise Update would keep the speed at zero, since
    // SetWanderingState doesn't touch this flag.
    moves = true;
    PlayAnim(Anim::MemberMove);
    SetWanderingState();
}

void CreaturesGroupMove_G::Flutter(const Step& step) {
    MovingUpdateLookDest(step);
    SetAnimSpeed();
}

void CreaturesGroupMove_G::Wander(const Step& step) {
    constexpr f32 NearEnough = 0.5f, Curiosity = 0.7f;
    Flutter(step);
    if (stateTime > duration) {
        // With somebody in the zone, 7 of 10 flyers on average go to hover and the rest go to
        // perch. In an empty zone they all go to perch.
        GetZone()->GetInside().HasAnybody() && Random() < Curiosity ? SetHoveringState() : SetToPerchState();
    } else if (DistanceToGo(step) < NearEnough || courseTime > LongestCourse) {
        destination = PosInVolume();
        courseTime = 0;
    }
}

void CreaturesGroupMove_G::Hover(const Step& step) {
    constexpr f32 NearEnough = 0.2f;
    Flutter(step);
    // Hovering stops at once when the zone empties, even if time is left.
    if (stateTime > duration || !GetZone()->GetInside().HasAnybody()) {
        SetWanderingState();
    } else if (DistanceToGo(step) < NearEnough || courseTime > LongestCourse) {
        destination = PosNearPlayer();
        courseTime = 0;
    }
}

/// Flies to the perch and lands. The flyer slows down for this, and keeps its low speed afterwards.
void CreaturesGroupMove_G::FlyToPerch(const Step& step) {
    constexpr f32 BrakingWay = 0.15f, LandingSpeed = 0.1f, BrakingRate = 1.5f, There = 0.03f;
    Flutter(step);
    const f32 distance = DistanceToGo(step);
    // Braking keeps the flyer from jumping over the landing radius of 0.03: in a frame of 0.1
    // seconds it covers 0.1 units at pace 1, but only 0.01 at pace 0.1.
    if (distance < BrakingWay) pace = FastSmooth(pace, LandingSpeed, BrakingRate, step.dt);
    if (distance >= There) return;
    SetState(MemberState::Perched);
    PlayAnim(Anim::MemberStill);
    DeactivateObject();
    // The rest is timed from the SetState above, which set stateTime to 0.
    duration = Draw(ZoneAs<HoveringGroupTriggerZone_G>().perched);
}
