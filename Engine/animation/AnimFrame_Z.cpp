// How an AnimFrame_Z is loaded, how its clock runs, and how it starts and stops.
#include "AnimFrame_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "TrackPlayback.h"

using namespace AnimFrameFlag;

// ---- Loading

/// Node of the spline, locks, look-ahead, look-at.
void KeyFollow_Z::Load(DataReader_Z& in) {
    spline.Load(in);
    locks = in.V3();
    lookAhead = in.F32();
    looksAt = in.U32() != 0;
    if (!std::isfinite(lookAhead)) in.Fail("a time that isn't a number");
}

/// Number of entries, time, entries.
void KeyStartStop_Z::Load(DataReader_Z& in) {
    LoadSize(in, entries, 8);
    time = in.F32();
    for (Entry& entry : entries) entry.Load(in);
}

/// Node, duration, the tracks; time, delay, previous time, flags.
void AnimFrame_Z::Load(DataReader_Z& in) {
    node.Load(in);
    duration = in.F32();
    const auto load = [&in](auto&... tracks) {
        (tracks.Load(in), ...);
        return (AreKeysSound(tracks.Keys.begin(), tracks.Keys.GetSize()) && ...);
    };
    const bool areSound = load(translation, rotation, scale, progress, color, ambient, notes);
    LoadArray(in, follow, KeyFollow_Z::FileSize);
    LoadArray(in, startStop, KeyStartStop_Z::FileSize);
    time = in.F32();
    delay = in.F32();
    previousTime = in.F32();
    flags = in.U16();

    if (!areSound || !AreKeysSound(startStop.begin(), startStop.GetSize())) in.Fail("keys out of order or not numbers");
    if (!std::isfinite(duration + time + delay + previousTime)) in.Fail("a time that isn't a number");
    if (!in.IsFailed()) return;
    // The data can't be used. Clear the node, so that this animation never plays.
    node = {};
    duration = time = delay = previousTime = 0;
    flags = 0;
    startStop.Flush();
}

void AnimFrame_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    node.Update();
    for (KeyFollow_Z& key : follow) key.spline.Update();
    for (KeyStartStop_Z& key : startStop)
        for (KeyStartStop_Z::Entry& entry : key.entries) entry.animation.Update();
    notes.EndLoad();
}

bool AnimFrame_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    node.MarkHandles();
    for (const KeyFollow_Z& key : follow) key.spline.MarkHandles();
    for (const KeyStartStop_Z& key : startStop)
        for (const KeyStartStop_Z::Entry& entry : key.entries) entry.animation.MarkHandles();
    notes.MarkHandles();
    return true;
}

// ---- Each frame

Node_Z* AnimFrame_Z::GetFreeNode() const {
    Node_Z* animated = node.Get();
    return animated && !animated->HasFlag(NodeFlag::MovesItself) ? animated : nullptr;
}

void AnimFrame_Z::UpdateMessage(f32 dt) {
    if (HasFlag(Advanced | Suspended) || !HasFlag(Enabled)) return;
    Node_Z* animated = GetFreeNode();
    if (!animated) return;
    if (delay != 0) return CountDown(dt);
    if (!HasFlag(Running)) return;

    previousTime = time > duration ? 0 : time;
    time = previousTime + dt;
    if (time > duration) {
        if (HasFlag(Once)) SetFlag(Ended, true);
        time = HasFlag(Once) ? duration : WrapTime(time, duration);
    }
    if (HasFlag(StartsOthers)) UpdateStartStop();
    SetFlag(Advanced, true);
    UpdateNoteTrack(*animated);
}

void AnimFrame_Z::CountDown(f32 dt) {
    time += dt;
    if (time <= delay) return;
    SetFlag(Running, false);
    Start(time - delay);
}

void AnimFrame_Z::Update() {
    SetFlag(Advanced, false);
    // `hidden` lists the nodes that this animation has hidden, for ShowHidden to show them again. Remove a node that is
    // visible again: if something else hides it later, ShowHidden must leave it hidden.
    for (s32 i = hidden.GetSize() - 1; i >= 0; --i)
        if (const Node_Z* taken = hidden[i].Get(); !taken || !taken->HasFlag(NodeFlag::Hidden)) hidden.Remove(i);
    if (!HasFlag(Running) || !HasFlag(Enabled)) return;
    if (HasFlag(Ended)) SetFlag(Enabled, false);
    if (Node_Z* animated = GetFreeNode(); animated && !HasFlag(NotPosed)) Pose(*animated);
}

// ---- Starting and stopping

bool AnimFrame_Z::CanStart() const { return HasFlag(Ended) && HasFlag(Once) ? !HasFlag(Single) : !HasFlag(Running); }

