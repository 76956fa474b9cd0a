#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "File_Z.h"
#include "Globals_Z.h"
#include "Paths_Z.h"
#include "ResourceObject_Z.h"
#include <algorithm>
#include <cstdio>
#include <string_view>

/// Archives of another version are refused.
constexpr s32 ArchiveVersion = 6;

static bool CloneClass() {
    if (gData.Cons->GetNbParam() != 3) return false;
    return gData.ClassMgr->CloneClasses(Name_Z(gData.Cons->GetParamStr(1)), Name_Z(gData.Cons->GetParamStr(2)));
}

static constexpr CommandEntry_Z Commands[] = {
    {"CloneClass", CloneClass, " ClonedClassName ClassName"},
};

ClassManager_Z::ClassManager_Z() {
    std::snprintf(versionText, sizeof versionText, "v1.%02d.63.01 - Mirtu Studio - Unified Stream Foundation",
                  ArchiveVersion);
    if (gData.Cons) gData.Cons->AddCommands(Commands);
}

ClassManager_Z::~ClassManager_Z() = default;

void ClassManager_Z::Minimize() {
    HandleManager_Z::Minimize();
    classes.Minimize();
}

// ---- The registry

s16 ClassManager_Z::FindClass(const Name_Z& cls) const {
    const S32Hash_Z* entry = classIndex.Find(cls.GetID());
    return entry ? s16(entry->value) : s16(-1);
}

void ClassManager_Z::RegisterClass(const char* name, const char* parent, Factory_Z factory) {
    Name_Z id(name);
    classIndex.Insert({id.GetID(), classes.GetSize()});
    classes.Add({id, Name_Z(parent), factory, 0, 0, -1});
}

void ClassManager_Z::RegisterClassType(const char* name, u8 setBits, u8 clearBits) {
    s16 classId = FindClass(Name_Z(name));
    if (!CHECK_Z(classId >= 0, "only registered classes have type flags")) return;
    u8& flags = classes[classId].flags;
    flags = u8((flags | setBits) & ~clearBits);
}

bool ClassManager_Z::IsObjectInherit(const Name_Z& cls, const Name_Z& ancestor) const {
    // No chain is longer than the table; one that is goes round in a circle.
    s16 classId = FindClass(cls);
    for (s32 steps = classes.GetSize(); classId >= 0 && steps > 0; --steps) {
        const Name_Z& parent = classes[classId].parent;
        if (parent == ancestor) return true;
        classId = FindClass(parent);
    }
    return false;
}

Name_Z ClassManager_Z::GetClassName(const BaseObject_ZHdl& handle) const {
    const HandleRec_Z* record = RecordOf(handle);
    return record && record->ClassId >= 0 ? classes[record->ClassId].name : Name_Z();
}

bool ClassManager_Z::CloneClasses(const Name_Z& newName, const Name_Z& source) {
    s16 sourceId = FindClass(source);
    if (sourceId < 0 || !classIndex.Insert({newName.GetID(), classes.GetSize()})) return false;
    classes.Add({newName, classes[sourceId].parent, classes[sourceId].factory, 0, 0, sourceId});
    return true;
}

bool ClassManager_Z::IsCloneClass(const Name_Z& cls, Name_Z& source) const {
    s16 classId = FindClass(cls);
    bool isClone = classId >= 0 && classes[classId].cloneOf >= 0;
    source = isClone ? classes[classes[classId].cloneOf].name : cls;
    return isClone;
}

s32 ClassManager_Z::GetCloneClass(const Name_Z& source, DynArray_Z<Name_Z>& out) const {
    out.Empty();
    s16 sourceId = FindClass(source);
    if (sourceId < 0) return 0;
    for (const Class& cls : classes)
        if (cls.cloneOf == sourceId) out.Add(cls.name);
    return out.GetSize();
}

// ---- The factory

BaseObject_ZHdl ClassManager_Z::Create(s16 classId, const Name_Z& name, u8 flags) {
    if (classId < 0 || !classes[classId].factory) return {};
    ++classes[classId].nbCreated;
    return CreateNewHandle(classes[classId].factory(), name, classId, flags);
}

BaseObject_ZHdl ClassManager_Z::NewObject(const Name_Z& cls, const Name_Z& name) {
    return Create(FindClass(cls), name, 0);
}

Name_Z ClassManager_Z::GeneratedName(s16 classId) const {
    char text[17];
    fsprintfID(text, u32(classId), classes[classId].nbCreated);
    return Name_Z(text);
}

BaseObject_ZHdl ClassManager_Z::NewObject(const Name_Z& cls) {
    s16 classId = FindClass(cls);
    return classId < 0 ? BaseObject_ZHdl() : Create(classId, GeneratedName(classId), 0);
}

BaseObject_ZHdl ClassManager_Z::NewObject(const char* cls) {
    s16 classId = FindClass(Name_Z(cls));
    if (classId < 0) return {};
    Name_Z name = GeneratedName(classId);
    ++classes[classId].nbCreated; // these objects take every other number
    return Create(classId, name, 0);
}

BaseObject_ZHdl ClassManager_Z::NewResource(const Name_Z& cls, const Name_Z& name) {
    return Create(FindClass(cls), name, HandleFlag::Rsc);
}

// ---- Lookups

template <class Matches>
BaseObject_ZHdl ClassManager_Z::FindLive(Matches matches) const {
    for (s32 index = 0; index < HandleRecDA.GetSize(); ++index)
        if (HandleRecDA[index].ObjPtr && matches(HandleRecDA[index])) return HandleAt(index);
    return {};
}

BaseObject_ZHdl ClassManager_Z::GetObjectByName(const Name_Z& name) const {
    return FindLive([&](const HandleRec_Z& record) { return record.ObjPtr->GetName() == name; });
}

BaseObject_ZHdl ClassManager_Z::GetObjectByName(const Name_Z& cls, const Name_Z& name) const {
    s16 classId = FindClass(cls);
    if (classId < 0) return {};
    return FindLive(
        [&](const HandleRec_Z& record) { return record.ClassId == classId && record.ObjPtr->GetName() == name; });
}

BaseObject_ZHdl ClassManager_Z::GetHandleByName(const Name_Z& name) const {
    if (name.IsNull()) return {};
    return FindLive([&](const HandleRec_Z& record) { return record.Name == name; });
}

bool ClassManager_Z::GetClassHdls(const Name_Z& cls, DynArray_Z<BaseObject_ZHdl>& out) const {
    out.Empty();
    s16 classId = FindClass(cls);
    if (classId < 0) return false;
    for (s32 index = 0; index < HandleRecDA.GetSize(); ++index)
        if (HandleRecDA[index].ObjPtr && HandleRecDA[index].ClassId == classId) out.Add(HandleAt(index));
    return true;
}

BaseObject_ZHdl ClassManager_Z::GetResourceObject(const char* path) const {
    char name[264];
    const std::string_view root(gData.DataBasePath);
    if (!root.empty() && std::string_view(path).starts_with(root)) {
        PathSysToDB(path, name, sizeof name);
    } else {
        CopyText(name, path);
        std::replace(name, name + std::strlen(name), '\\', '>');
    }
    return FindResource(Name_Z(name));
}

bool ClassManager_Z::GetFile(const char* path, File_Z& file) {
    char system[260];
    PathKDBToSys(path, system, sizeof system);
    return file.Open(system, FileMode::Read);
}
