/*
 * Creates textures, materials and lights in code, and keeps lists of libraries, fonts and
 * cutscenes that are searched by name. The constructor already uses the class manager and the
 * material manager, so both must exist before it. GameObj_Z::EndLoad asks for the default light,
 * so this object must exist before a library of nodes ends its load. The Load methods get a
 * resource from the class manager by its path and enter it in a list, and the Remove methods take
 * it out. While it is in a list, MarkHandles keeps it alive.
 */
#include "SystemDatas_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "MaterialManager_Z.h"
#include "MaterialObj_Z.h"
#include "Paths_Z.h"
#include "ProgramControl_Z.h"
#include <cstring>

// ---- Built-in resources

/// Creates a built-in resource. The program can't run without it, so it ends here if that fails.
template <class T>
static T& Create(Handle_Z<T>& handle, const char* cls, const char* name) {
    handle = Handle_Z<T>(gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name)));
    T* object = handle.Get();
    if (!object) FatalError("SystemDatas_Z");
    return *object;
}

// Textures come first, because BuildMaterials hands their handles to the materials.
SystemDatas_Z::SystemDatas_Z() {
    BuildTextures();
    BuildMaterials();
    BuildLights();
}

static void BuildTexture(Bitmap_ZHdl& handle, const char* name, s32 side, u8 everyByte) {
    Bitmap_Z& texture = Create(handle, "Bitmap_Z", name);
    texture.InitBmap(side, side, BitmapFormat::RGB5A3, nullptr);
    texture.EnableFlag(BitmapFlag::BuiltByCode);
    texture.SetTransp(BitmapTransp_Z::Opaque);
    // A texel has 16 bits, and this fills both of its bytes alike. 0xFF gives 0xFFFF, whose top
    // bit selects opaque colour with 5 bits per channel, all at their maximum: white. 0 gives
    // 0x0000, which is black. If the texture got no memory, nothing is filled.
    if (texture.GetDatas()) std::memset(texture.GetDatas(), everyByte, texture.GetBlockSize());
}

void SystemDatas_Z::BuildTextures() {
    BuildTexture(whiteTexture, "WhiteTexture", 64, 0xFF);
    BuildTexture(blackTexture, "BlackTexture", 64, 0);
    BuildTexture(bloomTexture, "BloomTexture", 32, 0xFF);
}

void SystemDatas_Z::BuildMaterials() {
    Create(defaultMaterial, "Material_Z", "DefaultMaterial").SetBitmap(whiteTexture);
    Create(defaultMaterialAnim, "MaterialAnim_Z", "DefaultMaterialAnim").SetMaterial(defaultMaterial);
    gData.MaterialMgr->AddMaterialAnim(defaultMaterialAnim);
    Create(blackMaterial, "Material_Z", "BlackMaterial").SetBitmap(blackTexture);
    Create(flashMaterial, "Material_Z", "FlashMaterial");

    Material_Z& stencil = Create(stencilMaterial, "Material_Z", "StencilMaterial");
    stencil.SetCode(MaterialCode::Stencil);
    stencil.EnableRenderFlag(RenderFlag::Add);

    Material_Z& bloom = Create(bloomMaterial, "Material_Z", "BloomMaterial");
    bloom.SetCode(MaterialCode::Bloom);
    bloom.SetDiffuse({0.35f, 0.35f, 0.35f});
    bloom.SetOpacity(1);

    Material_Z& sonar = Create(sonarMaterial, "Material_Z", "SonarMaterial");
    sonar.SetCode(MaterialCode::Sonar);
    sonar.SetBitmap(bloomTexture);
    sonar.SetDiffuse(VEC3F_HALF);
    sonar.SetEmissive({0.75f, 0.75f, 1});
    sonar.GetParams() = {96, 80, 50, 30};

    Material_Z& blur = Create(radialBlurMaterial, "Material_Z", "RadialMBlurMaterial");
    blur.SetDiffuse(VEC3F_HALF);
    blur.SetEmissive({1, 0.75f, 0.75f});
    blur.GetParams() = {64, 64, 64, 64};

    // Nothing uses this material. It is meant for finding places where many surfaces are drawn over each other: each of
    // them adds a little violet.
    Material_Z& overdraw = Create(overdrawMaterial, "Material_Z", "OverdrawMaterial");
    overdraw.SetBitmap(whiteTexture);
    overdraw.SetDiffuse(VEC3F_NULL);
    // With a black diffuse colour, only this part adds light. Each layer adds 0.05 to red and
    // blue, so both are full after 20 layers.
    overdraw.SetEmissive({0.05f, 0, 0.05f});
    overdraw.EnableRenderFlag(RenderFlag::Add | RenderFlag::Blend);
}

