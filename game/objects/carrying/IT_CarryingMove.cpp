/*
 * Moves the thing through its base class, then runs its fuse or glow, its fade and two watches,
 * one for missing ground and one for rest. WatchRest ends a flight, tells the missions and may
 * send the thing back through HideToRespawn. That calls NoColor and PutOut here, and CheckRespawn
 * later calls RespawnColor, so vanishing and returning go back and forth between the thing and
 * this mover. The depth found in one step is judged at the start of the next Update.
 */
#include "IT_CarryingMove.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "Flags_G.h"
#include "IT_Carrying.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "ParkedCollision.h"
#include "Sound_G.h"
#include "Trigo_Z.h"
#include "World_Z.h"
#include <algorithm>

void IT_CarryingMove::Init() {
    ObjectThrow_Z::Init();
    Start();
    // The pulse starts at a random point, so that things side by side don't glow in step. Reset
    // leaves it as it is.
    glow = Pulse_G::AtRandom();
}

void IT_CarryingMove::Reset() {
    ObjectThrow_Z::Reset();
    // A reset can come while the thing is invisible or half faded in, and Start drops the fade
    // that would have made it opaque.
    SetAlpha(1);
    Start();
}

void IT_CarryingMove::Start() {
    inFlight = inAbyss = false;
    restTime = fuseTime = depth = timeOverNothing = 0;
    waterLevel.reset();
    fadeTime = NoFade;
    Deactivate();
}

void IT_CarryingMove::BeginFlight() {
    inFlight = true;
    flightTime = 0;
    // Without this, the first frame of the flight would be measured from an older position.
    lastPosition = GetPos();
}

void IT_CarryingMove::FallIntoAbyss() {
    if (GetCarrier().IsValid()) return;
    // inFlight has to be set too: inAbyss is read in the landing branch of WatchRest, which a
    // thing not in flight doesn't reach.
    inFlight = inAbyss = true;
    GetAgent().Get()->EnableFlag(AgentFlag::KeptBySuspend); // it must also land where the camera doesn't see it
}

void IT_CarryingMove::Light(f32 seconds) {
    fuseTime = seconds;
    // A thing that has rested for a second has deactivated its mover, and the fuse burns down in
    // Update.
    Activate();
}

// ---- A frame

void IT_CarryingMove::Update(f32 dt) {
    constexpr f32 Sunk = 0.5f;
    IT_Carrying* thing = AgentCast<IT_Carrying>(GetAgent().Get());
    if (!thing) return;
    EnableFlag(MoverFlag::Depth);
    if (HasFlag(MoverFlag::DepthFound) && depth > Sunk && !thing->IsAway()) Send(msg_teleport_carried, thing);
    ObjectThrow_Z::Update(dt);

    if (IsLit()) {
        // Keeps the fuse burning out of view, and keeps WatchRest from putting the mover to sleep
        // meanwhile.
        thing->EnableFlag(AgentFlag::KeptBySuspend);
        fuseTime -= dt;
        // Asked again after the subtraction, so the frame in which the time runs out explodes the
        // thing. In the next frame it is no longer lit, so this happens once per fuse.
        if (IsLit())
            thing->ManageBlinkTime(dt);
        else
            thing->Explode();
    } else {
        Glow();
    }
    if (fadeTime > NoFade) FadeIn(*thing, dt);
    WatchFall(*thing, dt);
    WatchRest(*thing, dt);
}

/// Brings it back when there is no ground below, so that it doesn't fall forever.
void IT_CarryingMove::WatchFall(IT_Carrying& thing, f32 dt) {
    constexpr f32 Patience = 2, Reach = 50; // seconds until it vanishes; how many units down it looks for ground
    const World_Z* world = GetWorld();
    const bool falls = speed.y < 0 && !GetCarrier().IsValid() && !thing.IsAway() && !thing.IsHidden();
    const auto hasGround = [&] {
        const ParkedCollision_Z own(GetNode().Get());
        ColLineResult_Z ground;
        return world->GetCollisionLines(Segment_Z::Along(GetPos(), VEC3F_DOWN, Reach), ground, GetBodyMasks());
    };
    // The ray is cast only while the thing falls. One frame with ground within reach, or without
    // falling, sets the time back to 0, so the two seconds must be unbroken.
    timeOverNothing = falls && world && !hasGround() ? timeOverNothing + dt : 0;
    if (timeOverNothing > Patience) thing.HideToRespawn(true, true);
}

