/// A library of materials. It lists the materials' animations (MaterialAnim_Z), and finds them by name.
#pragma once

#include "MaterialAnim_Z.h"

class MaterialObj_Z : public ResourceObject_Z {
public:
    // The record lists links to the animations, which lead to the materials.
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;

    /// Null when there is none.
    MaterialAnim_ZHdl GetMaterialByName(const Name_Z& name) const;

private:
    DynArray_Z<Link_Z<MaterialAnim_Z>> materials;
};
using MaterialObj_ZHdl = Handle_Z<MaterialObj_Z>;
