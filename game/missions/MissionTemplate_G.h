/// A mission that is being played. Each type is a subclass.
///
/// The types: those in types/errands are played among the level's things (Mission_Goto is a short example), those in
/// types/courses lead from a start to a finish, and those in types/stations are played on the spot, alone or as the
/// steps of a heist.
///
/// Lifecycle: the mission is made and given its volume; MissionCantBeStarted; some frames later SetUpMission and
/// StartMission; Update in every frame; MissionSuccess or MissionFailure; the menu; CleanMission and deletion. A
/// restart calls SetUpMission and StartMission again on the same object.
///
/// - What happens in the level reaches the mission as events: see MissionEvents_G.h.
/// - Mission_Global, which is always running, has neither `Volume` nor `MissionDef`. A mission that continues in
///   another level has no `Volume` until a volume there takes it over.
/// - The hero, his HUD and his camera may be replaced at any time: get them again for each use, and test them for null.
/// - No type overrides Create, GetMissionFailureMenu, PreventMenuWhenLose, MissionForbidActivationUnFade or the two
///   GetDifficultyEvent... yet.
/// - The destructor may run when the game is gone. So CleanMission must undo what the mission has changed in the level.
#pragma once

#include "DynArray_Z.h"
#include "Handle_Z.h"
#include "Math_Z.h"
#include "Memory_Z.h"
#include "Menus_G.h"
#include "MissionEvents_G.h"
#include "Name_Z.h"
#include "Numbered_G.h"
#include "Words_G.h"

class Agent_Z;
class CameraMove_G;
class EvenementVolAgent_G;
class InGamePlayer_G;
class Material_Z;
class MissionDef_G;
class MissionNeeds_G;
class MissionVolumeAgent_G;
class Node_Z;
class PlayerMove_G;
class Player_G;
class VolumeAgent_Z;
class World_Z;
struct InputAction_Z;
enum class Action : s32;
enum class MISSION_TYPE : s32;
enum class Phrase : u8;

/// Where the hero is taken when he leaves a mission. If `level` is empty, there is no destination.
struct MissionDestination_G {
    String_Z<32> level, character;
    String_Z<32> startBase; ///< the end of the name of his starting node: "_DOOR"
};

class MissionTemplate_G : public HeapObject_Z, public Numbered_G<MissionTemplate_G>, public MissionEvents_G {
public:
    using Destination = MissionDestination_G;

    virtual ~MissionTemplate_G() = default;

    // ---- Before it starts
    virtual void Create() {}
    /// Sets the volume, and takes the mission's type and record from it. With null, these two stay as they were.
    void SetMissionVolume(MissionVolumeAgent_G* volume);
    /// Lines that the text of any mission's volume may have, besides those of MissionOptions. Only heists and raft
    /// rides use RTCFAIL.
    static constexpr Words_G CommonWords{{
        {"ADDTUTORIAL", Takes::Text},
        {"STARTMISSION", Takes::Mission},
        {"RTCFAIL", Takes::Cutscene},
    }};
    /// Adds the keywords that this type of mission understands in its volume's text, besides those that all types
    /// understand. A type with such keywords defines its own version of this function.
    static void TellWords(WordList_G&) {}
    /// Lists what a mission of this type needs. A type that needs anything defines its own version of this function.
    /// When a need isn't met, the log says so, and the mission doesn't start. Missing ornaments are only logged
    /// (MissionNeeds_G.h).
    static void CheckNeeds(MissionNeeds_G&) {}
    virtual bool MissionCantBeStarted() const;
    /// Whether a level that has just started stays black until the cutscene at the mission's start. Otherwise, the
    /// screen fades in before the cutscene.
    virtual bool LaunchInLevelRTCBlindageFadeAfterRTC() const { return true; }
    /// Whether the screen goes black at once when the mission changes the hero's character. Otherwise it goes black
    /// only after the console lines that are already queued.
    virtual bool ChangePersoForMissionImmediateFade() const { return false; }
    /// Whether a screen that a heist has left black stays black after a change of character.
    virtual bool WantToKeepBlackScreenBetweenHeistChase() const { return false; }
    /// Whether the mission fades the screen in itself after a change of character.
    virtual bool MissionWillUnfade() const { return false; }
    virtual bool MissionForbidTutorial() const { return false; }
    /// Whether the tutorial is also shown when the mission is played from a menu.
    virtual bool TutorialInExtraMode() const { return true; }
    void PushTutorial() const;

