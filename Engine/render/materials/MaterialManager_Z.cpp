/*
 * Keeps two lists of animation handles: one for lookups, and one of those that Update and Reset go
 * through. AddMaterialAnim fills both, and MarkHandles prunes both during a garbage collection.
 * Separately, a table leads from material codes to the functions that make their MaterialUser_Z.
 */
#include "MaterialManager_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "WaterHeightMap_Z.h"

MaterialManager_Z::MaterialManager_Z() {
    for (u32 code : {MaterialCode::Waves, MaterialCode::WavesToo, MaterialCode::Water})
        RegisterMaterialUser(code, []() -> MaterialUser_Z* { return new WaterHeightMap_Z; });
}

void MaterialManager_Z::AddMaterialAnim(const MaterialAnim_ZHdl& animation) {
    // Checking one list is enough, because an animation enters the other only below. A second
    // entry there would advance it twice in each update.
    if (!animation.IsValid() || animations.Contains(animation) >= 0) return;
    animations.Add(animation);
    // The flag is read only here, so changing it later doesn't move the animation between the
    // lists.
    if (!animation.Get()->HasState(MaterialAnimFlag::DrivenByOwner)) played.Add(animation);
}

void MaterialManager_Z::Update(f32 dt) {
    if (paused) return;
    for (const MaterialAnim_ZHdl& handle : played)
        if (MaterialAnim_Z* animation = handle.Get()) animation->Update(dt);
}

void MaterialManager_Z::Reset() {
    for (const MaterialAnim_ZHdl& handle : played)
        if (MaterialAnim_Z* animation = handle.Get()) animation->Reset();
}

// Closes the gaps in place and keeps the order: if B of A, B, C is unmarked, C moves to index 1
// and the size becomes 2. Writing never overtakes reading, as `kept` can't pass the current entry.
static void ForgetUnmarked(DynArray_Z<MaterialAnim_ZHdl, 64>& list) {
    s32 kept = 0;
    for (const MaterialAnim_ZHdl& animation : list)
        if (animation.IsValid() && gData.ClassMgr->IsMarked(animation)) list[kept++] = animation;
    list.SetSize(kept, true);
}

void MaterialManager_Z::MarkHandles() {
    ForgetUnmarked(animations);
    ForgetUnmarked(played);
}

MaterialAnim_ZHdl MaterialManager_Z::GetMaterialByName(const Name_Z& name) const {
    for (const MaterialAnim_ZHdl& handle : animations) {
        const MaterialAnim_Z* animation = handle.Get();
        if (animation && animation->GetName() == name) return handle;
    }
    return {};
}

MaterialAnim_ZHdl MaterialManager_Z::GetMaterialAnimFromMaterial(const Material_ZHdl& material) const {
    for (const MaterialAnim_ZHdl& handle : animations) {
        const MaterialAnim_Z* animation = handle.Get();
        if (animation && animation->GetMaterial() == material) return handle;
    }
    return {};
}

void MaterialManager_Z::RegisterMaterialUser(u32 code, UserFactory factory) {
    for (const UserEntry& entry : users)
        if (entry.code == code) return;
    users.Add({code, factory});
}

MaterialUser_Z* MaterialManager_Z::GetMaterialUser(u32 code) const {
    // Code 0 stands for no code and gives null even if someone has registered it. Each call makes
    // a new object, which the caller has to release and delete.
    for (const UserEntry& entry : users)
        if (code != 0 && entry.code == code) return entry.factory();
    return nullptr;
}
