/// Ground and walls on which the hero moves in another way. Their kind is in the flags: see GroundKind.
#pragma once

#include "Math_Z.h"

class CreaturesMove_G;
struct ColLineResult_Z;
struct PCommand_Z;

/// Ice. Only heroes skid.
bool PST_Tools_IsSkidUnder(const CreaturesMove_G* c);
/// He faces where he is steered, and his legs hurry when that is against the way that he glides.
void ScrambleOnIce(CreaturesMove_G* c);

/// Glue.
bool PST_Tools_IsSkickyUnder(const CreaturesMove_G* c);
/// The run force with which he gets going in it, and below which he sticks again.
constexpr f32 StartsCreeping = 0.2f, StopsCreeping = 0.1f;

/// Whether the ground that it met last is a slide. Sets `SlideKind2` when it is.
bool PST_Tools_IsGlissadeUnder(CreaturesMove_G* c);
/// The same for what a ray meets that reaches `extra` heights farther than a fifth of one below its feet.
bool FindSlideBelow(CreaturesMove_G* c, ColLineResult_Z& slide, f32 extra);
/// Whether it has come down on something that moves by itself, such as somebody's back.
bool PST_Tools_IsGlissadeObjectUnder(const CreaturesMove_G* c);

/// Whether its feet and its chest, both moved by `offset`, face a climbable wall; `wall` is what the feet face.
/// `reAim`: the point straight across from them is preferred to the one ahead.
bool PST_TOOLS_CanClimbWall(CreaturesMove_G* c, const PCommand_Z& command, ColLineResult_Z& wall, bool needButton,
                            bool reAim, const Vec3f& offset, f32 extraLength);
