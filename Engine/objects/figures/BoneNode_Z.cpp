/*
 * Keeps the bones of a skeleton as a tree whose nodes lie in one array, the store, with the root
 * first. Each bone has a place relative to its parent, from which UpdateTM computes its world
 * matrix and world rotation, parents before children. The inverse matrix is computed only when
 * asked for. Stores are loaded, copied and extended as a whole, because the links are pointers
 * into the array.
 */
#include "BoneNode_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "UserDefine_Z.h"

// The matrix pool must exist before the first bone. The bone keeps pointers to its two matrices,
// so these must not move within the pool.
BoneNode_Z::BoneNode_Z() {
    Mat4x4Buffer_Z& pool = *gData.MatrixBuffer;
    worldMatrixId = pool.GetNewMatrix();
    inverseMatrixId = pool.GetNewMatrix();
    worldMatrix = pool.GetMatrix(worldMatrixId);
    inverseMatrix = pool.GetMatrix(inverseMatrixId);
}

BoneNode_Z::~BoneNode_Z() {
    // A bone may outlive the pool, and then there is nothing to give back.
    if (!gData.MatrixBuffer) return;
    gData.MatrixBuffer->RemoveMatrix(inverseMatrixId);
    gData.MatrixBuffer->RemoveMatrix(worldMatrixId);
}

// Copies the contents of the matrices but not their ids, so each bone still owns its own two and
// gives them back once. The links are cleared, as they would lead into the other bone's tree; the
// caller sets new ones.
BoneNode_Z& BoneNode_Z::operator=(const BoneNode_Z& other) {
    rotation = other.rotation;
    scale = other.scale;
    flags = other.flags;
    translation = other.translation;
    *worldMatrix = *other.worldMatrix;
    *inverseMatrix = *other.inverseMatrix;
    parent = headSon = next = previous = nullptr;
    worldRotation = other.worldRotation;
    worldRotationMatrix = other.worldRotationMatrix;
    userDefine = other.userDefine;
    name = other.name;
    return *this;
}

// ---- Stores

/// Indices in the store, below 0 for none.
struct BoneNode_Z::Links {
    s32 headSon, parent, next, previous;
};

/// text, rotation, scale, flags, translation
/// 116 bytes and a world matrix: values that are computed again from the above, and unused state
/// first child, parent, next and previous sibling, name
BoneNode_Z::Links BoneNode_Z::Load(DataReader_Z& in) {
    userDefine.Load(in);
    rotation = in.Q();
    scale = in.V3();
    flags = in.U32();
    translation = in.V3();
    in.Skip(116 + 64);
    const Links links = {in.S32(), in.S32(), in.S32(), in.S32()};
    name = in.Name();
    // One test covers ten numbers, since a single infinity or NaN among them makes the sum
    // infinite or NaN.
    const f32 sum = rotation.x + rotation.y + rotation.z + rotation.w + (scale + translation) * VEC3F_ONE;
    if (!std::isfinite(sum)) in.Fail("a bone whose place isn't a number");
    return links;
}

/// Whether a walk from the root reaches every bone once, and all bones link back to their parents.
bool BoneNode_Z::IsTree(const BoneNode_Z* store, s32 count) {
    // The first bone of the store must be the root.
    if (store->parent) return false;
    for (const BoneNode_Z* bone = store; bone; bone = bone->GetFollowing(nullptr)) {
        if (bone->headSon && bone->headSon->parent != bone) return false;
        if (bone->next && bone->next->parent != bone->parent) return false;
        // Links that run in a circle would keep the walk going for ever; it ends once it has seen
        // more bones than there are. A count above 0 at the end means that some bones can't be
        // reached.
        if (--count < 0) return false;
    }
    return count == 0;
}

BoneNode_Z* BoneNode_Z::LoadStore(DataReader_Z& in, s32& count) {
    // MaxBones: the matrix pool has no room for more. Each bone takes two matrices, and two more for its copy in the
    // rest pose.
    constexpr u32 FileSize = 248, MaxBones = Mat4x4Buffer_Z::User_NbMatrix / 4;
    count = in.Count(FileSize, MaxBones);
    // Having no bones is no error: the answer is null, but the reader hasn't failed.
    if (count == 0) return nullptr;
    BoneNode_Z* store = new BoneNode_Z[u32(count)];
    if (!store) in.FailForRoom();

    const auto at = [&](s32 index) {
        // An index below 0 means no link, while one past the end makes the whole load fail.
        if (index >= count) in.Fail("a bone is linked to one that isn't there");
        return index >= 0 && index < count ? store + index : nullptr;
    };
    for (s32 i = 0; i < count && !in.IsFailed(); ++i) {
        BoneNode_Z& bone = store[i];
        const Links links = bone.Load(in);
        // The whole array exists already, so a link may point to a bone that is read later.
        bone.headSon = at(links.headSon);
        bone.parent = at(links.parent);
        bone.next = at(links.next);
        bone.previous = at(links.previous);
    }
    if (!in.IsFailed() && !IsTree(store, count)) in.Fail("bones that don't form a tree");
    if (!in.IsFailed()) return store;
    // A failed load leaves nothing behind: the store is freed and the count is 0.
    delete[] store;
    count = 0;
    return nullptr;
}

