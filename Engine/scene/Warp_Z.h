/// The sky around a world: a box with a picture on each side, and a scene of its own that is drawn behind everything
/// else. Both move along with the camera, so they never come nearer.
#pragma once

#include "Node_Z.h"

class AnimFrame_Z;
class MaterialAnim_Z;
class Material_Z;
struct Frustrum_Z;

class Warp_Z : public ResourceObject_Z {
public:
    static constexpr s32 NbFaces = 6, NbCorners = 8;
    struct FaceVertex {
        u8 corner;        ///< corner of the box
        u8 pictureCorner; ///< corner of the picture: top left, top right, bottom left, bottom right
    };
    /// Each face as a strip of two triangles.
    static constexpr FaceVertex Strips[NbFaces][4] = {
        {{3, 1}, {0, 0}, {2, 3}, {1, 2}}, {{6, 3}, {5, 1}, {7, 2}, {4, 0}}, {{5, 3}, {6, 1}, {1, 2}, {2, 0}},
        {{4, 3}, {5, 1}, {0, 2}, {1, 0}}, {{6, 2}, {7, 3}, {2, 0}, {3, 1}}, {{7, 3}, {4, 1}, {3, 2}, {0, 0}}};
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

    /// Draws the faces and the scene. The subclass WarpGC_Z does this; here, the function is empty.
    virtual void Draw(DrawInfo_Z& info) {}
    void DrawScene(DrawInfo_Z& info) const;
    /// False when the face is out of view. `camera`: the camera's place in the world.
    bool TestFaceVsFrustrum(const Frustrum_Z& frustrum, const Mat4x4& camera, const Mat4x4& view, s32 face) const;

    void Update();
    void UpdateAnims(f32 dt);
    void ResetAnimFrames();

    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
    const Vec3f (&GetCorners() const)[NbCorners] { return corners; }
    const Handle_Z<Material_Z>& GetFaceMaterial(s32 face) const { return faceMaterials[face]; }

private:
    u32 flags = 0;
    Vec3f corners[NbCorners] = {}; ///< relative to the camera's position
    Link_Z<MaterialAnim_Z> faceAnims[NbFaces];
    Handle_Z<Material_Z> faceMaterials[NbFaces];
    Link_Z<Node_Z> root;
    NodeArray nodes; ///< the root and its descendants, in the order in which they are drawn
    DynArray_Z<Link_Z<AnimFrame_Z>> animations;
};
