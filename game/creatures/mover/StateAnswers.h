/// What the mover asks of the states' helpers.
#pragma once

#include "CreaturesMove_G.h"

// To build: the helpers, in game/states; their headers then take the place of this one.
inline f32 GetPlayerDist(const Vec3f& point) { return 10000; }
inline bool PST_TOOLS_IsCloseEnemyNb(CreaturesMove_G* creature, s32 count) { return true; }
inline s32 PST_TOOLS_GetAnimLockNode(CreaturesMove_G* creature) { return -1; }
inline void PST_TOOLS_SwitchAnimSmoothNoLag(CreaturesMove_G* creature, s32 anim, f32 blend) {}
inline bool PST_TOOLS_ManagePlatForm(CreaturesMove_G* creature) { return false; }
inline f32 PST_TOOLS_GetWaterDepth(CreaturesMove_G* creature) { return 0; }
inline f32 PST_TOOLS_GetRealWaterDepth(CreaturesMove_G* creature) { return 0; }
