/// A pool of small records that are created and released by the hundreds. When it is full, it grows by a bank of 256.
/// Minimize frees the banks that are empty.
#pragma once

#include "Invariant_Z.h"
#include "Memory_Z.h"
#include <algorithm>
#include <type_traits>

template <class T>
class BnkLinkArray_Z {
    static_assert(std::is_trivially_destructible_v<T>, "records are dropped with their bank");

public:
    static constexpr s32 BankSize = 256;

    BnkLinkArray_Z() = default;
    BnkLinkArray_Z(const BnkLinkArray_Z&) = delete;
    BnkLinkArray_Z& operator=(const BnkLinkArray_Z&) = delete;
    ~BnkLinkArray_Z() {
        Free([](const Bank&) { return true; });
    }

    /// Null when the heap is full.
    T* New() {
        // `link` points at the pointer that leads to a bank. If no bank has a free cell, it ends
        // at `first` or at the last bank's `next`, and assigning through it appends the new bank.
        Bank** link = &first;
        while (*link && !(*link)->free) link = &(*link)->next;
        if (!*link) {
            if (!(*link = new Bank)) return nullptr;
            capacity += BankSize;
        }
        Bank& bank = **link;
        Cell* cell = bank.free;
        // The link has to be read before the record is constructed, since both occupy the same
        // bytes.
        bank.free = cell->nextFree;
        --bank.nbFree;
        most = std::max(most, ++used);
        return new (cell) T;
    }
    void Release(T* element) {
        Cell* cell = reinterpret_cast<Cell*>(element);
        Bank* bank = first;
        while (bank && !bank->Holds(cell)) bank = bank->next;
        if (!CHECK_Z(bank, "BnkLinkArrayEle_Z Ele not Found")) return;
        // This overwrites the start of the record, so `element` must not be used from here on.
        cell->nextFree = bank->free;
        bank->free = cell;
        ++bank->nbFree;
        --used;
    }
    void Minimize() {
        // A bank can be empty only when at least 256 cells are free. With a capacity of 512 and
        // 300 records in use, 212 are free and the search is skipped. With 256 in use it runs, but
        // frees a bank only if all records share the other one.
        if (capacity - used >= BankSize) Free([](const Bank& bank) { return bank.nbFree == BankSize; });
    }

    s32 GetNbUsed() const { return used; }
    s32 GetMaxUsed() const { return most; }
    s32 GetCapacity() const { return capacity; }

private:
    union Cell {
        Cell* nextFree;
        alignas(T) u8 element[sizeof(T)];
    };
    struct Bank : HeapObject_Z {
        Bank() {
            for (s32 i = 0; i < BankSize; ++i) cells[i].nextFree = i + 1 < BankSize ? &cells[i + 1] : nullptr;
        }
        bool Holds(const Cell* cell) const { return cell >= cells && cell < cells + BankSize; }

        Bank* next = nullptr;
        Cell* free = cells;
        s32 nbFree = BankSize;
        Cell cells[BankSize];
    };

    template <class Matches>
    void Free(Matches matches) {
        // After a removal `link` stays where it is, because it then leads to the following bank.
        for (Bank** link = &first; Bank* bank = *link;) {
            if (!matches(*bank)) {
                link = &bank->next;
                continue;
            }
            *link = bank->next;
            delete bank;
            capacity -= BankSize;
        }
    }

    Bank* first = nullptr;
    s32 used = 0;
    s32 most = 0;
    s32 capacity = 0;
};
