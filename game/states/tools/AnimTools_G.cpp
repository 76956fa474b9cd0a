/*
 * Starts animations on a creature's figure, and reads from layer 0 how far the playing one has got
 * and what its messages say about that moment. A start on layer 0 passes through
 * PST_TOOLS_SetAnimEx or PST_TOOLS_SetAnimEx2 to `Play`, which hands it to the agent; the overlay
 * and the queue go to the agent directly. `CurrentAnim` holds what was last asked for, while
 * `PlayingAnim` tells what layer 0 really has. The two can differ, after a cutscene or when the
 * creature lacks the animation, and ResumeAnim compares them.
 */
#include "AnimTools_G.h"
#include "CreaturesMove_G.h"
#include "Creatures_G.h"
#include "Message_G.h"

namespace {

PlayAnim_Z* PlayerOf(const CreaturesMove_G* c) { return c->GetIsSkelFlag() ? c->Agent->GetPlayer().Get() : nullptr; }

const Animation_Z* FindAnim(const CreaturesMove_G* c, s32 anim) {
    return anim != Anim::None && c->GetIsSkelFlag() ? c->Agent->GetAnimation(anim).Get() : nullptr;
}

const Animation_Z* PlayingAnim(const CreaturesMove_G* c) {
    const PlayAnim_Z* player = PlayerOf(c);
    return player ? player->GetLayer(0).animation.Get() : nullptr;
}

/// The time that the playing animation has reached; while it is blended in, the time since the blending began. It stays
/// at the end when the animation is over.
f32 LayerTime(const CreaturesMove_G* c) {
    const PlayAnim_Z* player = PlayerOf(c);
    return player ? player->GetCurTime(0) : 0;
}

void Play(CreaturesMove_G* c, s32 anim, f32 startTime, f32 blend, bool smooth) {
    // When the animation is missing, layer 0 keeps what it was playing.
    if (!FindAnim(c, anim)) return;
    c->Agent->SetSeq(
        {.animation = c->Agent->GetAnimation(anim), .blendDuration = blend, .startTime = startTime, .blend = smooth},
        0);
}

bool IsAnother(const CreaturesMove_G* c, s32 anim) { return anim != Anim::None && anim != c->CurrentAnim; }

bool Switch(CreaturesMove_G* c, s32 anim, f32 startTime, f32 blend, bool smooth) {
    if (!IsAnother(c, anim)) return false;
    PST_TOOLS_SetAnimEx2(c, anim, startTime, blend, smooth);
    // This is set even if nothing could start, so asking again for a missing animation returns
    // false at once. `NextAnimSpeed` isn't used up here; it waits for the next PST_TOOLS_SetAnim.
    c->CurrentAnim = anim;
    c->InWalkAnim = false;
    PST_TOOLS_SetAnimSpeed(c, 1);
    return true;
}

/// Calls `visit` with the number, time and bone of each message, in the order in which they are stored, until it
/// answers true.
template <class Visit>
void FindMessage(const CreaturesMove_G* c, Visit visit) {
    const Animation_Z* playing = PlayingAnim(c);
    if (!playing) return;
    const AnimationNodes_Z& nodes = playing->GetNodes();
    for (const AnimationConcatNode_Z& item : nodes.items)
        for (s32 i = 0; i < item.messages.count; ++i) {
            // `first` is an index into one key array that the nodes share. Times therefore need
            // not rise from one item to the next.
            const KeyMessage_Z& key = nodes.data.messages.Keys[item.messages.first + i];
            for (const Message_Z& message : key.messages)
                if (visit(message.id, key.time, item.id)) return;
        }
}

} // namespace

// ---- Starting

void PST_TOOLS_SetAnimEx(CreaturesMove_G* c, s32 anim, f32 startFraction, f32 blend, bool smooth) {
    const f32 duration = PST_GETANIMDURATION(c, anim), start = startFraction * duration;
    // With a length of 2, a fraction of 1.25 gives 2.5, which wraps to 0.5. A fraction of 2.5
    // gives 5, and what is left after one length, 3, is cut to the end, 2.
    Play(c, anim, start > duration ? Min(start - duration, duration) : start, blend, smooth);
}

