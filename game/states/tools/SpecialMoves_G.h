/// The tests by which the special moves begin; the everyday states ask them through Transitions_G.h.
#pragma once

#include "Math_Z.h"

class CreaturesMove_G;
struct ColLineResult_Z;
struct PCommand_Z;

// To build: carrying.
enum class CarryWish : s32 { Take, LetGo, Nothing };
inline CarryWish PST_TOOLS_CheckCarryObject(CreaturesMove_G* c, PCommand_Z& command) { return CarryWish::Nothing; }

// To build: poles, walls, balls, and the magnet that draws a jump to its goal.
inline bool PST_TOOLS_CanGrabPole(CreaturesMove_G* c, PCommand_Z& command, f32 window) { return false; }
inline bool PST_TOOLS_CanClimbWall(CreaturesMove_G* c, PCommand_Z& command, ColLineResult_Z& wall, bool needButton,
                                   bool reAim, const Vec3f& offset, f32 extraLength) {
    return false;
}
inline bool PST_DoesLandBall(CreaturesMove_G* c, PCommand_Z& command) { return false; }
inline bool PST_TOOLS_CheckMagnet(CreaturesMove_G* c, f32 dt) { return false; }

// To build: slides, ice and glue.
inline bool PST_Tools_IsGlissadeUnder(CreaturesMove_G* c, ColLineResult_Z& slide, bool useLastGround, f32 extra) {
    return false;
}
inline bool PST_Tools_IsGlissadeObjectUnder(CreaturesMove_G* c) { return false; }
inline bool PST_Tools_IsSkidUnder(CreaturesMove_G* c) { return false; }
inline bool PST_Tools_IsSkickyUnder(CreaturesMove_G* c) { return false; }

// To build: what enemies notice, and their attacks.
inline bool PST_TOOLS_DoesNotice(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesLostObjective(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesNearAttack(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackBounce(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackThrow(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackCharge(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackThief(CreaturesMove_G* c) { return false; }
