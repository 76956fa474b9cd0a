/// Queues animations for one player and tells the agent when each has ended.
/// An animation that loops holds up its queue, unless it was asked to play once.
#pragma once

#include "PlayAnim_Z.h"
#include "StaticArray_Z.h"

class ABC_Agent;

/// Has one queue and plays it on layer 0, whichever layer is named.
class SequenceAnim_Z : public BaseObject_Z {
public:
    static constexpr s32 AllLayers = -1;

    void SetResourceManipulator(const PlayAnim_ZHdl& newPlayer);
    void SetOwner(const Handle_Z<ABC_Agent>& agent) { owner = agent; }
    /// How many layers it drives.
    virtual s32 GetNbRsc() const { return 1; }

    /// Plays at once and forgets what was queued.
    void SetSeq(const SeqAnim_Z& animation, s32 layer);
    /// Plays after the running one, in the place of what was queued.
    void SetNextSeq(const SeqAnim_Z& animation, s32 layer);
    /// Starts nothing. In a queue of eight it takes the place of the last.
    void AddSeq(const SeqAnim_Z& animation, s32 layer);
    /// Empties the queue of a layer, or of all; `stop` also ends what plays.
    void ResetSeqMan(s32 layer, bool stop);

    // From the player.
    /// The running animation has looped or ended; its message is sent the first time.
    void WarnNext(s32 layer);
    /// False when nothing is queued.
    bool Next(s32 layer);

private:
    struct Queue {
        StaticArray_Z<SeqAnim_Z, 8> entries;
        s32 started = 0; ///< the running one is the last of these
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
