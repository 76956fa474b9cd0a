/// A mission with a single condition, such as "carry a thing to the end volume". A line of its volume's text chooses
/// the condition, here "SWITCH_CARRYOBJECT". Most of the conditions are about the first end volume. Conditions about a
/// certain kind of thing or enemy also name its model: "SWITCH_CARRYOBJECTNAME CRATE".
#pragma once

#include "MissionTemplate_G.h"
#include "StaticArray_Z.h"

class UserDefine_Z;

class Mission_Switch : public MissionTemplate_G {
public:
    enum class Kind : s32 {
        Now,
        Enter,
        PointJump,     ///< the hero stands on a perch in the end volume
        LandPointJump, ///< he lands or stands on a perch in the end volume
        Action,
        CarryObject, ///< he brings a thing that was attached to the mission's volume
        CarryObjectName,
        CarryObjectNameAction, ///< he swings the named thing in the end volume
        DropObjects,           ///< each thing that was attached to an end volume lies in that volume
        KillEnemies,
        EnemyEnter, ///< an enemy that appeared at the first of the `Enemies` nodes enters the end volume
        EnemyNameEnter,
        None
    };

    using Enemies = StaticArray_Z<Handle_Z<Node_Z>, 32>; ///< the nodes at which enemies appear
    /// Lists the nodes at which the mission's enemies appear: first those among the children of its volume, then those
    /// to which a child volume of class NodeVolumeAgent_G links.
    static Enemies GetEnemies(const MissionTemplate_G& mission);

    struct Rule {
        Kind kind = Kind::None;
        Name_Z name;
        bool stopCarrying = true, hideCarried = false;
    };
    static Rule ReadRule(const UserDefine_Z* text);

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void Update(f32 dt, bool interactionsFrozen) override;
    bool GetMissionSmelloObjectif(Vec3f& out) const override;

    void EnemyKilled(Creatures_G& enemy) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void EnemyEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& enemy) override;
    void ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void CarryingLanded(IT_Carrying& thing) override;

private:
    /// Makes the enemy that the hero is to lure into the end volume appear again if it is beaten. If any enemy of a
    /// kind will do, one comes back when all are beaten.
    void BringBackEnemyToLure() const;
    /// Null when all enemies are beaten.
    const Node_Z* FindUnbeatenEnemy() const;
    bool HasDoneItAtEnd() const;
    /// What the hero carries, if the mission wants it; else null.
    IT_Carrying* GetWantedLoad() const;
    void TakeLoad(IT_Carrying& load) const;
    bool CheckEveryCarrying() const;
    const Node_Z* FindObjective() const;

    Rule rule;
    Enemies enemies;
    bool inEndVolume = false;
};
