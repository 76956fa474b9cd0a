// The transforms of nodes: reporting changes, the update of a frame, and placing a node in the world.
#include "Node_Z.h"
#include <utility>

// ---- Changes

void Node_Z::Changed(u32 bits) {
    flags |= bits;
    ReportChange();
}

/// Enters the node in its parent's list of changed children, then the parent in the list of its own parent, and so on,
/// up to the first node that is already in its list.
void Node_Z::ReportChange() {
    for (Node_Z* node = this; node->parent && !node->changedPlace; node = node->parent) {
        Node_Z*& first = node->parent->changedSons;
        node->nextChanged = first;
        if (first) first->changedPlace = &node->nextChanged;
        first = node;
        node->changedPlace = &first;
        node->parent->flags |= NodeFlag::SonChanged;
    }
}

void Node_Z::ForgetChange() {
    if (!changedPlace) return;
    *changedPlace = nextChanged;
    if (nextChanged) nextChanged->changedPlace = changedPlace;
    nextChanged = nullptr;
    changedPlace = nullptr;
}

// ---- The update of a frame

void Node_Z::Update() { Update(GetWorld()); }

void Node_Z::Update(World_Z* world) {
    // Clear the flags first: if an object changes this node again during the update, the next update handles that.
    const u32 changes = flags & NeedsUpdate;
    flags &= ~NeedsUpdate;
    if (changes & NodeFlag::TransformChanged) UpdateTM();
    if (changes & ~NodeFlag::SonChanged && object) object->UpdateObject(this, objectDatas);
    if (changes & NodeFlag::TransformChanged) {
        for (Node_Z* son = headSon; son; son = son->next) {
            son->ForgetChange();
            son->flags |= NodeFlag::TransformChanged;
            son->Update(world);
        }
    } else if (Node_Z* changed = std::exchange(changedSons, nullptr)) {
        // `changed` is now the head of the list. ForgetChange updates it: when the first child leaves the list,
        // `changed` becomes the next one.
        changed->changedPlace = &changed;
        do {
            Node_Z* son = changed;
            son->ForgetChange();
            son->Update(world);
        } while (changed);
    }
    if (changes & ~NodeFlag::SonChanged) Ref(world, object);
}

void Node_Z::InitNode() {
    for (Node_Z* node = this; node; node = node->GetFollowing(this)) {
        node->ForgetChange();
        node->flags &= ~(NodeFlag::SonChanged | NodeFlag::TransformChanged);
        if (node->HasFlag(NodeFlag::ObjectChanged)) node->ReportChange(); // the next update enters it in the grids
        node->UpdateTM();
        if (node->object) node->object->UpdateObject(node, node->objectDatas);
    }
}

// ---- Transforms

/// Computes the world data from the local place and the parent's world data.
void Node_Z::UpdateTM() {
    Mat4x4 local;
    local.SetTRS(translation, rotation, {scale, scale, scale});
    if (parent) {
        ConcatMat4x4(*parent->worldMatrix, local, *worldMatrix);
        worldRotation = parent->worldRotation * rotation;
        worldScale = scale * parent->worldScale;
    } else {
        *worldMatrix = local;
        worldRotation = rotation;
        worldScale = scale;
    }
    worldRotation.GetMatrix(worldRotationMatrix);
    inverseWorldScale = 1.0f / worldScale;
    flags |= NodeFlag::InverseStale | NodeFlag::InverseRotationStale;
}

const Mat4x4& Node_Z::GetInverseWorldMatrix() {
    if (HasFlag(NodeFlag::InverseStale)) {
        Inverse2(*worldMatrix, inverseWorldMatrix);
        DisableFlag(NodeFlag::InverseStale);
    }
    return inverseWorldMatrix;
}

const Mat3x3& Node_Z::GetInverseRotationMatrix() {
    if (HasFlag(NodeFlag::InverseRotationStale)) {
        worldRotation.Conjugate().GetMatrix(inverseRotationMatrix);
        DisableFlag(NodeFlag::InverseRotationStale);
    }
    return inverseRotationMatrix;
}

void Node_Z::OverrideWorldMatrix(const Mat4x4& m) {
    *worldMatrix = m;
    // The X axis of a camera's matrix points to the right of the screen, which makes it a mirrored matrix. So the
    // rotation is computed from the other two axes.
    Mat4x4 unmirrored = m;
    unmirrored.SetRow(0, m.Row(1) ^ m.Row(2));
    worldRotation = Quat(unmirrored);
    worldRotation.GetMatrix(worldRotationMatrix);
    flags |= NodeFlag::InverseStale | NodeFlag::InverseRotationStale;
}

// Nodes scale all axes equally, so one factor is enough for all lengths.

void Node_Z::GetLocal(const Segment_Z& in, Segment_Z& out) {
    out.Origin = GetInverseWorldMatrix() * in.Origin;
    out.Direction = worldRotation.Conjugate() * in.Direction;
    out.Length = in.Length * inverseWorldScale;
}

void Node_Z::GetLocal(const Sphere_Z& in, Sphere_Z& out) {
    out.Centre = GetInverseWorldMatrix() * in.Centre;
    out.Radius = in.Radius * inverseWorldScale;
}

void Node_Z::GetLocal(const Capsule_Z& in, Capsule_Z& out) {
    GetLocal(static_cast<const Segment_Z&>(in), static_cast<Segment_Z&>(out));
    out.Radius = in.Radius * inverseWorldScale;
}

// ---- Placing it in the world

void Node_Z::SetFromWorldTrans(const Vec3f& position) {
    // Keep the translation if the node is already there, or will be after the update. Otherwise, a node that is placed
    // again and again would drift because of rounding errors.
    constexpr f32 Epsilon2 = 9.99999905e-9f;
    const auto getPlace = [this] {
        return HasFlag(NodeFlag::TransformChanged) ? *parent->worldMatrix * translation : GetWorldTranslation();
    };
    if (!parent)
        translation = position;
    else if ((getPlace() - position).GetNorm2() > Epsilon2)
        translation = parent->GetInverseWorldMatrix() * position;
    Changed();
}

void Node_Z::SetRotationFromWorld(const Quat& q) { rotation = parent ? parent->worldRotation.Conjugate() * q : q; }

void Node_Z::SetFromWorldRot(const Quat& q) {
    SetRotationFromWorld(q);
    Changed();
}

void Node_Z::SetFromWorldScale(f32 s) {
    scale = parent ? s * parent->inverseWorldScale : s;
    Changed();
}

void Node_Z::SetFromWorldTransRot(const Vec3f& position, const Quat& q) {
    SetFromWorldTrans(position);
    SetRotationFromWorld(q);
}

void Node_Z::SetFromWorldTransScale(const Vec3f& position, f32 s) {
    SetFromWorldTrans(position);
    SetFromWorldScale(s);
}

void Node_Z::SetFromWorldTransRotScale(const Vec3f& position, const Quat& q, f32 s) {
    SetFromWorldTransRot(position, q);
    SetFromWorldScale(s);
}
