/// The first steps: things to collect, a few at a time, and then the way out through the first end volume.
///
/// Lines of its volume's text:
/// - NEEDALLCOLLECT: the way out only counts when everything is collected.
/// - VISIBLECOLLECT count: how many things are shown at a time; below 0, all. Without this line, 3.
/// - MISSIONRAFT: the mission itself puts the hero back at his checkpoints. In deep water, he comes back on a raft.
///
/// Event volumes among its volume's children are hints, which stop when everything is collected. Texts can say how many
/// things are left: {apples}.
#pragma once

#include "MissionTemplate_G.h"

class Mission_Tutorial : public MissionTemplate_G {
public:
    static constexpr char NbLeftVariable[] = "apples";

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    /// A restart keeps what is collected, and puts the hero back where he began. With MISSIONRAFT, it puts him back at
    /// his last checkpoint.
    void SetUpMission(bool restart) override;
    /// Shows a reminder when nothing has been collected for some minutes. Doesn't call the base's function, so the
    /// mission's time stays at 0.
    void Update(f32 dt, bool interactionsFrozen) override;
    void CleanMission() override;
    bool ContinueWhenFailureAvailable() const override { return false; }

    /// Counts again what is collected, because the reset may have brought things back.
    void GameReseted() override;
    void RegisterPlayer(Player_G&) override { UpdateInterface(nullptr); }
    void CollectedObject(IT_COLLECT_G& item, Player_G* player) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& checkpoint) override;
    bool CancelCheckPoint(Creatures_G& player) override;

    bool GetMissionSmelloObjectif(Vec3f& out) const override;
    bool EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const override;

private:
    void LayOutCollectables() const;
    /// Counts what is collected, and shows the next few things. `first`: they are there at once, without fading in.
    void UpdateCollectVisibility(bool first);
    void UpdateInterface(const Node_Z* taken) const;
    void SetRestartPlace(const Node_Z* place);
    void PutHeroBack() const;
    /// The last hint is the event volume TT_TOVAL. This makes it count as given, or as still to come.
    void SetLastHintDone(bool done) const;

    bool onRaft = false, needsAll = false;
    s32 total = 0, collected = 0;
    s32 nbVisible = 0;                   ///< how many things are shown, counted from the first that isn't taken
    f32 idleTime = 0, reminderDelay = 0; ///< seconds
    Vec3f restartPosition = VEC3F_NULL;
    Quat restartRotation = QUAT_NULL;
};
