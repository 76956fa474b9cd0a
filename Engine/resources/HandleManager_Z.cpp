#include "HandleManager_Z.h"
#include "ABC_ScriptManager.h"
#include "AnimationManager_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "DataReader_Z.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "HandleStream_Z.h"
#include "InputPlatForm_Z.h"
#include "Manipulator_Z.h"
#include "MaterialManager_Z.h"
#include "Movie_Z.h"
#include "ObjectBankManager_Z.h"
#include "ParticlesManager_Z.h"
#include "Renderer_Z.h"
#include "ScriptInputManager_Z.h"
#include "SoundManager_Z.h"
#include "SystemDatas_Z.h"
#include "VolatileMgr_Z.h"
#include "WorldManager_Z.h"
#include "XRamManager_Z.h"
#include <algorithm>

/// How many records the table grows by.
constexpr s32 GrowStep = 0x4000;
constexpr u16 LastKey = 255;
/// Values of HandleRec_Z::Mark.
constexpr s8 Unmarked = 0, Marked = 1, JustCreated = 2, Postponed = 3;

constinit HandleRec_Z* BaseObject_ZHdl::records = nullptr;
constinit u32 BaseObject_ZHdl::nbRecords = 0;

BaseObject_Z* BaseObject_ZHdl::GetXRam() const { return gData.ClassMgr->GetPtrXRam(records[ID()]); }

// ---- Records

HandleManager_Z::HandleManager_Z() { ExpandSize(); }

HandleManager_Z::~HandleManager_Z() {
    delete HandleStream;
    BaseObject_ZHdl::records = nullptr;
    BaseObject_ZHdl::nbRecords = 0;
}

bool HandleManager_Z::ExpandSize() {
    s32 first = HandleRecDA.GetSize();
    s32 size = std::min(first + GrowStep, s32(HandleRecDA.MaxCount));
    if (size == first || !freeIndices.SetSize(size) || !HandleRecDA.SetSize(size)) return false;
    // The lowest new index is taken first.
    for (s32 index = size - 1; index >= first; --index) freeIndices[nbFree++] = index;
    BaseObject_ZHdl::records = HandleRecDA.GetArrayPtr();
    BaseObject_ZHdl::nbRecords = u32(size);
    return true;
}

BaseObject_ZHdl HandleManager_Z::CreateNewHandle(BaseObject_Z* object, const Name_Z& name, s16 classId, u8 flags) {
    if (!object) return {};
    if (nbFree == 0 && !ExpandSize()) {
        delete object;
        return {};
    }
    s32 index = freeIndices[--nbFree];
    HandleRec_Z& record = HandleRecDA[index];
    record.ObjPtr = object;
    record.Name = name;
    record.XRamBlock = -1;
    record.ClassId = classId;
    record.Flag = flags;
    record.Mark = JustCreated;
    const BaseObject_ZHdl handle = HandleAt(index);
    object->SetHandle(index, handle.Key());
    object->SetName(name, false);
    // Init may create further objects. The table may then move, so `record` can't be used any more.
    object->Init();
    if (const HandleRec_Z* live = RecordOf(handle)) AddResourceRef(*live, handle);
    return handle;
}

void HandleManager_Z::DeleteHandle(const BaseObject_ZHdl& handle) {
    // Copy the handle: `handle` may be a member of the object that is deleted here.
    const BaseObject_ZHdl dying = handle;
    HandleRec_Z* record = RecordOf(dying);
    if (!record || !record->ObjPtr) return;
    if (record->XRamBlock != -1 && gData.XRamMgr) gData.XRamMgr->FreeBlock(record->XRamBlock);
    record->XRamBlock = -1;
    RemoveResourceRef(*record, dying);
    record->Mark = Unmarked;
    record->ClassId = -1;
    // The destructor may create objects. The table may then move, so find the record again.
    delete record->ObjPtr;
    record = &HandleRecDA[s32(dying.ID())];
    record->ObjPtr = nullptr;
    record->Name = Name_Z();
    record->Flag = 0;
    // With a key that it had before, an old handle would lead to its next object, which may be of another class.
    if (++record->Key > LastKey)
        ++nbUsedUp;
    else
        freeIndices[nbFree++] = s32(dying.ID());
}

