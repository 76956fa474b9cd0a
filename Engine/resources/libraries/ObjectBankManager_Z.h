/// Things kept in store for whoever creates and destroys them while the game runs: spare nodes, and banks of copies of
/// object data. What is given back is handed out again; nothing is allocated for it.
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

    /// A node without parent and object; null when all are in use.
    Node_ZHdl GetNode();
    /// Its sons stay with its parent. The handle becomes null; one that is not of a node in use stays as it is.
    void FreeNode(Node_ZHdl& node);

    /// The bank of that name, with one user more; -1 when the heap is full.
    s32 UseBank(const Name_Z& name);
    /// One user less; the last one takes the bank along.
    void FreeBank(s32 bank);
    /// A copy of the object's default data, for one node; null when there is none.
    ObjectDatas_ZHdl GetObject(s32 bank, const Object_ZHdl& object);
    /// The handle becomes null; one that is not of the bank stays as it is.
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
