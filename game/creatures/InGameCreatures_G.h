/// The ribbon that a blow draws between two bones of its owner.
#pragma once

#include "InGameDatas_Z.h"

class BoneNode_Z;

class InGameCreatures_G : public InGameDatas_Z {
public:
    void InitTextures() {}
    /// End 0 or 1; null switches it off. The ribbon grows while both are on.
    void SetEnd(s32 end, BoneNode_Z* bone) {}
    // To build: the ribbon.
};
