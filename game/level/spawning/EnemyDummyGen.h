/// Where enemies come from: a node with the line "GEN_NMY kind". It gives one at a time, until all of them are beaten;
/// each drops one of the collectables below the node. One that is taken away unbeaten comes back where it was.
#pragma once

#include "DummyGen.h"

class CreaturesMove_G;
class IT_COLLECT_G;
class IT_Carrying;

class EnemyDummyGen : public DummyGen {
public:
    /// No more appear while so many are seen.
    static constexpr s32 MaxVisible = 16;

    /// With a kind that the libraries lack, it complains and is finished from the start.
    EnemyDummyGen(Node_Z& place, const Name_Z& kind);

    void Update(f32 dt);
    bool CantAppearNow() const { return respawnCountdown > 0; }
    /// With a kind that is no creature, it complains and is finished.
    void Generate();
    /// Notes where its enemy is.
    void UpdateNextGenerationPosAndRot();
    bool MustDisappearNow() const;
    /// Not while it reels from a hit, or has its eye on the hero.
    bool CanBeRemoved() const;
    /// Takes its enemy away, and counts one that is beaten. A state that is given holds over what follows from that.
    void Remove(DUMMY_STATES next = DUMMY_STATES::Unchanged);

    /// Of its enemy; null while none is out.
    CreaturesMove_G* GetMover() const;
    bool CantBeSaved() const { return dontSave; }
    /// It is finished when they are all.
    void SetKillCount(s32 count);

    /// It is still to drop that one, which is below it.
    bool Keeps(const IT_COLLECT_G& collect) const;
    /// The first below it that is still hidden; null when there is none.
    IT_COLLECT_G* GetNextAppearingCollect() const;
    /// That one flies from `from` to `place`, where the level's progress keeps it.
    void DropCollect(const Vec3f& place, const Vec3f& from);

    DynArray_Z<Handle_Z<IT_Carrying>, 4> HiddenObjects; ///< what its hider has swallowed

    /// Where its wanderer was when it was taken away.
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
    void Refuse(const char* why);
    void Settle(CreaturesMove_G& mover) const;

    s32 nbGenerations = 1, nbKilled = 0;
    f32 respawnTime = 5, respawnCountdown = -1; ///< seconds
    f32 soundNear = 0.5f, soundFar = 3;
    bool dontSave = false;
};
