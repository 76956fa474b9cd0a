/*
 * Sends the count of Mission_Collect to the HUD's colony page, with its own group dialogue.
 */
#include "Mission_Colony.h"
#include "InGamePlayer_G.h"
#include "PlayerMove_G.h"

PageCollect* Mission_Colony::GetCollectPage() const { return HeroHud() ? &HeroHud()->colony : nullptr; }

void Mission_Colony::SayPlayerDialog(PlayerMove_G& hero) const { hero.WantGroupDialog(Name_Z("COLLECT_COLONY")); }
