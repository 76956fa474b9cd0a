/*
 * Adds points without overflow, grants all cheats, and moves the shop to or from a save.
 */
#include "Shop.h"
#include "ProgressStream_G.h"
#include <algorithm>

void Shop::AddMoney(s32 amount) { points = s32(std::clamp<s64>(s64(points) + amount, INT32_MIN, INT32_MAX)); }

void Shop::BuyAll() {
    for (auto& cheat : cheats) cheat.owned = true;
}

// The order is the layout in the save: 4 + 8 * 2 + 105 = 125 bytes.
void Shop::Transfer(ProgressStream_G& save) {
    save.Fields(points);
    for (auto& cheat : cheats) save.Fields(cheat.owned, cheat.active);
    save.Fields(otherPurchases);
}
