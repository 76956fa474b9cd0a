/// Won as soon as one thing holds, which a line of its volume's text chooses: "SWITCH_CARRYOBJECT". Most are about its
/// first end volume. A thing or an enemy is named by its model.
#pragma once

#include "MissionTemplate_G.h"
#include "StaticArray_Z.h"

class UserDefine_Z;

class Mission_Switch : public MissionTemplate_G {
public:
    enum class Kind : s32 {
        Now,
        Enter,
        PointJump,     ///< he stands on a perch there
        LandPointJump, ///< or lands on one
        Action,
        CarryObject, ///< one of those below the volume
        CarryObjectName,
        CarryObjectNameAction, ///< and swings it
        DropObjects,           ///< each lies in the end volume below which it stood
        KillEnemies,
        EnemyEnter, ///< that of its first dummy
        EnemyNameEnter,
        None
    };

    using Enemies = StaticArray_Z<Handle_Z<Node_Z>, 32>; ///< the nodes of their dummies
    /// The volume's sons first, then what its list of nodes links to.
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
    /// Null when they are all beaten.
    const Node_Z* FindUnbeatenEnemy() const;
    bool HasDoneItAtEnd() const;
    /// What he carries, if that is what he is to bring; else null.
    IT_Carrying* GetWantedLoad() const;
    void TakeLoad(IT_Carrying& load) const;
    bool CheckEveryCarrying() const;
    const Node_Z* FindObjective() const;

    Rule rule;
    Enemies enemies;
    bool inEndVolume = false;
};
