/// Spare nodes and copies of object data, for things that come and go while the game runs. Those that are given back
/// are used again, which saves allocations.
#pragma once

#include "HoleArray_Z.h"
#include "Node_Z.h"

class ObjectBankManager_Z : public HeapObject_Z {
public:
    static constexpr s32 NbNodes = 128;

    ObjectBankManager_Z();
    virtual ~ObjectBankManager_Z() = default;
    void MarkHandles();
    void Minimize() { banks.Minimize(); }

    /// A node without a parent or an object; null when all are in use.
    Node_ZHdl GetNode();
    /// Gives the node back and sets the handle to null. The node's children are attached to its parent. Does nothing
    /// for a node that didn't come from GetNode.
    void FreeNode(Node_ZHdl& node);

    /// Finds or creates the bank of that name, and counts one more user; -1 when the heap is full.
    s32 UseBank(const Name_Z& name);
    /// Takes one user off the bank's count. A bank without users is removed.
    void FreeBank(s32 bank);
    /// Data for one node: a copy that was given back or, if there is none, a new copy of the object's default data.
    /// Null when the object has no default data, when there is no such bank, or when the heap is full.
    ObjectDatas_ZHdl GetObject(s32 bank, const Object_ZHdl& object);
    /// Gives the copy back and sets the handle to null. Does nothing for data that didn't come from this bank.
    void FreeObject(s32 bank, ObjectDatas_ZHdl& data);

private:
    struct BankData {
        using Relocatable_Z = void;
        Name_Z name;
        s32 nbUsers = 0;
        BitArray_Z used; ///< a bit for each copy that is handed out
        DynArray_Z<ObjectDatas_ZHdl, 16> copies;
    };
    HoleArray_Z<BankData, 16> banks;
    DynArray_Z<Node_ZHdl> nodes;
    BitArray_Z usedNodes;
};
