/// Resources that the whole program can use: default light, materials and textures, the libraries of objects and
/// materials, fonts and system cutscenes. They are kept alive as long as they are listed here.
#pragma once

#include "GameObj_Z.h"
#include "Light_Z.h"
#include "MaterialAnim_Z.h"

class Fonts_Z;
class MaterialObj_Z;
class Rtc_Z;

class SystemDatas_Z : public HeapObject_Z {
public:
    using FontArray = DynArray_Z<Handle_Z<Fonts_Z>, 4>;

    /// Creates the built-in resources.
    SystemDatas_Z();
    void MarkHandles();
    void Minimize();

    // ---- Libraries. These add or remove the resource of a file ("DB:>NAME.TGAMEOBJ"). Adding answers false when the
    // resource isn't loaded; removing answers false when it isn't in the list.
    bool LoadObjects(const char* path);
    bool RemoveObjects(const char* path);
    bool LoadMaterialLib(const char* path);
    bool RemoveMaterialLib(const char* path);
    bool LoadFont(const char* path);
    bool RemoveFont(const char* path);
    /// Also false when the cutscene is in the list already.
    bool LoadSysRtc(const char* path);
    bool RemoveSysRtc(const char* path);
    /// Adds the library of a level.
    void AddExtGameObj(const GameObj_ZHdl& library) { levelObjects.Add(library); }
    void RemoveExtGameObj(const GameObj_ZHdl& library);

    // ---- Searches; null when nothing matches. The libraries of levels come last.
    Node_ZHdl GetObjectByName(const Name_Z& name, GeometryType_Z type = NO_GEOMETRY) const;
    /// The library that has this object.
    GameObj_ZHdl GetGameObjectByObjectName(const Name_Z& name, GeometryType_Z type = NO_GEOMETRY) const;
    /// Searches the libraries, then all material animations.
    MaterialAnim_ZHdl GetMaterialByName(const Name_Z& name) const;
    Handle_Z<Rtc_Z> GetSysRtcByObjectName(const Name_Z& name) const;

    FontArray& GetFonts() { return fonts; }
    /// The font's index in the list, or -1.
    s32 GetFontId(const Name_Z& name) const;

    // ---- Built-in resources
    const Material_ZHdl& GetDefaultMaterial() const { return defaultMaterial; }
    const MaterialAnim_ZHdl& GetDefaultMaterialAnim() const { return defaultMaterialAnim; }
    const Material_ZHdl& GetBlackMaterial() const { return blackMaterial; }
    const Material_ZHdl& GetBloomMaterial() const { return bloomMaterial; }
    const Material_ZHdl& GetSonarMaterial() const { return sonarMaterial; }
    const Material_ZHdl& GetRadialBlurMaterial() const { return radialBlurMaterial; }
    /// The material "SHADOW". It is looked up whenever a material library is added; null until it is found.
    const Material_ZHdl& GetShadowMaterial() const { return shadowMaterial; }
    const Bitmap_ZHdl& GetWhiteTexture() const { return whiteTexture; }
    const Bitmap_ZHdl& GetBlackTexture() const { return blackTexture; }
    /// For nodes that no light of a level reaches.
    const LightData_ZHdl& GetDefaultLight() const { return defaultLight; }

private:
    void BuildTextures();
    void BuildMaterials();
    void BuildLights();

    DynArray_Z<GameObj_ZHdl> levelObjects;
    DynArray_Z<GameObj_ZHdl> objects;
    DynArray_Z<Handle_Z<MaterialObj_Z>> materials;
    FontArray fonts;
    DynArray_Z<Handle_Z<Rtc_Z>, 4> cutscenes;

    MaterialAnim_ZHdl defaultMaterialAnim;
    Material_ZHdl defaultMaterial, blackMaterial, bloomMaterial, stencilMaterial, sonarMaterial, radialBlurMaterial,
        overdrawMaterial, flashMaterial, shadowMaterial;
    Bitmap_ZHdl whiteTexture, blackTexture, bloomTexture;
    LightData_ZHdl defaultLight, subDefaultLight;
};
