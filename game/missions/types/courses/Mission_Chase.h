/// A flight from a chaser. Cutscenes move the chaser, one for each section of the course.
///
/// - End volumes named INTER are the gates between the sections; any other end volume wins. Those of other missions
///   don't count. The gates belong below a node DEF_CheckPoint. Each needs a checkpoint inside it, or the hero may
///   return behind the chaser after his death.
/// - The line RTC names the cutscene of a section. For the first section, it is in the text of the mission's volume.
///   Each later section starts when the hero leaves the gate before it, and has its line in that gate's text. The
///   script's "AddRTC" line for such a cutscene must say INGAMEACTIVPLAYER.
/// - The cutscenes move the node KILL. The hero dies when he is behind it, and when he turns back into the gate that he
///   has just left.
/// - A death doesn't lose the mission: the hero is back at the last gate or at the start, and the section there starts
///   again.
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
    MissionDef_G* GetMissionForRestart() const override { return GetIfItHasStart(); }
    bool HoldsHero() const override { return Started && !IsSuccessUnderWay(); }

    /// True from the set-up until the first section starts. The hero can't move while the cutscenes are being loaded.
    bool IsPreloading() const { return preloading; }
    /// The path on which the camera runs ahead of the hero. The volume may have none.
    SplineInfo_G GetCameraSpline() const;
    /// The speed at which the chaser's cutscene plays when the hero is `distance` away. Beyond `threshold`, it is
    /// faster than normal, so that the chaser catches up.
    static f32 GetCatchUpSpeed(f32 distance, f32 threshold);

    /// Set when the hero dies. The next cutscene that ends then clears the flag, instead of letting the hero act again.
    bool HeroDied = false;

private:
    using Cutscene = String_Z<64>;
    struct Pose {
        Vec3f position;
        Quat rotation;
    };

    /// The cutscene of the first section, and those of the gates.
    DynArray_Z<Cutscene> GetCutscenes() const;
    void PreLoadAllChaseRTC();
    void WaitForPreloading();
    void AnnounceObjective();
    void StartSection(const Cutscene& cutscene);
    /// Ends the section's cutscene. False when it isn't loaded.
    bool EndSection();
    void RestartFirstSection();
    /// Ends the section's cutscene, and shows again what was hidden for the chase.
    void EndPursuit();
    /// Whether the end volume is below the volume of another mission. Such a volume may lie on the hero's way.
    bool IsOfOtherMission(const EndMissionVolumeAgent_G& end) const;
    void Pursue(f32 dt);

    PreloadedRtcs_G preloaded;
    Cutscene section; ///< the cutscene that was started last
    bool preloading = false;
    bool inFirstSection = false;
    /// The first section must start again. Later sections don't need this: they start again when the hero leaves their
    /// gate.
    bool restartPending = false;
    bool fadedIn = false, fadedInAtCutscene = false;
    bool isAnnounced = false; ///< the objective has been shown at least once

    Handle_Z<Node_Z> chaser;
    std::optional<Pose> chaserAtGate;
    bool insideGate = false;
    f32 graceTime = 0; ///< seconds for which the hero can't be caught; they don't run while he is in a gate
    Handle_Z<Node_Z> lastGateLeft;
};
