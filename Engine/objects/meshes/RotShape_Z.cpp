/*
 * Loads shapes that share one object, each with its own material and corners, and the data that a
 * node keeps for them. Load rejects arrays that are too short for the number of shapes. With
 * ObjectFlag::SkinMesh, materials are known by name at first, and AfterEndLoad turns the names
 * into numbers. Until then, GetMaterial has no meaningful number to work with for such an object.
 */
#include "RotShape_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"

/// The record of Points_Z; materials, and with ObjectFlag::SkinMesh a name for each; corners, texture coordinates,
/// material animations, fade-in distance, mode.
void RotShape_Z::Load(DataReader_Z& in) {
    Points_Z::Load(in);
    LoadArray(in, materialIds, 4, &DataReader_Z::U32);
    materialNames.SetSize(HasFlag(ObjectFlag::SkinMesh) ? materialIds.GetSize() : 0);
    for (Name_Z& name : materialNames) name = in.Name();
    LoadArray(in, corners, 12, &DataReader_Z::V3);
    LoadArray(in, coordinates, 8, &DataReader_Z::V2);
    LoadArray(in, materialAnims, 4);
    fade.In = in.F32();
    mode = in.U16();
    if (const char* damage = FindDamage()) in.Fail(damage);
    if (in.IsFailed()) Clean();
}

const char* RotShape_Z::FindDamage() const {
    constexpr s32 MaxShapes = 0x10000 / NbCorners; // corners have 16-bit numbers
    const s32 count = GetNbShapes();
    if (count > MaxShapes) return "too many shapes";
    // Longer arrays are accepted. Three shapes need at least 3 materials, 6 corners and 3 *
    // NbCorners coordinates.
    if (materialIds.GetSize() < count || corners.GetSize() < 2 * count || coordinates.GetSize() < NbCorners * count)
        return "a shape without its corners";
    // With names, the numbers in the file are replaced later by AfterEndLoad, so checking them
    // here would prove nothing.
    if (!HasFlag(ObjectFlag::SkinMesh))
        for (u32 id : materialIds)
            if (id >= u32(materialAnims.GetSize())) return "a shape without its material";
    return nullptr;
}

void RotShape_Z::EndLoad() {
    Points_Z::EndLoad();
    UpdateLinks(materialAnims);
}

void RotShape_Z::AfterEndLoad() {
    for (s32 i = 0; i < materialNames.GetSize(); ++i)
        materialIds[i] = u32(gData.AnimMgr->GetMaterialByName(materialNames[i]));
}

bool RotShape_Z::MarkHandles() {
    if (!Points_Z::MarkHandles()) return false;
    for (const Link_Z<MaterialAnim_Z>& animation : materialAnims) animation.MarkHandles();
    return true;
}

Material_Z* RotShape_Z::GetMaterial(s32 shape) const {
    // The numbers that AfterEndLoad writes haven't been checked against this array. As the
    // comparison is unsigned, a negative result of the lookup becomes a huge number and also ends
    // here.
    if (materialIds[shape] >= u32(materialAnims.GetSize())) return nullptr;
    const MaterialAnim_Z* animation = materialAnims[s32(materialIds[shape])].Get();
    return animation ? animation->GetMaterial().Get() : nullptr;
}

/// The record of ObjectDatas_Z; the number of shapes, flags (16 bits) for each, a record for each.
void RotShapeData_Z::Load(DataReader_Z& in) {
    ObjectDatas_Z::Load(in);
    LoadArray(in, shapeFlags, 2 + sizeof(Record), &DataReader_Z::U16);
    // Flags and records are parallel arrays with one entry for each shape, so loading fails if the
    // records don't get the same size.
    if (!records.SetSize(shapeFlags.GetSize())) in.FailForRoom();
    for (Record& record : records) in.Bytes(record.data(), sizeof record);
}

ObjectDatas_ZHdl RotShapeData_Z::Clone(const Object_ZHdl& object) {
    const Handle_Z<RotShapeData_Z> copy(ObjectDatas_Z::Clone(object));
    RotShapeData_Z* data = copy.Get();
    if (!data) return {};
    data->shapeFlags = shapeFlags;
    data->records = records;
    data->UpdatePointers(object.Get());

    const Object_Z* shown = object.Get();
    const s32 nbShown =
        shown && shown->GetGeometryType() == ROTSHAPE_Z ? static_cast<const RotShape_Z*>(shown)->GetNbShapes() : 0;
    // A mismatch is only logged: the copy keeps the number of shapes of its source.
    if (nbShown > 0 && nbShown != GetNbShapes())
        LogLine("%s has %d turning shapes and data for %d", shown->GetDebugName(), nbShown, GetNbShapes());
    return copy;
}

void RotShapeData_Z::SetHidden(s32 shape, bool hidden) {
    // A negative `shape` means all shapes, and a number past the end changes nothing. Only the
    // ShapeHidden bit is touched, so other flags survive.
    for (s32 i = 0; i < GetNbShapes(); ++i)
        if (shape < 0 || i == shape)
            shapeFlags[i] = hidden ? shapeFlags[i] | ShapeHidden : shapeFlags[i] & ~ShapeHidden;
}
