/// Messages that stand on animation tracks, and the lists they are collected in.
#pragma once

#include "Handle_Z.h"
#include "TrackMessage_Z.h"

class Animation_Z;
class BoneNode_Z;
class DataReader_Z;
class Node_Z;
class Skel_Z;

struct Message_Z {
    static constexpr s32 FirstLink = TrackMessage::StartSound, LastLink = TrackMessage::Overlay;
    static constexpr u32 FileSize = 20;

    s32 id = -1;
    u32 value = 0; ///< a number; for the ids from FirstLink to LastLink the handle of a resource
    u32 extra = 0; ///< of a sound: PlayFlag
    f32 volume = 0.0f;
    Name_Z name;
    Name_Z link; ///< of the resource, as it stood in the record

    /// Id, value, extra, volume, name.
    void Load(DataReader_Z& in);
    bool HasLink() const { return id >= FirstLink && id <= LastLink; }
    BaseObject_ZHdl GetLink() const { return BaseObject_ZHdl::FromU32(value); }
};

/// A message on its way to an agent, which reads it in the next frame.
struct RegMessage_Z : Message_Z {
    f32 time = 0.0f;                     ///< of its key
    Handle_Z<Animation_Z> animations[3]; ///< of each layer of the player that sent it; nobody in this game asks
    Handle_Z<Skel_Z> skeleton;
    BoneNode_Z* bone = nullptr; ///< of the skeleton; ask that first
    Handle_Z<Node_Z> node;
};

/// Collects messages in an array of the owner's. What finds no room is dropped.
struct MessageList_Z {
    RegMessage_Z* messages;
    s32 capacity;
    s32 count = 0;

    bool Add(const Message_Z& message, f32 time);
};
