/// The mini-games and party games for which this program has no rules. A disc may name them; they never start.
#pragma once

#include "MissionTemplate_G.h"

// Blocks the start by answering true in MissionCantBeStarted, without asking the base class.
// Everything else is inherited from the template.
class Mission_WithoutRules : public MissionTemplate_G {
public:
    bool MissionCantBeStarted() const override;
};

// These add nothing, so each inherits the refusal. One that gets rules must also override
// MissionCantBeStarted or take another base, or it will still not start.
class Mission_Glissade : public Mission_WithoutRules {};
class Mission_Multi_Collect : public Mission_WithoutRules {};
class Mission_Multi_Ball : public Mission_WithoutRules {};
class Mission_Multi_Rope : public Mission_WithoutRules {};
class Mission_Wii_Fish : public Mission_WithoutRules {};
class Mission_Wii_Wash : public Mission_WithoutRules {};
class Mission_Wii_Crepe : public Mission_WithoutRules {};
class Mission_CookingCake : public Mission_WithoutRules {};
class Mission_CookingSoup : public Mission_WithoutRules {};
class Mission_CookingSoupYesNo : public Mission_WithoutRules {};
class Mission_CuttingPotatoes : public Mission_WithoutRules {};
class Mission_CookingFennimar : public Mission_WithoutRules {};
class Mission_FennimarMaking : public Mission_WithoutRules {};
class Mission_PreFennimarMaking : public Mission_WithoutRules {};
class Mission_CookingPlate : public Mission_WithoutRules {};
