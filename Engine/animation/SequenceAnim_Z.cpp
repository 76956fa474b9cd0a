/*
 * Feeds an animation player from queues, in which a count of started entries separates what has
 * been played from what waits. Adding only fills a queue; Next hands the first waiting entry to
 * the player, so SetSeq empties, adds and then advances. SetResourceManipulator has to come first,
 * because it links the two objects in both directions.
 */
#include "SequenceAnim_Z.h"
#include "ABC_Agent.h"

void SequenceAnim_Z::SetResourceManipulator(const PlayAnim_ZHdl& newPlayer) {
    player = newPlayer;
    CHECK_Z(player.IsValid(), "ResourceManipulatorHdl.IsValid()");
    if (PlayAnim_Z* driven = player.Get()) driven->SetSequenceManager(SequenceAnim_ZHdl(GetHandle()));
}

void SequenceAnim_Z::ManipulatorSetSeq(const SeqAnim_Z& animation, s32 layer) {
    CHECK_Z(player.IsValid(), "ResourceManipulatorHdl.IsValid()");
    if (PlayAnim_Z* driven = player.Get()) driven->SetAnim(animation, layer);
}

void SequenceAnim_Z::SetSeq(const SeqAnim_Z& animation, s32 layer) {
    // Clamped here already, because AllLayers would otherwise empty every queue.
    ResetSeqMan(DrivenLayer(layer), false);
    AddSeq(animation, layer);
    Next(layer);
}

void SequenceAnim_Z::SetNextSeq(const SeqAnim_Z& animation, s32 layer) {
    Queue& queue = queues[DrivenLayer(layer)];
    while (queue.entries.GetSize() > queue.started) queue.entries.Remove(queue.started);
    queue.entries.Add(animation);
}

void SequenceAnim_Z::AddSeq(const SeqAnim_Z& animation, s32 layer) {
    auto& entries = queues[DrivenLayer(layer)].entries;
    if (entries.Add(animation) < 0) entries[entries.GetSize() - 1] = animation;
}

void SequenceAnim_Z::ResetSeqMan(s32 layer, bool stop) {
    if (layer == AllLayers) {
        for (s32 each = 0; each < GetNbRsc(); ++each) ResetSeqMan(each, stop);
        return;
    }
    queues[DrivenLayer(layer)] = Queue();
    if (stop) ManipulatorSetSeq(SeqAnim_Z(), layer);
}

void SequenceAnim_Z::WarnNext(s32 layer) {
    Queue& queue = queues[DrivenLayer(layer)];
    if (queue.started == 0) return;
    SeqAnim_Z& running = queue.entries[queue.started - 1];
    ABC_Agent* agent = owner.Get();
    // The message is set to 0 before Send runs, so the next loop finds nothing to send. Without an
    // agent it is kept.
    if (running.endMessage != 0 && agent) Send(std::exchange(running.endMessage, 0), agent, running.endParam);
}

bool SequenceAnim_Z::Next(s32 layer) {
    Queue& queue = queues[DrivenLayer(layer)];
    if (queue.started == queue.entries.GetSize()) return false;
    // The count goes up before the player is called, so a call back into this queue finds the
    // entry already started.
    ManipulatorSetSeq(queue.entries[queue.started++], DrivenLayer(layer));
    return true;
}