void SystemDatas_Z::BuildLights() {
    const Vec3f dim(0.3f, 0.3f, 0.3f);
    Create(defaultLight, "LightData_Z", "DefaultLight").Values = {.Direction = VEC3F_FRONT, .Color = VEC3F_NULL};
    Create(subDefaultLight, "LightData_Z", "SubDefaultLight").Values = {
        .Direction = VEC3F_FRONT, .Color = VEC3F_NULL, .Ambient = dim};
}

// ---- Keeping alive

template <class T, u32 Grow>
static void MarkAll(const DynArray_Z<T, Grow>& list) {
    for (const T& handle : list) MarkLink(handle);
}

void SystemDatas_Z::MarkHandles() {
    MarkAll(levelObjects);
    MarkAll(objects);
    MarkAll(materials);
    MarkAll(fonts);
    MarkAll(cutscenes);
    // A built-in resource must be listed here as well as created, or the garbage collection could
    // delete it. The constructor doesn't create shadowMaterial; LoadMaterialLib sets it.
    for (const BaseObject_ZHdl& handle : std::initializer_list<BaseObject_ZHdl>{
             defaultMaterialAnim, defaultMaterial, blackMaterial, bloomMaterial, stencilMaterial, sonarMaterial,
             radialBlurMaterial, overdrawMaterial, flashMaterial, shadowMaterial, whiteTexture, blackTexture,
             bloomTexture, defaultLight, subDefaultLight})
        MarkLink(handle);
}

void SystemDatas_Z::Minimize() {
    levelObjects.Minimize();
    objects.Minimize();
    materials.Minimize();
}

// ---- Libraries

enum class Entered { NotLoaded, Before, Now };

/// Adds the resource of that path to the list. A resource of another class than `cls` counts as not loaded.
template <class T, u32 Grow>
static Entered Enter(DynArray_Z<Handle_Z<T>, Grow>& list, const char* cls, const char* path) {
    const Handle_Z<T> resource(gData.ClassMgr->GetResourceObject(path));
    // The handle has the type T before it is known whether the resource is one, so the class is
    // checked before the handle goes into the list.
    if (gData.ClassMgr->GetClassName(resource) != Name_Z(cls)) return Entered::NotLoaded;
    if (list.Contains(resource) >= 0) return Entered::Before;
    list.Add(resource);
    return Entered::Now;
}

template <class T, u32 Grow>
static bool TakeOut(DynArray_Z<Handle_Z<T>, Grow>& list, const char* path) {
    char system[260], canonical[260];
    // Converting the path to the system's form and back gives different spellings of it the same
    // name, which can then be compared with the names of the handles.
    PathKDBToSys(path, system, sizeof system);
    PathSysToDB(system, canonical, sizeof canonical);
    const Name_Z name(canonical);
    for (s32 i = 0; i < list.GetSize(); ++i) {
        if (gData.ClassMgr->GetHandleName(list[i]) != name) continue;
        list.Remove(i);
        return true;
    }
    return false;
}

