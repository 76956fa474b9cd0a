// Before the step: what the engine is to do for the creature, and where its ground is. During the step: what the
// creature hits.
#include "AnimTools_G.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "Flags_G.h"
#include "LevelAgent_G.h"
#include "LightVolumeAgent_G.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"
#include "ScriptExternals_G.h"
#include "States_G.h"
#include "World_Z.h"

/// What the engine looks for below the creature.
constexpr u64 Checks = MoverFlag::Shadow | MoverFlag::GroundKind | MoverFlag::Depth;

/// Prepares the step. False when the creature's state can't run, because there is nothing to stand on.
bool CreaturesMove_G::UpdateMovingObjectParams(f32 dt) {
    const f32 timeOverNothing = std::exchange(TimeOverNothing, 0.0f);
    RightGravity(dt);
    Agent->LinkedObjectScale = 1;
    EnableFlag(MoverFlag::Volumes | MoverFlag::PushesBones);
    Node->EnableFlag(NodeFlag::CastsShadow);
    if (CurrentState == State::INACTIVE || GetCommandType() == CommandType::ChaseOnSpline) {
        DisableFlag(AllWork);
        return true;
    }
    ChooseCollision();

    // A creature that is held doesn't collide in this frame, and needs no ground.
    if (std::exchange(HeldThisFrame, false)) {
        DisableFlag(MoverFlag::Hits);
        EnableFlag(Checks | MoverFlag::NoGroundLink);
        HeightAboveGround = 0;
        PrevMoveFlags = 0;
        ComputeEffectiveSpeed(dt);
        return true;
    }
    DisableFlag(MoverFlag::NoGroundLink);
    if (IsResting(dt)) {
        DisableFlag(AllWork);
        ComputeEffectiveSpeed(dt);
        return true;
    }

    // Look for ground. If there is none, the creature hangs in the air, so that it doesn't fall forever.
    UpdateLOD();
    ProbeGround();
    if (!GroundFound && !IsOverWater()) {
        // During a cutscene, the ground may be hidden for a moment.
        if (!LevelAgent().PlayerInteractionsFreezed()) TimeOverNothing = timeOverNothing + dt;
        SetTotalSpeed(VEC3F_NULL);
        GroundFlags = PrevGroundFlags = 0;
        GroundUnderFeet = false;
        DisableFlag(Checks | MoverFlag::Hits);
        return IsInState(SP_NOGROUNDNEEDED);
    }

    // An enemy that walks on over nothing only notices it in every second frame. In between, keep the time.
    if (MovesSimply() && GroundFlags == 0) TimeOverNothing = timeOverNothing;
    ComputeEffectiveSpeed(dt);
    AlignNormal = GroundNormal = groundNormal;
    ChooseChecks(dt);
    UpdateAirTime(dt);
    // A creature that has risen above the surface of the last water that it was in is no longer under water. Correct
    // its depth here, because a step that finds no water may keep the old depth.
    if (Position.y > DepthOrigin) DepthValue = Min(DepthValue, 0.0f);
    const bool onWater = GroundMaterialOf(GroundFlags) == GroundMaterial::Water;
    if (onWater) AlignNormal = GroundNormal = groundNormal = VEC3F_UP;
    HeightAboveGround = onWater ? 0 : GroundDist;
    return true;
}

void CreaturesMove_G::RightGravity(f32 dt) {
    constexpr f32 Rate = 0.1f, Straight = 0.001f;
    if (!MovingObjectFlag) return;
    const Vec3f off = VEC3F_DOWN - down;
    MovingObjectFlag = off.GetNorm() >= Max(Straight, Rate * dt);
    down = MovingObjectFlag ? down + off * (Rate * dt) : VEC3F_DOWN;
    down.Normalize();
}

/// Chooses whether others collide with it, and what it collides with.
void CreaturesMove_G::ChooseCollision() {
    const State state = CurrentState;
    if (state != State::HIDEATTACK && state != State::DEATHENEMIES && !IsOnBall()) Node->EnableFlag(NodeFlag::Collides);

    const CommandType order = GetCommandType();
    const bool staysPut = order == CommandType::StayAttack || order == CommandType::DontMove;
    const bool hiding = state == State::HIDEWAIT || state == State::HIDERATTLE || state == State::HIDEATTACK ||
                        state == State::HIDEDEATH;
    if (HasEvent(CreatureEvent::NoDecor)) {
        DisableFlag(MoverFlag::Hits);
        EnableFlag(MoverFlag::HitsThings);
    } else if (state == State::IMPACTEJECTENEMIES) {
        EnableFlag(MoverFlag::Hits);
    } else if (staysPut || hiding || state == State::DEATHENEMIES || state == State::CAUGHTBYHUMAN ||
               IsInState(SP_CONTROLPANEL)) {
        DisableFlag(MoverFlag::Hits);
    } else if (!IsWallClimbing() && !IsInState(SP_ROPE)) { // on a wall or a rope, MoverFlag::Hits stays as it is
        EnableFlag(MoverFlag::Hits);
    }
}

