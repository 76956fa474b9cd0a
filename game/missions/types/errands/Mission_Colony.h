/// Things to collect for the colony, with a counter of their own.
#pragma once

#include "Mission_Collect.h"

class Mission_Colony : public Mission_Collect {
    PageCollect* GetCollectPage() const override;
    void SayPlayerDialog(PlayerMove_G& hero) const override;
};
