/*
 * Moves two kinds of screen cover over time: a fade, whose level runs from 0 to 1, and black bars,
 * whose size runs between 0 and a given height. A start call sets the state and the duration, then
 * Update advances the clock once a frame until Arrive settles the final state. Each effect keeps
 * an EndMessage for an agent that waits for its end, and posts it at most once.
 */
#include "Fade.h"
#include "Agent_Z.h"
#include <utility>

void EndMessage::Send(const BaseObject_Z& sender) {
    // The handle is emptied before sending, so a message that the receiver stores here in response
    // isn't wiped afterwards.
    if (Agent_Z* target = std::exchange(agent, {}).Get()) sender.Send(message, target, f32(value));
}

void EndMessage::SendAfter(const BaseObject_Z& sender, f32 seconds) {
    if (Agent_Z* target = std::exchange(agent, {}).Get()) sender.SendTimed(message, target, seconds, f32(value));
}

// ---- The fade

void Fade::Start(FADE newState, f32 seconds, const FadeOptions& options, bool afresh) {
    // While blocked, `hold` stays at HoldForEver. Otherwise a new fade drops the old wait, so set
    // a hold after the start, not before.
    if (!blocked) hold = 0;
    state = newState;
    betweenStrips = options.betweenStrips;
    duration = seconds;
    firstFrame = afresh;
    if (afresh) level = IsUncovering() || seconds == 0 ? 1 : 0;
    // A fade that takes over begins part of the way through: at level 0.4, a covering fade of 2
    // seconds starts with 0.8 elapsed, an uncovering one with 1.2.
    elapsed = afresh ? 0 : (IsUncovering() ? 1 - level : level) * seconds;
}

bool Fade::StartUncovering(f32 seconds, const FadeOptions& options) {
    Start(options.white ? FADE::FromWhite : FADE::FromBlack, seconds, options, options.restart || level == 1);
    // An agent may still be waiting for an earlier fade. Send its message at the end of this fade, unless this fade
    // sends the same message anyway.
    if (end.agent.Get() != options.agent.Get() || end.message != options.message || end.value != options.value)
        end.SendAfter(sender, duration - elapsed);
    end = {options.agent, options.message, options.value};
    return firstFrame;
}

bool Fade::StartCovering(f32 seconds, const FadeOptions& options) {
    Start(options.white ? FADE::ToWhite : FADE::ToBlack, seconds, options, options.restart || level == 0);
    end = {options.agent, options.message, options.value};
    // Posted now with a delay, so a later hold or block doesn't postpone it. Arrive therefore
    // sends nothing for covering fades.
    end.SendAfter(sender, duration - elapsed);
    return firstFrame;
}

void Fade::Settle(FADE newState) {
    state = newState;
    level = state == FADE::None ? 0 : 1;
    hold = elapsed = duration = 0;
    firstFrame = false;
    end = {};
}

void Fade::Cover(bool white) { Settle(white ? FADE::White : FADE::Black); }

void Fade::Disable(bool sendMessage) {
    // Copied first, because Settle clears `end`.
    EndMessage pending = end;
    Settle(FADE::None);
    if (sendMessage && pending.message != 0) pending.Send(sender);
}

void Fade::SetBlocked(bool on) {
    blocked = on;
    hold = on ? HoldForEver : 0;
}

bool Fade::Update(f32 dt) {
    constexpr f32 Rest = 0.1f; // the fraction of its time for which a fade leaves the screen fully covered
    // `firstFrame` is tested last, so it isn't used up while the fade is blocked.
    if (state == FADE::None || blocked || std::exchange(firstFrame, false)) return false;
    if (hold > 0)
        hold -= dt;
    else
        elapsed += dt;

    // With 2 seconds, rest is 0.2 and moving 1.8: covering reaches 0.5 at 0.9, uncovering at 1.1.
    // A duration of 0 never reaches the divisions.
    const f32 rest = Rest * duration, moving = duration - rest;
    if (elapsed > duration)
        Arrive();
    else if (IsUncovering())
        level = elapsed <= rest ? 1 : 1 - (elapsed - rest) / moving;
    else if (IsCovering())
        level = elapsed >= moving ? 1 : elapsed / moving;
    return true;
}

void Fade::Arrive() {
    elapsed = duration;
    if (IsCovering()) {
        state = IsWhite() ? FADE::White : FADE::Black;
        level = 1;
    } else if (IsUncovering()) {
        state = FADE::None;
        level = 0;
        end.Send(sender); // last, because the receiver may start the next fade
    }
}

void Fade::Rewind() {
    if (state == FADE::None || state == FADE::ToBlack || blocked) return;
    level = 1;
    elapsed = 0;
}

// ---- The black bars

void Strips::Start(STRIP newState, f32 seconds, f32 height, const EndMessage& message) {
    state = newState;
    time = 0;
    target = height;
    duration = seconds;
    firstFrame = true;
    end = message;
}

void Strips::Show(f32 seconds, f32 height, const EndMessage& message) {
    Start(STRIP::Appearing, seconds, height, message);
    if (seconds <= 0) Arrive();
}

// The bars shrink from `height`, not from their present size, so pass the height at which they
// stand.
void Strips::Remove(f32 seconds, f32 height, const EndMessage& message) {
    Start(STRIP::Disappearing, seconds, height, message);
    if (seconds == 0) Arrive();
}

void Strips::Arrive() {
    // The size comes first, since the next line changes the state that both test.
    size = state == STRIP::Appearing ? target : 0;
    state = state == STRIP::Appearing ? STRIP::InPlace : STRIP::None;
}

void Strips::Update(f32 dt) {
    if ((state != STRIP::Appearing && state != STRIP::Disappearing) || std::exchange(firstFrame, false)) return;
    time += dt;
    if (time > duration) {
        Arrive();
        return end.Send(sender);
    }
    const f32 way = target * time / duration;
    size = state == STRIP::Appearing ? way : target - way;
}
