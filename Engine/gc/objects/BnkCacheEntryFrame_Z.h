/// A cache for data that is usually used again in the next frame. It grows and shrinks by banks of entries.
/// The owner of an entry keeps its id. When the cache takes the entry back, it sets that id to NoEntry. Entries never
/// move.
#pragma once

#include "CacheState_Z.h"
#include "DynArray_Z.h"
#include "Numbers_Z.h"

template <class Entry, s32 BankSize>
class BnkCacheEntryFrame_Z {
public:
    static constexpr u16 NoEntry = 0xFFFF;
    static constexpr u8 MaxAge = 2; ///< how many updates an entry survives without being used

    ~BnkCacheEntryFrame_Z() {
        for (Bank* bank : banks) {
            for (const State& state : bank->states)
                if (state.id) *state.id = NoEntry;
            delete bank;
        }
    }

    /// A new entry, which may still hold the data of its last owner; null when there is no room. `id` must not move in
    /// memory as long as it names the entry.
    Entry* GetNewData(u16& id) {
        s32 number = 0;
        while (number < banks.GetSize() && banks[number]->nbFree == 0) ++number;
        if (number == banks.GetSize() && !AddBank()) return nullptr;
        Bank& bank = *banks[number];
        const s32 index = bank.freeStack[--bank.nbFree];
        bank.peak = Max(bank.peak, BankSize - bank.nbFree);
        bank.states[index] = {&id, 0};
        id = u16(number * BankSize + index);
        return &bank.entries[index];
    }
    Entry& Use(u16 id) {
        Bank& bank = *banks[id / BankSize];
        bank.states[id % BankSize].age = 0;
        return bank.entries[id % BankSize];
    }
    void Free(u16 id) { banks[id / BankSize]->Free(id % BankSize); }

    /// Frees the entries that haven't been used lately. Call it once a frame.
    void Update() {
        for (Bank* bank : banks)
            for (s32 i = 0; i < BankSize && bank->nbFree < BankSize; ++i)
                if (bank->states[i].id && bank->states[i].age++ == MaxAge) bank->Free(i);
        Minimize();
    }
    /// Frees the unused banks at the end of the list.
    void Minimize() {
        while (!banks.IsEmpty() && banks.Last()->nbFree == BankSize) {
            delete banks.Last();
            banks.Remove(banks.GetSize() - 1);
        }
    }

    CacheState_Z GetState() const {
        CacheState_Z sum;
        for (const Bank* bank : banks)
            sum.total += BankSize, sum.used += BankSize - bank->nbFree, sum.peak += bank->peak;
        return sum;
    }

private:
    struct State {
        u16* id = nullptr; ///< the owner's; null while the entry is free
        u8 age = 0;
    };
    struct Bank : HeapObject_Z {
        Bank() {
            for (s32 i = BankSize - 1; i >= 0; --i) freeStack[nbFree++] = u16(i);
        }
        void Free(s32 index) {
            *states[index].id = NoEntry;
            states[index] = {};
            freeStack[nbFree++] = u16(index);
        }

        State states[BankSize];
        u16 freeStack[BankSize];
        s32 nbFree = 0, peak = 0;
        Entry entries[BankSize];
    };

    bool AddBank() {
        if ((banks.GetSize() + 1) * BankSize > NoEntry) return false;
        Bank* bank = new Bank;
        if (bank && banks.Add(bank) >= 0) return true;
        delete bank;
        return false;
    }

    DynArray_Z<Bank*> banks;
};