HandleRec_Z* HandleManager_Z::RecordOf(const BaseObject_ZHdl& handle) {
    if (s32(handle.ID()) >= HandleRecDA.GetSize()) return nullptr;
    HandleRec_Z& record = HandleRecDA[s32(handle.ID())];
    return record.Key == handle.Key() ? &record : nullptr;
}

const HandleRec_Z* HandleManager_Z::RecordOf(const BaseObject_ZHdl& handle) const {
    return const_cast<HandleManager_Z*>(this)->RecordOf(handle);
}

BaseObject_ZHdl HandleManager_Z::HandleAt(s32 index) const { return {index, u8(HandleRecDA[index].Key)}; }

void HandleManager_Z::ChangeHandleName(const BaseObject_ZHdl& handle, const Name_Z& name) {
    if (HandleRec_Z* record = RecordOf(handle)) record->Name = name;
}

Name_Z HandleManager_Z::GetHandleName(const BaseObject_ZHdl& handle) const {
    const HandleRec_Z* record = RecordOf(handle);
    return record ? record->Name : Name_Z();
}

// ---- The resource index: name to handle. When a renamed resource is deleted, its entry stays, but the handle in it is
// stale.

s32 HandleManager_Z::IsResourceRef(const Name_Z& name) const {
    const S32Hash_Z* entry = resourceIndex.Find(name.GetID());
    if (!entry) return -1;
    BaseObject_ZHdl handle = BaseObject_ZHdl::FromU32(u32(entry->value));
    return RecordOf(handle) ? s32(handle.ID()) : -1;
}

void HandleManager_Z::AddResourceRef(const HandleRec_Z& record, const BaseObject_ZHdl& handle) {
    if (!(record.Flag & HandleFlag::Rsc)) return;
    S32Hash_Z* entry = resourceIndex.Find(record.Name.GetID());
    if (entry && !RecordOf(BaseObject_ZHdl::FromU32(u32(entry->value)))) {
        entry->value = s32(handle.ToU32());
        return;
    }
    bool added = resourceIndex.Insert({record.Name.GetID(), s32(handle.ToU32())});
    CHECK_Z(added, "two resources of one name: the first stays in the index");
}

void HandleManager_Z::RemoveResourceRef(const HandleRec_Z& record, const BaseObject_ZHdl& handle) {
    if (!(record.Flag & HandleFlag::Rsc)) return;
    const S32Hash_Z* entry = resourceIndex.Find(record.Name.GetID());
    if (entry && u32(entry->value) == handle.ToU32()) resourceIndex.Remove(record.Name.GetID());
}

// ---- Marking

void HandleManager_Z::ClearMark() {
    for (HandleRec_Z& record : HandleRecDA) record.Mark = Unmarked;
}

bool HandleManager_Z::MarkHandle(const BaseObject_ZHdl& handle) {
    HandleRec_Z* record = RecordOf(handle);
    if (!record || record->Mark == Marked) return false;
    record->Mark = Marked;
    return true;
}

void HandleManager_Z::MarkHandles(const BaseObject_ZHdl& handle) {
    // Objects mark each other by recursion. A damaged archive may have chains of objects that would overflow the stack,
    // so the objects below this depth have to wait until the outermost call looks for them.
    constexpr s32 MaxDepth = 1000;
    HandleRec_Z* record = RecordOf(handle);
    if (!record || !record->ObjPtr || record->Mark == Marked) return;
    if (markDepth == MaxDepth) {
        record->Mark = Postponed;
        anyPostponed = true;
        return;
    }
    ++markDepth;
    record->ObjPtr->MarkHandles();
    while (markDepth == 1 && std::exchange(anyPostponed, false))
        for (HandleRec_Z& waiting : HandleRecDA) {
            if (waiting.Mark != Postponed) continue;
            waiting.Mark = Unmarked;
            waiting.ObjPtr->MarkHandles();
        }
    --markDepth;
}

