/*
 * Sets a body up, resets it and keeps its State in step with its node. PositionValid and
 * ObjectValid record what is already known, and InitPhysics works out only what is missing. The
 * position goes from the node to State in Reset, InitPosition and InvalidatePosition, and back to
 * the node in UpdateEngineWorldPos.
 */
#include "PhysicObj_G.h"
#include "BodyMass.h"
#include "IT_DYNBASE_G.h"
#include "ParkedCollision.h"
#include "PhysicWorld_G.h"
#include "World_Z.h"

void PhysicObj_G::SetBodyFlags() {
    DisableFlag(MoverFlag::Hits | MoverFlag::Volumes | MoverFlag::PushesBones | MoverFlag::Collects |
                MoverFlag::SnapsToGround);
    EnableFlag(ActiveFlags);
}

void PhysicObj_G::Init() {
    LodMove_Z::Init();
    SetBodyFlags();
    const f32 shell = 0.66f * Radius * Radius; // the body counts as a hollow ball until its shapes are known
    Inertia = InertiaW = Diagonal(shell);
    InvInertia = InvInertiaW = Diagonal(1 / shell);
}

PhysicObj_G::~PhysicObj_G() {
    if (World) World->RemovePWObj(this);
}

// Each cast picks one base class of the body and overwrites just that part with its defaults.
// Bases that aren't listed in the call, such as BodyOptions, keep their values.
template <class... Groups>
static void Renew(PhysicObj_G& body) {
    ((static_cast<Groups&>(body) = Groups()), ...);
}

void PhysicObj_G::Reset() {
    if (Node_Z* own = GetNode().Get()) own->UnHide(false);
    LodMove_Z::Reset();
    UpdateNode();
    SetBodyFlags();
    Renew<BodyMotion, BodyTouch, BodySleep, BodyActivity, BodyWater, BodyLife>(*this);
    State.Pos = GetPos(), State.Rot = GetRot();
    Life = MaxLife;
    WakeAgent();
    Links.Empty();
}

IT_DYNBASE_G* PhysicObj_G::GetItem() const { return AgentCast<IT_DYNBASE_G>(GetAgent().Get()); }

bool PhysicObj_G::InitPhysics() {
    NeedsRegroup = false;
    const Node_Z* own = GetNode().Get();
    if (!own) return false;
    // An animation may have moved the node since the last call, so an animated node is read again
    // each time.
    if (!PositionValid || own->HasFlag(NodeFlag::Animated)) InitPosition();
    if (!ObjectValid) InitObject();
    if (Disabled) return false;
    ForcedSleep = own->HasFlag(NodeFlag::Hidden);
    return !ForcedSleep;
}

void PhysicObj_G::InitPosition() {
    State.Rot = GetRot();
    State.Pos = RestPoint = StartPos = GetPos();
    PositionValid = true;
    UponInitPosition();
}

void PhysicObj_G::InitObject() {
    Gravity = {0, -BodyGravity, 0};
    // The order matters: dimensions and mass are computed from the local shapes that InitDynDur
    // collects, and LocalizeDynDur fills the world lists that InitDynDur has sized.
    InitDynDur();
    UpdateObjectDimensions();
    UpdateMasse();
    ObjectValid = true;
    LocalizeDynDur();
}

void PhysicObj_G::ResetWithItem() {
    Reset();
    if (Agent_Z* item = GetAgent().Get()) item->Reset();
}

void PhysicObj_G::ResetAndSetPos(const Vec3f& position) {
    ResetWithItem();
    SetMyPosAndRot(position, GetRot());
}

void PhysicObj_G::ResetAndSetPosAndRot(const Vec3f& position, const Quat& rotation) {
    ResetWithItem();
    SetMyPosAndRot(position, rotation);
}

void PhysicObj_G::SetMyPosAndRot(const Vec3f& position, const Quat& rotation) {
    WakeItem();
    if (Node_Z* own = GetNode().Get()) own->UnHide(false);
    SetPosAndRot(position, rotation);
    UpdateNode();
    // Reads back the position that was just set, so it has to come after SetPosAndRot. It also
    // moves RestPoint and StartPos there.
    InitPosition();
    NeedsRegroup = true;
}

void PhysicObj_G::InvalidatePosition() {
    State.Rot = GetRot();
    State.Pos = GetPos();
    // Keeps UpdateEngineWorldPos from writing State over the node, and makes the next InitPhysics
    // call InitPosition.
    PositionValid = false;
}

void PhysicObj_G::UpdateEngineWorldPos() {
    State.Rot.Normalize();
    if (PositionValid) SetPosAndRot(State.Pos, State.Rot);
    UpdateNode();
}

void PhysicObj_G::LeaveCollisions() {
    DisableNodeFlag(NodeFlag::Collides);
    EnableNodeFlag(NodeFlag::NoCollisionGrid);
}

bool PhysicObj_G::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) {
    GroundLineFound = true;
    return LodMove_Z::UpdateCollisionLineFlag(hit, position);
}

bool PhysicObj_G::LookDown(const Vec3f& from, f32 length, ColMasks masks, ColLineResult_Z& hit) const {
    const World_Z* level = GetWorld();
    // This must stay a named local variable, because the body's own node is left out only while
    // the object lives, and the query below runs in that time.
    const ParkedCollision_Z ownNode(GetNode().Get());
    return level && level->GetCollisionLines(Segment_Z::Along(from, VEC3F_DOWN, length), hit, masks);
}
