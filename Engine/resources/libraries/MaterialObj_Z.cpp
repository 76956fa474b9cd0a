/*
 * Loads links to material animations, resolves them in EndLoad, keeps them marked for the garbage
 * collection and searches them one after the other.
 */
#include "MaterialObj_Z.h"

void MaterialObj_Z::Load(DataReader_Z& in) { ::LoadLinks(materials, in); }

void MaterialObj_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    UpdateLinks(materials);
}

bool MaterialObj_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    for (const Link_Z<MaterialAnim_Z>& material : materials) material.MarkHandles();
    return true;
}

MaterialAnim_ZHdl MaterialObj_Z::GetMaterialByName(const Name_Z& name) const {
    // If two animations have the same name, the first in the list wins.
    for (const Link_Z<MaterialAnim_Z>& material : materials)
        if (const MaterialAnim_Z* anim = material.Get(); anim && anim->GetName() == name) return material;
    return {};
}
