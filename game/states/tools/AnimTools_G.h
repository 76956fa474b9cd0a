/// Functions with which states start a creature's animations, ask for their times and read their messages. Most of them
/// work on layer 0. The `…MixAnim` functions work on the overlay, and PST_TOOLS_StopAllAnims stops all layers.
///
/// A creature may lack an animation, or have no skeleton. Nothing starts then, but `CurrentAnim` may still change.
#pragma once

#include "Anim_G.h"
#include "NumberTypes.h"

class CreaturesMove_G;

/// The layer for animations that play on top of another one, such as flailing arms or a sniff.
constexpr s32 OverlayLayer = 1;
/// Seconds of blending from one animation to the next: usually, and to a landing.
constexpr f32 UsualBlend = 0.2f, LandingBlend = 0.1f;

// ---- Starting
/// Starts an animation from its beginning, even if it is playing already. Its speed is `NextAnimSpeed`.
void PST_TOOLS_SetAnim(CreaturesMove_G* c, s32 anim);
// The next functions, up to PST_TOOLS_SetWalkAnim, do nothing if the animation is already the current one.
/// Starts an animation. False if it was already the current one.
bool PST_TOOLS_SwitchAnim(CreaturesMove_G* c, s32 anim);
void PST_TOOLS_SwitchAnimNoSmooth(CreaturesMove_G* c, s32 anim);
bool PST_TOOLS_SwitchAnimSmooth(CreaturesMove_G* c, s32 anim, f32 blend);
/// Skips as much of the animation's beginning as the blending takes.
bool PST_TOOLS_SwitchAnimSmoothNoLag(CreaturesMove_G* c, s32 anim, f32 blend);
/// Starts the animation at the time that the current one has reached.
void PST_TOOLS_SetSameTimeAnim(CreaturesMove_G* c, s32 anim, f32 blend);
/// Starts a run, and sets `InWalkAnim`. If that was already set, the new animation begins at the same point of the
/// cycle as the last one, so that the feet stay in step.
void PST_TOOLS_SetWalkAnim(CreaturesMove_G* c, s32 anim);

void PST_TOOLS_SetMixAnim(CreaturesMove_G* c, s32 anim);
void ClearMixAnim(CreaturesMove_G* c);
/// Adds the animation to the end of the queue.
void PST_TOOLS_AddAnim(CreaturesMove_G* c, s32 anim);
void PST_TOOLS_StopAllAnims(CreaturesMove_G* c);
void PST_TOOLS_SetAnimSpeed(CreaturesMove_G* c, f32 speed);
/// Like PST_TOOLS_SetAnim, for a state that lasts as long as the animation: also sets `StateDuration`.
void StartTimedAnim(CreaturesMove_G* c, s32 anim);
/// Starts `CurrentAnim` again if a cutscene has replaced it before its end.
void ResumeAnim(CreaturesMove_G* c);

// Most functions above use these two to start an animation. These two don't set `CurrentAnim`. A start beyond the
// animation's end wraps round to its beginning.
void PST_TOOLS_SetAnimEx(CreaturesMove_G* c, s32 anim, f32 startFraction, f32 blend, bool smooth);
void PST_TOOLS_SetAnimEx2(CreaturesMove_G* c, s32 anim, f32 startTime, f32 blend, bool smooth);

// ---- Times, in seconds; 0 for an animation that the creature lacks
f32 PST_GETCURANIMDURATION(const CreaturesMove_G* c);
f32 PST_GETANIMDURATION(const CreaturesMove_G* c, s32 anim);
/// The length of an animation. If it is playing, this takes its speed into account, and the length is at least
/// `minLength`. No state uses `minLength` today.
f32 PST_TOOLS_GetAnimLength(const CreaturesMove_G* c, s32 anim, f32 minLength = 0);
/// Whether the time of layer 0 has reached the length of `anim`.
bool HasAnimEnded(const CreaturesMove_G* c, s32 anim);

// ---- What the messages in the current animation say about this moment. False when no animation is playing.
/// Whether the animation has reached its message `begin`, and hasn't passed its message `end` yet.
bool PST_TOOLS_InsideMessagesInAnim(const CreaturesMove_G* c, s32 begin, s32 end);
bool PST_TOOLS_CanHitFromAnim(const CreaturesMove_G* c);
bool PST_TOOLS_IsRollingFromAnim(const CreaturesMove_G* c);
bool PST_TOOLS_IsAfterMsgInAnim(const CreaturesMove_G* c, s32 message);
/// The bone that the animation holds in place at this moment; -1 for none.
s32 PST_TOOLS_GetAnimLockNode(const CreaturesMove_G* c);
