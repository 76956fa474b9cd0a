/*
 * Places a character in the world and keeps its vehicle, its load and its shadow in step with it.
 * While it rides, a new position goes to the vehicle first, and the character is then put on the
 * saddle, or at the vehicle's origin if there is none. At the end of a step, Place first lets
 * PlaceIfDriven deal with a character that doesn't choose its heading, and otherwise turns it
 * towards the point that the step faces. DisableCollision and RestoreCollision treat the vehicle
 * like the character's own body, so the vehicle must stay the same between the two calls.
 */
#include "LodMove_Z.h"
#include "Lod_Z.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"
#include "Skel_Z.h"
#include "Trigo_Z.h"
#include "World_Z.h"

// ---- Lifecycle

void LodMove_Z::SetDefaults() {
    // Init and Reset call this after the base class has done its part, so these values have the
    // last word.
    EnableFlag(MoverFlag::Character | MoverFlag::ChecksLedge | MoverFlag::SecondSphere | MoverFlag::LoadCollides);
    stickDistance = UsualStickDistance;
    pending = cameraLook = cameraPosition = seat = climb = VEC3F_NULL;
    oppositeTriggerKept = pointTriggerKept = true;
    cameraNode = {};
    down = VEC3F_DOWN;
}

void LodMove_Z::Init() {
    ObjectThrow_Z::Init();
    SetDefaults();
}

void LodMove_Z::Reset() {
    SetCarrying({});
    SetVehicule({});
    ObjectThrow_Z::Reset();
    SetDefaults();
}

// ---- Its place

/// The bone that a rider sits on; null when the vehicle has none.
static const BoneNode_Z* FindSaddle(const Node_Z* vehicle) {
    const Skel_Z* skeleton = Skel_Z::Of(vehicle);
    return skeleton ? skeleton->GetBoneNode(BoneId::Saddle) : nullptr;
}

void LodMove_Z::SetVehicule(const ObjectMove_ZHdl& ridden) {
    vehicle = ridden;
    const BoneNode_Z* saddle = FindSaddle(NodeOf(vehicle));
    // The saddle's translation is relative to the vehicle's node: TakeSeat multiplies it by that
    // node's world matrix.
    seat = saddle ? saddle->GetWorldTranslation() : VEC3F_NULL;
}

void LodMove_Z::TakeSeat(const ObjectMove_Z& ridden, bool turned) {
    Node_Z* below = ridden.GetNode().Get();
    if (!below) return;
    // The callers have just moved the vehicle, so its matrix must be brought up to date before the
    // saddle's place is worked out from it.
    below->Update();
    const BoneNode_Z* saddle = FindSaddle(below);
    const Vec3f place = below->GetWorldMatrix() * (saddle ? saddle->GetWorldTranslation() : VEC3F_NULL);
    // The calls name ObjectMove_Z because this class's own versions would move the vehicle again
    // and come back here without end.
    if (turned)
        ObjectMove_Z::SetPosAndRot(place,
                                   below->GetWorldRotation() * (saddle ? saddle->GetWorldRotation() : QUAT_NULL));
    else
        ObjectMove_Z::SetPos(place);
}

Vec3f LodMove_Z::GetPos() const {
    const ObjectMove_Z* ridden = vehicle.Get();
    // This is the vehicle's own position, not the saddle's, so it matches what SetPos takes.
    return ridden ? ridden->GetPos() : ObjectMove_Z::GetPos();
}

void LodMove_Z::SetPos(const Vec3f& position) {
    if (ObjectMove_Z* ridden = vehicle.Get()) {
        ridden->SetPos(position);
        TakeSeat(*ridden, false);
    } else {
        ObjectMove_Z::SetPos(position);
    }
    LinkCarrying(position, GetRot());
}

void LodMove_Z::SetPosAndRot(const Vec3f& position, const Quat& rotation) {
    if (ObjectMove_Z* ridden = vehicle.Get()) {
        ridden->SetPosAndRot(position, rotation);
        TakeSeat(*ridden, true);
    } else {
        ObjectMove_Z::SetPosAndRot(position, rotation);
    }
    LinkCarrying(position, rotation);
}

/// Ends the character's link to the ground when the character is put somewhere else. Otherwise, the link could turn the
/// character back to the point that it faced before.
void LodMove_Z::LeaveGround() {
    // A character that clings keeps its link, which then holds it to the edge.
    if (!HasFlag(MoverFlag::Clinging)) link.node = {};
}

void LodMove_Z::ResetPosAndRot(const Vec3f& position, const Quat& rotation) {
    LeaveGround();
    ObjectThrow_Z::ResetPosAndRot(position, rotation);
}

