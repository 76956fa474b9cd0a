/// What a mission hears of its level. A type overrides those that concern it.
///
/// They come from the moment the mission is made until it is deleted: also before `Started`, and after `Won`. They are
/// those of the whole level, so it picks out its own. MissionManager_G passes them on.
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
    /// What is to become of the mission when the player has died.
    enum class AfterDeath { GoOn, Remove, Restart };

    /// It has just started, with all that its volume names.
    virtual void MissionStarted() {}
    /// A level starts, or the level of the menus.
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
    /// A thing, or a friend.
    virtual void ObjectEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& object) {}
    virtual void ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) {}
    virtual void CarryingLanded(IT_Carrying& thing) {}
    /// Somebody in hiding has snatched it out of the hero's hands.
    virtual void CarryingEaten(IT_Carrying& thing, CreaturesMove_G& eater) {}
    /// Who stands where a mission has put him has played what it chose; the mission may choose how he goes on.
    virtual void StaticActionEnded(Creatures_G& puppet) {}
    virtual void PlayerToCheckPoint(Player_G& player) {}
    virtual void PlayerEnterCheckPoint(Player_G& player, CheckpointVolAgent_G& checkpoint) {}
    /// True when it puts him back in its own way.
    virtual bool CancelCheckPoint(Creatures_G& player) { return false; }
    virtual void MissionJustWon(const MissionDef_G& won) {}
    virtual AfterDeath PlayerDied(Creatures_G& player) { return AfterDeath::GoOn; }
    virtual void PlayerLifeDecreased() {}
    /// Only a chase that has started hears these two.
    virtual void DeathRTCWillStart() {}
    virtual void DeathRTCWillEnd() {}

protected:
    ~MissionEvents_G() = default;
};
