/*
 * Keeps a box of fog and turns it into values to draw with. UpdateObject builds the matrix from
 * position, rotation and scale, then writes the world matrix, colour and state into the data of
 * the nodes that show the fog. GetFogVec reads only that data, so a change shows after the next
 * update.
 */
#include "HFog_Z.h"
#include "DrawInfo_Z.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"

HFog_Z::HFog_Z() {
    geometryType = HFOG_Z;
    EnableFlag(ObjectFlag::Ambience | ObjectFlag::HasBox | ObjectFlag::NoCollisionGrid | ObjectFlag::NoDrawGrid);
}

/// Matrix, rotation, colour, position, scale, active.
void HFog_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    DataReader_Z block = in.Sub(117);
    if (block.IsFailed()) return;
    matrix = block.M44();
    rotation = block.Q();
    color = block.V3();
    position = block.V3();
    scale = block.V3();
    active = block.U8() != 0;
}

void HFog_Z::Clean() {
    Object_Z::Clean();
    users.Empty();
}

void HFog_Z::UpdateObject(Node_Z* node, ObjectDatas_Z* data) {
    if (!node || !data) return;
    matrix.SetTRS(position, rotation, scale);
    Object_Z::UpdateObject(node, data);
    users.Update<HFogData_Z>(this, node, data, [this](const Node_Z& user, HFogData_Z& fog) {
        fog.Values = {.Matrix = user.GetWorldMatrix() * matrix, .Color = color, .Active = active};
    });
}

Vec4f HFog_Z::GetFogVec(const DrawInfo_Z& info, const HFogData_Z* data) {
    if (!data || !data->Values.Active) return {0, 0, 0, 255};
    const Mat4x4 toCamera = info.worldToCamera * data->Values.Matrix;
    const Vec3f up = toCamera.Row(1);
    // The row is the box's height axis in camera space, as long as the box is high. Dividing by
    // its squared length makes the result grow by 256 from bottom to top: for a height of 4 the
    // plane has length 64, and a point 2 up gets 128.
    const Vec3f plane = up * (256.0f / up.GetNorm2());
    gData.MainRdr->SetCurrentFogColor(data->Values.Color);
    return Vec4f(plane, -(toCamera.GetTranslation() * plane));
}

/// Matrix, colour, active.
void HFogData_Z::Load(DataReader_Z& in) {
    ObjectDatas_Z::Load(in);
    DataReader_Z block = in.Sub(77);
    if (block.IsFailed()) return;
    Values = {.Matrix = block.M44(), .Color = block.V3(), .Active = block.U8() != 0};
}

ObjectDatas_ZHdl HFogData_Z::Clone(const Object_ZHdl& object) {
    const HFogData_ZHdl copy(ObjectDatas_Z::Clone(object));
    if (HFogData_Z* data = copy.Get()) data->Values = Values;
    return copy;
}
