#include "ClassManager_Z.h"
#include "ABC_ScriptManager.h"
#include "Console_Z.h"
#include "File_Z.h"
#include "Globals_Z.h"
#include "HandleStream_Z.h"
#include "HeapReport_Z.h"
#include "Pack_Z.h"
#include "Paths_Z.h"
#include "ResourceObject_Z.h"
#include "StreamAgent_Z.h"
#include "XRamManager_Z.h"
#include <algorithm>
#include <string_view>

static bool CloneClass() {
    if (gData.Cons->GetNbParam() != 3) return false;
    return gData.ClassMgr->CloneClasses(Name_Z(gData.Cons->GetParamStr(1)), Name_Z(gData.Cons->GetParamStr(2)));
}

/// The archive that the current command names; null when it names none.
static const char* ArchiveName() {
    CHECK_Z(!gData.ClassMgr->IsBigFileWrite, "No Bigfile generation in not _NAME_Z_STRING Mode");
    CHECK_Z(gData.ClassMgr->IsBigFileRead, "No ASCII loading MASTERBF Mode");
    return gData.Cons->GetNbParam() > 1 ? gData.Cons->GetParamStr(1) : nullptr;
}

static bool OpenBF() {
    const char* name = ArchiveName();
    const char* agentClass = gData.Cons->GetNbParam() > 2 ? gData.Cons->GetParamStr(2) : "StreamAgent_Z";
    return name && gData.ClassMgr->OpenBigFile(name, Name_Z(agentClass));
}

static bool OpenBFS() {
    const char* name = ArchiveName();
    return name && gData.ClassMgr->OpenBigFileStream(name);
}

static bool CloseBF() {
    gData.ClassMgr->SetBigFileOpened(false);
    gData.ClassMgr->CloseBigFile();
    return true;
}

static constexpr CommandEntry_Z Commands[] = {
    {"OpenBF", OpenBF, " [BigFileName] [StreamAgentInherit=Default StreamAgent_Z]"},
    {"OpenBFS", OpenBFS, " [BigFileName]"},
    {"ForceBF", OpenBF},
    {"CloseBF", CloseBF},
    {"CloneClass", CloneClass, " ClonedClassName ClassName"},
};

ClassManager_Z::ClassManager_Z() {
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
    AddClass({Name_Z(name), Name_Z(parent), factory, 0, 0, -1});
}

/// False when the name is taken or the heap is full.
bool ClassManager_Z::AddClass(const Class& cls) {
    // Index the class only if the table has taken it. Otherwise, the index would lead beyond the table's end.
    const s32 index = classes.Add(cls);
    return index >= 0 && classIndex.Insert({cls.name.GetID(), index});
}

void ClassManager_Z::RegisterClassType(const char* name, u8 setBits, u8 clearBits) {
    s16 classId = FindClass(Name_Z(name));
    if (!CHECK_Z(classId >= 0, "only registered classes have type flags")) return;
    u8& flags = classes[classId].flags;
    flags = u8((flags | setBits) & ~clearBits);
}

