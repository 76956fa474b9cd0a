/// Makes enemies appear where the camera looks, and removes them elsewhere. A level contains only their places
/// (EnemyDummyGen). As a rule, an enemy exists only while it is seen.
///
/// Saves know a dummy by its index. So the dummies are in the order of the level's tree, followed by those of streamed
/// parts in the order of their arrival. The dummies of a part that has been removed keep their index.
#pragma once

#include "EnemyDummyGen.h"
#include "ObjectGame_Z.h"
#include <span>

class EnemyGenerator_G : public ObjectGame_Z {
public:
    ~EnemyGenerator_G() override { Flush(); }

    // ---- The level comes and goes
    /// Makes the dummies of that node, of its later siblings and of all their descendants.
    void ParseHierarchy(Node_Z* first);
    /// Also shows what beaten enemies have dropped, even below missions that aren't running.
    void SetEnemiesFromSave(std::span<const u8> killCounters);
    void StreamRemoving(Node_Z& part);
    void UnregistredFromGame(const Agent_ZHdl& agent) override;
    /// Deletes all dummies. Enemies that are out stay until the level is removed.
    void Flush();

    void Update(f32 dt) override;

    // ---- Dummies of missions
    /// Makes a dummy and its enemy at once, even out of the camera's sight. Answers the dummy's index; -1 when there is
    /// no such node or kind.
    s32 CreateDummy(u32 id, const Node_ZHdl& node, const Name_Z& kind);
    /// Deletes the dummy and removes its enemy. The indices of later dummies go down by 1. Does nothing when there is
    /// no such dummy.
    void DesactivateDummy(u32 id);

    // ---- Searches; null or -1 when there is none
    EnemyDummyGen* GetDummy(s32 index) const;
    EnemyDummyGen* GetDummyForAgent(const Agent_Z& agent) const { return GetDummy(GetDummyId(agent)); }
    EnemyDummyGen* GetDummyForNode(const Node_ZHdl& node) const;
    s32 GetDummyId(const EnemyDummyGen* dummy) const;
    s32 GetDummyId(const Agent_Z& agent) const;

    bool Enabled = true; ///< set by the command "SWitchEnemies"; while it is false, there are no enemies

private:
    struct Candidate {
        s32 dummy;
        f32 score;
    };

    EnemyDummyGen* CreateNewDummy(Node_Z& node, const Name_Z& kind);
    /// The player's camera; null when no enemy may appear or vanish in this frame.
    const Camera_Z* FindCamera() const;
    void Enqueue(const Candidate& candidate);
    /// Removes the dummy's enemy if it is due to go. True when the enemy stays because it is seen.
    bool KeepOrRemove(EnemyDummyGen& dummy, const CameraInfos& view) const;

    DynArray_Z<EnemyDummyGen*, 4> dummies;
    DynArray_Z<Candidate, 16> queue; ///< the dummies whose enemies may appear in this frame, the lowest score first
};

/// The generator of the current level; null when there is none.
EnemyGenerator_G* EnemyGenerator();
