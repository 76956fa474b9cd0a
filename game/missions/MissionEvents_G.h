/// The events of a level that its missions are told about. Each type of mission overrides those that it needs.
///
/// A mission gets events from its creation to its deletion, even before `Started` and after `Won`. They come from the
/// whole level, so the mission must pick out those that concern it. MissionManager_G passes them on.
#pragma once

#include "Name_Z.h"

class Agent_Z;
class CheckpointVolAgent_G;
class Creatures_G;
class CreaturesMove_G;
class EndMissionVolumeAgent_G;
class IT_Break;
class IT_COLLECT_G;
class IT_Carrying;
class MissionDef_G;
class Player_G;

class MissionEvents_G {
public:
    /// What happens to the mission when the hero has been put back at his checkpoint, whether he has died or not.
    enum class AfterDeath { GoOn, Remove, Restart };

    /// The mission has just started, and has made its changes to the level.
    virtual void MissionStarted() {}
    /// A level starts (GameActivated), or the level of the main menu (MenuActivated).
    virtual void GameActivated() {}
    virtual void MenuActivated() {}
    virtual void GameReseted() {}
    virtual void RegisterPlayer(Player_G& player) {}
    virtual void RtcStarted(const Name_Z& cutscene) {}
    virtual void RtcShut(const Name_Z& cutscene) {}
    virtual void EnemyKilled(Creatures_G& enemy) {}
    virtual void CollectedObject(IT_COLLECT_G& item, Player_G* player) {}
    virtual void BreakObject(IT_Break& thing) {}
    virtual void OnIT_BreakHit(IT_Break& thing) {}
    virtual void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) {}
    virtual void EnemyEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& enemy) {}
    /// A thing or a friend of the hero has entered an end volume.
    virtual void ObjectEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& object) {}
    virtual void ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) {}
    virtual void CarryingLanded(IT_Carrying& thing) {}
    /// An enemy that lies in wait snatches `thing` out of the hero's hands.
    virtual void CarryingEaten(IT_Carrying& thing, CreaturesMove_G& eater) {}
    /// A creature has played the animation that was chosen for its state STATIC_ACTION, and now waits. The mission may
    /// choose what it does next.
    virtual void StaticActionEnded(Creatures_G& puppet) {}
    virtual void PlayerToCheckPoint(Player_G& player) {}
    virtual void PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& checkpoint) {}
    /// The hero is about to return to his checkpoint. True when the mission puts him back itself.
    virtual bool CancelCheckPoint(Creatures_G& player) { return false; }
    virtual void MissionJustWon(const MissionDef_G& won) {}
    virtual AfterDeath PlayerDied(Creatures_G& player) { return AfterDeath::GoOn; }
    virtual void PlayerLifeDecreased() {}
    /// The hero has died, and a cutscene of his death may follow. Only a chase that has started gets these two events.
    /// DeathRTCWillEnd comes after that cutscene, and also after every return to a checkpoint.
    virtual void DeathRTCWillStart() {}
    virtual void DeathRTCWillEnd() {}

protected:
    ~MissionEvents_G() = default;
};