void PST_TOOLS_SetAnimEx2(CreaturesMove_G* c, s32 anim, f32 startTime, f32 blend, bool smooth) {
    const f32 duration = PST_GETANIMDURATION(c, anim);
    Play(c, anim, startTime > duration ? startTime - duration : startTime, blend, smooth);
}

void PST_TOOLS_SetAnim(CreaturesMove_G* c, s32 anim) {
    if (anim == Anim::None || !c->GetIsSkelFlag()) return;
    PST_TOOLS_SetAnimEx(c, anim, 0, UsualBlend, true);
    c->CurrentAnim = anim;
    c->InWalkAnim = false;
    // `NextAnimSpeed` serves for one start and then falls back to 1.
    PST_TOOLS_SetAnimSpeed(c, std::exchange(c->NextAnimSpeed, 1.0f));
}

void StartTimedAnim(CreaturesMove_G* c, s32 anim) {
    PST_TOOLS_SetAnim(c, anim);
    // Read from layer 0, so the start has to come first. This is the plain length, not divided by
    // the speed.
    c->StateDuration = PST_GETCURANIMDURATION(c);
}

void ResumeAnim(CreaturesMove_G* c) {
    const Animation_Z *own = FindAnim(c, c->CurrentAnim), *playing = PlayingAnim(c);
    // Nothing to resume if the creature lacks the animation or layer 0 still has it.
    if (!own || own == playing) return;
    // After an animation that doesn't loop, nothing plays.
    const bool isOver = !playing && !own->HasFlag(AnimationFlag::Loops) && HasAnimEnded(c, c->CurrentAnim);
    if (!isOver) PST_TOOLS_SetAnim(c, c->CurrentAnim);
}

bool PST_TOOLS_SwitchAnim(CreaturesMove_G* c, s32 anim) { return Switch(c, anim, 0, UsualBlend, true); }
void PST_TOOLS_SwitchAnimNoSmooth(CreaturesMove_G* c, s32 anim) { Switch(c, anim, 0, 0, false); }
bool PST_TOOLS_SwitchAnimSmooth(CreaturesMove_G* c, s32 anim, f32 blend) { return Switch(c, anim, 0, blend, true); }
bool PST_TOOLS_SwitchAnimSmoothNoLag(CreaturesMove_G* c, s32 anim, f32 blend) {
    return Switch(c, anim, blend, blend, true);
}

void PST_TOOLS_SetSameTimeAnim(CreaturesMove_G* c, s32 anim, f32 blend) {
    if (!IsAnother(c, anim) || !c->GetIsSkelFlag()) return;
    // The time is carried over in seconds, not as a share of the length: 0.7 seconds into the old
    // animation, a new one of 0.5 seconds begins at 0.2. The speed stays as it was.
    PST_TOOLS_SetAnimEx2(c, anim, PlayingAnim(c) ? LayerTime(c) : 0, blend, true);
    c->CurrentAnim = anim;
    c->InWalkAnim = false;
}

void PST_TOOLS_SetWalkAnim(CreaturesMove_G* c, s32 anim) {
    if (!IsAnother(c, anim) || !c->GetIsSkelFlag()) return;
    const f32 cycle = c->InWalkAnim ? PST_GETCURANIMDURATION(c) : 0;
    // 0.3 seconds into a cycle of 0.6 the phase is 0.5, so a new run of 0.8 seconds begins at 0.4.
    // After anything but a run, `cycle` is 0 and the new run begins at its start.
    const f32 phase = cycle > 0 ? LayerTime(c) / cycle : 0;
    PST_TOOLS_SetAnimEx(c, anim, phase > 1 ? 0 : phase, UsualBlend, true);
    c->CurrentAnim = anim;
    c->InWalkAnim = true;
}

void PST_TOOLS_SetMixAnim(CreaturesMove_G* c, s32 anim) {
    // `CurrentAnim` stays, because it stands for layer 0.
    if (anim != Anim::None) c->Agent->SetAnim(anim, OverlayLayer);
}

void ClearMixAnim(CreaturesMove_G* c) { c->Agent->ClearAnim(OverlayLayer, true); }

void PST_TOOLS_AddAnim(CreaturesMove_G* c, s32 anim) {
    if (c->GetIsSkelFlag()) c->Agent->AddAnimAndMsg(anim, msg_anim_added, 0, f32(anim));
}

