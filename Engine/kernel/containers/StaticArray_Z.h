/// An array with a fixed capacity. Its elements are stored in the array itself, never on the heap. When it is full, it
/// takes no more elements.
#pragma once

#include "NumberTypes.h"
#include <new>
#include <utility>

template <class T, s32 Capacity>
class StaticArray_Z {
public:
    using value_type = T;
    using const_iterator = const T*;

    StaticArray_Z() {}
    StaticArray_Z(const StaticArray_Z& other) { *this = other; }
    ~StaticArray_Z() { Empty(); }
    StaticArray_Z& operator=(const StaticArray_Z& other) {
        if (this == &other) return *this;
        Empty();
        for (const T& element : other) Add(element);
        return *this;
    }

    s32 GetSize() const { return count; }
    bool IsFull() const { return count == Capacity; }
    T& operator[](s32 index) { return elements[Checked(index)]; }
    const T& operator[](s32 index) const { return elements[Checked(index)]; }
    T* begin() { return elements; }
    T* end() { return elements + count; }
    const T* begin() const { return elements; }
    const T* end() const { return elements + count; }

    /// The new element's index, or -1 when the array is full.
    s32 Add(const T& value) {
        if (IsFull()) return -1;
        new (static_cast<void*>(elements + count)) T(value);
        return count++;
    }
    /// Puts the value at `index` and moves the later elements up by one. False when the array is full.
    bool Insert(s32 index, const T& value) {
        if (Add(value) < 0) return false;
        for (s32 i = count - 1; i > index; --i) std::swap(elements[i], elements[i - 1]);
        return true;
    }
    void Remove(s32 index) {
        for (s32 i = Checked(index); i + 1 < count; ++i) elements[i] = elements[i + 1];
        elements[--count].~T();
    }
    void Empty() {
        while (count > 0) elements[--count].~T();
    }

private:
    s32 Checked(s32 index) const {
#ifdef Z_DEBUG
        if (u32(index) >= u32(count)) __builtin_trap();
#endif
        return index;
    }

    union {
        T elements[Capacity]; // constructed one by one as they are added
    };
    s32 count = 0;
};
