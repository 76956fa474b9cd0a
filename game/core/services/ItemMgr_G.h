/// Lends out things of the libraries that come and go while a level is played: what falls out of a crate, a target.
/// What is handed back waits, hidden and asleep, for the next who asks; after some seconds it is deleted.
#pragma once

#include "ObjectGame_Z.h"

class ItemMgr_G : public ObjectGame_Z {
public:
    /// The name is that of the object and of its agent's class. Shown and awake; null when there is no such thing.
    Agent_ZHdl UseItem(const Name_Z& name);
    /// Nothing happens to an agent that isn't lent out, or not under that name.
    void LetItem(const Agent_ZHdl& agent, const Name_Z& name);
    void LetItem(const Agent_ZHdl& agent);

    /// Deletes up to `budget` of those that have waited for more than `minAge` frames. A budget of 0 has no end.
    void FlushUnusedItems(u32 budget, u32 minAge);
    /// Also those that are lent out.
    void FlushAllItems();
    void Update(f32 dt) override;
    void Reset() override;

private:
    struct BoolGameItem {
        static constexpr u32 InUse = 0;
        Agent_ZHdl agent;  ///< null: the slot is empty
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

/// The played level's; null without one.
ItemMgr_G* ItemMgr();
