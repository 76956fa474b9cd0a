/// The player's points, and the cheats that he owns and has switched on.
#pragma once

#include "NumberTypes.h"

class ProgressStream_G;

enum class Cheat : u8 {
    OnFire, ///< burning footprints
    InAHurry,
    Wrath, ///< kills enemies when the hero comes close, if the level has marked them with the word "WRATH"
    NoDamage,
    Shielded, ///< hits and harmful ground take no health
    Stealth,  ///< enemies don't see the hero, except those that charge or hide
    Fart,
    Torvek,
};

class Shop {
public:
    static constexpr s32 NbCheats = 8;

    void Reset() { *this = {}; }
    s32 GetMoney() const { return points; }
    void SetMoney(s32 amount) { points = amount; }
    /// The sum stays within the range of its type.
    void AddMoney(s32 amount);

    void BuyAll();
    bool IsOwned(Cheat cheat) const { return cheats[s32(cheat)].owned; }
    bool IsActive(Cheat cheat) const { return cheats[s32(cheat)].active; }
    /// Only what is owned can be switched on.
    void SetActive(Cheat cheat, bool on) { cheats[s32(cheat)].active = on && IsOwned(cheat); }

    /// Reads or writes its 125 bytes of a save.
    void Transfer(ProgressStream_G& save);

private:
    s32 points = 0;
    struct {
        bool owned = false, active = false;
    } cheats[NbCheats];
    u8 otherPurchases[105] = {}; ///< not used by this game; a save keeps them as they were
};
