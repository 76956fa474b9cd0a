/// The animations of each class, and the names that animations and skeletons share.
#pragma once

#include "ClassNameResManager_Z.h"

class AnimationManager_Z : public ClassNameResManager_Z {
public:
    // The number of a name for animations, or -1.
    // To build: new names get a number.
    s32 GetMaterialByName(const Name_Z& name) { return -1; }
    s32 GetMeshByName(const Name_Z& name) { return -1; }
    // To build: animation names and tables.
};
