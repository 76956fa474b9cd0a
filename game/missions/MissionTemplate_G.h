/// A mission that is being played; each type is a subclass. Lines and menus name it by its number.
///
/// The types: types/errands are played on foot among the level's things (Mission_Goto is the shortest), types/courses
/// lead from a start to a finish, and types/stations are played on the spot, alone or as the steps of a heist.
///
/// Its life: made and given its volume; MissionCantBeStarted; some frames later SetUpMission and StartMission; Update
/// in every frame; MissionSuccess or MissionFailure; the menu; CleanMission and deletion. A restart runs SetUpMission
/// and StartMission again on the same object.
///
/// - What happens in the level reaches it as events: see MissionEvents_G.h.
/// - `Volume` and `MissionDef` are there, except in the global mission, and in one that outlives its level until the
///   next volume takes it up.
/// - The hero, his HUD and his camera may be replaced at any time: fetch them at each use, and test them.
/// - Nothing overrides Create, GetMissionFailureMenu, PreventMenuWhenLose, MissionForbidActivationUnFade and the two
///   GetDifficultyEvent... so far: they are for types to come.
/// - Its destructor may run when the game is gone. What it has changed in the level it undoes in CleanMission.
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

/// Where the player is taken who leaves a mission; nowhere without a level.
struct MissionDestination_G {
    String_Z<32> level, character;
    String_Z<32> startBase; ///< "_DOOR"
};

class MissionTemplate_G : public HeapObject_Z, public Numbered_G<MissionTemplate_G>, public MissionEvents_G {
public:
    using Destination = MissionDestination_G;

    virtual ~MissionTemplate_G() = default;

    // ---- Before it starts
    virtual void Create() {}
    /// With null it keeps its type and its record.
    void SetMissionVolume(MissionVolumeAgent_G* volume);
    /// What the text of its volume may say, whatever its type.
    static constexpr Words_G CommonWords{{
        {"ADDTUTORIAL", Takes::Text},
        {"STARTMISSION", Takes::Mission},
        {"RTCFAIL", Takes::Cutscene},
    }};
    /// A type hides this to add its own.
    static void TellWords(WordList_G&) {}
    /// A type hides this with the list of what its volume must have. When something is lacking, the log says what, and
    /// nothing starts.
    static void CheckNeeds(MissionNeeds_G&) {}
    virtual bool MissionCantBeStarted() const;
    /// The screen clears when the cutscene at its start ends.
    virtual bool LaunchInLevelRTCBlindageFadeAfterRTC() const { return true; }
    /// The screen goes black at once when it changes the character, and not when the line for that has its turn.
    virtual bool ChangePersoForMissionImmediateFade() const { return false; }
    /// After a change of character, it leaves the screen black that the level was told to keep so.
    virtual bool WantToKeepBlackScreenBetweenHeistChase() const { return false; }
    /// It clears the screen itself after a change of character.
    virtual bool MissionWillUnfade() const { return false; }
    virtual bool MissionForbidTutorial() const { return false; }
    /// Its tutorial is also shown when it is played from a menu.
    virtual bool TutorialInExtraMode() const { return true; }
    void PushTutorial() const;

    // ---- Its life. Who overrides one of these calls it, as a rule.
    /// Puts the hero on the son START, and the camera on CAMERA_POS, if the volume has them.
    virtual void SetUpMission(bool restart);
    virtual void StartMission();
    /// Set up and started again, some frames later.
    virtual void RestartMission();
    virtual void Update(f32 dt, bool interactionsFrozen);
    /// Does nothing to one that is won already.
    virtual void MissionSuccess();
    /// The screen fades to black before the win counts.
    virtual bool DelayedSuccess() const { return false; }
    virtual void MissionFailure(bool withMenu);
    virtual void CleanMission();
    /// Shows what MISSIONHIDE has hidden while it ran, and hides what MISSIONUNHIDE has shown.
    void PutLinksBack() const;
    /// Lost and over, without a menu.
    void GiveUp();