/// Marks the animation as running, if it can start. False when it can't, or when it only continues from where it was
/// suspended.
bool AnimFrame_Z::StartsAnew() {
    if (!CanStart()) return false;
    const bool wasSuspended = HasFlag(Suspended);
    SetFlag(Playing, true);
    SetFlag(Ended | Suspended, false);
    return !wasSuspended;
}

void AnimFrame_Z::Start(f32 dt) {
    if (!StartsAnew()) return;
    SetFlag(Advanced, false);
    time = delay = 0;
    UpdateMessage(dt);
}

void AnimFrame_Z::DoStart(f32 newDelay, f32 start, f32 previous) {
    if (!StartsAnew()) return;
    if (previous >= 0) previousTime = previous;
    time = start;
    delay = newDelay;
    SetFlag(Running, delay == 0);
}

void AnimFrame_Z::Stop(f32 dt) { Halt(dt, Ended); }

/// Advances by `dt` and stops there. `state` says in which way: Ended or Suspended.
void AnimFrame_Z::Halt(f32 dt, u16 state) {
    if (!HasFlag(Running)) return;
    UpdateMessage(dt);
    Update();
    SetFlag(state, true);
    SetFlag(Running | StartsOthers, false);
}

constexpr u32 OnlyWhatLasts = AnimationManager_Z::NoSounds | AnimationManager_Z::OnlyLastingParticles;

void AnimFrame_Z::SetAnimOnTime(f32 at) {
    gData.AnimMgr->noteFlags = OnlyWhatLasts;
    time = at;
    SetFlag(Running | Enabled, true);
    Update();
    previousTime = time = delay = 0;
    SetFlag(Enabled, true);
    SetFlag(StartsOthers | Ended | Advanced | Suspended, false);
    UpdateMessage(at);
    SetFlag(Advanced, false);
    gData.AnimMgr->noteFlags = 0;
}

void AnimFrame_Z::PlayThrough() {
    gData.AnimMgr->noteFlags = OnlyWhatLasts;
    // With the flag Once, an animation ends when its time exceeds its duration. So advance it by more than that.
    Start(HasFlag(Once) ? 2 * duration : duration);
    Update();
    gData.AnimMgr->noteFlags = 0;
}

void AnimFrame_Z::ResetAnim() {
    delay = previousTime = 0;
    if (Node_Z* animated = node.Get()) {
        time = Instant; // so that notes at time 0 are carried out
        Pose(*animated);
        animated->EnableFlag(NodeFlag::Animated);
        animated->DisableFlag(NodeFlag::MovesItself);
        InitNoteTrack(*animated);
        animated->Update();
    }
    time = 0;
    SetFlag(Ended | Advanced | Suspended, false);
    SetFlag(Playing, HasFlag(StartOnReset));
}

// ---- Starting and stopping others

/// How many animations have been started or stopped since the outermost call of UpdateStartStop began.
static constinit s32 nbStartStops = 0;

void AnimFrame_Z::UpdateStartStop() {
    // Without this limit, animations that start and stop each other at the same moment would never finish.
    constexpr u8 MaxNesting = 2;
    if (nesting == MaxNesting) return;
    const bool isOutermost = nbStartStops == 0;
    ++nesting;
    const f32 from = previousTime, to = time;
    const bool goesOn = from > to ? RunStartStop(from, duration) && RunStartStop(0, to) : RunStartStop(from, to);
    --nesting;
    if (isOutermost) nbStartStops = 0;
    if (Node_Z* animated = GetFreeNode(); animated && !goesOn && !HasFlag(NotPosed)) Pose(*animated);
}

bool AnimFrame_Z::RunStartStop(f32 from, f32 to) {
    constexpr f32 PastTheKey = 0.001f; // seconds; without this, the same key would be found again
    // Without this limit, a long chain of animations that start each other would overflow the stack, and one in which
    // each starts the next several times would take for ever.
    constexpr s32 MaxStartStops = 10000;
    for (const KeyStartStop_Z& key : startStop) {
        if (key.time < from || key.time > to) continue;
        for (const auto& [link, action] : key.entries) {
            AnimFrame_Z* other = link.Get();
            if (!other || action > KeyStartStop_Z::Suspend) continue;
            if (nbStartStops == MaxStartStops) return true;
            ++nbStartStops;
            const bool suspends = action == KeyStartStop_Z::Suspend;
            if (action == KeyStartStop_Z::Start) {
                other->Start(to - key.time);
            } else if (other != this) {
                other->Halt(key.time - from + (suspends ? Instant : 0), suspends ? Suspended : Ended);
            } else {
                time = key.time + PastTheKey;
                SetFlag(suspends ? Suspended : Ended, true);
                SetFlag(Running, false);
                return false;
            }
        }
    }
    return true;
}
