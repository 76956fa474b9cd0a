/// The first steps: things to collect, a few at a time, and then the way out through its first end volume.
///
/// Its volume's text: NEEDALLCOLLECT, VISIBLECOLLECT count (below 0: all), MISSIONRAFT (it brings him back to his
/// checkpoints itself). Event volumes among its sons are hints, which fall silent when everything is taken; texts may
/// say how many are left with {apples}.
#pragma once

#include "MissionTemplate_G.h"

class Mission_Tutorial : public MissionTemplate_G {
public:
    static constexpr char NbLeftVariable[] = "apples";

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    /// A restart keeps what is taken, and puts him back to his checkpoint.
    void SetUpMission(bool restart) override;
    /// It has no clock.
    void Update(f32 dt, bool interactionsFrozen) override;
    void CleanMission() override;
    bool ContinueWhenFailureAvailable() const override { return false; }

    void RegisterPlayer(Player_G&) override { UpdateInterface(nullptr); }
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& checkpoint) override;
    bool CancelCheckPoint(Creatures_G& player) override;

    bool GetMissionSmelloObjectif(Vec3f& out) const override;
    bool EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const override;

private:
    void LayOutCollectables() const;
    /// Counts them, and shows the next few. `first`: at once, without fading in.
    void UpdateCollectVisibility(bool first);
    void UpdateInterface(const Node_Z* taken) const;
    void SetRestartPlace(const Node_Z* place);
    void PutHeroBack() const;
    /// Of the event volume that tells him what is still missing.
    void SetLastHintDone(bool done) const;

    bool onRaft = false, needsAll = false;
    s32 total = 0, collected = 0;
    s32 nbVisible = 0;                   ///< places in the row, from the first that isn't taken
    f32 idleTime = 0, reminderDelay = 0; ///< seconds
    Vec3f restartPosition = VEC3F_NULL;
    Quat restartRotation = QUAT_NULL;
};
