/// Cutscenes: films that are played with the nodes of a running game.
///
/// - An Rtc_Z lists who takes part (nodes of the level, found by name, and nodes of its own) and has tracks for them:
///   places, lenses, lights, and messages. Playing never changes it.
/// - An RtcPlayer_Z binds that list to a world, with copies of the cutscene's own nodes, and plays the tracks.
/// - An RtcAgent_Z owns both. It holds the game or its camera meanwhile, and hears the messages that the player
///   doesn't know. Scripts say "LoadRTC", "PlayRTC" and "SHutRTC".
/// - Tracks name nodes by their index in the list. What isn't there is reported once and left out.
#pragma once

#include "Keyframer_Z.h"
#include "Node_Z.h"

class Animation_Z;
class Camera_Z;
class Omni_Z;
class Sound_Z;

/// One who takes part.
struct RtcNode {
    static constexpr u32 FileSize = 25;

    Name_Z parentName;     ///< of a node of the level that an own node hangs below; none: the root
    Name_Z sourceName;     ///< by which a camera's target is known
    Name_Z nodeName;       ///< the resource name of a node of the level
    s32 parentIndex = -1;  ///< below 0: none of the list
    bool existing = false; ///< a node of the level
    Link_Z<Node_Z> node;   ///< the cutscene's own

    void Load(DataReader_Z& in);
};

/// An actor: a node that is given an object, and an animation that lasts the whole cutscene.
struct RtcPerso {
    static constexpr u32 FileSize = 16;

    s32 nodeIndex = -1;
    Name_Z name;
    Link_Z<Object_Z> object;
    Link_Z<Animation_Z> animation;

    void Load(DataReader_Z& in);
};

/// What all tracks begin with. Of the curves behind it, one without keys leaves its value alone.
struct RtcTrack_Z {
    using Relocatable_Z = void;
    static constexpr u32 FileSize = 24; ///< at least

    Name_Z name;
    s16 nodeIndex = -1;

    void Load(DataReader_Z& in) { name = in.Name(), nodeIndex = in.S16(); }
};

struct RtcAnimationNode_Z : RtcTrack_Z {
    KeyframerExtVec3f_Z translation;
    KeyframerRot_Z rotation;
    KeyframerExtVec3f_Z scale; ///< x counts
    KeyframerMessage_Z messages;

    void Load(DataReader_Z& in);
    /// Places the node as at `to`, and adds the messages of the span.
    void UpdateFrame(f32 from, f32 to, f32 period, Node_Z& node, MessageList_Z& out) const;
};

struct AnimationCamera_Z : RtcTrack_Z {
    KeyframerFloatComp_Z roll, fov; ///< radians
    KeyframerFloat_Z farClip;
    KeyframerFloatComp_Z nearClip;

    void Load(DataReader_Z& in);
    void UpdateFrame(f32 time, Camera_Z& camera) const;
};

struct AnimationOmni_Z : RtcTrack_Z {
    KeyframerVec3fComp_Z color;
    KeyframerFloatComp_Z start, end;

    void Load(DataReader_Z& in);
    void UpdateFrame(f32 time, Omni_Z& light) const;
};

class Rtc_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    bool MarkHandles() override;

    /// The index of that camera's node; -1 when there is none.
    s32 GetCameraByName(const Name_Z& camera) const;

    f32 duration = 0; ///< seconds
    DynArray_Z<RtcNode, 16> nodes;
    DynArray_Z<RtcPerso, 16> actors;
    DynArray_Z<RtcAnimationNode_Z, 16> nodeTracks;
    DynArray_Z<AnimationCamera_Z> cameraTracks; ///< the first films at the start
    DynArray_Z<AnimationOmni_Z> omniTracks;
    KeyframerMessage_Z messages;
    // What the game's messages play by number.
    DynArray_Z<Link_Z<Animation_Z>> animations;
    DynArray_Z<Link_Z<Sound_Z>> sounds;
};
using Rtc_ZHdl = Handle_Z<Rtc_Z>;