/// Whether to skip the collision checks in this frame. A creature that has stood still for a second only makes them
/// twice a second. This doesn't apply to players.
bool CreaturesMove_G::IsResting(f32 dt) {
    constexpr f32 Still = 0.1f, RestsAfter = 1, Period = 0.5f;
    const bool still = MovesSimply() && GroundFound && SmoothSpeedNorm < Still && speed.GetNorm() < Still;
    StillTime = still ? StillTime + dt : 0;
    if (StillTime <= RestsAfter + Period) return StillTime >= RestsAfter;
    StillTime = RestsAfter;
    return false;
}

void CreaturesMove_G::ProbeGround() {
    constexpr f32 Reach = 50;
    // Offsets of the lines that look for ground: a single line may slip through a crack.
    constexpr Vec3f Tries[] = {{0, 0, 0}, {0.05f, 0, 0}, {0, 0, 0.05f}};
    if (IsOnGround() || !HasFlag(MoverFlag::HitsWorld)) {
        GroundFound = true;
        GroundDist = 0;
        return;
    }
    const f32 height = Agent->GetPersoHeight();
    for (const Vec3f& aside : Tries) {
        ColLineResult_Z ground;
        GroundFound =
            GetCollisionLinesGround(Segment_Z::Along(Position + aside + VEC3F_UP * height, VEC3F_DOWN, Reach), &ground);
        if (!GroundFound) continue;
        GroundDist = ground.Dist - height;
        if (!KeepGroundNormal) groundNormal = Vec3f(ground.Normal);
        return;
    }
}

/// Whether it is above water, where it needs no ground. GroundFlags alone can't tell: in the air, they are still those
/// of its last ground.
bool CreaturesMove_G::IsOverWater() const {
    constexpr f32 Depth = 4;
    const World_Z* world = GetWorld();
    const Vec3f breast = Position + VEC3F_UP * Agent->GetPersoHeight();
    ColLineResult_Z surface;
    return GroundMaterialOf(GroundFlags) == GroundMaterial::Water && world &&
           world->GetCollisionLines(Segment_Z::Along(breast, VEC3F_DOWN, Depth), surface, LiquidQuery);
}

/// Chooses when to check for its shadow, mirrors and water: in every frame when it is near. When it isn't, some of
/// these checks are rarer, or left out.
void CreaturesMove_G::ChooseChecks(f32 dt) {
    constexpr f32 Period = 0.5f;
    const auto checkWhenDue = [&](u64 check, f32& timer) {
        timer -= dt;
        timer <= 0 ? EnableFlag(check) : DisableFlag(check);
        if (timer <= 0) timer = Period;
    };

    if (LodNear == Near || HasFlag(MoverFlag::HitsWorld)) {
        PrevGroundFlags = GroundFlags;
        PrevMoveFlags = GetFlag() & MoverFlag::PerStep;
        PrevGroundNormal = GroundNormal;
    } else {
        RecallGround();
    }

    EnableFlag(Checks);
    if (LodNear == Near) return;
    if (HasFlag(MoverFlag::DepthFound))
        DepthCheckTimer = 0;
    else
        checkWhenDue(MoverFlag::Depth, DepthCheckTimer);
    if (NoEffects) {
        DisableFlag(MoverFlag::Shadow);
        checkWhenDue(MoverFlag::GroundKind, VolumeCheckTimer);
    }
}

/// For a frame without collision: restores the ground from the last frame with collision.
void CreaturesMove_G::RecallGround() {
    GroundFlags = PrevGroundFlags;
    EnableFlag(PrevMoveFlags);
    GroundNormal = PrevGroundNormal;
}

