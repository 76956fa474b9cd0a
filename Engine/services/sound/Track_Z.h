/// One of the sound manager's tracks. Each can play one sound or stream.
#pragma once

#include "Handle_Z.h"
#include "SoundFlags_Z.h"

class ABC_Agent;
class BoneNode_Z;
class Node_Z;
class Sound_Z;
using ABC_AgentHdl = Handle_Z<ABC_Agent>;
using Node_ZHdl = Handle_Z<Node_Z>;
using Sound_ZHdl = Handle_Z<Sound_Z>;

struct Track_Z {
    /// The path of the sound around the walls to the listener, as Occluder_Z::OccludeTrack has found it.
    struct Occlusion {
        s32 listenerZone = -1;
        s32 sourceZone = -1;
        f32 factor = 1; ///< how many times longer the path is than the straight line
    };

    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
    /// Frees the track, and sends `endMessage` to its owner.
    void Release();

    Sound_ZHdl sound; ///< null for a stream
    Node_ZHdl node;
    BoneNode_Z* bone = nullptr; ///< in the node's skeleton; invalid once the node is gone
    f32 playTime = 0;
    bool used = false;
    f32 fadeRate = 0; ///< by how much `fadeLevel` falls in a second
    f32 fadeLevel = 0;
    u32 frequency = 0; ///< Hz
    f32 volumeFactor = 1;
    ABC_AgentHdl owner;
    s32 endMessage = 0;
    u32 flags = 0;        ///< TrackFlag
    f32 nearDistance = 0; ///< at full volume up to here
    f32 farDistance = 0;  ///< silent from here on
    f32 distance = 0;     ///< to the camera; in a split screen, to that of the last viewport
    Occlusion occlusion;
};
