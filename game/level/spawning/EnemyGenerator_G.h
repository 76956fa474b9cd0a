/// Brings enemies into the level where the camera looks, and takes them away where it doesn't: a level holds only their
/// places (EnemyDummyGen), and as many enemies live as are seen.
///
/// A dummy's index is its number in the save, so their order is that of the level's tree, then that in which its parts
/// arrive; the dummies of a part that has left keep their place.
#pragma once

#include "EnemyDummyGen.h"
#include "ObjectGame_Z.h"
#include <span>

class EnemyGenerator_G : public ObjectGame_Z {
public:
    ~EnemyGenerator_G() override { Flush(); }

    // ---- The level comes and goes
    /// Makes the dummies of that node, of the brothers that follow and of everything below.
    void ParseHierarchy(Node_Z* first);
    void SetEnemiesFromSave(std::span<const u8> killCounters);
    void StreamRemoving(Node_Z& part);
    void UnregistredFromGame(const Agent_ZHdl& agent) override;
    /// Enemies that are out stay, until the level goes.
    void Flush();

    void Update(f32 dt) override;

    // ---- Dummies of missions and cutscenes
    /// Its enemy is out at once, seen or not. Answers its index; -1 without such a node or kind.
    s32 CreateDummy(u32 id, const Node_ZHdl& node, const Name_Z& kind);
    /// It goes with its enemy; the later ones move down. Nothing happens without such a one.
    void DesactivateDummy(u32 id);

    // ---- Searches; null or -1 when there is none
    EnemyDummyGen* GetDummy(s32 index) const;
    EnemyDummyGen* GetDummyForAgent(const Agent_Z& agent) const { return GetDummy(GetDummyId(agent)); }
    EnemyDummyGen* GetDummyForNode(const Node_ZHdl& node) const;
    s32 GetDummyId(const EnemyDummyGen* dummy) const;
    s32 GetDummyId(const Agent_Z& agent) const;

    bool Enabled = true; ///< "SWitchEnemies": without it none is out

private:
    struct Candidate {
        s32 dummy;
        f32 score;
    };

    EnemyDummyGen* CreateNewDummy(Node_Z& node, const Name_Z& kind);
    /// Null in a frame in which nothing is to come or go.
    const Camera_Z* FindCamera() const;
    void Enqueue(const Candidate& candidate);
    /// True when its enemy stays because it is seen.
    bool KeepOrRemove(EnemyDummyGen& dummy, const CameraInfos& view) const;

    DynArray_Z<EnemyDummyGen*, 4> dummies;
    DynArray_Z<Candidate, 16> queue; ///< of this frame, the most missed first
};

/// The played level's; null without one.
EnemyGenerator_G* EnemyGenerator();
