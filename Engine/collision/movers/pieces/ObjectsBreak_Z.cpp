/*
 * Moves the bones of a broken thing's skeleton as if they were separate objects. InitObjectBreak
 * counts the piece meshes, notes where each bone starts and leaves the slots free. While pieces
 * live, CheckObjectMove works out their turn and scale in `pieces`, Place writes these to the
 * bones, and UpdateShadow then refreshes the skeleton. `pieces` shares its indices with `objects`,
 * and RemoveObjectMove puts a bone back before its slot is freed.
 */
#include "ObjectsBreak_Z.h"
#include "Agent_Z.h"
#include "Lod_Z.h"
#include "Skel_Z.h"

static constexpr const char *PieceMeshes = "HIDE_", *WholeMeshes = "SHOW_";
static constexpr f32 SpinSpeed = 1.745329f; ///< 100 degrees a second
static constexpr f32 SmallestScale = 0.001f;

// ---- The whole thing

void ObjectsBreak_Z::Init() {
    ObjectsBounce_Z::Init();
    EnableFlag(MoverFlag::Breaks | MoverFlag::Shadow | MoverFlag::Spins | MoverFlag::Shrinks);
}

Lod_Z* ObjectsBreak_Z::GetLodObject() const {
    const ObjectThrow_Z* whole = source.Get();
    return whole ? whole->GetLod() : nullptr;
}

Skel_Z* ObjectsBreak_Z::GetSkelObject() const {
    const ObjectThrow_Z* whole = source.Get();
    return whole ? whole->GetSkel().Get() : nullptr;
}

void ObjectsBreak_Z::InitObjectBreak(const ObjectThrow_ZHdl& whole) {
    source = whole;
    Skel_Z* skeleton = GetSkelObject();
    const s32 count = skeleton ? skeleton->HideObjects(PieceMeshes, false) : 0;
    SetNodeObjectNb(count);
    for (s32 i = 0; i < count; ++i) AddPiece(skeleton->GetBoneNode(BoneId::FirstPiece + i), 0);
    // Named explicitly, because this class's own Reset would also reset the whole thing. The
    // removal is still virtual, so each piece added above is hidden and its bone restored.
    ObjectsMove_Z::Reset();
}

void ObjectsBreak_Z::Reset() {
    // Goes first, so that the bones are back in their starting places when the skeleton updates
    // below.
    ObjectsMove_Z::Reset();
    EnableFlag(MoverFlag::Breaks);
    if (ObjectThrow_Z* whole = source.Get()) whole->Reset();
    if (Skel_Z* skeleton = GetSkelObject()) {
        skeleton->HideObjects(PieceMeshes, false);
        skeleton->UnhideObjects(WholeMeshes, false);
        skeleton->Update();
    }
    const Node_Z* whole = NodeOf(source);
    if (Lod_Z* lod = GetLodObject(); lod && whole && whole->GetObjectDatas())
        lod->UpdateBSphere(ObjectDatas_ZHdl(whole->GetObjectDatas()->GetHandle()));
}

// ---- The pieces

void ObjectsBreak_Z::SetNodeObjectNb(s32 count) {
    // `pieces` grows first: if that fails, `objects` keeps its size, and AddObjectMove can't hand
    // out a slot that lacks a Piece.
    if (pieces.SetSize(count)) ObjectsBounce_Z::SetNodeObjectNb(count);
}

s32 ObjectsBreak_Z::AddPiece(BoneNode_Z* bone, u64 pieceFlags) {
    // The node stays empty, so the inherited UpdateCollision finds no world and skips the sweep.
    const s32 index = AddObjectMove({.bone = bone, .flags = pieceFlags});
    if (index < 0) return -1;
    pieces[index] = {};
    // Takes the bone's present place as its start, so a piece must be added before its bone moves.
    StoreStartingPos(index);
    return index;
}

void ObjectsBreak_Z::StoreStartingPos(s32 index) {
    const Home home = GetHome(index);
    if (!home) return;
    pieces[index].startTranslation = home.bone->GetTranslation();
    pieces[index].startRotation = home.bone->GetRotation();
    pieces[index].startScale = home.bone->GetScale();
}

void ObjectsBreak_Z::RestoreStartingPos(s32 index) {
    const Home home = GetHome(index);
    if (!home) return;
    home.bone->SetTranslation(pieces[index].startTranslation);
    home.bone->SetRotation(pieces[index].startRotation);
    home.bone->SetScale(pieces[index].startScale);
}