s8 HandleManager_Z::IsMarked(const BaseObject_ZHdl& handle) const {
    const HandleRec_Z* record = RecordOf(handle);
    return record ? record->Mark : Unmarked;
}

template <auto Manager>
static void MarkRoot() {
    if (gData.*Manager) (gData.*Manager)->MarkHandles();
}

s32 HandleManager_Z::MarkRoots(s32 step) {
    static constexpr void (*Roots[NbMarkRoots])() = {
        MarkRoot<&Globals::AnimMgr>,       MarkRoot<&Globals::SoundMgr>,       MarkRoot<&Globals::WorldMgr>,
        MarkRoot<&Globals::ScriptMgr>,     MarkRoot<&Globals::GameMgr>,        MarkRoot<&Globals::SystemDatas>,
        MarkRoot<&Globals::ObjectBankMgr>, MarkRoot<&Globals::MaterialMgr>,    MarkRoot<&Globals::MainRdr>,
        MarkRoot<&Globals::Cons>,          MarkRoot<&Globals::ManipulatorMgr>, MarkRoot<&Globals::MovieMgr>,
    };
    if (step >= NbMarkRoots) return -1;
    if (step <= 0 && HandleStream) HandleStream->MarkHandles();
    if (step >= 0)
        Roots[step]();
    else
        for (auto mark : Roots) mark();
    return step + 1;
}

// ---- Collection

s32 HandleManager_Z::CheckHandles() {
    if (asynchCheck) return 0;
    checkRequested = checkForbidden;
    if (checkForbidden) return 0;

    // A destructor may drop the last reference to another object, so repeat this until nothing more is deleted.
    s32 nbDeleted = 0;
    for (s32 inPass = -1; inPass != 0; nbDeleted += inPass) {
        ClearMark();
        MarkRoots(-1);
        inPass = DeleteUnmarked(nbDeleted == 0);
    }
    Minimize();
    checkDone = true;
    return nbDeleted;
}

s32 HandleManager_Z::DeleteUnmarked(bool first) {
    s32 nbDeleted = 0;
    for (s32 index = 0; index < HandleRecDA.GetSize(); ++index) {
        if (!IsGarbage(index)) continue;
        if (first && nbDeleted == 0 && gData.MainRdr) gData.MainRdr->CleanAllDatas();
        DeleteHandle(HandleAt(index));
        ++nbDeleted;
    }
    return nbDeleted;
}

bool HandleManager_Z::ForbidCheckHandles(bool forbid) {
    const bool wasForbidden = checkForbidden;
    if (forbid && wasForbidden) return true;
    checkForbidden = forbid;
    if (forbid)
        checkRequested = false;
    else if (checkRequested)
        CheckHandles();
    return wasForbidden;
}

bool HandleManager_Z::TakeCheckDone() { return std::exchange(checkDone, false); }

// ---- The collection spread over frames: one root per frame, then as many deletions as fit into a frame's time.

bool HandleManager_Z::AsynchCheckHandles() {
    if (gData.Cons->IsFlagEnable(ConsoleFlag::Wait)) return false;
    asynchCheck = true;
    sweepIndex = -1;
    markStep = 0;
    ClearMark();
    gData.Cons->EnableFlag(ConsoleFlag::WaitCollection);
    return true;
}

void HandleManager_Z::UpdateAsynchCheck(f32 dt) {
    if (sweepIndex >= 0) {
        Sweep(dt);
    } else if (markStep >= 0) {
        // The first step runs in the frame in which the collection was requested, and marks nothing.
        s32 next = markStep == 0 ? 0 : MarkRoots(markStep - 1);
        markStep = next < 0 ? -1 : next + 1;
    } else {
        if (gData.WorldMgr) gData.WorldMgr->Assume();
        MarkFromNewObjects();
        sweepIndex = HandleRecDA.GetSize() - 1;
        while (sweepIndex >= 0 && !IsGarbage(sweepIndex)) --sweepIndex;
        if (sweepIndex >= 0) return;
        asynchCheck = false;
        Minimize();
        gData.Cons->Release(ConsoleFlag::WaitCollection);
    }
}

