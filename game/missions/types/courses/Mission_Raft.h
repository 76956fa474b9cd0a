/// A ride on a raft behind a ghost, which is the first child of the volume's spline. The ghost travels along the spline
/// in the time that is set for the mission, or faster when the hero comes near. The hero wins at the first end volume,
/// and loses when he falls too far behind the ghost.
///
/// Float 0 of the mission's volume is the ghost's time in seconds, and float 4 the distance at which the hero loses.
/// These are for the hardest difficulty. In a normal game, both are a fifth more, and the time has another 20 seconds.
///
/// The volume's child nodes named STARTACTION play their animations when the ghost passes them. Lines of the volume's
/// text:
/// - RTCFAIL cutscene: a loss plays it and then starts the ride again, without a menu.
/// - DISTANCEKILLEDFROMRAFT n: the ride also starts again, at once, when the hero is on foot and too far from every
///   raft. n is the square of the distance that is allowed, and at least 2.
#pragma once

#include "MissionTemplate_G.h"
#include "StaticArray_Z.h"

struct PosActionGhost {
    f32 ratio = 0; ///< the position of `node` on the route, from 0 to 1
    Handle_Z<Node_Z> node;
};

class Mission_Raft : public MissionTemplate_G {
public:
    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    /// A restart continues from the last checkpoint. After a win, it starts the whole ride again.
    void SetUpMission(bool restart) override;
    void Update(f32 dt, bool interactionsFrozen) override;
    bool DelayedSuccess() const override { return true; }
    bool ContinueWhenFailureAvailable() const override { return false; }
    MissionDef_G* GetMissionForRestart() const override { return MissionDef; }
    bool HoldsHero() const override { return Started && !IsSuccessUnderWay(); }

    void RtcShut(const Name_Z& cutscene) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& checkpoint) override;
    bool CancelCheckPoint(Creatures_G& player) override;

private:
    struct Ghost {
        f32 elapsed = 0;  ///< seconds
        f32 offset = 0;   ///< how far the ghost is ahead of its schedule, as a fraction of the route
        f32 progress = 0; ///< the ghost's position on the route, from 0 to 1
    };

    void SaveCheckPoint(const Player_G& player);
    void PutHeroOnRaft(PlayerMove_G& hero, bool restart);
    void FindStartActions();
    void StartCourseAgain();

    Node_Z* GetGhostNode() const;
    void UpdateGhost(f32 dt);
    void Lose();
    bool HasLeftTheRafts() const;

    Ghost ghost;
    f32 ghostDistance = 0; ///< from the hero
    StaticArray_Z<PosActionGhost, 64> startActions;
    struct {
        Ghost ghost;
        Vec3f position = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
    } saved;

    f32 killDistance = -1; ///< how far the hero may be from the rafts, squared; below 0 there is no limit
    bool lost = false, resetAfterCutscene = false;
};
