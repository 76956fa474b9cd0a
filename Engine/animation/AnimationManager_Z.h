/// What all animations share: one numbering of the names of bones, materials and meshes, the bones of each skeleton at
/// rest, and the messages that animations sent during a frame.
///
/// A message reaches its agent as a number; what the animation had to say is a record here, which the agent reads in
/// the next frame. Records stay for that one frame.
///
/// Where things are
///   Keyframer_Z       tracks of keys, which all animations are made of; TrackMessage_Z lists what may stand on them
///   AnimFrame_Z       moves one node of a level; its world plays it
///   Animation_Z       one move of a skeleton; PlayAnim_Z plays it, SequenceAnim_Z queues it
///   DynamicAnim2_Z    lets bones swing after the pose
///   Ghost_Z           records and repeats the way of a node
#pragma once

#include "ClassNameResManager_Z.h"
#include "Message_Z.h"
#include "SkelMessage_Z.h"

/// Numbers for names, in the order in which they were first heard.
class NameNumbers_Z {
public:
    /// A name that is new gets the next number.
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
    /// Names that stored animations know by their number; they must be the next ones.
    void SetNodeId(const Name_Z& name, s32 id) { nodes.Set(name, id); }
    void SetMaterialId(const Name_Z& name, s32 id) { materials.Set(name, id); }

    // ---- The bones of a skeleton at rest, shared by all who have it
    /// The skeleton's slot, with one more user.
    s32 AddSkelId(const Name_Z& skeleton);
    /// `bones`: an array, which the slot owns from now on.
    void SetOriginalArray(s32 slot, BoneNode_Z* bones);
    BoneNode_Z* GetOriginalArray(s32 slot) const { return skeletons.IsUsed(slot) ? skeletons[slot].bones : nullptr; }
    /// The same bones by their ids, null where there is none; empty until the first user fills it.
    DynPtrArray_Z<BoneNode_Z*, 4>& GetSkelNodes(s32 slot) { return skeletons[slot].byId; }
    /// One user less; the last one frees the bones.
    void RemoveSkelNodes(s32 slot);

    // ---- Messages of this frame, and those of the last one, which are read
    /// Its number, to be sent as the parameter of the message; -1 when the frame has 512 already.
    s32 AddRegMessage(const RegMessage_Z& message);
    /// An empty one when there is none with that number.
    const RegMessage_Z& GetRegMessage(s32 number) const;
    /// The same for contacts of skeletons, up to 256. `previous`: the number of the last one of the same two, which
    /// leads to this one.
    s32 AddSkelMessage(const SkelMessage_Z& contact, s32 previous = -1);
    const SkelMessage_Z& GetSkelMessage(s32 number) const;
    /// Called once per frame by whoever runs the agents.
    void SwapMsgArray();

    /// While an animation jumps to another time, it doesn't make up for the notes on its way.
    enum : u32 { NoSounds = 0x1, OnlyLastingParticles = 0x2 };
    u32 noteFlags = 0;

private:
    template <class T, s32 Max>
    struct FrameMessages {
        DynArray_Z<T> arrays[2];
        s32 reading = 0; ///< the array of the last frame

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
