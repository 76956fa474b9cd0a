/// The resources that belong to the program, not to a level: default light, materials and textures, the libraries of
/// objects and materials, fonts and system cutscenes. What it lists stays alive.
#pragma once

#include "Light_Z.h"
#include "Material_Z.h"

class GameObj_Z;

class SystemDatas_Z : public HeapObject_Z {
public:
    void MarkHandles() {}
    void Minimize() {}
    /// For whatever no light of the level reaches.
    const LightData_ZHdl& GetDefaultLight() const { return defaultLight; }
    /// For whatever is drawn without a material: plain white.
    const Material_ZHdl& GetDefaultMaterial() const { return defaultMaterial; }
    /// How strongly bright things glow.
    const Material_ZHdl& GetBloomMaterial() const { return bloomMaterial; }
    const Bitmap_ZHdl& GetWhiteTexture() const { return whiteTexture; }
    /// Objects of a level that can be made by name while it lives.
    void AddExtGameObj(const Handle_Z<GameObj_Z>& library) {}
    void RemoveExtGameObj(const Handle_Z<GameObj_Z>& library) {}
    // To build: the registry and its commands.

private:
    LightData_ZHdl defaultLight;
    Material_ZHdl defaultMaterial;
    Material_ZHdl bloomMaterial;
    Bitmap_ZHdl whiteTexture;
};
