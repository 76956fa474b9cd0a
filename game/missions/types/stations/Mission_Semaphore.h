/// The hero signals to a runner while a watcher looks away: with the button that the HUD names, or by holding both
/// sticks as the HUD shows. Each correct signal plays the next cutscene of a list, and the third pass through the list
/// wins. Mistakes don't lose the mission.
///
/// The lines of its volume's text:
///   POS_RTC node      the place of the cutscenes and of the first runner
///   RTC name          the cutscene of a step, one line for each step
///   LASTRTC name      played in place of the very last cutscene
///   RTC_PERSO class   the first runner, made by the enemy generator
///   ENEMY node        a watcher, one line for each step; the last one stays for the remaining steps
///   SEMA_DOG          the watchers are hidden during cutscenes
///   NB_RATS n         the first pass leaves out the first n steps
/// If the volume has a node DEF_SEMOBJ, the runner carries its children. The volume's materials are five postures of
/// the left arm, then of the right.
///
/// Sources: Mission_Semaphore.cpp (lifecycle and steps), _Signals (the watcher and the controller), _Runner.
#pragma once

#include "Mission_Standing.h"
#include "Missions_G.h"
#include "PreloadedRtcs_G.h"
#include "StaticArray_Z.h"

class AnimatedAgent_Z;
class CreaturesMove_G;
class UserDefine_Z;
struct RegMessage_Z;

class Mission_Semaphore : public Mission_Standing {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::SEMAPHORE;
    static constexpr s32 NbPasses = 3;

    enum class Posture : s32 { None = -1, Left, UpLeft, Up, UpRight, Right, Count };
    struct Signal {
        Posture left = Posture::None, right = Posture::None;
        s32 button = 0; ///< the button that gives the signal without the sticks: 0 to 3, for HeroButton
    };

    static void TellWords(WordList_G& words);
    static void CheckNeeds(MissionNeeds_G& needs);
    /// Searches the nodes under the mission's volume first, then the whole level.
    static AnimatedAgent_Z* FindWatcher(const MissionTemplate_G& mission, const char* name);
    void SetUpMission(bool restart) override;
    void StartMission() override;
    void Update(f32 dt, bool interactionsFrozen) override;
    bool DelayedSuccess() const override { return true; }
    void CleanMission() override;
    void RtcStarted(const Name_Z& cutscene) override;
    void RtcShut(const Name_Z& cutscene) override;
    /// After a death, the mission doesn't start again by itself.
    AfterDeath PlayerDied(Creatures_G&) override { return IsSuccessUnderWay() ? AfterDeath::GoOn : AfterDeath::Remove; }
    bool PauseTimerInHeistOrFennimar() const override { return IsOver(); }

    /// Handles a message that a cutscene sends on a node's track (RtcMessage). It places the runner or the camera, or
    /// tells the hero where to look.
    void RtcMessageOnNode(const RegMessage_Z& message);

    bool AreCutscenesLoaded() const { return loaded; }
    const Signal& GetWantedSignal() const { return wanted; }

private:
    static constexpr s32 MaxSteps = 32, MaxWatchers = 5, MaxObjects = 3;
    static constexpr f32 CalmTime = 0.75f; ///< seconds for which the watcher dozes before he looks again
    enum : s32 { AlertPose = 323, SignalPose, WrongPose, ReadyPose };
    enum : s32 { CalmSound = 102, StepSound = 108, WrongSound = 109, LastSound = 110 };

    struct Settings {
        StaticArray_Z<String_Z<32>, MaxSteps> steps;
        String_Z<32> lastCutscene, stage, runner;
        StaticArray_Z<String_Z<32>, MaxWatchers> watchers;
        s32 firstStep = 0;
        bool watchersHide = false;
    };
    /// A node that the mission moves, and the position to which it is put back.
    struct Moved {
        void Remember(const Node_Z* found);
        void PutBack() const;

        Handle_Z<Node_Z> node;
        Vec3f home = VEC3F_NULL;
    };

    static Settings ReadSettings(const UserDefine_Z* text);
    bool IsOver() const { return passes >= NbPasses; }
    void RequestCutscenes();
    /// The cutscene of the current step.
    const char* GetCutscene() const;
    void PlayStep();
    void NextStep();

    // ---- The watcher and the signals
    void FindWatchers();
    AnimatedAgent_Z* GetWatcher() const;
    /// Shows the current watcher, and hides the others.
    void ShowWatcher() const;
    void HideWatchers() const;
    void UpdateWatcher();
    void StartEnnemiAlert();
    void CalcNextSemaPosition();
    void ChangeButton();
    bool ReadSignal();
    void FeedHud() const;
    static void Pose(s32 pose);

    // ---- The runner
    void FindObjects();
    void SetFirstEnemyAtStart();
    /// Makes a runner, who stands still at `place`. Null when the level can't make one of that kind.
    CreaturesMove_G* CreateRunner(const Node_Z& place, const Name_Z& kind);
    void RemoveRunner();
    void ReinitParcours();
    void TakeNextObject();
    void FollowCutscene();
    /// Puts the object that the runner carries into the hand of `carrier`: the runner himself, or the figure that plays
    /// him in a cutscene. An object that is farther away than the reach stays where it is.
    void HandObjectTo(const Node_Z* carrier, f32 reachSquared) const;
    static void TintActors();

    Settings settings;
    PreloadedRtcs_G cutscenes;
    bool loaded = false, cutscenePlaying = false;
    s32 step = 0, passes = 0;
    f32 totalTime = 0;

    Moved cameraPos, cameraTarget;
    f32 fov = 90; ///< degrees
    Vec3f faceTarget = VEC3F_NULL;

    StaticArray_Z<Handle_Z<AnimatedAgent_Z>, MaxWatchers> watchers;
    s32 currentWatcher = 0;
    bool watcherBusy = false, calmSoundPlayed = false;
    f32 reactionTime = CalmTime;
    Signal wanted;
    Posture leftArm = Posture::None, rightArm = Posture::None;
    bool wrongButton = false; ///< no button counts until the watcher has looked again

    Moved objects[MaxObjects];
    s32 nbObjects = 0, currentObject = 0;
    Handle_Z<CreaturesMove_G> runner;
};
