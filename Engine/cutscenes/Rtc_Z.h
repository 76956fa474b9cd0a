/// Cutscenes, which are played with the nodes of a running game.
///
/// - An Rtc_Z is a stored cutscene. It lists the nodes that take part: nodes of the level, found by name, and nodes of
///   its own. Its tracks move them, change cameras and lights, and send messages. Playing never changes an Rtc_Z.
/// - An RtcPlayer_Z finds these nodes in a world, or copies those of the cutscene, and plays the tracks.
/// - An RtcAgent_Z owns both. It may suspend the game or its camera meanwhile, and gets the messages that the player
///   doesn't handle. Scripts use the commands "LoadRTC", "PlayRTC" and "SHutRTC".
/// - Tracks refer to nodes by their index in the list. A missing node is logged once and left out.
#pragma once

#include "Keyframer_Z.h"
#include "Node_Z.h"

class Animation_Z;
class Camera_Z;
class Omni_Z;
class Sound_Z;

/// A node that takes part in a cutscene.
struct RtcNode {
    static constexpr u32 FileSize = 25;

    Name_Z parentName;     ///< for a node of the cutscene: the name of its parent, if that is a node of the level
    Name_Z sourceName;     ///< the name by which cameras and messages of the cutscene refer to the node
    Name_Z nodeName;       ///< the resource name of a node of the level
    s32 parentIndex = -1;  ///< the parent, if it is also in the list; otherwise negative
    bool existing = false; ///< whether it is a node of the level
    Link_Z<Node_Z> node;   ///< a node of the cutscene itself, which is copied to play

    void Load(DataReader_Z& in);
};

/// An actor: a node that gets an object, and an animation that starts with the cutscene.
struct RtcPerso {
    static constexpr u32 FileSize = 16;

    s32 nodeIndex = -1;
    Name_Z name;
    Link_Z<Object_Z> object;
    Link_Z<Animation_Z> animation;

    void Load(DataReader_Z& in);
};

/// What every track begins with. A curve without keys leaves its value as it is.
struct RtcTrack_Z {
    using Relocatable_Z = void;
    static constexpr u32 FileSize = 24; ///< the least that a track takes in a file, in bytes

    Name_Z name;
    s16 nodeIndex = -1;

    void Load(DataReader_Z& in) { name = in.Name(), nodeIndex = in.S16(); }
};

struct RtcAnimationNode_Z : RtcTrack_Z {
    KeyframerExtVec3f_Z translation;
    KeyframerRot_Z rotation;
    KeyframerExtVec3f_Z scale; ///< only x is used
    KeyframerMessage_Z messages;

    void Load(DataReader_Z& in);
    /// Gives the node the position, rotation and scale that the track has at the time `to`. Adds the track's messages
    /// between `from` and `to` to `out`. `period`: the duration of the cutscene.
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

    /// Finds a camera track by its name, and answers the index of its node in `nodes`; -1 when there is no such track.
    s32 GetCameraByName(const Name_Z& camera) const;

    f32 duration = 0; ///< seconds
    DynArray_Z<RtcNode, 16> nodes;
    DynArray_Z<RtcPerso, 16> actors;
    DynArray_Z<RtcAnimationNode_Z, 16> nodeTracks;
    DynArray_Z<AnimationCamera_Z> cameraTracks; ///< the cutscene starts with the first camera
    DynArray_Z<AnimationOmni_Z> omniTracks;
    KeyframerMessage_Z messages;
    // The commands of scripted cutscenes name the animations by their index. The sounds are listed only so that they
    // stay loaded.
    DynArray_Z<Link_Z<Animation_Z>> animations;
    DynArray_Z<Link_Z<Sound_Z>> sounds;
};
using Rtc_ZHdl = Handle_Z<Rtc_Z>;
