/// Lends out things that a level needs only for a while, such as an enemy, a stone to throw, or what falls out of a
/// crate. They are made from the objects in the libraries. A thing that is given back is hidden and put to sleep. It
/// serves for the next request, or is deleted after some seconds.
#pragma once

#include "ObjectGame_Z.h"

class ItemMgr_G : public ObjectGame_Z {
public:
    /// Lends out a thing, shown and awake. The name is that of the object and of its agent's class. Null when there is
    /// no such thing.
    Agent_ZHdl UseItem(const Name_Z& name);
    /// Gives a thing back. Does nothing if it isn't lent out, or not under that name.
    void LetItem(const Agent_ZHdl& agent, const Name_Z& name);
    void LetItem(const Agent_ZHdl& agent);

    /// Deletes up to `budget` things that were given back more than `minAge` frames ago; a `minAge` of 0 counts as 1. A
    /// budget of 0 has no limit.
    void FlushUnusedItems(u32 budget, u32 minAge);
    /// Deletes all things, also those that are lent out.
    void FlushAllItems();
    void Update(f32 dt) override;
    void Reset() override;

private:
    struct BoolGameItem {
        static constexpr u32 InUse = 0;
        Agent_ZHdl agent;  ///< null for an empty slot
        u32 stamp = InUse; ///< the frame in which it was handed back

        bool IsWaiting() const { return stamp != InUse && agent.IsValid(); }
    };
    struct BoolGameItemGlobal {
        using Relocatable_Z = void;
        Name_Z name;
        DynArray_Z<BoolGameItem, 4> items;
    };

    BoolGameItemGlobal* FindKind(const Name_Z& name);
    BoolGameItem* CreateItem(BoolGameItemGlobal& kind);
    static void LetItem(const Agent_ZHdl& agent, BoolGameItemGlobal& kind);
    void DeleteItem(BoolGameItem& item);

    static inline constinit u32 ItemMgr_FrameCounter = 1;
    DynArray_Z<BoolGameItemGlobal, 4> kinds;
};

/// The manager of the current level; null when there is no level.
ItemMgr_G* ItemMgr();
