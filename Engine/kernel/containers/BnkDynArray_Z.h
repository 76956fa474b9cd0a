/// A list that is stored in banks of `BankSize` elements each. Elements never move, and Empty keeps the memory. It is
/// meant for lists that are filled again in every frame.
#pragma once

#include "DynArray_Z.h"

template <class T, s32 BankSize>
class BnkDynArray_Z {
public:
    BnkDynArray_Z() = default;
    BnkDynArray_Z(const BnkDynArray_Z&) = delete;
    BnkDynArray_Z& operator=(const BnkDynArray_Z&) = delete;
    ~BnkDynArray_Z() { Flush(); }

    s32 GetSize() const { return size; }
    T& operator[](s32 index) {
        Bank* bank = first;
        for (; index >= BankSize; index -= BankSize) bank = bank->next;
        return bank->elements[index];
    }

    /// A new element, or null when the heap is full.
    T* Add() {
        Bank** link = &first;
        while (*link && (*link)->elements.GetSize() == BankSize) link = &(*link)->next;
        if (!*link) *link = new Bank;
        if (!*link) return nullptr;
        DynArray_Z<T, BankSize>& elements = (*link)->elements;
        if (elements.Add() < 0) return nullptr;
        ++size;
        return &elements.Last();
    }
    void Empty() {
        for (Bank* bank = first; bank; bank = bank->next) bank->elements.Empty();
        size = 0;
    }
    void Flush() {
        while (Bank* bank = first) {
            first = bank->next;
            delete bank;
        }
        size = 0;
    }

private:
    struct Bank : HeapObject_Z {
        Bank* next = nullptr;
        DynArray_Z<T, BankSize> elements;
    };
    Bank* first = nullptr;
    s32 size = 0;
};
