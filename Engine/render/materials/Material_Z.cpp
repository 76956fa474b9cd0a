#include "Material_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "MaterialManager_Z.h"
#include "NameText_Z.h"
#include "Trigo_Z.h"

/// Colours, texture matrix (three rows of four), parameters, texture placement, flags, pictures.
void Material_Z::Load(DataReader_Z& in) {
    Diffuse = in.V3();
    Opacity = in.F32();
    Emissive = in.V3();
    in.Skip(4);
    for (Vec3f& row : TMatrix) {
        row = in.V3();
        in.Skip(4);
    }
    AuxParams = in.V4();
    Params = in.V4();
    TexRotation = in.F32();
    TexOffset = in.V2();
    TexScale = in.V2();
    ColFlag = in.U32();
    RdrFlag = in.U32();
    AuxFlag = in.U32();
    MatFlag = in.U8();
    for (Link_Z<Bitmap_Z>& bitmap : bitmaps) bitmap.Load(in);
}

void Material_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    for (Link_Z<Bitmap_Z>& bitmap : bitmaps) bitmap.Update();
    if (MissesBitmap()) LogLine("material %s has no picture %s", GetDebugName(), NameText(bitmaps[0].GetName()));
    Changed();
}

void Material_Z::Clean() {
    if (user) user->Release();
    delete user;
    user = nullptr;
    userCode = 0;
}

bool Material_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    for (const Link_Z<Bitmap_Z>& bitmap : bitmaps) bitmap.MarkHandles();
    return true;
}

Material_ZHdl Material_Z::Clone() {
    char cloneName[64];
    FormatText(cloneName, sizeof cloneName, "%s_CL", GetDebugRscName());
    Material_ZHdl handle(gData.ClassMgr->NewObject(Name_Z("Material_Z"), Name_Z(cloneName)));
    Material_Z* copy = handle.Get();
    if (!copy) return {};
    copy->SetName(GetName(), false);
    copy->Diffuse = Diffuse;
    copy->Opacity = Opacity;
    copy->Emissive = Emissive;
    copy->AuxParams = AuxParams;
    copy->Params = Params;
    copy->TexRotation = TexRotation;
    copy->TexOffset = TexOffset;
    copy->TexScale = TexScale;
    copy->ColFlag = ColFlag;
    copy->RdrFlag = RdrFlag;
    copy->AuxFlag = AuxFlag;
    copy->MatFlag = MatFlag;
    for (s32 i = 0; i < NbBitmaps; ++i) copy->bitmaps[i] = bitmaps[i];
    copy->Changed();
    copy->UpdateTMatrix();
    return handle;
}

void Material_Z::UpdateTMatrix() {
    Vec2f turn;
    O_SinCos(turn, TexRotation);
    const f32 s = turn.x, c = turn.y;
    TMatrix[0].x = c * TexScale.x, TMatrix[0].y = -s * TexScale.y;
    TMatrix[1].x = s * TexScale.x, TMatrix[1].y = c * TexScale.y;
    // Scale and rotation alone move the texture's corner (1, 1) to (u, v), and its middle to (u / 2, v / 2). The
    // translation (row 2) moves the middle back to (0.5, 0.5), or to (-0.5, -0.5), which is the middle of the next copy
    // of a repeated texture. It also applies the offset.
    const f32 u = TMatrix[0].x + TMatrix[1].x, v = TMatrix[0].y + TMatrix[1].y;
    if (MatFlag & MaterialFlag::Centred) {
        TMatrix[2].x = TexOffset.x + 0.5f - 0.5f * u;
        TMatrix[2].y = TexOffset.y + 0.5f - 0.5f * v;
    } else {
        TMatrix[2].x = -(TexOffset.x + 0.5f) * u - 0.5f;
        TMatrix[2].y = -(TexOffset.y + 0.5f) * v - 0.5f;
    }
}

void Material_Z::Changed() {
    MatFlag &= u8(~MaterialFlag::HasBitmaps);
    for (s32 i = 0; i < NbBitmaps; ++i)
        if (bitmaps[i].Get()) MatFlag |= u8(1 << i);

    RdrFlag &= ~(RenderFlag::Blend | RenderFlag::AlphaTest);
    const Bitmap_Z* picture = bitmaps[0].Get();
    const BitmapTransp_Z transparency = picture ? picture->GetTransp() : BitmapTransp_Z::Opaque;
    if (Opacity < 1.0f || HasRenderFlag(RenderFlag::Add | RenderFlag::Subtract) ||
        transparency == BitmapTransp_Z::Blended)
        RdrFlag |= RenderFlag::Blend;
    else if (transparency == BitmapTransp_Z::CutOut)
        RdrFlag |= RenderFlag::AlphaTest;

    // If the material has a new code (MaterialCode), make the MaterialUser_Z for it. If the code is now 0, the old
    // MaterialUser_Z stays.
    const u32 code = GetCode();
    if (code == 0 || code == userCode) return;
    Clean();
    userCode = code;
    user = gData.MaterialMgr ? gData.MaterialMgr->GetMaterialUser(code) : nullptr;
}
