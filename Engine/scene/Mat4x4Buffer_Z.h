/// The pool of matrices for nodes and bones, which refer to them by id.
/// An id has room for a matrix on each of two pages, so that two frames can have their own. The second matrix is
/// allocated only when it is first asked for. Taking and giving back a matrix needs no search.
#pragma once

#include "CacheState_Z.h"
#include "DynArray_Z.h"
#include "Math_Z.h"

class Mat4x4Buffer_Z : public HeapObject_Z {
public:
    static constexpr u16 User_NbMatrix = 14000; ///< the size of the pool, all pages together
    static constexpr u16 NoMatrix = 0xFFFF;     ///< the id that a node or bone gets when the pool is empty

    explicit Mat4x4Buffer_Z(u16 nbMatrices = User_NbMatrix);

    /// An id with an identity matrix for the current page; NoMatrix when none is left.
    u16 GetNewMatrix();
    /// Gives back the id and its matrices. Call it only once for each id.
    void RemoveMatrix(u16 id);
    /// The matrix of an id; never null. If the pool has no matrix left for the id, this is a shared one, whose contents
    /// mean nothing.
    Mat4x4* GetMatrix(u16 id, s16 page);
    Mat4x4* GetMatrix(u16 id) { return GetMatrix(id, CurrentPage); }
    /// On how many pages the id has a matrix: 1 or 2.
    s32 GetMatrixEntryNb(u16 id) const;
    void GetState(CacheState_Z& out) const;

private:
    static constexpr s16 CurrentPage = 0;
    static constexpr s32 NbPages = 2;
    static constexpr s32 IdStep = 1024; ///< how many ids the table grows by
    struct Entry {
        u16 slot[NbPages] = {}; ///< 0: none
    };

    /// Takes a slot from the pool and resets its matrix to the identity. Answers 0 when none is left.
    u16 GetAMatrix();
    bool AddIds(s32 count);

    DynArray_Z<Mat4x4> matrices; ///< the first is the shared one
    DynArray_Z<u16> freeSlots;   ///< a stack with room for all slots
    s32 nbFreeSlots = 0;
    s32 peak = 0;
    bool isExhausted = false; ///< whether an empty pool has been reported
    DynArray_Z<Entry> entries;
    DynArray_Z<u16> freeIds;
    s32 nbFreeIds = 0;
};
