/// Handles: how objects refer to each other. A handle is one word that names a record of the handle table. It gives
/// null once the object has been deleted.
/// Call Get at each use and test the result. Never keep the pointer until the next frame.
#pragma once

#include "Name_Z.h"
#include <concepts>

class BaseObject_Z;

/// A record of the handle table. A free record has no object, and its key is one that no valid handle has.
struct HandleRec_Z {
    u16 Key = 1; ///< 1 to 255; grows when the object is deleted. At 256, the record isn't used again
    u8 Flag = 0;
    s8 Mark = 0; ///< 0: not marked, 1: marked, 2: created since the marks were last cleared
    s16 ClassId = -1;
    s16 XRamBlock = -1; ///< the block in auxiliary RAM that holds the object's data; -1 when there is none
    Name_Z Name;
    BaseObject_Z* ObjPtr = nullptr;
};

class BaseObject_ZHdl {
public:
    constexpr BaseObject_ZHdl() = default;
    constexpr BaseObject_ZHdl(s32 index, u8 key) : word(u32(key) << 24 | (u32(index) & 0xFFFFFF)) {}
    static constexpr BaseObject_ZHdl FromU32(u32 word) {
        BaseObject_ZHdl handle;
        handle.word = word;
        return handle;
    }

    constexpr u32 ToU32() const { return word; }
    constexpr u32 ID() const { return word & 0xFFFFFF; }
    constexpr u8 Key() const { return u8(word >> 24); }
    constexpr bool IsNull() const { return word == 0; }
    constexpr bool operator==(const BaseObject_ZHdl& other) const { return word == other.word; }

    /// The object. Null when it has been deleted, or when there is no room to load its data from auxiliary RAM. This
    /// must stay fast, since nearly all code calls it.
    BaseObject_Z* Get() const {
        if (ID() >= nbRecords) return nullptr;
        const HandleRec_Z& record = records[ID()];
        if (record.Key != Key()) return nullptr;
        return record.XRamBlock < 0 ? record.ObjPtr : GetXRam();
    }
    bool IsValid() const { return Get() != nullptr; }

private:
    friend class HandleManager_Z;
    BaseObject_Z* GetXRam() const;

    // The handle manager's current table.
    static constinit HandleRec_Z* records;
    static constinit u32 nbRecords;

    u32 word = 0; ///< key in the top 8 bits, record index below
};

/// A handle to a T. For `using Node_ZHdl = Handle_Z<Node_Z>;`, a forward declaration of Node_Z is enough.
template <class T>
class Handle_Z : public BaseObject_ZHdl {
public:
    constexpr Handle_Z() = default;
    /// Converts the handle of a subclass; the compiler checks that it is one.
    template <class Sub>
    requires std::derived_from<Sub, T>
    constexpr Handle_Z(const Handle_Z<Sub>& other) : BaseObject_ZHdl(other) {}
    /// Converts an untyped handle. The caller must know that the object is a T.
    constexpr explicit Handle_Z(const BaseObject_ZHdl& other) : BaseObject_ZHdl(other) {}

    T* Get() const { return static_cast<T*>(BaseObject_ZHdl::Get()); }
};