// The copy has `extra` more bones at its end, which stay as constructed. Null when there is no
// room.
BoneNode_Z* BoneNode_Z::CopyStore(const BoneNode_Z* store, s32 count, s32 extra) {
    BoneNode_Z* copy = new BoneNode_Z[u32(count + extra)];
    if (!copy) return nullptr;
    // A link to bone 3 of the old store becomes a link to bone 3 of the copy.
    const auto moved = [&](const BoneNode_Z* link) { return link ? copy + (link - store) : nullptr; };
    for (s32 i = 0; i < count; ++i) {
        // The assignment clears the links, so they must be set after it.
        copy[i] = store[i];
        copy[i].parent = moved(store[i].parent);
        copy[i].headSon = moved(store[i].headSon);
        copy[i].next = moved(store[i].next);
        copy[i].previous = moved(store[i].previous);
    }
    return copy;
}

// Puts a new bone between a bone and all its children. If the parent isn't found, has no children
// or the copy fails, the answer is false and the store stays as it was. On success the old store
// is deleted, so pointers to its bones are no longer valid.
bool BoneNode_Z::InsertNode(BoneNode_Z*& store, s32& count, const Name_Z& newName, const Name_Z& parentName) {
    const BoneNode_Z* found = store;
    while (found && found->name != parentName) found = found->GetFollowing(nullptr);
    BoneNode_Z* grown = found && found->headSon ? CopyStore(store, count, 1) : nullptr;
    if (!grown) return false;

    BoneNode_Z &above = grown[found - store], &inserted = grown[count];
    inserted.name = newName;
    inserted.flags = BoneFlag::Inserted;
    gData.AnimMgr->GetNodeByName(newName);
    while (BoneNode_Z* son = above.headSon) {
        // The child is taken off the list first, because AddSon overwrites its `next`. AddSon also
        // adds at the front, so children A, B, C end up as C, B, A.
        above.headSon = son->next;
        inserted.AddSon(son, false);
    }
    above.AddSon(&inserted, false);
    grown->InitNode();

    delete[] store;
    store = grown;
    ++count;
    return true;
}

// Copies this bone and those below it into an array of the caller, which needs room for
// GetNodeCount() bones from `cursor` on. Each bone is followed by what is below it, and `cursor`
// ends behind the last one. Siblings come out linked in reverse order.
BoneNode_Z* BoneNode_Z::Clone(BoneNode_Z*& cursor) const {
    BoneNode_Z* copy = cursor++;
    *copy = *this;
    copy->flags |= BoneFlag::InverseStale | BoneFlag::RotationChanged;
    for (const BoneNode_Z* son = headSon; son; son = son->next) copy->AddSon(son->Clone(cursor), false);
    return copy;
}

void BoneNode_Z::MarkHandles() {
    for (const BoneNode_Z* bone = this; bone; bone = bone->GetFollowing(this)) bone->userDefine.MarkHandles();
}

UserDefine_Z* BoneNode_Z::GetUserDefine() const { return userDefine.Get(); }

// ---- The tree

BoneNode_Z* BoneNode_Z::GetRoot() {
    BoneNode_Z* root = this;
    while (root->parent) root = root->parent;
    return root;
}

// Adds the bone at the front of the children. It isn't taken out of an older list, so the caller
// must have done that.
void BoneNode_Z::AddSon(BoneNode_Z* son, bool keepWorld) {
    son->parent = this;
    son->previous = nullptr;
    son->next = headSon;
    if (headSon) headSon->previous = son;
    headSon = son;
    if (!keepWorld) return;

    // The world matrices of both bones must be up to date here, since the new local place is
    // computed from them.
    const Mat4x4 local = GetInverseWorldMatrix() * *son->worldMatrix;
    // For a unit quaternion the conjugate is the inverse, so this takes the parent's rotation out
    // of the child's.
    son->rotation = worldRotation.Conjugate() * son->worldRotation;
    // The length of each row is the scale along that axis, so a negative scale comes out positive.
    son->scale = {local.Row(0).GetNorm(), local.Row(1).GetNorm(), local.Row(2).GetNorm()};
    son->translation = local.GetTranslation();
}