bool ClassManager_Z::IsObjectInherit(const Name_Z& cls, const Name_Z& ancestor) const {
    // A chain of parents that is longer than the table must be a cycle, so stop there.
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
    if (sourceId < 0 || FindClass(newName) >= 0) return false;
    return AddClass({newName, classes[sourceId].parent, classes[sourceId].factory, 0, 0, sourceId});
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
    if (classId < 0 || !classes[classId].factory.make) return {};
    ++classes[classId].nbCreated;
    return CreateNewHandle(classes[classId].factory.make(), name, classId, flags);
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
    // Create counts the object a second time, which skips a number. Leave it so: otherwise, generated names would
    // change.
    ++classes[classId].nbCreated;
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

// ---- Archives

bool ClassManager_Z::OpenBigFile(const char* name, const Name_Z& agentClass) {
    constexpr Name_Z Default("StreamAgent_Z");
    const Name_Z& cls = IsObjectInherit(agentClass, Default) ? agentClass : Default;
    ABC_ScriptManager& agents = *gData.ScriptMgr;
    if (GetClassName(agents.GetStreamAgent()) != cls) agents.SetStreamAgent(cls);
    auto* agent = static_cast<StreamAgent_Z*>(agents.GetStreamAgent().Get());
    if (!agent) return false;
    String_Z<256> path;
    path.Sprintf("%s%s.DGC", BigFilePrefix, name);
    agent->OpenBigFile(path);
    return true;
}

bool ClassManager_Z::CloseBigFile() {
    auto* agent = static_cast<StreamAgent_Z*>(gData.ScriptMgr->GetStreamAgent().Get());
    if (agent) agent->CloseBigFile();
    return agent != nullptr;
}

bool ClassManager_Z::OpenBigFileStream(const char* name) {
    if (!HandleStream) HandleStream = new HandleStream_Z;
    if (!HandleStream) return false;
    String_Z<256> path;
    path.Sprintf("%s%s.STR", BigFilePrefix, name);
    HandleStream->Open(path);
    return true;
}

/// Reports a record that its class hasn't read to the end: it was written for another class or version. Also reports
/// when memory ran out during the reading.
static void CheckUsedUp(DataReader_Z& in, u32 nbHeapFailuresBefore) {
    if (GetNbHeapFailures() != nbHeapFailuresBefore) in.FailForRoom();
    if (!in.IsFailed() && in.Left() > 0) in.Fail("it is longer than its class reads");
}

void ClassManager_Z::LoadResource(BigFileRsc_Z& resource) {
    const DataSource_Z& source = resource.source;
    resource.object = FindResource(source.resource);
    if (!resource.object.IsNull()) {
        // The name is taken. If the resource that has it is of the same class, and this load hasn't created it, it is
        // the same thing: keep it, and skip the new one. Otherwise, two different things have one name: refuse the new
        // one.
        if (resource.loaded.Contains(resource.object) || GetClassName(resource.object) != source.className)
            resource.Refuse("another one has its name");
        return;
    }
    const u32 nbHeapFailures = GetNbHeapFailures();
    resource.object = NewResource(source.className, source.resource);
    HandleRec_Z* record = RecordOf(resource.object);
    if (!record && GetNbHeapFailures() != nbHeapFailures) return; // the log already says that the heap is full
    if (!record) return resource.Refuse("nothing of that class can be made");
    resource.loaded.Add(resource.object);
    record->ObjPtr->LoadLinks(resource.links);
    CheckUsedUp(resource.links, nbHeapFailures);
    LoadResourceData(resource);
}

/// Puts the data into auxiliary RAM, from where it is loaded when it is used; false when there is no room.
static bool StoreInXRam(HandleRec_Z& record, const BigFileRsc_Z& resource) {
    constexpr u32 Unit = 32; // only whole units can be written; zeros fill the last one
    if (!gData.XRamMgr) return false;
    const u32 whole = resource.dataSize / Unit * Unit, rest = resource.dataSize - whole;
    const s16 block = gData.XRamMgr->AllocBlock(s32(AlignUp(resource.dataSize, Unit)), s32(resource.object.ToU32()));
    if (block < 0) return false;
    const s32 address = gData.XRamMgr->GetBlockPtr(block);
    u8 last[Unit] = {};
    std::memcpy(last, resource.data + whole, rest);
    gData.XRamMgr->Write(resource.data, address, whole);
    if (rest > 0) gData.XRamMgr->Write(last, address + s32(whole), Unit);
    record.XRamBlock = block;
    record.Flag |= HandleFlag::XRam;
    return true;
}

static void Load(BaseObject_Z& object, const u8* data, const BigFileRsc_Z& resource) {
    DataReader_Z in(data, resource.dataSize, &resource.source);
    const u32 nbHeapFailures = GetNbHeapFailures();
    object.Load(in);
    CheckUsedUp(in, nbHeapFailures);
}

void ClassManager_Z::LoadResourceData(BigFileRsc_Z& resource) {
    HandleRec_Z& record = *RecordOf(resource.object);
    const u8 classFlags = GetClassFlags(record.ClassId);
    if (!resource.packed && (classFlags & ClassFlag::DataInXRam) && StoreInXRam(record, resource)) return;
    if (!resource.packed && (classFlags & ClassFlag::DataDeferrable) && resource.mayDefer) {
        record.Flag |= HandleFlag::Deferred;
        return;
    }
    record.Flag = u8((record.Flag & ~HandleFlag::Queued) | HandleFlag::Loaded);
    if (!resource.packed) return Load(*record.ObjPtr, resource.data, resource);

    // Unpack the data into the part of the buffer that is in front of it: the resources there have been loaded already.
    // If that part is too small, the unpacker allocates memory.
    const u32 room = u32(resource.data - resource.buffer);
    const bool fits = resource.dataSize <= room;
    const u32 nbHeapFailures = GetNbHeapFailures();
    UnPack_Z unpacked(resource.data, resource.storedSize, fits ? resource.buffer : nullptr, fits ? room : 0);
    if (unpacked.IsValid() && unpacked.GetSize() == resource.dataSize)
        Load(*record.ObjPtr, unpacked.GetDatas(), resource);
    else
        resource.Refuse(GetNbHeapFailures() != nbHeapFailures ? "there is no room for it in memory"
                                                              : "its packed data is damaged");
}
