/// Ground and walls on which the hero moves in a special way. The flags of a surface tell its kind: see GroundKind.
#pragma once

#include "Math_Z.h"

class CreaturesMove_G;
struct ColLineResult_Z;
struct PCommand_Z;

/// Whether the creature is the hero and slips on ice. The apprentice (CreatureCan::Fennimar) never slips.
bool PST_Tools_IsSkidUnder(const CreaturesMove_G* c);
/// Turns the hero in the direction in which he is steered. His legs move faster when that is against the direction in
/// which he glides.
void ScrambleOnIce(CreaturesMove_G* c);

/// Whether the creature is stuck in glue.
bool PST_Tools_IsSkickyUnder(const CreaturesMove_G* c);
/// The run force above which a creature starts to move in glue, and below which it stops.
constexpr f32 StartsCreeping = 0.2f, StopsCreeping = 0.1f;

/// Whether the ground that the creature last touched is a slide. If so, also sets `SlideKind2`: whether it is a chute.
bool PST_Tools_IsGlissadeUnder(CreaturesMove_G* c);
/// Whether a ray finds a slide below the creature. If so, also sets `SlideKind2`: whether it is a chute. The ray
/// reaches 0.2 + `extra` of the creature's height below its feet.
bool FindSlideBelow(CreaturesMove_G* c, ColLineResult_Z& slide, f32 extra);
/// Whether the creature is on a slippery object: one whose node has NodeFlag::MovesItself.
bool PST_Tools_IsGlissadeObjectUnder(const CreaturesMove_G* c);

/// Whether there is a climbable wall in front of the creature's feet and chest, both moved by `offset`. `wall` becomes
/// the point straight ahead of the feet. With `reAim`, it becomes the wall's nearest point instead, if that can be
/// climbed, too.
bool PST_TOOLS_CanClimbWall(CreaturesMove_G* c, const PCommand_Z& command, ColLineResult_Z& wall, bool needButton,
                            bool reAim, const Vec3f& offset, f32 extraLength);
/// Whether the hero climbs a wall that isn't in front of his chest any more.
bool HasLostWall(CreaturesMove_G* c);
