/// What all animations share:
/// - numbers for the names of bones, materials and meshes,
/// - the bones of each skeleton in their rest pose,
/// - the messages that animations sent during a frame.
///
/// An agent receives an animation's message with a number as its parameter. The number finds a record here that holds
/// the rest of the message. The agent can read it during the next frame only.
///
/// Where things are
///     Keyframer_Z       tracks of keys, which all animations consist of; TrackMessage_Z lists the messages on them
///     AnimFrame_Z       animates one node of a level; the world updates it
///     Animation_Z       an animation of a skeleton; PlayAnim_Z plays it, SequenceAnim_Z queues it
///     DynamicAnim2_Z    lets bones swing after the animation has posed them
///     Ghost_Z           records the movement of a node and repeats it
#pragma once

#include "ClassNameResManager_Z.h"
#include "Message_Z.h"
#include "SkelMessage_Z.h"

/// Gives each name a number, in the order in which the names are first asked for.
class NameNumbers_Z {
public:
    /// The name's number. A new name gets the next one.
    s32 Get(const Name_Z& name);
    void Set(const Name_Z& name, s32 number);
    s32 GetCount() const { return names.GetSize(); }
    void Minimize();

private:
    HashTableBase_Z<S32Hash_Z> numbers;
    DynArray_Z<Name_Z> names;
};

class AnimationManager_Z : public ClassNameResManager_Z {
public:
    static constexpr s32 MaxRegMessages = 512;
    static constexpr s32 MaxSkelMessages = 256;

    AnimationManager_Z();
    ~AnimationManager_Z() override;
    void MarkHandles() override;
    void Minimize() override;

    s32 GetNodeByName(const Name_Z& name) { return nodes.Get(name); }
    s32 GetMaterialByName(const Name_Z& name) { return materials.Get(name); }
    s32 GetMeshByName(const Name_Z& name) { return meshes.Get(name); }
    s32 GetNbNodes() const { return nodes.GetCount(); }
    s32 GetNbMaterials() const { return materials.GetCount(); }
    /// Gives a name the number that the game's code uses for it. This must be the next free number, or the one that the
    /// name already has.
    void SetNodeId(const Name_Z& name, s32 id) { nodes.Set(name, id); }
    void SetMaterialId(const Name_Z& name, s32 id) { materials.Set(name, id); }

    // ---- The bones of skeletons at rest, shared by all skeletons of the same name
    /// Adds a user to the skeleton's slot, which it creates if needed. Answers the slot.
    s32 AddSkelId(const Name_Z& skeleton);
    /// Gives the slot its bones: an array, which the slot owns from now on.
    void SetOriginalArray(s32 slot, BoneNode_Z* bones);
    BoneNode_Z* GetOriginalArray(s32 slot) const { return skeletons.IsUsed(slot) ? skeletons[slot].bones : nullptr; }
    /// The slot's bones by their ids; null for an id without a bone. Empty until the slot's first user fills it.
    DynPtrArray_Z<BoneNode_Z*, 4>& GetSkelNodes(s32 slot) { return skeletons[slot].byId; }
    /// Removes a user from the slot. When the last one is gone, the bones are freed.
    void RemoveSkelNodes(s32 slot);

    // ---- Messages. Those of this frame are collected; those of the last frame can be read.
    /// Adds a record. Answers its number, which is sent as the message's parameter; -1 when the frame already has 512.
    s32 AddRegMessage(const RegMessage_Z& message);
    /// The record with that number; an empty one when there is none.
    const RegMessage_Z& GetRegMessage(s32 number) const;
    /// Adds the record of a contact between two skeletons. Answers its number; -1 when the frame already has 256.
    /// `previous` is the number of the last contact of the same two skeletons, or -1. Its `next` becomes the number of
    /// the new contact.
    s32 AddSkelMessage(const SkelMessage_Z& contact, s32 previous = -1);
    const SkelMessage_Z& GetSkelMessage(s32 number) const;
    /// Makes the collected messages readable, and begins to collect new ones. Called in each frame in which the game
    /// isn't paused, before the update of the agents that stop during a pause.
    void SwapMsgArray();

    /// Which messages an animation skips while it jumps to another time: those that start or stop sounds, and those for
    /// particles that don't loop.
    enum : u32 { NoSounds = 0x1, OnlyLastingParticles = 0x2 };
    u32 noteFlags = 0;

private:
    template <class T, s32 Max>
    struct FrameMessages {
        DynArray_Z<T> arrays[2];
        s32 reading = 0; ///< index of the array that holds the last frame's messages

        FrameMessages() {
            for (DynArray_Z<T>& array : arrays) array.SetReserve(Max);
        }
        DynArray_Z<T>& Filling() { return arrays[1 - reading]; }
        s32 Add(const T& message) { return Filling().GetSize() < Max ? Filling().Add(message) : -1; }
        const T& Get(s32 number) const {
            static const T empty;
            return u32(number) < u32(arrays[reading].GetSize()) ? arrays[reading][number] : empty;
        }
        void Swap() {
            reading = 1 - reading;
            Filling().Empty();
        }
    };
    struct SkelNodeArray {
        using Relocatable_Z = void;

        Name_Z skeleton;
        BoneNode_Z* bones = nullptr;
        s32 nbUsers = 0;
        DynPtrArray_Z<BoneNode_Z*, 4> byId = {};
    };

    NameNumbers_Z nodes, materials, meshes;
    HoleArray_Z<SkelNodeArray> skeletons;
    FrameMessages<RegMessage_Z, MaxRegMessages> messages;
    FrameMessages<SkelMessage_Z, MaxSkelMessages> contacts;
};