    // ---- Lifecycle. As a rule, an override also calls the function of this class.
    /// Puts the hero at the volume's start, and the camera at its camera nodes, if it has them.
    virtual void SetUpMission(bool restart);
    virtual void StartMission();
    /// Sets the mission up and starts it again, some frames later.
    virtual void RestartMission();
    virtual void Update(f32 dt, bool interactionsFrozen);
    /// Wins the mission, unless it has already been won.
    virtual void MissionSuccess();
    /// Whether the screen fades to black before the win counts.
    virtual bool DelayedSuccess() const { return false; }
    virtual void MissionFailure(bool withMenu);
    virtual void CleanMission();
    /// Shows the nodes that MISSIONHIDE hid at the mission's start, and hides those that MISSIONUNHIDE showed.
    void PutLinksBack() const;
    /// Loses the mission without a menu. It is then removed, and CheckAutostartMissions doesn't start it again.
    void GiveUp();

    // ---- Events that every mission reacts to
    void RtcStarted(const Name_Z& cutscene) override;
    void RtcShut(const Name_Z& cutscene) override;

    // ---- After its end
    /// Shows `verdict` on the screen, below the mission's name if it has one, and above the time of a won run and the
    /// points that were won.
    void Announce(Phrase verdict, f32 seconds, s32 points = 0) const;
    /// How long a run against the clock has taken, in seconds; 0 for other missions.
    virtual f32 GetTimeOfRun() const { return 0; }
    /// False when the mission has ended because another player won. The hero gets no points then.
    virtual bool IsWonByHero() const { return true; }
    virtual MENU_TYPE GetMissionSuccessMenu() const;
    virtual MENU_TYPE GetMissionFailureMenu() const { return MENU_TYPE::MissionFailure; }
    virtual bool DoMissionAskToSave() const { return true; }
    virtual bool ContinueWhenFailureAvailable() const { return true; }
    virtual bool PreventMenuWhenLose() const { return false; }
    virtual Destination GetDestination() const;
    /// Whether the hero is taken to another place or level when play continues after the mission.
    bool MovesHeroAtEnd() const;
    virtual bool MissionRemovedAfterSuccess() const { return true; }
    /// Called when the level ends. False when the mission continues in the next level. `cause`: the mission that has
    /// asked for the next level, or null.
    virtual bool LeaveLevel(const MissionDef_G* cause) { return true; }
    /// How much a failure lengthens the time limits of missions: a value of 200 doubles them. Several failures add up.
    /// Each counts for GetDifficultyEventTime seconds.
    virtual f32 GetDifficultyEventValue() const { return 50; }
    virtual f32 GetDifficultyEventTime() const { return 300; }

