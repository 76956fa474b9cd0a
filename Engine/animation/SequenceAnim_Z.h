/// Queues animations for one PlayAnim_Z, and tells the agent when each ends or loops.
/// An animation that loops holds up the queue, unless SeqAnim_Z::once is set.
/// A queue has room for eight animations. An animation that has started keeps its place until the queue is emptied.
#pragma once

#include "PlayAnim_Z.h"
#include "StaticArray_Z.h"

class ABC_Agent;

/// This class has one queue, for layer 0, and uses it whichever layer the caller names.
class SequenceAnim_Z : public BaseObject_Z {
public:
    static constexpr s32 AllLayers = -1;

    void SetResourceManipulator(const PlayAnim_ZHdl& newPlayer);
    void SetOwner(const Handle_Z<ABC_Agent>& agent) { owner = agent; }
    /// The number of layers that have a queue.
    virtual s32 GetNbRsc() const { return 1; }

    /// Drops the whole queue, and starts the animation at once.
    void SetSeq(const SeqAnim_Z& animation, s32 layer);
    /// Plays the animation after the current one, instead of those that are waiting. Does nothing when the queue is
    /// full of animations that have already started.
    void SetNextSeq(const SeqAnim_Z& animation, s32 layer);
    /// Appends to the queue, without starting anything. If the queue is full, replaces its last animation.
    void AddSeq(const SeqAnim_Z& animation, s32 layer);
    /// Empties the queue of a layer, or of all layers; `stop` also ends the current animation.
    void ResetSeqMan(s32 layer, bool stop);

    // Called by PlayAnim_Z.
    /// Sends the end message of the current animation, which has ended or looped. Each end message is sent only once.
    void WarnNext(s32 layer);
    /// Starts the next animation in the queue. False when there is none.
    bool Next(s32 layer);

private:
    struct Queue {
        StaticArray_Z<SeqAnim_Z, 8> entries;
        s32 started = 0; ///< number of entries that were started; the last of them is playing
    };
    s32 DrivenLayer(s32 layer) const { return Clamp(layer, 0, GetNbRsc() - 1); }
    void ManipulatorSetSeq(const SeqAnim_Z& animation, s32 layer);

    PlayAnim_ZHdl player;
    Handle_Z<ABC_Agent> owner;
    Queue queues[PlayAnim_Z::NbLayers];
};
using SequenceAnim_ZHdl = Handle_Z<SequenceAnim_Z>;

/// Has a queue for each layer.
class SequenceMixAnim_Z : public SequenceAnim_Z {
public:
    s32 GetNbRsc() const override { return PlayAnim_Z::NbLayers; }
};
