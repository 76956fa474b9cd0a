/// A heist: several missions, called stations, that must be won one after the other before the time is up. The volumes
/// of the stations are children of the heist's volume, and the heist opens and closes the stations. After the win, the
/// screen may stay black for the chase that has to follow. Without a chase, it fades in after two seconds.
///
/// Float 0 of the heist's volume is the time limit at the hardest difficulty, in seconds; 0 means that there is none.
/// Easier games add to it: the normal one adds a fifth and 20 seconds. Winning a station of the type PUSHBUTTON,
/// SHOOTTARGET or CONTROLPANEL gives the player more time: float 1 of its volume, in seconds.
#pragma once

#include "MissionTemplate_G.h"
#include "Missions_G.h"
#include "StaticArray_Z.h"

class Mission_Heist : public MissionTemplate_G {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::HEIST;
    static constexpr s32 MaxStations = 8;

    static void CheckNeeds(MissionNeeds_G& needs);
    bool LaunchInLevelRTCBlindageFadeAfterRTC() const override { return false; }
    bool ChangePersoForMissionImmediateFade() const override { return true; }
    bool WantToKeepBlackScreenBetweenHeistChase() const override { return true; }

    /// Once the heist has started, only a restart sets it up again, because it continues while a station takes the hero
    /// to another level.
    void SetUpMission(bool restart) override;
    void StartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void CleanMission() override;
    bool LeaveLevel(const MissionDef_G* cause) override;

    void RtcShut(const Name_Z& cutscene) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void MissionJustWon(const MissionDef_G& won) override;
    AfterDeath PlayerDied(Creatures_G& player) override;

    bool GetMissionSmelloObjectif(Vec3f& out) const override;
    bool MissionForbidLoadingScreen() const override { return true; }
    bool InputForbidden() const override { return inputForbidden; }
    MissionDef_G* MissionForAutoCompletion() override;
    bool AutoCompletionWaitForMission() const override { return true; }

    /// In seconds; 0 means that there is no limit.
    f32 GetTotalTime() const { return totalTime; }
    void AddTime(f32 seconds);

private:
    /// The steps of a loss, after the time is up.
    enum class Loss { None, StationsFailed, CutscenePlays, Done };

    void AddHeistStation();
    void ResetHeistStation(bool failRunning);
    /// Opens the next station when one has been won. True when all have been won.
    bool CheckHeistSuccess();
    void Succeed();

    void RunClock();
    void ShowTimeLeft() const;
    void RunOutOfTime();
    void Fail();

    void ShowPlace() const;
    void HidePlace() const;

    StaticArray_Z<MissionDef_G*, MaxStations> stations; ///< none is null
    f32 totalTime = 0;
    bool hasBegun = false, inputForbidden = false;
    bool allWon = false, successSent = false;
    bool finished = false; ///< won, and the missions of its stations are removed
    Loss loss = Loss::None;
};
