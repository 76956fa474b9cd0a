/// Numbers of bones, as in `skeleton.GetBoneNode(BoneId::Link)`. Behind each number is the name that the bone has in
/// the data of a figure. The animation manager gives the numbers to the names when it starts. The game adds numbers of
/// its own.
#pragma once

#include "NumberTypes.h"

namespace BoneId {
enum : s32 {
    Head = 0,          ///< TETE
    RightWrist = 1,    ///< POIDRO
    LeftWrist = 2,     ///< POIGAU
    RightShoulder = 5, ///< EPADRO
    LeftShoulder = 6,  ///< EPAGAU
    RightFoot = 11,    ///< PIEDRO
    LeftFoot = 12,     ///< PIEGAU
    Saddle = 14,       ///< SELLE: where a rider sits
    Ground = 15,       ///< SOL
    RollingBone = 16,  ///< TREE: in the skeleton of a ball
    Link = 17,         ///< LINK: where carried things are attached
    Move = 18,         ///< MOVE; the code doesn't use this bone
    Camera = 19,       ///< CAMERA; the code doesn't use this bone
    Hips = 25,         ///< HIPS
    FirstDynamic = 38, ///< DYN1 to DYN16 swing by themselves
    LastDynamic = 53,
    FirstPiece = 54, ///< HIDE_01 to HIDE_16: the pieces of things that break
    LastPiece = 69,
};
}