    // ---- What the game asks
    virtual bool IsMissionSmello() const;
    /// Finds the goal to which the trail of smell leads. False when the mission has none.
    virtual bool GetMissionSmelloObjectif(Vec3f& out) const;
    virtual bool MissionForbidLoadingScreen() const { return false; }
    /// Whether the screen stays black at the start of a level, until the mission itself fades it in.
    virtual bool MissionForbidActivationUnFade() const { return false; }
    virtual bool EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const { return false; }
    /// While this is true, volumes start no mission when the hero enters them, and the player can't pause.
    virtual bool InputForbidden() const { return false; }
    /// The mission that the automatic play-through is to win next, or null.
    virtual MissionDef_G* MissionForAutoCompletion() { return nullptr; }
    /// True when the play-through must wait until MissionForAutoCompletion answers a mission.
    virtual bool AutoCompletionWaitForMission() const { return false; }
    /// The mission that "Again" starts in the menu after a win. If it is null, the menu doesn't offer "Again".
    virtual MissionDef_G* GetMissionForRestart() const { return nullptr; }
    /// True while the player should finish the mission or give it up: the pause menu offers to give it up, and the info
    /// page doesn't list the other missions.
    virtual bool HoldsHero() const { return false; }
    virtual bool CanQuitMissionFromMenuPause(Destination& out) const { return false; }
    virtual bool IsMultiPlayerMission() const { return false; }
    /// True while the clock of a heist must stop, if this mission is one of its stations.
    virtual bool PauseTimerInHeistOrFennimar() const { return false; }
    s32 GetNbTutorial() const;
    /// The number of the text on that page of the tutorial; -1 beyond the last page.
    s32 GetTutorial(s32 page) const;

    // ---- Time, in seconds
    /// -1 until the mission has started.
    f32 GetMissionRunningTime() const { return RunningTime; }
    /// The time that the volume allows, and more for a player who has failed lately.
    f32 GetEditedTotalTime() const;
    /// GetEditedTotalTime, but 0 when the volume sets no time. Then there is no limit.
    f32 GetTimeLimit() const;
    static void FreezeAllMissionsRunningTime(bool freeze);
    /// Adds the extra time from this mission's volume to the time limit of the active heist, if there is one.
    void AddTimeToHeist() const;

    // ---- Nodes under the volume (MissionTemplate_Tools.cpp). 0, null or -1 when there is no such node, or no volume.
    Node_Z* GetVolumeNode() const;
    /// The number of the volume's direct children with that name.
    s32 GetNbObjectSon(const Name_Z& name) const;
    Node_Z* GetObjectSonId(const Name_Z& name, s32 index) const;
    /// The number of things whose object a script declares as a clone of `cls` ("CloneClass OBJECT cls"): among the
    /// volume's direct children or, if `recursive`, among all nodes below it (LevelWalk_G.h has the order).
    s32 GetNbObjectsCloned(const Name_Z& cls, bool recursive) const;
    Node_Z* GetObjectClonedId(const Name_Z& cls, s32 index, bool recursive) const;
    /// The number of the volume's direct children that are volumes of that class.
    s32 GetNbVolume(const Name_Z& cls) const;
    VolumeAgent_Z* GetVolumeId(s32 index, const Name_Z& cls) const;
    s32 GetIdFromVolume(const Agent_Z& volume, const Name_Z& cls) const;
    static constexpr Name_Z EndVolumes{"EndMissionVolumeAgent_G"}, MissionVolumes{"MissionVolumeAgent_G"},
        NodeVolumes{"NodeVolumeAgent_G"};
    /// The node of the first end volume.
    Node_Z* GetEndNode() const;
    bool IsFirstEnd(const Agent_Z& volume) const { return GetIdFromVolume(volume, EndVolumes) == 0; }
    /// The child nodes CAMERA_POS and CAMERA_TARGET. An index above 0 is appended to both names.
    struct CameraSons {
        Node_Z *eye, *target;
    };
    CameraSons GetCameraSons(s32 index) const;
    bool HasFixCamera() const;
    /// The first node with that name, at any depth below the volume.
    Node_Z* FindNode(const Name_Z& name) const;
    using Nodes = DynArray_Z<Handle_Z<Node_Z>>;
    /// The direct children of the node with that name.
    Nodes GetSonsOf(const Name_Z& name) const;
    /// The nodes to which the volume with that name links, up to its first empty link.
    Nodes GetLinksOf(const Name_Z& name) const;
    static Node_Z* NodeAt(const Nodes& nodes, s32 index);
    /// The volume's material with that index.
    Handle_Z<Material_Z> GetMaterial(s32 index) const;
    /// The volume's world. Without a volume, the first world.
    World_Z* GetWorld() const;
    Node_Z* GetNodeInMap(const Name_Z& name) const;
    /// Shows or hides one of the cutscene's own nodes. False when there is no such node. No type uses this yet.
    static bool HideUnHideObjectInRtc(const Name_Z& cutscene, const Name_Z& node, bool show);

