/// Plays the material animations, and knows which material codes come with a MaterialUser_Z.
/// It keeps no animation alive: those that nothing else refers to are forgotten at the next collection of unused
/// objects.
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
    /// Called while a collection of unused objects marks what is in use. This function marks nothing: it removes the
    /// animations that aren't marked yet from the lists.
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
