/*
 * Plays the sounds of one agent from a node that trails it, with fades and a Doppler effect. Each
 * request renews the entry of its sound and takes over the agent's position. UpdateDT then ages
 * the entries, drops those that were idle too long, and lets Move work out velocity and pitch.
 * Requests and Move are linked by `motion.updated`, which tells whether the position is fresh.
 */
#include "IT_SOUND.h"
#include "Game_Z.h"
#include "LodAgent_Z.h"
#include "Random_Z.h"
#include <algorithm>

namespace {

// Seconds after the last request. A sound fades out between these two.
constexpr f32 FullTime = 0.5f, EndTime = 1.5f;
// Per second: a sound that fades in is at full volume after one second.
constexpr f32 FadeInRate = 1;
// Units a second.
constexpr f32 SpeedOfSound = 300;
constexpr f32 JumpSpeed = 100; ///< an emitter that is faster has jumped to another place, so it gets no Doppler effect
constexpr f32 DopplerSmoothing = 1.5f;
// The limits of the random factors that each emitter has.
constexpr f32 LowestOwnPitch = 0.9f, LowestOwnVolume = 0.8f, OwnSpread = 0.2f;

} // namespace

void IT_SOUND::Init() {
    Agent_Z::Init();
    Detach();
}

void IT_SOUND::UseNode(const Node_ZHdl& newNode) {
    Agent_Z::UseNode(newNode);
    // The flags are set on the object, not on the node, so they count for each node that shares
    // it.
    if (Object_Z* object = newNode.IsValid() ? newNode.Get()->GetObject() : nullptr)
        object->EnableFlag(ObjectFlag::NoDrawGrid | ObjectFlag::NoCollisionGrid);
}

void IT_SOUND::Reset() {
    Agent_Z::Reset();
    Detach();
}

void IT_SOUND::Detach() {
    // The entries stay, so that running sounds can fade out. If Random gives 0.5, the new factors
    // are 1.0 for the pitch and 0.9 for the volume.
    followed = {};
    motion = {};
    ownPitch = LowestOwnPitch + OwnSpread * Random();
    ownVolume = LowestOwnVolume + OwnSpread * Random();
}

void IT_SOUND::SetPortee(f32 newRange) {
    range = newRange;
    // The range is kept even without a node, because Game_SoundMgr compares it when it looks for
    // an emitter.
    if (Node_Z* own = GetNode().Get()) own->SetSoundDistances(0, range);
}

void IT_SOUND::PlaySoundWithAgent(const Agent_ZHdl& agent, s32 sound, f32 volume, f32 pitch, bool fadeIn, bool restart,
                                  f32 newRange) {
    const Node_Z* source = agent.IsValid() ? agent.Get()->GetNode().Get() : nullptr;
    if (!source) return;
    // With a new agent, the old motion must go: otherwise the way from one agent to the other
    // would count as movement and give a false velocity.
    if (std::exchange(followed, agent) != agent) motion = {};
    position = source->GetWorldTranslation();
    motion.updated = true;
    PlaceNode();
    SetPortee(newRange);

    Entry* entry = std::ranges::find(entries, sound, &Entry::sound);
    if (entry == entries.end()) {
        // When there is no room for another entry, the request is dropped. A new entry counts as a
        // restart, since its sound hasn't been set yet.
        if (entries.Add({sound}) < 0) return;
        entry = &entries.Last();
        restart = true;
    }
    if (restart) {
        if (GetSoundIsPlaying(sound)) StopSound(sound);
        SetSound(sound);
        // Only a restart sets the fade-in. A repeated request carries the value reached so far
        // into the rebuilt entry, so the fade goes on.
        entry->fadeIn = fadeIn ? 0.0f : 1.0f;
    }
    *entry = {.sound = sound, .volume = volume, .pitch = pitch, .fadeIn = entry->fadeIn};
    // The entry has been rebuilt: its idle time is 0 again, and the values sent are back at -1, so
    // volume and pitch are sent now even if they are the same as before.
    UpdateSoundParams(*entry);
}

