/// A row of switches, two at each place where the hero can stand. The lights in the HUD show how the switches must be
/// set. Each time the player has set them that way, the lights change. The twelfth time wins the mission. Mistakes
/// don't lose it.
///
/// Attached to its volume are:
/// - the camera nodes
/// - the volumes DEFINITION_SWITCH and DEFINITION_DUMMYPOS, which link to the switches and the places from left to
///   right
/// - DEFINITION_BOUTONS, whose children disappear: one each time the switches match the lights, two every third time
/// - DEFINITION_ANIMNODE, which links to the nodes that move, one every third time
///
/// The line START_AT_DUMMY of the volume's text names the place where the hero begins.
#pragma once

#include "Mission_Standing.h"
#include "Missions_G.h"

class AnimFrame_Z;
class IT_Switch;

class Mission_ControlPanel : public Mission_Standing {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CONTROLPANEL;
    static constexpr s32 MaxSwitches = 8, StepsNeeded = 12;

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    void SetUpMission(bool restart) override;
    void StartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    bool DelayedSuccess() const override { return true; }
    void CleanMission() override;
    void RegisterPlayer(Player_G& player) override;
    bool PauseTimerInHeistOrFennimar() const override { return IsSuccessUnderWay(); }

    // ---- For the hero's states. Null when there is no such index.
    Node_Z* GetPlace(s32 index) const;
    /// Each place has two switches, the left one first.
    IT_Switch* GetSwitch(s32 index) const;
    /// The horizontal velocity that takes the hero from his current place to the place with the index `place` in
    /// `seconds`. Zero when there is no such place, or `seconds` is 0.
    Vec3f GetStrafSpeed(s32 place, f32 seconds) const;

    // ---- For the HUD
    /// 0 before the mission is set up.
    s32 GetNbSwitch() const { return switches.GetSize(); }
    s32 GetWantedPos(s32 index) const { return wanted[index]; }
    /// The light that shows the wanted position of a switch.
    Handle_Z<Material_Z> GetLight(s32 index) const;
    /// True while the lights flicker. The switches don't count then.
    bool IsRevealing() const { return revealTime > 0; }
    s32 GetStepsDone() const { return stepsDone; }

    s32 CurrentPlace = 0;
    bool ActionDone = false; ///< one of the states CONTROLPANEL_ACTION_... has flipped a switch; nothing reads this

private:
    void ReadSwitches();
    void ReadPlaces();
    void ReadRewards();
    void PutHeroToWork();

    void ReadInput() const;
    void GenerateNextWantedPos();
    bool CheckAllSwitchWantedPos() const;
    void CountStep();
    bool HideNextMarker();
    void Reveal(f32 dt);

    Nodes places, switches, markers;
    DynArray_Z<Handle_Z<AnimFrame_Z>> rewards;
    s32 wanted[MaxSwitches] = {};
    s32 highestPos = 0; ///< the highest position that all switches can take
    s32 stepsDone = 0, markersHidden = 0, rewardsPlayed = 0;
    f32 revealTime = 0, successDelay = 0; ///< seconds left
};
