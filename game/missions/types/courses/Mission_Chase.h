/// A flight from a chaser whom cutscenes play, one for each section of the course.
///
/// - End volumes named INTER are the gates between the sections; any other end volume wins. The volume's RTC is the
///   first section, and a gate's RTC begins when the hero leaves that gate.
/// - The cutscenes move the node KILL. Who is behind it dies, as does who turns back into a gate.
/// - It can't be lost: after a death the hero is back at the last gate, and its section begins anew.
#pragma once

#include "MissionTemplate_G.h"
#include "Missions_G.h"
#include "PreloadedRtcs_G.h"
#include "SplineInfo_G.h"
#include <optional>

class Mission_Chase : public MissionTemplate_G {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CHASE;

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    bool MissionCantBeStarted() const override;
    bool MissionWillUnfade() const override { return true; }

    void SetUpMission(bool restart) override;
    void Update(f32 dt, bool interactionsFrozen) override;
    void MissionSuccess() override;
    void CleanMission() override;

    void RtcShut(const Name_Z& cutscene) override;
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z& player) override;
    void PlayerToCheckPoint(Player_G& player) override;
    void DeathRTCWillStart() override;
    void DeathRTCWillEnd() override { restartPending |= inFirstSection; }

    MissionDef_G* MissionForAutoCompletion() override;
    bool AutoCompletionWaitForMission() const override { return true; }
    MissionDef_G* GetMissionForRestart() const override { return MissionDef; }
    bool HoldsHero() const override { return Started && !IsSuccessUnderWay(); }

    /// The hero waits meanwhile.
    bool IsPreloading() const { return preloading; }
    /// Along which the camera runs ahead of him; the volume may have none.
    SplineInfo_G GetCameraSpline() const;
    /// How fast the cutscene plays for a hero who is so far from the chaser.
    static f32 GetCatchUpSpeed(f32 distance, f32 threshold);

    /// The next cutscene that ends leaves the hero in his state, and clears this.
    bool DeathRtcStarted = false;

private:
    using Cutscene = String_Z<64>;
    struct Pose {
        Vec3f position;
        Quat rotation;
    };

    /// The first section's, and those of the gates.
    DynArray_Z<Cutscene> GetCutscenes() const;
    void PreLoadAllChaseRTC();
    void WaitForPreloading();
    void AnnounceObjective();
    void StartSection(const Cutscene& cutscene);
    /// False when it isn't loaded.
    bool EndSection();
    void RestartFirstSection();
    void Pursue(f32 dt);

    PreloadedRtcs_G preloaded;
    Cutscene section; ///< the one that was started last
    bool preloading = false;
    bool inFirstSection = false;
    bool restartPending = false; ///< of the first section; a later one waits until he leaves its gate again
    bool fadedIn = false, fadedInAtCutscene = false;
    bool isAnnounced = false; ///< once; what the screen says after a restart is no praise any longer

    Handle_Z<Node_Z> chaser;
    std::optional<Pose> chaserAtGate;
    bool insideGate = false;
    f32 graceTime = 0; ///< seconds in which nobody is caught; they don't run inside a gate
    Handle_Z<Node_Z> lastGateLeft;
};
