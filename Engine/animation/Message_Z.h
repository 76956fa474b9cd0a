/// The messages on animation tracks, and the lists that collect them.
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
    u32 value = 0; ///< a number; for the ids from FirstLink to LastLink, it is the handle of a resource
    u32 extra = 0; ///< PlayFlag, for a sound
    f32 volume = 0.0f;
    Name_Z name;
    Name_Z link; ///< name of the resource, as it was stored

    /// Reads id, value, extra, volume and name.
    void Load(DataReader_Z& in);
    bool HasLink() const { return id >= FirstLink && id <= LastLink; }
    BaseObject_ZHdl GetLink() const { return BaseObject_ZHdl::FromU32(value); }
};

/// A message that is being sent, and where it comes from.
struct RegMessage_Z : Message_Z {
    f32 time = 0.0f;                     ///< of its key
    Handle_Z<Animation_Z> animations[3]; ///< on each layer of the PlayAnim_Z that sent it; this game doesn't use them
    Handle_Z<Skel_Z> skeleton;
    BoneNode_Z* bone = nullptr; ///< belongs to the skeleton: first check that the skeleton still exists
    Handle_Z<Node_Z> node;
};

/// Collects messages in an array that the caller owns. Messages that don't fit are dropped.
struct MessageList_Z {
    RegMessage_Z* messages;
    s32 capacity;
    s32 count = 0;

    bool Add(const Message_Z& message, f32 time);
};