/// Marks the objects that were created since the collection began, and everything that they refer to.
void HandleManager_Z::MarkFromNewObjects() {
    for (s32 index = 0; index < HandleRecDA.GetSize(); ++index)
        if (HandleRecDA[index].Mark == JustCreated) HandleRecDA[index].ObjPtr->MarkHandles();
}

void HandleManager_Z::Sweep(f32 budget) {
    // Deletions between two looks at the clock. Reading it costs as much as a small deletion.
    constexpr s32 DeletionsPerLook = 6;
    f32 lastLook = GetAbsoluteTime();
    for (s32 nbDeleted = 0; sweepIndex >= 0 && budget > 0; --sweepIndex) {
        if (!IsGarbage(sweepIndex)) continue;
        DeleteHandle(HandleAt(sweepIndex));
        if (++nbDeleted % DeletionsPerLook != 0) continue;
        f32 now = GetAbsoluteTime();
        budget -= SecondsBetween(lastLook, now);
        lastLook = now;
    }
}

void HandleManager_Z::Update(f32 dt) {
    if (asynchCheck)
        UpdateAsynchCheck(dt);
    else if (HandleStream)
        HandleStream->Update(dt);
}

void HandleManager_Z::Draw(DrawInfo_Z& info) {
    if (HandleStream) HandleStream->Draw(info);
}

template <class Manager>
static void MinimizeIt(Manager* manager) {
    if (manager) manager->Minimize();
}

void HandleManager_Z::Minimize() {
    resourceIndex.Minimize();
    MinimizeIt(gData.AnimMgr);
    MinimizeIt(gData.SoundMgr);
    MinimizeIt(gData.ScriptInputMgr);
    MinimizeIt(gData.SystemDatas);
    MinimizeIt(gData.ObjectBankMgr);
    MinimizeIt(gData.MainRdr);
    MinimizeIt(gData.ManipulatorMgr);
    MinimizeIt(gData.ScriptMgr);
    MinimizeIt(gData.VolatileMgr);
    MinimizeIt(gData.ParticlesMgr);
    MinimizeIt(gData.InputMgr);
    gData.Minimize();
    MemManager.PrintStatus();
}

// ---- Data in auxiliary RAM

BaseObject_Z* HandleManager_Z::GetPtrXRam(HandleRec_Z& record) {
    BaseObject_Z* object = record.ObjPtr;
    if (!(record.Flag & HandleFlag::XRam)) return object;
    s32 frame = s32(gData.FrameCount);
    if (record.Flag & HandleFlag::XRamLoaded) {
        gData.XRamMgr->LockBlockAt(record.XRamBlock, frame);
        return object;
    }
    u8* copy = gData.XRamMgr->Get(record.XRamBlock, frame);
    if (!copy) return nullptr;
    record.Flag |= HandleFlag::XRamLoaded;
    DataSource_Z source{"auxiliary RAM", gData.ClassMgr->GetClassName(object->GetHandle()), record.Name};
    DataReader_Z in(copy, u32(gData.XRamMgr->GetBlockSize(record.XRamBlock)), &source);
    object->Load(in);
    object->EndLoadLinks();
    object->AfterEndLoad();
    gData.XRamMgr->EndGet(copy);
    return object;
}

bool HandleManager_Z::RemovedXRamResource(const BaseObject_ZHdl& handle, u8 flags) {
    HandleRec_Z* record = RecordOf(handle);
    if (!CHECK_Z(record, "no object for this copy in auxiliary RAM") || !(record->Flag & flags)) return false;
    record->ObjPtr->Clean();
    RecordOf(handle)->Flag &= u8(~flags);
    return true;
}