void CreaturesMove_G::UpdateAirTime(f32 dt) {
    constexpr f32 Touching = 0.25f, FallsAfter = 0.5f, Hanging = 0.5f, StandsAfter = 1;
    AirTime = (GroundDist < Touching && IsOnGround()) || HasEvent(CreatureEvent::NoDecor) ? 0 : AirTime + dt;
    GroundUnderFeet = AirTime <= FallsAfter;

    // A creature that is caught on an edge counts as standing after a while.
    if (CurrentState != State::WAIT && CurrentState != State::WALK && CurrentState != State::RUN &&
        CurrentState != State::FALL)
        return;
    EdgeStuckTime = !GroundUnderFeet && Abs(VerySmoothEffectiveSpeed.y) < Hanging ? EdgeStuckTime + dt : 0;
    if (EdgeStuckTime > StandsAfter) GroundUnderFeet = true;
}

// ---- What the step hits

bool CreaturesMove_G::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) {
    LodMove_Z::UpdateCollisionLineFlag(hit, position);
    GroundNode = hit.Node ? Node_ZHdl(hit.Node->GetHandle()) : Node_ZHdl();
    GroundFlags = hit.Flags;
    if (LandAnim != Anim::None && !(hit.Flags & PrimitiveFlag::Liquid) && UpdateFastPtrs())
        PST_TOOLS_SwitchAnimSmoothNoLag(this, std::exchange(LandAnim, Anim::None), LandingBlend);
    return true;
}

bool CreaturesMove_G::UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position) {
    constexpr f32 DashesOver = 0.07f, Steep = 0.5f;
    LodMove_Z::UpdateCollisionSphereFlag(contact, position);
    const bool wall = CurrentState == State::DASH ? GroundKindOf(contact.Flags) != GroundKind::NoDashBump &&
                                                        contact.Point.y > Position.y + DashesOver
                                                  : Abs(contact.Normal * down) < Steep;
    if (wall && !WallHitThisFrame && EffectiveSpeed * contact.Normal < 0) {
        WallHitThisFrame = true;
        LastWallNormal = contact.Normal;
    }
    return true;
}

/// Updates the creature's shadow and its light. The light is that of the light volume that it is in, not that of the
/// ground below it.
void CreaturesMove_G::UpdateShadow(SeadZone_Z& zone, const ColLineResult_Z& ground, f32 dt) {
    constexpr f32 FullBlendTime = 1000;
    if (std::exchange(LightVolumeDirty, false)) {
        DisableFlag(MoverFlag::GroundLight);
        // Use the sphere that notices volumes, if there is one. A smaller one may not reach the noticed volume yet.
        Sphere_Z reach;
        LightVolume = GetWorld() && (GetSphere(reach, ReachSphere) || GetSphere(reach, BodySphere))
                          ? LightVolumeAgent_G::GetSmallestLightVolume(*GetWorld(), zone, reach)
                          : Agent_ZHdl();
    }
    if (const Agent_Z* volume = LightVolume.Get(); volume && Node)
        EXT_SetVolumeLight(*Node, *volume, std::exchange(LightVolumeSnap, false) ? FullBlendTime : dt);
    LodMove_Z::UpdateShadow(zone, ground, dt);
}

// ---- Asking the world

void CreaturesMove_G::CollisionOff() {
    DisableCollision(1);
    CollisionActive = false;
}

void CreaturesMove_G::CollisionOn() {
    if (const World_Z* world = GetWorld()) {
        WorldZone_Z zone(*world);
        RestoreCollision(zone);
    }
    CollisionActive = true;
}

bool CreaturesMove_G::CastLine(const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks) {
    World_Z* world = GetWorld();
    if (!world) return false;
    WorldZone_Z zone(*world);
    DisableCollision(1);
    const bool hit = world->GetCollisionLines(zone, segment, result, masks);
    RestoreCollision(zone);
    return hit;
}

constexpr ColMasks Scenery = {ColKind::Patches | ColKind::Walls | ColKind::Mesh | PrimitiveFlag::Solid, 0};

bool CreaturesMove_G::GetCollisionLinesGround(const Segment_Z& segment, ColLineResult_Z* result) {
    ColLineResult_Z unused;
    return CastLine(segment, result ? *result : unused, Scenery.With(ColKind::Lod | ColKind::MergeContacts));
}

bool CreaturesMove_G::DoesPositionCollide(const Vec3f& position, ColSphereResults& contacts) {
    const World_Z* world = GetWorld();
    Sphere_Z body;
    if (!world || !GetSphere(body, BodySphere)) return false;
    body.Centre += position - GetPos();
    const ParkedCollision_Z parked(GetNode().Get());
    return world->GetCollisionSphere(body, contacts, Scenery.With(ColKind::LodBoxes));
}
