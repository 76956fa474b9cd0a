/// How states start, time and question a creature's animations, on layer 0 unless said. Animation 0 is none.
/// Without a skeleton or without that animation nothing plays and every time is 0; `CurrentAnim` is set all the same,
/// so that a state which waits for the end goes on.
#pragma once

#include "Anim_G.h"
#include "NumberTypes.h"

class CreaturesMove_G;

/// The layer for what is played on top: flailing arms, a sniff.
constexpr s32 OverlayLayer = 1;
/// Seconds in which one animation gives way to the next: as a rule, and to that of a landing.
constexpr f32 UsualBlend = 0.2f, LandingBlend = 0.1f;

// ---- Starting
/// From its beginning, also when it is playing, at `NextAnimSpeed`.
void PST_TOOLS_SetAnim(CreaturesMove_G* c, s32 anim);
// These leave it alone when it is the current one.
/// True when it has switched.
bool PST_TOOLS_SwitchAnim(CreaturesMove_G* c, s32 anim);
void PST_TOOLS_SwitchAnimNoSmooth(CreaturesMove_G* c, s32 anim);
bool PST_TOOLS_SwitchAnimSmooth(CreaturesMove_G* c, s32 anim, f32 blend);
/// It begins as far in as the blend takes.
bool PST_TOOLS_SwitchAnimSmoothNoLag(CreaturesMove_G* c, s32 anim, f32 blend);
/// It begins at the time that the playing one has reached.
void PST_TOOLS_SetSameTimeAnim(CreaturesMove_G* c, s32 anim, f32 blend);
/// One cycle takes over from another on the same foot.
void PST_TOOLS_SetWalkAnim(CreaturesMove_G* c, s32 anim);

void PST_TOOLS_SetMixAnim(CreaturesMove_G* c, s32 anim);
void ClearMixAnim(CreaturesMove_G* c);
/// After the one that plays.
void PST_TOOLS_AddAnim(CreaturesMove_G* c, s32 anim);
void PST_TOOLS_StopAllAnims(CreaturesMove_G* c);
void PST_TOOLS_SetAnimSpeed(CreaturesMove_G* c, f32 speed);
/// PST_TOOLS_SetAnim for a state that lasts as long as it does: sets `StateDuration`.
void StartTimedAnim(CreaturesMove_G* c, s32 anim);

// What all of them start it with; these keep no books. A start beyond the end comes round once.
void PST_TOOLS_SetAnimEx(CreaturesMove_G* c, s32 anim, f32 startFraction, f32 blend, bool smooth);
void PST_TOOLS_SetAnimEx2(CreaturesMove_G* c, s32 anim, f32 startTime, f32 blend, bool smooth);

// ---- Times, in seconds
f32 PST_GETCURANIMDURATION(const CreaturesMove_G* c);
f32 PST_GETANIMDURATION(const CreaturesMove_G* c, s32 anim);
/// Of the one that plays: at its speed, and at least `minLength`, for a state that mustn't rush by; none does today.
f32 PST_TOOLS_GetAnimLength(const CreaturesMove_G* c, s32 anim, f32 minLength = 0);
/// Whether the layer's time has reached that length.
bool HasAnimEnded(const CreaturesMove_G* c, s32 anim);

// ---- The messages of the animation that plays; false when none does
bool PST_TOOLS_InsideMessagesInAnim(const CreaturesMove_G* c, s32 begin, s32 end);
bool PST_TOOLS_CanHitFromAnim(const CreaturesMove_G* c);
bool PST_TOOLS_IsRollingFromAnim(const CreaturesMove_G* c);
bool PST_TOOLS_IsAfterMsgInAnim(const CreaturesMove_G* c, s32 message);
/// The bone that it holds in place now; -1 for none.
s32 PST_TOOLS_GetAnimLockNode(const CreaturesMove_G* c);
