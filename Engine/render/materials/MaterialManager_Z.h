/// Plays the material animations. Also creates what a material's code (MaterialCode) adds to it, such as waves on
/// water (MaterialUser_Z).
/// It keeps no animation alive: the garbage collection deletes those that nothing else refers to.
#pragma once

#include "MaterialAnim_Z.h"

class MaterialManager_Z : public HeapObject_Z {
public:
    using UserFactory = MaterialUser_Z* (*)();

    MaterialManager_Z();
    virtual ~MaterialManager_Z() = default;

    void AddMaterialAnim(const MaterialAnim_ZHdl& animation);
    void Update(f32 dt);
    void Reset();
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    /// Called by the garbage collection. Despite its name, it marks nothing: it forgets the animations that haven't
    /// been marked as in use yet.
    void MarkHandles();

    /// The first animation of that name; null when there is none.
    MaterialAnim_ZHdl GetMaterialByName(const Name_Z& name) const;
    MaterialAnim_ZHdl GetMaterialAnimFromMaterial(const Material_ZHdl& material) const;

    /// Sets the function that makes the MaterialUser_Z for materials with this code. Only the first registration of a
    /// code counts.
    void RegisterMaterialUser(u32 code, UserFactory factory);
    /// A new MaterialUser_Z for a material with this code; null when it needs none.
    MaterialUser_Z* GetMaterialUser(u32 code) const;

private:
    struct UserEntry {
        u32 code;
        UserFactory factory;
    };
    DynArray_Z<MaterialAnim_ZHdl, 64> animations;
    DynArray_Z<MaterialAnim_ZHdl, 64> played; ///< those without the flag DrivenByOwner
    DynArray_Z<UserEntry, 16> users;
    bool paused = false;
};
