/// The fade and the black bars, which cover the screen or parts of it for a while. Both can send an agent a message at
/// the end.
#pragma once

#include "Handle_Z.h"

class Agent_Z;

struct EndMessage {
    Handle_Z<Agent_Z> agent{}; ///< null: nobody gets the message
    s32 message = 0;
    u32 value = 0;

    /// Sends the message now. Afterwards `agent` is null, so the message can't be sent twice.
    void Send(const BaseObject_Z& sender);
    /// The same, but the agent gets the message after `seconds`.
    void SendAfter(const BaseObject_Z& sender, f32 seconds);
};

enum class FADE : u32 { None, FromBlack, ToBlack, Black, FromWhite = 5, ToWhite, White };

struct FadeOptions {
    Handle_Z<Agent_Z> agent{}; ///< gets the message when the fade is over
    s32 message = 0;
    u32 value = 0;
    bool restart = false; ///< starts from the beginning, however much of the screen is covered now
    bool white = false;
    bool betweenStrips = false;
};

class Fade {
public:
    static constexpr f32 HoldForEver = 1e12f;

    explicit Fade(const BaseObject_Z& sender) : sender(sender) {}

    /// These start to uncover or to cover the screen. If that is already done in part or in full, the fade only does
    /// the rest, and the answer is false. With `restart`, it always starts from the beginning.
    bool StartUncovering(f32 seconds, const FadeOptions& options);
    bool StartCovering(f32 seconds, const FadeOptions& options);
    /// Covers the screen at once.
    void Cover(bool white);
    void Disable(bool sendMessage);
    void SetBlocked(bool on);

    /// Moves the fade. False when there is no fade, it is blocked, or this is its first frame.
    bool Update(f32 dt);
    /// Puts the fade back to its start, with the screen covered. Does nothing without a fade, while it is blocked, or
    /// while the screen fades to black.
    void Rewind();

    FADE GetState() const { return state; }
    f32 GetLevel() const { return level; }
    bool IsBlocked() const { return blocked; }
    bool IsWhite() const { return state >= FADE::FromWhite; }

    f32 hold = 0; ///< seconds that the fade still waits before it moves
    bool betweenStrips = false;

private:
    void Start(FADE newState, f32 seconds, const FadeOptions& options, bool afresh);
    void Settle(FADE newState);
    void Arrive();
    bool IsUncovering() const { return state == FADE::FromBlack || state == FADE::FromWhite; }
    bool IsCovering() const { return state == FADE::ToBlack || state == FADE::ToWhite; }

    const BaseObject_Z& sender;
    FADE state = FADE::None;
    f32 elapsed = 0, duration = 0;
    f32 level = 0;          ///< 0 clear, 1 covered
    bool firstFrame = true; ///< this frame doesn't count, because it may include the time of loading
    bool blocked = false;
    EndMessage end;
};

enum class STRIP : u32 { None, Appearing, Disappearing, InPlace };

class Strips {
public:
    explicit Strips(const BaseObject_Z& sender) : sender(sender) {}

    /// `height` is the height of each bar, as a fraction of the viewport's. With 0 seconds, no message is sent.
    void Show(f32 seconds, f32 height, const EndMessage& message);
    void Remove(f32 seconds, f32 height, const EndMessage& message);
    void Update(f32 dt);

    STRIP GetState() const { return state; }
    f32 GetSize() const { return size; }

private:
    void Start(STRIP newState, f32 seconds, f32 height, const EndMessage& message);
    void Arrive();

    const BaseObject_Z& sender;
    STRIP state = STRIP::None;
    f32 size = 0, target = 0;
    f32 time = 0, duration = 0;
    bool firstFrame = true;
    EndMessage end;
};
