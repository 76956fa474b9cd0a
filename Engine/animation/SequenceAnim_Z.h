/// Queues animations for one player and tells the agent when each has ended.
#pragma once

#include "PlayAnim_Z.h"

class ABC_Agent;

class SequenceAnim_Z : public BaseObject_Z {
public:
    void SetResourceManipulator(const Manipulator_ZHdl& player) {}
    void SetOwner(const Handle_Z<ABC_Agent>& agent) {}
    /// Plays at once and forgets what was queued.
    virtual void SetSeq(const SeqAnim_Z& animation, s32 layer) {}
    /// Plays after the running one, in the place of what was queued.
    virtual void SetNextSeq(const SeqAnim_Z& animation, s32 layer) {}
    virtual void AddSeq(const SeqAnim_Z& animation, s32 layer) {}
    /// Empties the queue of a layer, or of all with -1; `stop` also ends what plays.
    virtual void ResetSeqMan(s32 layer, bool stop) {}
    // To build: the queues.
};
using SequenceAnim_ZHdl = Handle_Z<SequenceAnim_Z>;