u64 LodMove_Z::SetAtGroundAndRot(SeadZone_Z& zone, const Vec3f& position, const Quat& rotation, f32 up, f32 length) {
    Node_Z* moved = GetNode().Get();
    const World_Z* world = GetWorld();
    if (!world) return 0;
    GetVolumeMemory().Empty();
    LeaveGround();
    // Keeps the character's own node out of the search below, which could otherwise find the
    // character itself.
    const ParkedCollision_Z parked(moved);

    ColLineResult_Z ground;
    // With `up` 1 and `length` 3, the search runs from 1 above the position to 2 below it.
    const Segment_Z line = Segment_Z::Along(position + VEC3F_UP * up, VEC3F_DOWN, length);
    // A hit without a node counts as no ground, since the light and the fog are taken from the
    // node.
    const bool found = world->GetCollisionLines(zone, line, ground, GroundQuery) && ground.Node;
    if (found) {
        if (LodData_Z* lit = LodData_Z::Of(moved)) lit->SetLightingData(moved, ground.Node, 0);
        moved->SetHFog(ground.Node->GetHFog());
    }

    SetPosAndRot(found ? Vec3f(ground.Point) : position, rotation);
    moved->Update();
    if (HasFlag(MoverFlag::Volumes)) UpdateCollisionVolume(*world);
    if (HasFlag(MoverFlag::Shadow)) UpdateCollisionShadow(*world, 0);
    // Ground that has no flags also gives 0, so 0 alone doesn't prove that nothing was found.
    return found ? ground.Flags : 0;
}

u64 LodMove_Z::SetAtGroundAndRot(const World_ZHdl& handle, const Vec3f& position, const Quat& rotation, f32 up,
                                 f32 length) {
    const World_Z* world = handle.Get();
    if (!world) return 0;
    // This zone is still empty. The first query fills it, after the character's own node has been taken out of
    // collision, so the zone doesn't contain that node.
    WorldZone_Z zone(*world);
    const u64 groundFlags = SetAtGroundAndRot(zone, position, rotation, up, length);
    // GetPos gives the place found above. Passing `position` here would undo the move to the
    // ground.
    ResetPosAndRot(GetPos(), rotation);
    return groundFlags;
}

// ---- A step

bool LodMove_Z::IsMovedByAnimation() const {
    return IsNodeFlag(NodeFlag::MovedByAnimation) && !IsNodeFlag(NodeFlag::MovesItself);
}

void LodMove_Z::DisableCollision(f32 dt) {
    ObjectThrow_Z::DisableCollision(dt);
    ParkCollision(NodeOf(vehicle));
}

void LodMove_Z::RestoreCollision(SeadZone_Z& zone) {
    ObjectThrow_Z::RestoreCollision(zone);
    UnparkCollision(NodeOf(vehicle));
}

// The order decides when several cases apply: thrown comes before carried, and carried before
// animated. A carried character stays at the start of its step, because its carrier places it
// through LinkCarrying.
bool LodMove_Z::PlaceIfDriven(const MoveStep_Z& step, f32 dt) {
    if (HasFlag(MoverFlag::Thrown))
        ObjectThrow_Z::Place(step, dt);
    else if (GetCarrier().IsValid())
        ObjectMove_Z::SetPos(step.previous);
    else if (IsMovedByAnimation())
        ObjectMove_Z::SetPos(step.wanted);
    else
        return false;
    return true;
}

void LodMove_Z::Place(const MoveStep_Z& step, f32 dt) {
    if (PlaceIfDriven(step, dt)) return;
    const Vec3f front = step.faced - step.wanted;
    // Only x and z count, so the character stays upright on a slope. A front of (0, 0, 1) gives
    // angle 0, and (1, 0, 0) gives a quarter turn.
    SetPosAndRot(step.wanted, Quat(O_Atan2(front.x, front.z), VEC3F_UP));
}

void LodMove_Z::UpdateShadow(SeadZone_Z& zone, const ColLineResult_Z& ground, f32 dt) {
    // The load's own step doesn't update its shadow, so do it here.
    ObjectThrow_Z* load = GetCarried().Get();
    // The parked flags tell which updates the load is due. Each turns on its normal flag for this
    // one call, which uses the ground under the character.
    if (load && load->HasFlag(MoverFlag::ParkedShadow | MoverFlag::ParkedGroundKind)) {
        if (load->HasFlag(MoverFlag::ParkedShadow)) load->EnableFlag(MoverFlag::Shadow);
        if (load->HasFlag(MoverFlag::ParkedGroundKind)) load->EnableFlag(MoverFlag::GroundKind);
        load->UpdateShadow(zone, ground, dt);
        load->DisableFlag(MoverFlag::Shadow | MoverFlag::GroundKind);
    }

    ObjectMove_Z* ridden = vehicle.Get();
    if (!ridden) {
        ObjectMove_Z::UpdateShadow(zone, ground, dt);
        return;
    }
    // A rider gets the light of its vehicle. Only the vehicle casts a shadow.
    ridden->UpdateShadow(zone, ground, dt);
    Node_Z *moved = GetNode().Get(), *below = ridden->GetNode().Get();
    UnparkCollision(below);
    if (!moved || !below) return;
    // The vehicle's own update comes first, so that the rider copies the light of this step.
    if (const LodData_Z* lent = LodData_Z::Of(below)) {
        lent->CopyLightningData(below, moved);
        lent->HeritReflectData(below, moved);
    }
    moved->DisableFlag(NodeFlag::CastsShadow);
}