void PST_TOOLS_StopAllAnims(CreaturesMove_G* c) {
    if (!c->GetIsSkelFlag()) return;
    c->Agent->ClearAllAnims(true);
    // Differs from the animation that was stopped, so that a switch back to that one isn't refused
    // as already current.
    c->CurrentAnim = Anim::Stopped;
    c->InWalkAnim = false;
}

void PST_TOOLS_SetAnimSpeed(CreaturesMove_G* c, f32 speed) {
    if (PlayAnim_Z* player = PlayerOf(c)) player->SetSpeed(speed);
}

// ---- Times

f32 PST_GETCURANIMDURATION(const CreaturesMove_G* c) {
    const Animation_Z* playing = PlayingAnim(c);
    return playing ? playing->GetDuration() : 0;
}

f32 PST_GETANIMDURATION(const CreaturesMove_G* c, s32 anim) {
    const Animation_Z* found = FindAnim(c, anim);
    return found ? found->GetDuration() : 0;
}

f32 PST_TOOLS_GetAnimLength(const CreaturesMove_G* c, s32 anim, f32 minLength) {
    const Animation_Z* found = FindAnim(c, anim);
    if (!found) return 0;
    // A match with the playing animation implies that there is a player, so it needs no check. At
    // speed 2, a length of 3 seconds becomes 1.5; at speed 0 the plain length is used, which
    // avoids dividing by zero.
    const f32 speed = found == PlayingAnim(c) ? PlayerOf(c)->GetLayer(0).speed : 0;
    return speed > 0 ? Max(found->GetDuration() / speed, minLength) : found->GetDuration();
}

// A missing animation has length 0 and so counts as ended at once; a state that waits for it
// doesn't get stuck.
bool HasAnimEnded(const CreaturesMove_G* c, s32 anim) { return LayerTime(c) >= PST_TOOLS_GetAnimLength(c, anim); }

// ---- Messages

bool PST_TOOLS_InsideMessagesInAnim(const CreaturesMove_G* c, s32 begin, s32 end) {
    const f32 now = LayerTime(c);
    s32 fitting = 0;
    FindMessage(c, [&](s32 message, f32 time, s32) {
        if (message != begin && message != end) return false;
        // Both limits count as inside. With `begin` at 0.2 and `end` at 0.5, both fit at 0.3; at
        // 0.6 `end` has passed, and the search stops with one. An animation that has just one of
        // the two messages never reaches 2.
        const bool outside = message == begin ? time > now : time < now;
        return outside || ++fitting == 2;
    });
    return fitting == 2;
}

bool PST_TOOLS_CanHitFromAnim(const CreaturesMove_G* c) {
    return PST_TOOLS_InsideMessagesInAnim(c, msg_anim_blow_begins, msg_anim_blow_ends);
}

bool PST_TOOLS_IsRollingFromAnim(const CreaturesMove_G* c) {
    return PST_TOOLS_InsideMessagesInAnim(c, msg_anim_roll_begins, msg_anim_roll_ends);
}

bool PST_TOOLS_IsAfterMsgInAnim(const CreaturesMove_G* c, s32 wanted) {
    bool after = false;
    FindMessage(c, [&](s32 message, f32 time, s32) {
        if (message == wanted) after = LayerTime(c) > time;
        // The first stored message of this kind decides, even if others follow.
        return message == wanted;
    });
    return after;
}

s32 PST_TOOLS_GetAnimLockNode(const CreaturesMove_G* c) {
    const f32 now = LayerTime(c);
    // Below zero, so that a message at time 0 counts, too.
    f32 latest = -1;
    s32 node = -1;
    FindMessage(c, [&](s32 message, f32 time, s32 bone) {
        // Goes through all messages, as they may not be in order of time, and keeps the latest one
        // reached. With bone 4 locked at 0.1 and an unlock at 0.5, the answer is 4 at 0.3 and -1
        // at 0.6.
        if ((message == msg_anim_lock_bone || message == msg_anim_unlock_bone) && time > latest && time <= now) {
            node = message == msg_anim_lock_bone ? bone : -1;
            latest = time;
        }
        return false;
    });
    return node;
}