    // ---- Its own part in two events
    void RtcStarted(const Name_Z& cutscene) override;
    void RtcShut(const Name_Z& cutscene) override;

    // ---- After its end
    /// Says what has become of it, below its name if it has one, and what it has paid.
    void Announce(Phrase verdict, f32 seconds, s32 points = 0) const;
    /// Else it is over, and another has won: it pays nothing.
    virtual bool IsWonByHero() const { return true; }
    virtual MENU_TYPE GetMissionSuccessMenu() const;
    virtual MENU_TYPE GetMissionFailureMenu() const { return MENU_TYPE::MissionFailure; }
    virtual bool DoMissionAskToSave() const { return true; }
    virtual bool ContinueWhenFailureAvailable() const { return true; }
    virtual bool PreventMenuWhenLose() const { return false; }
    virtual Destination GetDestination() const;
    virtual bool MissionRemovedAfterSuccess() const { return true; }
    /// The level ends. False when it runs on in the next. `cause`: the mission that asks for the change, if one does.
    virtual bool LeaveLevel(const MissionDef_G* cause) { return true; }
    /// How much a failure makes later tries easier, and for how many seconds.
    virtual f32 GetDifficultyEventValue() const { return 50; }
    virtual f32 GetDifficultyEventTime() const { return 300; }

    // ---- What the game asks
    virtual bool IsMissionSmello() const;
    /// Where the trail of smell leads; false when nowhere.
    virtual bool GetMissionSmelloObjectif(Vec3f& out) const;
    virtual bool MissionForbidLoadingScreen() const { return false; }
    /// A level that begins stays black: the mission clears the screen itself.
    virtual bool MissionForbidActivationUnFade() const { return false; }
    virtual bool EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const { return false; }
    /// No other mission starts.
    virtual bool InputForbidden() const { return false; }
    /// What the automatic play-through is to win next. It asks only while a mission answers true to the second.
    virtual MissionDef_G* MissionForAutoCompletion() { return nullptr; }
    virtual bool AutoCompletionWaitForMission() const { return false; }
    /// What "Again" in a menu starts.
    virtual MissionDef_G* GetMissionForRestart() const { return nullptr; }
    /// He can't walk away from it; a pause offers to give it up.
    virtual bool HoldsHero() const { return false; }
    virtual bool CanQuitMissionFromMenuPause(Destination& out) const { return false; }
    virtual bool IsMultiPlayerMission() const { return false; }
    /// The clock of the heist in which it is a station stands still.
    virtual bool PauseTimerInHeistOrFennimar() const { return false; }
    s32 GetNbTutorial() const;
    /// The text of a page; -1 beyond the last.
    s32 GetTutorial(s32 page) const;

    // ---- Time, in seconds
    /// -1 until it has started.
    f32 GetMissionRunningTime() const { return RunningTime; }
    /// What the volume allows, and more for who has failed lately.
    f32 GetEditedTotalTime() const;
    /// The same, but 0 when the volume sets no time: for a clock that then doesn't run.
    f32 GetTimeLimit() const;
    static void FreezeAllMissionsRunningTime(bool freeze);
    /// A heist that runs gains what this volume adds.
    void AddTimeToHeist() const;