void IT_SOUND::UpdateAgent(const Agent_Z* agent) {
    if (!agent) return;
    followed = Agent_ZHdl(agent->GetHandle());
    const Node_Z* source = agent->GetNode().Get();
    if (!source || std::exchange(motion.updated, true)) return;
    position = source->GetWorldTranslation();
}

void IT_SOUND::UpdateSoundParams(Entry& entry) {
    // Stays 1 for the first half second, is 0.5 after one second, since (1.5 - 1.0) / 1.0 = 0.5,
    // and 0 from 1.5 seconds on.
    const f32 fadeOut = Clamp((EndTime - entry.idleTime) / (EndTime - FullTime), 0.0f, 1.0f);
    const f32 volume = ownVolume * fadeOut * entry.fadeIn * entry.volume;
    if (std::exchange(entry.volumeSent, volume) != volume) SetSoundVolumeFactor(entry.sound, volume);
    const f32 pitch = ownPitch * motion.doppler * entry.pitch;
    if (std::exchange(entry.pitchSent, pitch) != pitch) SetSoundPitchRatio(entry.sound, pitch);
}

bool IT_SOUND::UpdateDT(f32 dt) {
    // True for an emitter that had no sounds to begin with, so that the manager resets it once and
    // not in every frame.
    if (IsFree()) return true;
    for (s32 i = 0; i < entries.GetSize(); ++i) {
        Entry& entry = entries[i];
        if (entry.idleTime > EndTime) {
            StopSound(entry.sound);
            // Stepping back makes the loop look at this index again, where another entry may now
            // be.
            entries.Remove(i--);
            continue;
        }
        UpdateSoundParams(entry);
        entry.idleTime += dt;
        entry.fadeIn = Min(entry.fadeIn + dt * FadeInRate, 1.0f);
    }
    if (IsFree()) {
        followed = {};
        return false;
    }
    Move(dt);
    return true;
}

/// Updates velocity and pitch. If the agent hasn't moved the emitter in this frame, it continues at its last velocity.
void IT_SOUND::Move(f32 dt) {
    motion.timeSinceUpdate += dt;
    if (motion.updated && motion.hasPrevious && motion.timeSinceUpdate > 0) {
        motion.velocity = (position - previous) / motion.timeSinceUpdate;
        UpdateDoppler(dt);
    } else {
        position += motion.velocity * dt;
        motion.doppler = 1;
    }
    // The first time there is nothing to compare with, so the node is placed in any case.
    if (!motion.hasPrevious || position != previous) {
        previous = position;
        PlaceNode();
    }
    // Uses up the mark: a position counts as fresh for one Move, and the agent must report again
    // for the next.
    if (std::exchange(motion.updated, false)) motion.timeSinceUpdate = 0;
    motion.hasPrevious = true;
}

/// The first player's mover.
const ObjectMove_Z* IT_SOUND::GetListener() const {
    const Game_Z* played = GetGame().Get();
    return played ? MovingAgent_Z::MoverOf(played->GetPlayer(0).Get()) : nullptr;
}

void IT_SOUND::UpdateDoppler(f32 dt) {
    // Without a listener it stays 1, and the pitch drifts back to normal.
    f32 target = 1;
    if (motion.velocity.GetNorm() > JumpSpeed) {
        motion.doppler = 1;
    } else if (const ObjectMove_Z* listener = GetListener()) {
        Vec3f towards = listener->GetPos() - position;
        towards.CNormalize();
        const f32 approach = towards * (motion.velocity - listener->GetSpeed());
        // At 60 units a second towards a listener who stands still, the pitch goes to 300 / 240 =
        // 1.25; moving away at 60, to 300 / 360 = 0.83. The test keeps the divisor above 0.
        if (Abs(approach) < SpeedOfSound) target = SpeedOfSound / (SpeedOfSound - approach);
    }
    motion.doppler = FastSmooth(motion.doppler, target, DopplerSmoothing, dt);
}

void IT_SOUND::PlaceNode() {
    Node_Z* own = GetNode().Get();
    if (!own) return;
    own->SetFromWorldTrans(position);
    own->Update();
}
