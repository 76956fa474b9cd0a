/// The pieces of a thing that breaks. Each piece moves a bone of the thing's skeleton, and with it the mesh of the same
/// name: "HIDE_01", "HIDE_02" and so on. These meshes are hidden until the thing breaks. The meshes "SHOW_01" and so on
/// show the whole thing.
///
/// Pieces have no sphere, so they fall through everything. They spin and shrink if their flags say so. A piece is
/// removed when it has shrunk to nothing, or when its time is up. If the bone of a piece is missing, the piece has no
/// effect.
#pragma once

#include "ObjectThrow_Z.h"
#include "ObjectsBounce_Z.h"

class ObjectsBreak_Z : public ObjectsBounce_Z {
public:
    void Init() override;
    /// Sets the thing that breaks. Hides its pieces and makes a slot for each. All slots are free afterwards.
    void InitObjectBreak(const ObjectThrow_ZHdl& whole);
    /// Makes the thing whole again and puts it back where it started.
    void Reset() override;
    void Update(f32 dt) override;

    // The object and the skeleton of the whole thing; null when it has none.
    Lod_Z* GetLodObject() const;
    Skel_Z* GetSkelObject() const;

    // ---- The pieces
    void SetNodeObjectNb(s32 count) override;
    bool IsVisible() override { return HasObjects(); }
    bool CheckObjectMove(s32 index, f32 dt) override;
    /// Also hides the piece and puts its bone back in place.
    void RemoveObjectMove(s32 index) override;

    // ---- Their places in the world, as of the skeleton's last update
    using ObjectsBounce_Z::GetRot;
    using ObjectsBounce_Z::GetScale;
    using ObjectsBounce_Z::SetPosAndRot;
    using ObjectsBounce_Z::SetPosAndScale;
    using ObjectsBounce_Z::SetPosRotAndScale;
    Vec3f GetPos(s32 index) const override;
    Quat GetRot(s32 index) const;
    f32 GetScale(s32 index) const;
    void SetPos(const Vec3f& position, s32 index) override;
    void SetPosAndRot(const Vec3f& position, const Quat& rotation, s32 index);
    void SetPosAndScale(const Vec3f& position, f32 scale, s32 index);
    void SetPosRotAndScale(const Vec3f& position, const Quat& rotation, f32 scale, s32 index);

    // ---- The step of one piece
    using ObjectsBounce_Z::Place;
    void Place(const MoveStep_Z& step, f32 dt, s32 index) override;
    /// Pieces have no shadow. After the step of the last piece, this updates the skeleton with the places of all
    /// pieces.
    void UpdateShadow(SeadZone_Z& zone, f32 dt, s32 index) override;

    bool GetSphere(Sphere_Z&, MoverSphere_Z, s32) const override { return false; }

protected:
    /// What a piece needs in addition to its ObjectMove.
    struct Piece {
        // The place of its bone while the thing is whole.
        Vec3f startTranslation = VEC3F_NULL;
        Quat startRotation = QUAT_NULL;
        Vec3f startScale = VEC3F_ONE;

        Quat rotation = QUAT_NULL; ///< in world space, like `scale` and `fullScale`
        f32 scale = 1;
        f32 fullScale = 1; ///< before it shrinks
    };

    /// Puts a bone into the lowest free slot, without showing it; -1 when the heap is full.
    s32 AddPiece(BoneNode_Z* bone, u64 pieceFlags);

    DynArray_Z<Piece, 1> pieces;
    f32 age = 0; ///< seconds

private:
    /// A piece's bone, and the node in whose space the bone is placed; false when either is missing.
    struct Home {
        BoneNode_Z* bone;
        Node_Z* node;
        explicit operator bool() const { return bone && node; }
        Vec3f ToLocal(const Vec3f& position) const { return node->GetInverseWorldMatrix() * position; }
        Quat ToLocal(const Quat& rotation) const { return node->GetWorldRotation().Conjugate() * rotation; }
        f32 ToLocal(f32 scale) const { return scale * node->GetInverseWorldScale(); }
    };
    Home GetHome(s32 index) const { return {objects.IsUsed(index) ? objects[index].bone : nullptr, NodeOf(source)}; }

    void StoreStartingPos(s32 index);
    void RestoreStartingPos(s32 index);

    ObjectThrow_ZHdl source;
};
using ObjectsBreak_ZHdl = Handle_Z<ObjectsBreak_Z>;