    // ---- What hangs on its volume (MissionTemplate_Tools.cpp). Without a volume, or beyond the last: 0, null or -1.
    Node_Z* GetVolumeNode() const;
    /// The direct sons of a name.
    s32 GetNbObjectSon(const Name_Z& name) const;
    Node_Z* GetObjectSonId(const Name_Z& name, s32 index) const;
    /// The clones of a class among its sons or, `recursive`, anywhere below (LevelWalk_G.h has the order).
    s32 GetNbObjectsCloned(const Name_Z& cls, bool recursive) const;
    Node_Z* GetObjectClonedId(const Name_Z& cls, s32 index, bool recursive) const;
    /// The direct sons that are volumes of a class.
    s32 GetNbVolume(const Name_Z& cls) const;
    VolumeAgent_Z* GetVolumeId(s32 index, const Name_Z& cls) const;
    s32 GetIdFromVolume(const Agent_Z& volume, const Name_Z& cls) const;
    static constexpr Name_Z EndVolumes{"EndMissionVolumeAgent_G"}, MissionVolumes{"MissionVolumeAgent_G"},
        NodeVolumes{"NodeVolumeAgent_G"};
    /// Of its first end volume.
    Node_Z* GetEndNode() const;
    bool IsFirstEnd(const Agent_Z& volume) const { return GetIdFromVolume(volume, EndVolumes) == 0; }
    /// The sons CAMERA_POS and CAMERA_TARGET; an index above 0 stands behind both names.
    struct CameraSons {
        Node_Z *eye, *target;
    };
    CameraSons GetCameraSons(s32 index) const;
    bool HasFixCamera() const;
    /// The first of that name anywhere below.
    Node_Z* FindNode(const Name_Z& name) const;
    using Nodes = DynArray_Z<Handle_Z<Node_Z>>;
    /// The direct sons of that one.
    Nodes GetSonsOf(const Name_Z& name) const;
    /// What that volume links, up to its first empty link.
    Nodes GetLinksOf(const Name_Z& name) const;
    static Node_Z* NodeAt(const Nodes& nodes, s32 index);
    /// The picture of the volume's material of that number.
    Handle_Z<Material_Z> GetMaterial(s32 index) const;
    /// The first world when it has no volume.
    World_Z* GetWorld() const;
    Node_Z* GetNodeInMap(const Name_Z& name) const;
    /// A node of the cutscene's own; false when there is none. So far no type does it.
    static bool HideUnHideObjectInRtc(const Name_Z& cutscene, const Name_Z& node, bool show);

    // ---- The first player; null while there is none
    static Player_G* Hero();
    static PlayerMove_G* HeroMove();
    /// Its members are the pages: `if (InGamePlayer_G* hud = HeroHud()) hud->timeCount.SetTimeCount(...)`.
    static InGamePlayer_G* HeroHud();
    static CameraMove_G* HeroCamera();
    /// Never pressed while there is none.
    static const InputAction_Z& HeroAction(Action action);
    /// By the camera sons of that index. Without the two smoothings it cuts. False when the sons aren't there.
    bool SetFixCamera(s32 index, f32 positionSmooth = 0, f32 targetSmooth = 0) const;
    static LAUNCHER IsMissionLaunchedFrom();

    // ---- Its sounds are those of an object of the libraries, which CleanMission deletes; without one these do nothing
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
    bool Started = false; ///< "active": it is updated
    bool Won = false;
    bool GivenUp = false;
    bool FailureShown = false;    ///< its menu has come, or is on its way
    bool SoonToBeCleaned = false; ///< conditions take it for ended
    bool LeftBehind = false;      ///< stays after its end, and keeps no other mission from starting
    bool RunningTimePaused = false;

protected:
    /// While the screen fades before the win, and afterwards.
    bool IsSuccessUnderWay() const { return delayedSuccessStarted || Won; }
    /// The cutscene that its volume names with RTCFAIL; empty when none.
    String_Z<32> GetFailureCutscene() const;
    /// The screen clears at its end. False when the level has none or cutscenes are left out: no RtcShut follows then.
    bool PlayFailureCutscene() const;

    f32 RunningTime = -1;

private:
    void PutHeroAtStart() const;
    /// To another that runs and has one, too, or back to the hero.
    void ReleaseFixCamera() const;
    void StartWhatVolumeNames() const;
    void CreateSoundAgentAt(const char* cls, const Vec3f& position);

    Handle_Z<Node_Z> soundNode;
    Handle_Z<Agent_Z> soundAgent;
    bool delayedSuccessStarted = false;
    f32 delayedSuccessTime = -1; ///< seconds left
};
