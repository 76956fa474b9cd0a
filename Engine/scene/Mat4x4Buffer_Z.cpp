/*
 * Hands out matrices by id from two stacks, one of free slots and one of free ids. An id's entry
 * maps each page to a slot, and slot 0, the shared matrix, doubles as the mark for none. The array
 * of matrices is sized only in the constructor, so a pointer from GetMatrix keeps its meaning
 * until the id is given back. The table of ids, in contrast, grows on demand.
 */
#include "Mat4x4Buffer_Z.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "Node_Z.h"
#include "Skel_Z.h"
#include <algorithm>

/// Logs how many matrices nodes and bones are using.
static bool GetMatrixUsage() {
    DynArray_Z<BaseObject_ZHdl> nodes;
    gData.ClassMgr->GetClassHdls(Name_Z("Node_Z"), nodes);
    s32 ofNodes = 0;
    for (const BaseObject_ZHdl& node : nodes)
        ofNodes += gData.MatrixBuffer->GetMatrixEntryNb(Node_ZHdl(node).Get()->GetWorldMatrixId());
    DynArray_Z<BaseObject_ZHdl> skeletons;
    gData.ClassMgr->GetClassHdls(Name_Z("Skel_Z"), skeletons);
    s32 ofBones = 0;
    for (const BaseObject_ZHdl& skeleton : skeletons)
        if (const BoneNode_Z* root = Skel_ZHdl(skeleton).Get()->GetRoot()) ofBones = root->GetMatrixEntryNb(ofBones);
    CacheState_Z state;
    gData.MatrixBuffer->GetState(state);
    LogNote("%d of %d matrices in use, %d of them by nodes, %d by bones", state.used, state.total, ofNodes, ofBones);
    return true;
}

Mat4x4Buffer_Z::Mat4x4Buffer_Z(u16 nbMatrices) {
    if (gData.Cons) gData.Cons->AddCommand("GetMatrixUsage", GetMatrixUsage);
    if (!matrices.SetSize(nbMatrices) || !freeSlots.SetSize(nbMatrices) || !AddIds(nbMatrices / 3)) return;
    matrices[0] = Mat4x4::Identity();
    for (s32 slot = 1; slot < nbMatrices; ++slot) freeSlots[nbFreeSlots++] = u16(slot);
    std::reverse(freeIds.begin(), freeIds.end()); // id 1 is the first one given out
    // Id 0 keeps a slot of its own, so a fresh pool of 14000 already counts 2 matrices in use:
    // slot 0 and this one.
    GetNewMatrix();                               // id 0 is never given out
}

bool Mat4x4Buffer_Z::AddIds(s32 count) {
    s32 first = entries.GetSize();
    // The cap keeps NoMatrix from becoming a real id: the highest is 65534. Both arrays get the
    // same size, so the stack has room for every id to come back.
    s32 size = std::min(first + count, s32(NoMatrix));
    if (size == first || !freeIds.SetSize(size) || !entries.SetSize(size)) return false;
    for (s32 id = first; id < size; ++id) freeIds[nbFreeIds++] = u16(id);
    return true;
}

u16 Mat4x4Buffer_Z::GetAMatrix() {
    if (nbFreeSlots == 0) {
        if (!std::exchange(isExhausted, true)) {
            GetMatrixUsage();
            LogLine("The level is too full: all %d matrices of its nodes and bones are taken, and what comes now is "
                    "missing",
                    matrices.GetSize());
            CHECK_Z(nbFreeSlots > 0, "Increase User_NbMatrix in your Config_Z.cpp");
        }
        return 0;
    }
    u16 slot = freeSlots[--nbFreeSlots];
    matrices[slot] = Mat4x4::Identity();
    peak = std::max(peak, freeSlots.GetSize() - nbFreeSlots);
    return slot;
}

u16 Mat4x4Buffer_Z::GetNewMatrix() {
    if (nbFreeIds == 0 && !AddIds(IdStep)) return NoMatrix;
    // The slot is taken before the id. If there is none, the id is still on its stack and nothing
    // has to be undone.
    u16 slot = GetAMatrix();
    if (slot == 0) return NoMatrix;
    u16 id = freeIds[--nbFreeIds];
    entries[id].slot[CurrentPage] = slot;
    return id;
}

// Clears the slots while returning them, so the next owner of the id starts without a matrix on
// the second page.
void Mat4x4Buffer_Z::RemoveMatrix(u16 id) {
    if (id == NoMatrix) return;
    for (u16& slot : entries[id].slot)
        if (u16 given = std::exchange(slot, u16(0))) freeSlots[nbFreeSlots++] = given;
    freeIds[nbFreeIds++] = id;
}

Mat4x4* Mat4x4Buffer_Z::GetMatrix(u16 id, s16 page) {
    if (id == NoMatrix) return &matrices[0];
    u16& slot = entries[id].slot[page];
    // When the pool is empty, the slot stays 0, so a later call tries again.
    if (slot == 0) slot = GetAMatrix();
    return &matrices[slot];
}

s32 Mat4x4Buffer_Z::GetMatrixEntryNb(u16 id) const {
    return id != NoMatrix && entries[id].slot[0] && entries[id].slot[1] ? 2 : 1;
}

void Mat4x4Buffer_Z::GetState(CacheState_Z& out) const {
    // The number in use includes the first matrix, which is shared by all ids that have none of their own.
    out = {matrices.GetSize(), matrices.GetSize() - nbFreeSlots, peak};
}
