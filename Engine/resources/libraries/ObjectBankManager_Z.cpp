/*
 * Keeps a fixed set of nodes and, in named banks, a growing set of data copies. In both, a bit at
 * the same index tells whether the entry is handed out: giving it back clears the bit, and the
 * next request takes the first clear one. UseBank must come before GetObject, since it returns the
 * index of the bank.
 */
#include "ObjectBankManager_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"

ObjectBankManager_Z::ObjectBankManager_Z() {
    if (!nodes.SetSize(NbNodes) || !usedNodes.SetSize(NbNodes)) return;
    usedNodes.ClearAllBits();
    for (s32 i = 0; i < NbNodes; ++i) {
        char name[16];
        FormatText(name, sizeof name, "BankNode#%04d", i);
        nodes[i] = Node_ZHdl(gData.ClassMgr->NewObject(Name_Z("Node_Z"), Name_Z(name)));
    }
}

// Spare entries are marked too; otherwise the garbage collection could delete them while nobody
// uses them.
void ObjectBankManager_Z::MarkHandles() {
    for (s32 bank = banks.FindFirst(); bank >= 0; bank = banks.FindNext(bank))
        for (const ObjectDatas_ZHdl& copy : banks[bank].copies) MarkLink(copy);
    for (const Node_ZHdl& node : nodes) MarkLink(node);
}

// ---- Nodes

Node_ZHdl ObjectBankManager_Z::GetNode() {
    const s32 index = usedNodes.FindFirstBit(false);
    if (index < 0) return {};
    usedNodes.SetBit(index);
    return nodes[index];
}

void ObjectBankManager_Z::FreeNode(Node_ZHdl& handle) {
    const s32 index = nodes.Contains(handle);
    // The bit also stops a node from being given back twice.
    if (index < 0 || !usedNodes.GetBit(index)) return;
    usedNodes.ClearBit(index);
    if (Node_Z* node = handle.Get()) {
        node->Remove(false, false);
        node->SetObject(nullptr);
        node->SetObjectDatas({});
        node->SetLight(nullptr);
        node->SetHFog(nullptr);
        node->SetAgent({});
    }
    handle = {};
}

// ---- Banks

s32 ObjectBankManager_Z::UseBank(const Name_Z& name) {
    s32 bank = banks.FindFirst();
    while (bank >= 0 && banks[bank].name != name) bank = banks.FindNext(bank);
    if (bank < 0) bank = banks.Add();
    if (bank < 0) return -1;
    banks[bank].name = name;
    ++banks[bank].nbUsers;
    return bank;
}

void ObjectBankManager_Z::FreeBank(s32 bank) {
    if (banks.IsUsed(bank) && --banks[bank].nbUsers == 0) banks.Remove(bank);
}

ObjectDatas_ZHdl ObjectBankManager_Z::GetObject(s32 bank, const Object_ZHdl& handle) {
    const Object_Z* object = handle.Get();
    ObjectDatas_Z* defaults = object ? object->GetDefaultDatas().Get() : nullptr;
    if (!defaults || !banks.IsUsed(bank)) return {};
    BankData& data = banks[bank];
    // The copy found isn't compared with `handle`, so all users of a bank must ask for the same
    // object.
    s32 index = data.used.FindFirstBit(false);
    if (index < 0) {
        const ObjectDatas_ZHdl copy = defaults->Clone(handle);
        index = copy.IsValid() ? data.copies.Add(copy) : -1;
        if (index < 0) return {};
        // With three copies handed out, the new one gets index 3 and the bits grow to 4. If they
        // can't, the copy is taken out again, so that both arrays keep the same length.
        if (!data.used.SetSize(index + 1)) {
            data.copies.Remove(index);
            return {};
        }
    }
    data.used.SetBit(index);
    return data.copies[index];
}

void ObjectBankManager_Z::FreeObject(s32 bank, ObjectDatas_ZHdl& handle) {
    const s32 index = banks.IsUsed(bank) ? banks[bank].copies.Contains(handle) : -1;
    if (index < 0) return;
    banks[bank].used.ClearBit(index);
    handle = {};
}
