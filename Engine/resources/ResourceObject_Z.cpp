/*
 * Turns the names stored in archives into handles of loaded resources. Links are first read as
 * names; EndLoad then looks them up through FindResource, so their targets must be in the table by
 * then. During a collection, a resource passes its mark on to its links.
 */
#include "ResourceObject_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "NameText_Z.h"

bool IsOfKind(const BaseObject_ZHdl& handle, u64 kind) {
    const HandleRec_Z* record = gData.ClassMgr->RecordOf(handle);
    return record && (gData.ClassMgr->GetLinkKinds(record->ClassId) & kind);
}

BaseObject_ZHdl FindResource(const Name_Z& name, u64 kind) {
    s32 index = name.IsNull() ? -1 : gData.ClassMgr->IsResourceRef(name);
    if (index < 0) return {};
    BaseObject_ZHdl found = gData.ClassMgr->HandleAt(index);
    // A `kind` of 0 is tested first, since IsOfKind would answer false for it: no bit can match.
    if (kind == 0 || IsOfKind(found, kind)) return found;
    LogLine("A link leads to resource %s, which is of another class", NameText(name));
    return {};
}

BaseObject_Z* FindResourcePtr(const Name_Z& name, u64 kind) {
    const HandleRec_Z* record = gData.ClassMgr->RecordOf(FindResource(name, kind));
    return record ? record->ObjPtr : nullptr;
}

void MarkLink(const BaseObject_ZHdl& handle) { gData.ClassMgr->MarkHandles(handle); }

/// Own name, a count, and that many names.
void ResourceObject_Z::LoadLinks(DataReader_Z& in) {
    BaseObject_Z::LoadLinks(in);
    links.SetSize(in.Count(4));
    // Fills the array from its end: of three names, the first in the file goes to links[2].
    for (s32 i = links.GetSize(); i-- > 0;) links[i].Load(in);
}

void ResourceObject_Z::EndLoad() { UpdateLinks(links); }

bool ResourceObject_Z::MarkHandles() {
    if (!BaseObject_Z::MarkHandles()) return false;
    for (s32 i = links.GetSize(); i-- > 0;) links[i].MarkHandles();
    return true;
}

bool ResourceObject_Z::UpdateLinkFromId(BaseObject_ZHdl& out, const Name_Z& name) const {
    // Counts down to follow the file's order. The name compared is the one in the target's record,
    // not the one that the link has read.
    for (s32 i = links.GetSize(); i-- > 0;) {
        if (gData.ClassMgr->GetHandleName(links[i]) != name) continue;
        out = links[i];
        return true;
    }
    // This happens, for example, when the resource was left out because its archive is damaged.
    LogLine("ResourceObjectLink_Z::UpdateLinkFromId: resource %s isn't there", NameText(name));
    return false;
}
