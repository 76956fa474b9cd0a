/*
 * Stores the world position and rotation of one node with the time at each update, and moves
 * another node by interpolating between stored samples. Update records first and then plays, and
 * both use localTime, which StartSave and StartPlay set back to 0. Playing, saving and loading
 * work on bestRun alone, so a new recording must first pass through UpdateBestGhost.
 */
#include "Ghost_Z.h"
#include "ClassManager_Z.h"
#include "File_Z.h"
#include "Globals_Z.h"
#include <algorithm>

void Ghost_Z::Init() {
    Manipulator_Z::Init();
    player = PlayAnim_ZHdl(gData.ClassMgr->NewObject(Name_Z("PlayAnim_Z"), Name_Z("Ghost_PlayAnim")));
}

bool Ghost_Z::MarkHandles() {
    if (!Manipulator_Z::MarkHandles()) return false;
    MarkLink(player);
    return true;
}

void Ghost_Z::Reset() {
    if (Node_Z* ghost = ghostNode.Get()) ghost->Remove(true, false);
    ghostNode = recordedNode = Node_ZHdl();
    Deactivate();
}

void Ghost_Z::Update(f32 dt) {
    if (!recordedNode.IsNull()) Save(dt);
    if (!ghostNode.IsNull()) Play(dt);
}

// ---- Recording and playing

bool Ghost_Z::StartSave(const Node_ZHdl& node) {
    recordedNode = node;
    if (!node.IsValid()) return false;
    ResetGhost();
    localTime = 0;
    nextSample = 0;
    Activate();
    return true;
}

void Ghost_Z::Save(f32 dt) {
    if (const Node_Z* node = recordedNode.Get())
        currentRun.Add({localTime, node->GetWorldTranslation(), node->GetWorldRotation()});
}

bool Ghost_Z::StartPlay(const Node_ZHdl& node) {
    if (!node.IsValid()) return false;
    ghostNode = node;
    localTime = 0;
    nextSample = 0;
    Activate();
    return true;
}

void Ghost_Z::Play(f32 dt) {
    Node_Z* ghost = ghostNode.Get();
    if (!ghost || bestRun.IsEmpty()) return;
    const s32 last = bestRun.GetSize() - 1;
    // The best run may have been replaced by a shorter one during playback, so the index is
    // brought back into range.
    nextSample = Min(nextSample, last);
    while (nextSample < last && localTime > bestRun[nextSample].time) ++nextSample;

    const NodeState &from = bestRun[Max(nextSample - 1, 0)], &to = bestRun[nextSample];
    // With samples at 0.5 and 1.0 seconds and a clock of 0.6, the part is 0.2. At the first
    // sample, `from` and `to` are the same, and 1 avoids a division by zero.
    const f32 part = to.time > from.time ? (localTime - from.time) / (to.time - from.time) : 1;
    ghost->SetFromWorldTransRot(from.position + (to.position - from.position) * part,
                                Slerp(from.rotation, to.rotation, part));
    if (const u8 now = GetPlayerState(localTime); now != state) UpdateState(now);
}

// ---- The file

static bool WriteWord(File_Z& file, u32 word) {
    // The highest byte goes first, whatever the machine's own byte order is.
    const u8 bytes[] = {u8(word >> 24), u8(word >> 16), u8(word >> 8), u8(word)};
    return file.Write(bytes, sizeof bytes);
}

bool Ghost_Z::SaveToFile(File_Z& file) {
    const auto write = [&](const NodeState& sample) {
        // This compiles only while a sample is exactly 32 bytes, so a new field in NodeState also
        // means changing the file format.
        const auto words = std::bit_cast<std::array<u32, 8>>(sample);
        return std::ranges::all_of(words, [&](u32 word) { return WriteWord(file, word); });
    };
    return WriteWord(file, u32(bestRun.GetSize())) && std::ranges::all_of(bestRun, write);
}

// Count; for each sample time, position, rotation.
bool Ghost_Z::LoadFromFile(File_Z& file) {
    bestRun.Flush();
    nextSample = 0;
    u8 bytes[sizeof(NodeState)];
    if (!file.Read(bytes, 4)) return false;
    for (u32 left = DataReader_Z(bytes, 4).U32(); left > 0; --left) {
        if (!file.Read(bytes, sizeof bytes)) return false;
        DataReader_Z in(bytes, sizeof bytes);
        // Braces guarantee that the reads run from left to right, in the file's order.
        const NodeState sample{in.F32(), in.V3(), in.Q()};
        const auto numbers = std::bit_cast<std::array<f32, 8>>(sample);
        if (!std::ranges::all_of(numbers, [](f32 n) { return std::isfinite(n); }) || bestRun.Add(sample) < 0)
            return false;
    }
    return true;
}
