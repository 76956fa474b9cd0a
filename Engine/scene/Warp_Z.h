/// What surrounds a world: a box around the camera with a picture on each side, and a scene of its own far behind
/// everything else. It turns with the view and never comes nearer.
#pragma once

#include "Node_Z.h"

class AnimFrame_Z;
class MaterialAnim_Z;
class Material_Z;
struct Frustrum_Z;

class Warp_Z : public ResourceObject_Z {
public:
    static constexpr s32 NbFaces = 6, NbCorners = 8;
    /// The corners of each face.
    static constexpr u8 Faces[NbFaces][4] = {{0, 1, 2, 3}, {4, 5, 6, 7}, {1, 2, 5, 6},
                                             {0, 1, 4, 5}, {2, 3, 6, 7}, {0, 3, 4, 7}};
    enum Flag : u32 {
        FaceHidden = 0x1, ///< shifted left by the face's number
        NoFaces = 0x80,
        NoScene = 0x100,
    };

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void AfterEndLoad() override;
    void LoadDone() override;
    bool MarkHandles() override;

    /// Draws the faces; the console's own does.
    virtual void Draw(DrawInfo_Z& info) {}
    void DrawScene(DrawInfo_Z& info) const;
    /// False when the view can't reach the face. `camera`: its place in the world.
    bool TestFaceVsFrustrum(const Frustrum_Z& frustrum, const Mat4x4& camera, const Mat4x4& view, s32 face) const;

    void Update();
    void UpdateAnims(f32 dt);
    void ResetAnimFrames();

    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
    const Vec3f (&GetCorners() const)[NbCorners] { return corners; }
    const Handle_Z<Material_Z>& GetFaceMaterial(s32 face) const { return faceMaterials[face]; }

private:
    u32 flags = 0;
    Vec3f corners[NbCorners] = {}; ///< seen from the camera
    Link_Z<MaterialAnim_Z> faceAnims[NbFaces];
    Handle_Z<Material_Z> faceMaterials[NbFaces];
    Link_Z<Node_Z> root;
    NodeArray nodes; ///< all below the root, in the order in which they are drawn
    DynArray_Z<Link_Z<AnimFrame_Z>> animations;
};