bool SystemDatas_Z::LoadObjects(const char* path) { return Enter(objects, "GameObj_Z", path) != Entered::NotLoaded; }
bool SystemDatas_Z::RemoveObjects(const char* path) { return TakeOut(objects, path); }

bool SystemDatas_Z::LoadMaterialLib(const char* path) {
    if (Enter(materials, "MaterialObj_Z", path) == Entered::NotLoaded) return false;
    // Searches all libraries in the order of the list, not just the new one. If two of them
    // contain SHADOW, the material of the first is used. RemoveMaterialLib doesn't reset
    // shadowMaterial, and MarkHandles keeps it alive.
    if (const MaterialAnim_Z* shadow = GetMaterialByName(Name_Z("SHADOW")).Get())
        shadowMaterial = shadow->GetMaterial();
    return true;
}
bool SystemDatas_Z::RemoveMaterialLib(const char* path) { return TakeOut(materials, path); }

bool SystemDatas_Z::LoadFont(const char* path) { return Enter(fonts, "Fonts_Z", path) != Entered::NotLoaded; }
bool SystemDatas_Z::RemoveFont(const char* path) { return TakeOut(fonts, path); }

// Unlike the other Load methods, this returns false for an entry that was already in the list, so
// true means that this call has added it.
bool SystemDatas_Z::LoadSysRtc(const char* path) { return Enter(cutscenes, "Rtc_Z", path) == Entered::Now; }
bool SystemDatas_Z::RemoveSysRtc(const char* path) { return TakeOut(cutscenes, path); }

void SystemDatas_Z::RemoveExtGameObj(const GameObj_ZHdl& library) {
    const s32 index = levelObjects.Contains(library);
    if (index >= 0) levelObjects.Remove(index);
}

// ---- Searches

GameObj_ZHdl SystemDatas_Z::GetGameObjectByObjectName(const Name_Z& name, GeometryType_Z type) const {
    // `objects` goes before `levelObjects`, so a node there hides one of the same name and type in
    // a level's library.
    for (const auto* list : {&objects, &levelObjects})
        for (const GameObj_ZHdl& handle : *list)
            if (const GameObj_Z* library = handle.Get(); library && library->GetObjectByName(name, type).IsValid())
                return handle;
    return {};
}

Node_ZHdl SystemDatas_Z::GetObjectByName(const Name_Z& name, GeometryType_Z type) const {
    const GameObj_Z* library = GetGameObjectByObjectName(name, type).Get();
    // Finds the same node again, because both searches take the first match in the library.
    return library ? library->GetObjectByName(name, type) : Node_ZHdl();
}

MaterialAnim_ZHdl SystemDatas_Z::GetMaterialByName(const Name_Z& name) const {
    for (const MaterialObj_ZHdl& handle : materials)
        if (const MaterialObj_Z* library = handle.Get())
            if (const MaterialAnim_ZHdl found = library->GetMaterialByName(name); found.IsValid()) return found;
    // Comes last, so a library's material is preferred to one that the material manager finds by
    // the same name.
    return gData.MaterialMgr->GetMaterialByName(name);
}

template <class T, u32 Grow>
static s32 IndexByName(const DynArray_Z<Handle_Z<T>, Grow>& list, const Name_Z& name) {
    for (s32 i = 0; i < list.GetSize(); ++i) {
        const BaseObject_Z* object = static_cast<const BaseObject_ZHdl&>(list[i]).Get();
        if (object && object->GetName() == name) return i;
    }
    return -1;
}

Handle_Z<Rtc_Z> SystemDatas_Z::GetSysRtcByObjectName(const Name_Z& name) const {
    const s32 index = IndexByName(cutscenes, name);
    return index < 0 ? Handle_Z<Rtc_Z>() : cutscenes[index];
}

// The id is the index in `fonts`, or -1 if there is no such font. Taking a font out can change the
// ids of others, so they have to be asked for again after RemoveFont.
s32 SystemDatas_Z::GetFontId(const Name_Z& name) const { return IndexByName(fonts, name); }
