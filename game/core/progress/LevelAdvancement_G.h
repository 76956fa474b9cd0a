/// What the player has done in one level: its missions, and what he has collected, broken and beaten there.
#pragma once

#include "DynArray_Z.h"
#include "Math_Z.h"
#include "MissionDef_G.h"
#include <span>

class Agent_Z;

/// A bit for each thing of a kind, by its number in the level. Things with a number of `Size` or more are never
/// remembered.
struct LevelBits_G {
    static constexpr s32 Size = 500;

    bool Get(s32 id) const { return id >= 0 && id < Size && (words[id / 32] >> id % 32 & 1); }
    void Set(s32 id) {
        if (id >= 0 && id < Size) words[id / 32] |= 1u << id % 32;
    }

    u32 words[(Size + 31) / 32] = {};
};

class LevelAdvancement_G {
public:
    static constexpr s32 NbKillCounters = 100;

    /// The place of a thing that an enemy has dropped.
    struct AgentPosition {
        Name_Z agent; ///< the resource name of its node, which is the same at every load
        Vec3f position;
        Quat rotation;
    };

    LevelAdvancement_G() = default;
    LevelAdvancement_G(const LevelAdvancement_G&) = delete;
    ~LevelAdvancement_G();

    /// Null when the heap is full.
    MissionDef_G* AddMission(const MissionId_G& id, bool opened);
    /// Null when the level doesn't have it.
    MissionDef_G* GetMission(const MissionId_G& id) const;
    std::span<MissionDef_G* const> GetMissions() const { return MissionDefs; }
    bool Holds(const MissionDef_G* mission) const;
    void ResetAdvancement();

    void StorePosAgent(const Agent_Z& agent);
    /// Puts the thing where it was dropped. False when no such place is stored.
    bool RestorePosForAgent(const Agent_Z& agent) const;
    bool HasPosForAgent(const Agent_Z& agent) const { return GetAgentArrayId(agent) >= 0; }
    void RemoveAgent(const Agent_Z& agent);

    bool LevelOpened = false; ///< a rule or a visit has opened the level
    LevelBits_G CollectedBits, BrokenBits;
    u8 KillCounters[NbKillCounters] = {}; ///< one for each place where enemies appear
    DynArray_Z<AgentPosition> AgentPositions;

private:
    s32 GetAgentArrayId(const Agent_Z& agent) const;

    DynArray_Z<MissionDef_G*, 8> MissionDefs;
};
