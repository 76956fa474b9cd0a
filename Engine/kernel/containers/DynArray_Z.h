/// An array that grows, with its storage on the engine heap. Nearly every list of the engine is one.
/// When the array grows or closes a gap, it moves its elements as plain bytes. So an element must not contain a pointer
/// into itself.
#pragma once

#include "Invariant_Z.h"
#include "Memory_Z.h"
#include <cstring>
#include <type_traits>
#include <utility>

/// Whether a T can be moved as plain bytes: plain data, and classes that declare `using Relocatable_Z = void;`.
template <class T>
inline constexpr bool IsRelocatable_Z = std::is_trivially_copyable_v<T> || requires {
    typename T::Relocatable_Z;
};

/// `Grow`: by how many elements the storage grows when `Add` finds it full.
/// New elements of a plain type are uninitialised; others are constructed. Only debug builds check indices.
template <class T, u32 Grow = 32>
class DynArray_Z {
public:
    using Relocatable_Z = void;
    using value_type = T;
    using const_iterator = const T*;
    static constexpr u32 MaxCount = 262'143;
    static constexpr u32 MaxSpare = 16'383;

    constexpr DynArray_Z() = default;
    DynArray_Z(const DynArray_Z& other) { *this = other; }
    DynArray_Z(DynArray_Z&& other) noexcept { Swap(other); }
    ~DynArray_Z() { Flush(); }
    DynArray_Z& operator=(const DynArray_Z& other) {
        if (this == &other) return *this;
        Empty();
        SetReserve(other.count);
        for (const T& element : other) Add(element);
        return *this;
    }
    DynArray_Z& operator=(DynArray_Z&& other) noexcept {
        Swap(other);
        return *this;
    }
    void Swap(DynArray_Z& other) {
        std::swap(count, other.count);
        std::swap(spare, other.spare);
        std::swap(storage, other.storage);
    }

    s32 GetSize() const { return s32(count); }
    u32 GetSpare() const { return spare; }
    bool IsEmpty() const { return count == 0; }
    T& operator[](s32 index) { return storage[Checked(index)]; }
    const T& operator[](s32 index) const { return storage[Checked(index)]; }
    T* GetArrayPtr() { return storage; }
    const T* GetArrayPtr() const { return storage; }
    T* begin() { return storage; }
    T* end() { return storage + count; }
    const T* begin() const { return storage; }
    const T* end() const { return storage + count; }
    T& Last() { return (*this)[s32(count) - 1]; }

    /// The new element's index, or -1 when the heap or the array is full.
    s32 Add(const T& value) {
        T copy(value); // the value may be an element of this array, which is about to move
        if (!MakeRoom()) return -1;
        new (static_cast<void*>(storage + count)) T(std::move(copy));
        return Took();
    }
    s32 Add() {
        if (!MakeRoom()) return -1;
        new (static_cast<void*>(storage + count)) T;
        return Took();
    }

    /// Adds or removes elements at the end until there are `newSize`. False when the heap is full or the size is above
    /// MaxCount. The array then stays as it was.
    /// `keep`: keeps the storage of removed elements, so that the array can grow again without allocating; but never
    /// that of more than MaxSpare elements.
    bool SetSize(s32 newSize, bool keep = false) {
        if (newSize < 0 || u32(newSize) > MaxCount) return false;
        u32 size = u32(newSize);
        if (size > count) {
            if (keep && size - count <= spare) {
                spare -= size - count;
            } else {
                if (!Realloc(size)) return false;
                spare = 0;
            }
            for (; count < size; ++count) new (static_cast<void*>(storage + count)) T;
        } else if (size < count) {
            for (u32 i = size; i < count; ++i) storage[i].~T();
            u32 freed = count - size;
            count = size;
            if (keep && spare + freed <= MaxSpare) {
                spare += freed;
            } else {
                Realloc(size);
                spare = 0;
            }
        }
        return true;
    }
    /// Sets the capacity to `size` elements, but to no more than GetSize() + MaxSpare. If there are more than `size`
    /// elements, removes the last ones.
    void SetReserve(s32 size) {
        if (size < s32(count)) {
            SetSize(size);
            return;
        }
        u32 room = u32(size) - count;
        if (room > MaxSpare) room = MaxSpare;
        if (Realloc(count + room)) spare = room;
    }
    void Minimize() {
        if (Realloc(count)) spare = 0;
    }
    void Empty() { SetSize(0, true); }
    void Flush() {
        SetSize(0);
        if (storage) Minimize();
    }
    void Remove(s32 index) {
        storage[Checked(index)].~T();
        --count;
        std::memmove(static_cast<void*>(storage + index), static_cast<const void*>(storage + index + 1),
                     (count - u32(index)) * sizeof(T));
        if (++spare > MaxSpare) Minimize();
    }
    /// Puts the value at `index` and moves the later elements up by one. False when the heap or the array is full.
    bool Insert(s32 index, const T& value) {
        T copy(value);
        if (!MakeRoom()) return false;
        std::memmove(static_cast<void*>(storage + index + 1), static_cast<const void*>(storage + index),
                     (count - u32(index)) * sizeof(T));
        new (static_cast<void*>(storage + index)) T(std::move(copy));
        Took();
        return true;
    }
    /// Index of the first equal element, or -1.
    s32 Contains(const T& value) const {
        for (u32 i = 0; i < count; ++i)
            if (storage[i] == value) return s32(i);
        return -1;
    }

private:
    s32 Checked(s32 index) const {
#ifdef Z_DEBUG
        if (u32(index) >= count) __builtin_trap();
#endif
        return index;
    }
    bool MakeRoom() {
        if (spare > 0) return true;
        if (count >= MaxCount || !Realloc(count + Grow)) return false;
        spare = Grow;
        return true;
    }
    s32 Took() {
        --spare;
        return s32(count++);
    }
    /// Changes the storage to hold `room` elements. The caller sets count and spare.
    bool Realloc(u32 room) {
        static_assert(IsRelocatable_Z<T>,
                      "elements move as bytes: declare `using Relocatable_Z = void;` if that's safe");
        if (room == 0) {
            Z_Free(static_cast<void*>(storage));
            storage = nullptr;
            return true;
        }
        u64 bytes = u64(room) * sizeof(T);
        if (bytes > 0x7FFFFFFF) return false;
        constexpr u32 Align = alignof(T) > MinAlign ? alignof(T) : MinAlign;
        void* moved =
            storage ? Z_Realloc(static_cast<void*>(storage), u32(bytes)) : Z_Alloc(u32(bytes), "DynArray_Z", Align);
        if (!moved) return false;
        storage = static_cast<T*>(moved);
        return true;
    }

    T* storage = nullptr;
    u32 count = 0;
    u32 spare = 0; ///< elements allocated beyond the count
};

/// An array of pointers. It doesn't own the objects that they point to.
template <class Pointer, u32 Grow = 32>
using DynPtrArray_Z = DynArray_Z<Pointer, Grow>;