s32 BoneNode_Z::GetNodeCount() const {
    s32 count = 0;
    for (const BoneNode_Z* bone = this; bone; bone = bone->GetFollowing(this)) ++count;
    return count;
}

// Adds to the count passed in, so that a caller can sum over several skeletons.
s32 BoneNode_Z::GetMatrixEntryNb(s32 count) const {
    for (const BoneNode_Z* bone = this; bone; bone = bone->GetFollowing(this))
        for (u16 id : {bone->worldMatrixId, bone->inverseMatrixId}) count += gData.MatrixBuffer->GetMatrixEntryNb(id);
    return count;
}

void BoneNode_Z::EnableBoneFlag(u32 bits, bool recursive) {
    for (BoneNode_Z* bone = this; bone; bone = recursive ? bone->GetFollowing(this) : nullptr) bone->flags |= bits;
}

void BoneNode_Z::DisableBoneFlag(u32 bits, bool recursive) {
    for (BoneNode_Z* bone = this; bone; bone = recursive ? bone->GetFollowing(this) : nullptr) bone->flags &= ~bits;
}

// ---- Places

void BoneNode_Z::SetFromWorldTrans(const Vec3f& position) {
    // Changes only the local place; the world matrix follows at the next update. The parent's
    // world matrix must be current.
    translation = parent ? parent->GetInverseWorldMatrix() * position : position;
}

void BoneNode_Z::SetFromWorldRot(const Quat& q) { rotation = parent ? parent->worldRotation.Conjugate() * q : q; }

void BoneNode_Z::SetFromWorldScale(f32 s) {
    if (parent) {
        const auto& m = parent->GetInverseWorldMatrix().m;
        // The first column of the inverse has the length of 1 / scale: under a parent of scale 2,
        // a wanted 3 becomes 3 * 0.5 = 1.5. Only the x axis is measured, so the parent's scale
        // should be uniform.
        s *= Vec3f(m[0][0], m[1][0], m[2][0]).GetNorm();
    }
    scale = {s, s, s};
}

void BoneNode_Z::SetFromWorldTransRot(const Vec3f& position, const Quat& q) {
    SetFromWorldTrans(position);
    SetFromWorldRot(q);
}

void BoneNode_Z::SetFromWorldTransScale(const Vec3f& position, f32 s) {
    SetFromWorldTrans(position);
    SetFromWorldScale(s);
}

void BoneNode_Z::SetFromWorldTransRotScale(const Vec3f& position, const Quat& q, f32 s) {
    SetFromWorldTransRot(position, q);
    SetFromWorldScale(s);
}

const Mat4x4& BoneNode_Z::GetInverseWorldMatrix() {
    // Code that changes the world matrix must set InverseStale, or this answers the old inverse.
    if (HasBoneFlag(BoneFlag::InverseStale)) {
        Inverse2(*worldMatrix, *inverseMatrix);
        DisableBoneFlag(BoneFlag::InverseStale);
    }
    return *inverseMatrix;
}

// Leaves the world matrix alone; only the rotation and its own matrix change.
void BoneNode_Z::SetRotInWorld(const Quat& q) {
    worldRotation = q;
    worldRotation.GetMatrix(worldRotationMatrix);
    flags |= BoneFlag::RotationChanged;
}

// Reads the world matrix and rotation of `above`, which must be updated first. Without one, the
// local place is the world place.
void BoneNode_Z::UpdateTM(const BoneNode_Z* above) {
    Mat4x4 local;
    local.SetTRS(translation, rotation, scale);
    if (above)
        ConcatMat4x4(*above->worldMatrix, local, *worldMatrix);
    else
        *worldMatrix = local;
    SetRotInWorld(above ? above->worldRotation * rotation : rotation);
    flags |= BoneFlag::InverseStale;
}

void BoneNode_Z::Update(const BoneNode_Z* above) {
    UpdateTM(above);
    // The walk comes to a parent before its children, so each bone finds its parent's new matrix.
    for (BoneNode_Z* bone = headSon; bone; bone = bone->GetFollowing(this)) bone->UpdateTM(bone->parent);
}

void BoneNode_Z::InitNode() {
    // With the parent as the limit instead of this bone, the walk also goes on to the siblings
    // behind it.
    for (BoneNode_Z* bone = this; bone; bone = bone->GetFollowing(parent)) {
        bone->UpdateTM(bone->parent);
        // UpdateTM sets flags itself, so these are cleared after it.
        bone->flags &= ~BoneFlag::Changed;
    }
}