void ObjectsBreak_Z::RemoveObjectMove(s32 index) {
    if (!objects.IsUsed(index)) return;
    if (Agent_Z* driver = GetAgent().Get()) driver->RemoveObjectMove(index);
    Skel_Z* skeleton = GetSkelObject();
    if (BoneNode_Z* bone = objects[index].bone; bone && skeleton) {
        bone->DisableBoneFlag(BoneFlag::Piece);
        skeleton->HideObjectNamed(bone->GetName(), false);
        // Must come before the slot is freed: GetHome finds no bone for a free slot.
        RestoreStartingPos(index);
    }
    objects.Remove(index);
}

void ObjectsBreak_Z::Update(f32 dt) {
    age += dt;
    ObjectsBounce_Z::Update(dt);
}

bool ObjectsBreak_Z::CheckObjectMove(s32 index, f32 dt) {
    const ObjectMove& object = objects[index];
    Piece& piece = pieces[index];
    if (const f32 fast = object.speed.GetNorm(); object.HasFlag(MoverFlag::Spins) && fast > NoLength) {
        // Multiplying from the left turns the piece about a world axis. At a dt of 0.1 the angle
        // is about 0.175, which is 10 degrees.
        piece.rotation = Quat(SpinSpeed * dt, VEC3F_FRONT ^ (object.speed / fast)) * piece.rotation;
        piece.rotation.Normalize();
    }

    // The cap keeps the scale from going below 0 after a late frame. With a duration of 0,
    // `shrunk` is never positive, so the division below isn't reached.
    const f32 shrunk = Min(age - object.shrinkStart, object.shrinkDuration);
    if (!object.HasFlag(MoverFlag::Shrinks) || shrunk <= 0) return true;
    // With a start of 2, a duration of 4 and a full scale of 1, an age of 3 gives 0.75.
    const f32 scale = (1 - shrunk / object.shrinkDuration) * piece.fullScale;
    if (scale < SmallestScale) {
        RemoveObjectMove(index);
        return false;
    }
    piece.scale = scale;
    return true;
}

// ---- Their places

Vec3f ObjectsBreak_Z::GetPos(s32 index) const {
    const Home home = GetHome(index);
    return home ? home.node->GetWorldMatrix() * home.bone->GetWorldTranslation() : VEC3F_NULL;
}

Quat ObjectsBreak_Z::GetRot(s32 index) const {
    const Home home = GetHome(index);
    return home ? home.node->GetWorldRotation() * home.bone->GetWorldRotation() : QUAT_NULL;
}

f32 ObjectsBreak_Z::GetScale(s32 index) const {
    const Home home = GetHome(index);
    // Measures only the first axis, so it assumes a uniform scale.
    return home ? home.node->GetWorldMatrix().MulWithoutTrans(home.bone->GetWorldMatrix().Row(0)).GetNorm() : 1;
}

void ObjectsBreak_Z::SetPos(const Vec3f& position, s32 index) {
    if (const Home home = GetHome(index)) home.bone->SetFromWorldTrans(home.ToLocal(position));
}

void ObjectsBreak_Z::SetPosAndRot(const Vec3f& position, const Quat& rotation, s32 index) {
    if (const Home home = GetHome(index))
        home.bone->SetFromWorldTransRot(home.ToLocal(position), home.ToLocal(rotation));
}

void ObjectsBreak_Z::SetPosAndScale(const Vec3f& position, f32 scale, s32 index) {
    if (const Home home = GetHome(index))
        home.bone->SetFromWorldTransScale(home.ToLocal(position), home.ToLocal(scale));
}

void ObjectsBreak_Z::SetPosRotAndScale(const Vec3f& position, const Quat& rotation, f32 scale, s32 index) {
    if (const Home home = GetHome(index))
        home.bone->SetFromWorldTransRotScale(home.ToLocal(position), home.ToLocal(rotation), home.ToLocal(scale));
}

// ---- The step of one piece

void ObjectsBreak_Z::Place(const MoveStep_Z& step, f32 dt, s32 index) {
    const Piece& piece = pieces[index];
    const bool spins = objects[index].HasFlag(MoverFlag::Spins), shrinks = objects[index].HasFlag(MoverFlag::Shrinks);
    if (spins && shrinks)
        SetPosRotAndScale(step.wanted, piece.rotation, piece.scale, index);
    else if (spins)
        SetPosAndRot(step.wanted, piece.rotation, index);
    else if (shrinks)
        SetPosAndScale(step.wanted, piece.scale, index);
    else
        SetPos(step.wanted, index);
    if (Node_Z* whole = NodeOf(source)) whole->Changed(NodeFlag::ObjectChanged);
}

void ObjectsBreak_Z::UpdateShadow(SeadZone_Z& zone, f32 dt, s32 index) {
    // FindNext fails only after the highest used slot, so the pieces must be stepped in ascending
    // order for one update to cover them all.
    if (Skel_Z* skeleton = GetSkelObject(); skeleton && HasObjects() && objects.FindNext(index) < 0) skeleton->Update();
}