void IT_CarryingMove::WatchRest(IT_Carrying& thing, f32 dt) {
    constexpr f32 Resting = 0.01f;                         // units a second
    constexpr f32 LeastFlight = 0.2f, RestBeforeSleep = 1; // seconds
    const Vec3f position = GetPos();
    // Compares the distance since the last frame with a speed: at dt = 0.02, it rests if it moved
    // less than 0.0002 units. The exchange must run in all frames, in flight or not, to keep
    // lastPosition current.
    const bool rests = (position - std::exchange(lastPosition, position)).GetNorm() < Resting * dt;
    if (!inFlight) {
        restTime = rests ? restTime + dt : 0;
        if (restTime > RestBeforeSleep && !thing.HasFlag(AgentFlag::KeptBySuspend)) Deactivate();
        return;
    }
    flightTime += dt;
    // In the first 0.2 seconds, standing still doesn't count as a landing.
    if (flightTime <= LeastFlight || !rests) return;
    Missions().CarryingLanded(thing);
    inFlight = false;
    restTime += dt;
    // The exchange clears inAbyss in either case, so one fall is judged once. The end volumes are
    // looked up only after a fall into an abyss.
    const bool isLost = std::exchange(inAbyss, false) && !LiesInEndVolume();
    if (!thing.IsHidden() && (isLost || LiesOnTrapOrSpring())) thing.HideToRespawn(true, true);
}

bool IT_CarryingMove::LiesInEndVolume() {
    return std::ranges::any_of(GetVolumeMemory(), [](const Node_ZHdl& volume) {
        return AgentOf<EndMissionVolumeAgent_G>(volume.Get()) != nullptr;
    });
}

bool IT_CarryingMove::LiesOnTrapOrSpring() const {
    // Judges by the direct parent of its node. If that is a creature, its command type alone
    // decides, and one without a mover counts as harmless.
    Agent_Z* agent = AgentOf(GetNode().Get()->GetParent());
    if (const Creatures_G* creature = AgentCast<Creatures_G>(agent))
        return creature->GetMover() && creature->GetMover()->GetCommandType() == CommandType::Tapette;
    return agent && agent->IsKind(AgentKind::Springboard);
}

static bool IsSoft(GroundMaterial ground) {
    using enum GroundMaterial;
    return ground == Water || ground == Grass || ground == Dust || ground == GroundMaterial(8) ||
           ground == GroundMaterial(9); // the materials 8 and 9 have no names
}

bool IT_CarryingMove::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) {
    const bool isGround = ObjectThrow_Z::UpdateCollisionLineFlag(hit, position);
    // The sound follows the material that was hit; the answer of the base class is passed on
    // unchanged.
    const bool soft = IsSoft(GroundMaterialOf(hit.Flags));
    if (Agent_Z* thing = GetAgent().Get()) thing->SetSound(soft ? Sound::ThingLandsSoftly : Sound::ThingLands);
    return isGround;
}

// ---- Water

/// Looks for water from just above the thing downwards, so that water high overhead doesn't count. When the thing is
/// under water, the search starts just above the surface.
void IT_CarryingMove::UpdateDepth(SeadZone_Z& zone, const Vec3f& position) {
    // Must come before the base call, whose search starts GetDepthAdd above the thing. With the
    // water at 5 and the thing at 4.2, depth is 0.8 and the search starts at 5.1. The exchange
    // empties waterLevel, so if this step finds no water, the next one gets depth 0.
    depth = Max(std::exchange(waterLevel, {}).value_or(position.y) - position.y, 0.0f);
    ObjectThrow_Z::UpdateDepth(zone, position);
}

f32 IT_CarryingMove::GetDepthAdd() const {
    constexpr f32 Above = 0.1f;
    return depth + Above;
}

// ---- Being seen

void IT_CarryingMove::SetAlpha(f32 alpha) const {
    if (ObjectDatas_Z* look = LookOf(GetNode().Get())) look->SetDfltColorAlpha(alpha);
}

void IT_CarryingMove::Glow() const {
    // Swings between 0.5 and 1 while it is free, and stays at full brightness in a carrier's
    // hands.
    const f32 brightness = GetCarrier().IsValid() ? 1 : 0.75f + 0.25f * O_Sin(glow.GetAngle(GetLocalTime()));
    if (ObjectDatas_Z* look = LookOf(GetNode().Get()))
        look->SetDfltColorNoAlpha({brightness, brightness, brightness, 1});
}

void IT_CarryingMove::NoColor() {
    // A fade still running would raise the opacity again in the next Update.
    fadeTime = NoFade;
    SetAlpha(0);
    if (Agent_Z* thing = GetAgent().Get()) thing->EnableFlag(AgentFlag::KeptBySuspend);
}

void IT_CarryingMove::RespawnColor() {
    fadeTime = 1;
    // Otherwise its next landing, at its start, would count as lost in the abyss and send it away
    // again.
    inAbyss = false;
    depth = 0; // the old depth is that of the place where it sank
    waterLevel.reset();
    Activate();
}

void IT_CarryingMove::FadeIn(IT_Carrying& thing, f32 dt) {
    // fadeTime runs from 1 down, so 0.25 seconds left give an opacity of 0.75. The frame after the
    // time is up still comes through here: at -0.02, Min cuts 1.02 to 1, and then the fade ends.
    SetAlpha(Min(1 - fadeTime, 1.0f));
    if (fadeTime > 0) {
        fadeTime -= dt;
        return;
    }
    fadeTime = NoFade;
    thing.DisableFlag(AgentFlag::KeptBySuspend);
}
