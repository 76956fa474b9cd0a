/// The numbers of the bones and materials that the game looks up, in addition to the engine's (BoneId). A skeleton may
/// lack some of them.
#pragma once

#include "BoneIds.h"

namespace Bone {
enum : s32 {
    Spine = 70,
    Spine1,
    Spine2,
    Spine3,
    LeftShoulder,
    LeftArm,
    LeftForearm,
    LeftHand,
    RightShoulder,
    RightArm,
    RightForearm,
    RightHand,
    Neck,
    Head,
    LeftUpLeg,
    LeftLeg,
    LeftFoot,
    LeftToeBase,
    RightUpLeg,
    RightLeg,
    RightFoot,
    RightToeBase,
    Tongue,
    Hook,
    Pelvis,
    Tail5,
    ScaleControl,
};
/// The bones' names in figures, from Spine on.
inline constexpr const char* Names[] = {
    "SPINE",        "SPINE1",        "SPINE2",   "SPINE3",       "LEFTSHOULDER", "LEFTARM",      "LEFTFOREARM",
    "LEFTHAND",     "RIGHTSHOULDER", "RIGHTARM", "RIGHTFOREARM", "RIGHTHAND",    "NECK",         "HEAD",
    "LEFTUPLEG",    "LEFTLEG",       "LEFTFOOT", "LEFTTOEBASE",  "RIGHTUPLEG",   "RIGHTLEG",     "RIGHTFOOT",
    "RIGHTTOEBASE", "TONGUE",        "HOOK",     "PELVIS",       "TAIL5",        "SCALE_CONTROL"};
} // namespace Bone

namespace MaterialId {
enum : s32 { Clothes1 = 6, Clothes2, Clothes3, Clothes4, Clothes5, Bomb, Balloon };
/// The materials' names, from Clothes1 on.
inline constexpr const char* Names[] = {"CLOTHE1", "CLOTHE2", "CLOTHE3", "CLOTHE4", "CLOTHE5", "BOMBE", "BALLON"};
} // namespace MaterialId
