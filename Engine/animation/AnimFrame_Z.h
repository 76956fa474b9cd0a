/// An animation of one node of a level, or of the light or fog on that node: a lift, a door, a flickering lamp.
///
/// One object holds both the stored tracks and the state of playing them. In each update, the world first advances the
/// clocks of all its animations (UpdateMessage). This also carries out their notes, which are the messages on their
/// tracks, and lets animations start and stop each other. Then the world applies their poses (Update).
#pragma once

#include "Keyframer_Z.h"
#include "Node_Z.h"
#include <optional>

class AnimFrame_Z;
using AnimFrame_ZHdl = Handle_Z<AnimFrame_Z>;

/// The flags of an AnimFrame_Z; stored in data.
namespace AnimFrameFlag {
enum : u16 {
    Running = 0x1,
    Enabled = 0x2,      ///< takes part in the updates; cleared when the final pose is set
    StartsOthers = 0x4, ///< its start-stop track is used
    Once = 0x8,         ///< stops at its end instead of looping
    Single = 0x10,      ///< with Once: can't be started again before a reset
    Ended = 0x20,
    StartOnReset = 0x40,
    Advanced = 0x80,   ///< the clock has already advanced in this frame
    Suspended = 0x100, ///< the next start continues where it stopped
    NotPosed = 0x200,
    Playing = Running | Enabled | StartsOthers,
};
}

/// The position and rotation that an animation gives its node; empty where it gives none.
struct AnimPlace_Z {
    std::optional<Vec3f> position{};
    std::optional<Quat> rotation{};
};

/// A path for the node: the spline of another node.
struct KeyFollow_Z {
    static constexpr u32 FileSize = 24;
    Link_Z<Node_Z> spline;
    /// Fixes parts of the direction in which the node looks. If `locks.x` isn't 0, the direction's x becomes 0; if
    /// `locks.y` isn't 0, its y becomes 0; if `locks.z` isn't 0, its z becomes 1. Then the direction is normalised.
    Vec3f locks;
    f32 lookAhead; ///< how many seconds ahead on the path the node looks
    bool looksAt;  ///< the node turns with the path

    void Load(DataReader_Z& in);
    /// The node's place in the world at `time`, if it takes `duration` for the whole path. Empty when the spline is
    /// gone, or when `duration` isn't above 0.
    AnimPlace_Z GetValue(f32 time, f32 duration, bool forward) const;
};

/// A time at which the animation starts, stops or suspends others, or stops or suspends itself.
struct KeyStartStop_Z {
    using Relocatable_Z = void;
    static constexpr u32 FileSize = 8; ///< without its entries
    enum Action : u32 { Stop, Start, Suspend };
    struct Entry {
        Link_Z<AnimFrame_Z> animation;
        u32 action;

        void Load(DataReader_Z& in) { animation.Load(in), action = in.U32(); }
    };
    f32 time;
    DynArray_Z<Entry> entries;

    void Load(DataReader_Z& in);
};

class AnimFrame_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;

    /// Advances the clock and carries out the notes. Call Update when all clocks have advanced.
    void UpdateMessage(f32 dt);
    void Update();

    // Start and DoStart do nothing while the animation is running, or if it has Once and Single and has already ended.
    // If it was suspended, they only let it continue where it was, and ignore their parameters.
    /// Starts from the beginning and advances by `dt` at once.
    void Start(f32 dt);
    /// Without a delay (`newDelay` is 0), starts at time `start`. With a delay, starts from the beginning when the
    /// delay is over; `start` is then how much of the delay has already passed. `previous` has no effect.
    void DoStart(f32 newDelay, f32 start, f32 previous);
    /// Advances by `dt` and stops there.
    void Stop(f32 dt);
    /// Jumps to a time and carries out the notes before it, except for sounds and for particles that don't loop.
    void SetAnimOnTime(f32 at);
    /// Plays the whole animation at once. Leaves out the same notes as SetAnimOnTime. Animations that it starts advance
    /// with it. A looping animation keeps running.
    void PlayThrough();
    /// Puts the animation and its node back to the start. With StartOnReset, the animation then runs again.
    void ResetAnim();
    /// Unhides the nodes that the animation's notes have hidden.
    void ShowHidden();

    const Node_ZHdl& GetNode() const { return node; }
    /// Whether the animation moves, turns or resizes anything: the node, or the sunlight or fog on it. False when it
    /// only changes colours, or holds the node still.
    bool MovesNode() const {
        const auto changes = [](const auto& track) { return track.Keys.GetSize() > 1; };
        return changes(translation) || changes(rotation) || changes(scale) || !follow.IsEmpty();
    }
    f32 GetDuration() const { return duration; }
    f32 GetTime() const { return time; }
    bool HasFlag(u16 bits) const { return (flags & bits) != 0; }
    bool IsRunning() const { return HasFlag(AnimFrameFlag::Running); }

private:
    static constexpr f32 Instant = 0.000001f; ///< seconds; just long enough to get past a key

    void SetFlag(u16 bits, bool on) { flags = u16(on ? flags | bits : flags & ~bits); }
    bool CanStart() const;
    bool StartsAnew();
    void CountDown(f32 dt);
    /// The animated node. Null when it is gone, or when its mover moves it and animations don't
    /// (NodeFlag::MovesItself).
    Node_Z* GetFreeNode() const;
    void Halt(f32 dt, u16 state);
    void UpdateStartStop();
    /// Carries out the start-stop keys between two times. False when the animation has stopped or suspended itself; its
    /// clock then stays just after that key.
    bool RunStartStop(f32 from, f32 to);
    // The pose.
    void Pose(Node_Z& animated);
    AnimPlace_Z GetPlace(Node_Z& animated) const;
    // The notes.
    void Hide(Node_Z& shown);
    /// Carries out a note that switches a light or fog, or that hides or shows a node. When the note names another
    /// node, answers that node; otherwise null.
    Node_Z* SetState(const Message_Z& note, Node_Z& animated);
    void InitNoteTrack(Node_Z& animated);
    void UpdateNoteTrack(Node_Z& animated);

    Link_Z<Node_Z> node;
    f32 duration = 0; ///< seconds, like the next three
    f32 time = 0;
    f32 delay = 0;
    f32 previousTime = 0;
    u16 flags = 0;  ///< AnimFrameFlag
    u8 nesting = 0; ///< how deeply the calls to UpdateStartStop are nested
    KeyframerVec3f_Z translation;
    KeyframerRot_Z rotation;
    KeyframerVec3fComp_Z scale;    ///< x is the node's scale; for fog: the size of its box along each axis
    KeyframerFloatComp_Z progress; ///< along the path, 0 to 1; 1 without keys
    KeyframerVec3fLinear_Z color, ambient;
    KeyframerMessage_Z notes;
    DynArray_Z<KeyFollow_Z> follow; ///< only the last one is used
    DynArray_Z<KeyStartStop_Z> startStop;
    DynArray_Z<Node_ZHdl, 4> hidden; ///< nodes that its notes have hidden
};
