/// An animation of one node of a level, or of the light or fog that it carries: a lift, a door, a flickering lamp.
///
/// It is the stored tracks and their one player at once. Each frame its world first advances the clocks of all
/// (UpdateMessage), which carries out their notes and lets them start and stop each other, and then poses them
/// (Update).
#pragma once

#include "Keyframer_Z.h"
#include "Node_Z.h"
#include <optional>

class AnimFrame_Z;
using AnimFrame_ZHdl = Handle_Z<AnimFrame_Z>;

/// Stored in data.
namespace AnimFrameFlag {
enum : u16 {
    Running = 0x1,
    Enabled = 0x2,      ///< cleared by the last pose of one that has ended
    StartsOthers = 0x4, ///< its start-stop track counts
    Once = 0x8,         ///< rests at its end instead of looping
    Single = 0x10,      ///< with Once: can't be started again before a reset
    Ended = 0x20,
    StartOnReset = 0x40,
    Advanced = 0x80,   ///< in this frame; once is enough
    Suspended = 0x100, ///< the next start goes on from where it is
    NotPosed = 0x200,
    Playing = Running | Enabled | StartsOthers,
};
}

/// What an animation has to say about the place of its node.
struct AnimPlace_Z {
    std::optional<Vec3f> position{};
    std::optional<Quat> rotation{};
};

/// A path for the node: the spline of another node.
struct KeyFollow_Z {
    static constexpr u32 FileSize = 24;
    Link_Z<Node_Z> spline;
    Vec3f locks;   ///< not 0: that axis of the direction it looks in is fixed
    f32 lookAhead; ///< seconds
    bool looksAt;  ///< it turns with the path

    void Load(DataReader_Z& in);
    /// Where it is in the world at `time` of `duration`; nowhere when the spline is gone.
    AnimPlace_Z GetValue(f32 time, f32 duration, bool forward) const;
};

/// What is done to other animations at a time.
struct KeyStartStop_Z {
    using Relocatable_Z = void;
    static constexpr u32 FileSize = 8; ///< and its entries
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

    /// Advances the clock; poses are applied when all clocks have advanced.
    void UpdateMessage(f32 dt);
    void Update();

    // Starting does nothing to one that is running, or has played its single time. A suspended one goes on.
    /// From the beginning, and at once `dt` further.
    void Start(f32 dt);
    /// From `start`; with a delay, from the beginning when its clock has passed the delay. Below 0, `previous` stays as
    /// it is.
    void DoStart(f32 newDelay, f32 start, f32 previous);
    /// Goes `dt` further and stays there.
    void Stop(f32 dt);
    /// Jumps there, and makes up for the notes on the way except for sounds.
    void SetAnimOnTime(f32 at);
    /// From the beginning to the end in one moment: without sounds, and with those that it starts. A loop goes on.
    void PlayThrough();
    /// Back to the start and its pose.
    void ResetAnim();
    /// What its notes have hidden is there again.
    void ShowHidden();

    const Node_ZHdl& GetNode() const { return node; }
    /// Not when it only changes its light, or holds it where it is.
    bool MovesNode() const {
        const auto changes = [](const auto& track) { return track.Keys.GetSize() > 1; };
        return changes(translation) || changes(rotation) || changes(scale) || !follow.IsEmpty();
    }
    f32 GetDuration() const { return duration; }
    f32 GetTime() const { return time; }
    bool HasFlag(u16 bits) const { return (flags & bits) != 0; }
    bool IsRunning() const { return HasFlag(AnimFrameFlag::Running); }

private:
    static constexpr f32 Instant = 0.000001f; ///< seconds

    void SetFlag(u16 bits, bool on) { flags = u16(on ? flags | bits : flags & ~bits); }
    bool CanStart() const;
    bool StartsAnew();
    void CountDown(f32 dt);
    /// Null while it is gone or someone else moves it.
    Node_Z* GetFreeNode() const;
    void Halt(f32 dt, u16 state);
    void UpdateStartStop();
    /// False when it has stopped or suspended itself; its clock then stands there.
    bool RunStartStop(f32 from, f32 to);
    // The pose.
    void Pose(Node_Z& animated);
    AnimPlace_Z GetPlace(Node_Z& animated) const;
    // The notes.
    void Hide(Node_Z& shown);
    /// For those that leave a state behind. Answers the other node that one of them was about.
    Node_Z* SetState(const Message_Z& note, Node_Z& animated);
    void InitNoteTrack(Node_Z& animated);
    void UpdateNoteTrack(Node_Z& animated);

    Link_Z<Node_Z> node;
    f32 duration = 0; ///< seconds, like the three below
    f32 time = 0;
    f32 delay = 0;
    f32 previousTime = 0;
    u16 flags = 0;  ///< AnimFrameFlag
    u8 nesting = 0; ///< how often its start-stop track is running within itself
    KeyframerVec3f_Z translation;
    KeyframerRot_Z rotation;
    KeyframerVec3fComp_Z scale;    ///< a node takes x
    KeyframerFloatComp_Z progress; ///< along the path, 0 to 1; without keys it is at the end
    KeyframerVec3fLinear_Z color, ambient;
    KeyframerMessage_Z notes;
    DynArray_Z<KeyFollow_Z> follow; ///< the last one counts
    DynArray_Z<KeyStartStop_Z> startStop;
    DynArray_Z<Node_ZHdl, 4> hidden; ///< by its notes
};
