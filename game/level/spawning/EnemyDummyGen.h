/// A place where enemies appear: usually a node with the line "GEN_NMY kind". They come one at a time until all are
/// beaten. Each drops one of the collectables attached to the node, as long as there are any. An enemy that is removed
/// unbeaten comes back where it was.
#pragma once

#include "DummyGen.h"

class CreaturesMove_G;
class IT_COLLECT_G;
class IT_Carrying;

class EnemyDummyGen : public DummyGen {
public:
    /// No more enemies appear while this many are seen.
    static constexpr s32 MaxVisible = 16;

    /// If no library has an enemy of this kind, logs that and marks the dummy as finished.
    EnemyDummyGen(Node_Z& place, const Name_Z& kind);

    void Update(f32 dt);
    bool CantAppearNow() const { return respawnCountdown > 0; }
    /// Makes its enemy appear. If the pool has no creature of the kind, the log says so, and the dummy is finished.
    void Generate();
    /// Remembers where its enemy is, so that the enemy comes back there.
    void UpdateNextGenerationPosAndRot();
    bool MustDisappearNow() const;
    /// Whether its enemy lies in an abyss, or has been over nothing for a while. The hero can't beat it there, so it
    /// has to begin at the node again.
    bool IsLost() const;
    /// False while its enemy is hurt, dazed or dying, and while an enemy that wanders or keeps watch notices the hero.
    /// But true for an enemy that has been over nothing for a while.
    bool CanBeRemoved() const;
    /// Removes its enemy, and counts the enemy if it has been beaten. Afterwards, the dummy waits for the next enemy,
    /// or is finished when all are beaten. `next` gives it another state instead.
    void Remove(DUMMY_STATES next = DUMMY_STATES::Unchanged);

    /// The mover of its enemy; null while none is out.
    CreaturesMove_G* GetMover() const;
    bool CantBeSaved() const { return dontSave; }
    /// Sets how many enemies have been beaten. The dummy is finished when all are.
    void SetKillCount(s32 count);
    /// Forgets how many enemies have been beaten, also in the level's progress. If all have, they appear again.
    void StartAgain();

    /// Whether an enemy is still to drop the collectable. The collectable must be attached to the dummy's node, and not
    /// be taken yet.
    bool Keeps(const IT_COLLECT_G& collect) const;
    /// Shows the collectables that aren't taken and that no enemy is to drop any more. Some of them come back on each
    /// visit to the level, but beaten enemies don't.
    void ShowCollects() const;
    /// The first collectable attached to the dummy's node that is still hidden; null when there is none.
    IT_COLLECT_G* GetNextAppearingCollect() const;
    /// Drops the next collectable, which flies from `from` to `place` or, out of an abyss, to where the level puts it.
    /// The level's progress remembers that it lies there.
    void DropCollect(const Vec3f& place, const Vec3f& from);

    DynArray_Z<Handle_Z<IT_Carrying>, 4> HiddenObjects; ///< things that its enemy has swallowed (Hider_G.cpp)

    /// The path of its enemy, if the enemy was wandering when it was removed.
    struct Wandering {
        Node_ZHdl spline;
        s32 index = -1; ///< among the level's wandering paths; -1: nothing is remembered
        bool forward = false;
    } Wander;

private:
    static constexpr s32 Endless = 255;

    bool DummyTemporarlyForced() const override;
    void ReadSettings(const Node_Z& from);
    void HideCollects(const Node_Z& place);
    bool AreAllBeaten() const { return nbGenerations != Endless && nbKilled >= nbGenerations; }
    void CountKill();
    /// Makes its next enemy begin at the node, and not where the last one was.
    void PutNextAtPlace();
    void Refuse(const char* why);
    void Settle(CreaturesMove_G& mover) const;

    s32 nbGenerations = 1, nbKilled = 0;
    /// Seconds after an enemy's defeat in which no other appears, and how many of them are left.
    f32 respawnTime = 5, respawnCountdown = -1;
    f32 soundNear = 0.5f, soundFar = 3;
    bool dontSave = false;
};
