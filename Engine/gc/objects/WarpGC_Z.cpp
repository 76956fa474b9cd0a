/*
 * Draws the sky with a projection of its own and a camera that turns but doesn't move, so the box
 * stays centred on the viewer. EndLoad records one small strip for each face, holding only
 * indices; DrawFaces binds the arrays they refer to and calls the strips of the faces in view.
 * Draw then adds the scene's objects and sets the usual perspective and opaque state again for
 * what follows.
 */
#include "WarpGC_Z.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Material_Z.h"

void WarpGC_Z::EndLoad() {
    Warp_Z::EndLoad();
    BuildDisplayList();
}

void WarpGC_Z::BuildDisplayList() {
    constexpr u32 ListSize = 64;
    for (s32 face = 0; face < NbFaces; ++face) {
        if (!lists[face].SetSize(ListSize)) continue;
        lists[face].BeginRecord();
        begin(GXPrimitive::TriangleStrip, VertexFormat::ColorUV, 4);
        // The order position, color, picture corner must match the description in DrawFaces. The
        // color index is the face number, so a face's color can change without a new recording.
        for (const FaceVertex& vertex : Strips[face])
            for (u8 index : {vertex.corner, u8(face), vertex.pictureCorner}) vertexIndex8(index);
        end();
        lists[face].EndRecord();
    }
}

void WarpGC_Z::Draw(DrawInfo_Z& info) {
    // Dividing by -z gives a depth of -1 at z = -1, since 0.00334 - 1.00334 = -1, and about 0 at z
    // = -300.
    constexpr f32 DepthScale = -0.0033445358f, DepthOffset = -1.0033445f; // near plane 1, far plane 300
    GXSetProjection(
        {{{1 / info.HRatio, 0, 0, 0}, {0, 1 / info.VRatio, 0, 0}, {0, 0, DepthScale, DepthOffset}, {0, 0, -1, 0}}});
    info.worldToCamera = info.camera->GetViewMatrix();
    info.worldToCamera.SetRow(3, VEC3F_NULL);

    GCRenderer_Z& renderer = GetGCRenderer();
    renderer.SetLocal2Cam(info.worldToCamera);
    if (!HasFlag(NoFaces)) DrawFaces(info);
    // This state writes no depth. Otherwise, the sky would hide the level, which is drawn later.
    renderer.StartDrawing(OverAllState);
    DrawScene(info);
    renderer.SetPerspective();
    renderer.DrawState(OpaqueState);
}

void WarpGC_Z::DrawFaces(const DrawInfo_Z& info) {
    static constexpr Vec2f PictureCorners[] = {{0, 0}, {1, 0}, {0, 1}, {1, 1}};
    constexpr GXSource Index = GXSource::Index8;
    GXColor colors[NbFaces];
    bindArray(GXAttribute::Position, GetCorners(), sizeof(Vec3f), NbCorners);
    bindArray(GXAttribute::Color, colors, sizeof(GXColor), NbFaces);
    bindArray(GXAttribute::Texture0, PictureCorners, sizeof(Vec2f), std::size(PictureCorners));
    describeVertex({.position = Index, .color = Index, .texture0 = Index});

    GCRenderer_Z& renderer = GetGCRenderer();
    const Camera_Z& camera = *info.camera;
    for (s32 face = 0; face < NbFaces; ++face) {
        Material_Z* material = GetFaceMaterial(face).Get();
        if (!material || HasFlag(FaceHidden << face) ||
            !TestFaceVsFrustrum(camera.GetFrustrum(), info.cameraNode->GetWorldMatrix(), camera.GetViewMatrix(), face))
            continue;
        renderer.SetActiveMaterial(material);
        // Has to be written before the call, because the strip reads its color from this array.
        // Entries of skipped faces stay unset, but no strip that is called refers to them.
        colors[face] = ToGXColor(Color(material->GetDiffuse() + material->GetEmissive()));
        renderer.DrawState(OverAllState);
        renderer.SetRenderContext(RenderContext::Textured);
        lists[face].Call();
    }
    // `colors` ends with this function, so the binding must not outlast it.
    bindArray(GXAttribute::Color, nullptr, 0, 0);
}