    // ---- The first player. Null while there is none.
    static Player_G* Hero();
    static PlayerMove_G* HeroMove();
    /// The HUD of the first player. Each page of it is a member, for example `hud->timeCount`.
    static InGamePlayer_G* HeroHud();
    static CameraMove_G* HeroCamera();
    /// The state of an action on the player's pad. While there is no hero, the action is never pressed.
    static const InputAction_Z& HeroAction(Action action);
    /// Keeps the camera at the camera nodes with that index. With smoothings above 0, it glides there. False when one
    /// of the nodes or the camera is missing.
    bool SetFixCamera(s32 index, f32 positionSmooth = 0, f32 targetSmooth = 0);
    static LAUNCHER IsMissionLaunchedFrom();

    // ---- Sounds. An agent plays them, so call one of the Create functions before PlaySound. CleanMission deletes the
    // agent.
    void SetSoundNode(const char* name);
    void CreateSoundAgent(const char* cls);
    void CreateSoundAgentOnPlayer(const char* cls);
    void DestroySoundAgent();
    void PlaySound(s32 sound) const;
    void StopSound(s32 sound) const;
    bool GetSoundIsPlaying(s32 sound) const;

    MISSION_TYPE Type{};
    MissionDef_G* MissionDef = nullptr;
    MissionVolumeAgent_G* Volume = nullptr;
    bool Started = false;          ///< the mission is active: it is updated in every frame
    bool StartedByAnother = false; ///< by the line STARTMISSION or the win of another mission
    bool Won = false;
    /// The mission has been won, and play hasn't continued after it yet. A win that the player repeats with "Again"
    /// doesn't count twice.
    bool WinCounted = false;
    Vec3f WonFrom = VEC3F_NULL; ///< where the hero last stood firmly before he won
    bool TakenAway = false;     ///< after that win, the closing cutscene has left him elsewhere
    bool GivenUp = false;
    bool FailureShown = false;    ///< the failure menu has been shown, or is queued
    bool SoonToBeCleaned = false; ///< conditions treat the mission as ended
    bool LeftBehind = false;      ///< ended, but still in the list; it no longer keeps others from starting
    bool RunningTimePaused = false;

    /// True once the mission is won, or is about to be won after a fade to black.
    bool IsSuccessUnderWay() const { return delayedSuccessStarted || Won; }

protected:
    /// The mission's record, or null if the mission has no START. Without one, "Again" would leave the hero where he
    /// has just won, and he would win again at once.
    MissionDef_G* GetIfItHasStart() const;
    /// The cutscene that the volume names with RTCFAIL; empty when there is none.
    String_Z<32> GetFailureCutscene() const;
    /// Plays the cutscene that RTCFAIL names, and fades the screen in at its end. False when nothing is played, because
    /// the level doesn't have the cutscene or cutscenes are switched off. The event RtcShut doesn't come then, so the
    /// caller must go on at once.
    bool PlayFailureCutscene() const;

    f32 RunningTime = -1;

private:
    void PutHeroAtStart() const;
    /// Gives the camera back to the running mission that had it before, or else to the hero. Leaves it alone when
    /// another mission has taken it since.
    void ReleaseFixCamera() const;
    void StartWhatVolumeNames() const;
    void CreateSoundAgentAt(const char* cls, const Vec3f& position);

    s32 cameraTurn = 0; ///< the mission that took the camera last has the highest number; 0 for one that never did
    Handle_Z<Node_Z> soundNode;
    Handle_Z<Agent_Z> soundAgent;
    bool delayedSuccessStarted = false;
    f32 delayedSuccessTime = -1; ///< seconds until a delayed win counts
};
