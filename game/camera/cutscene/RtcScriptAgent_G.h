/// A cutscene with a script. The messages on its tracks are commands for creatures, cameras and texts.
///
/// - The messages become a list of commands, which run one after the other. Some commands hold the list until a message
///   reports their end, usually msg_rtc_continue. So a script can have all its commands at time 0 of the tracks.
/// - Some messages, such as fades, only join the list if they are at time 0. Otherwise they act at their own time.
/// - The cutscene ends with the message EndOfScript, with a skip, or at the end of its tracks. The rest of the list
///   then runs at once, so that the scene is the same afterwards.
/// - The level's data says whether a cutscene stops the players (LevelRtc). If it does, the console's lines and scripts
///   wait, too.
/// - A cutscene without EndOfScript ("max") plays to its full length.
///
/// Sources
///   RtcScriptAgent_G.cpp         start, the list, skipping, end
///   RtcScriptAgent_Messages.cpp  what each message means
///   RtcScriptCmd_Z.cpp           what each command does
///   RtcScripted_G.cpp            plays the cutscene: the actors' arrivals, the skip button, lips
#pragma once

#include "LevelData_G.h"
#include "RtcAgent_Z.h"
#include "RtcMessage_G.h"
#include "RtcScriptCmd_Z.h"

class ParticlesAgent_Z;
class RtcScripted_G;

/// Messages to the agent. GameMessage_G has others.
enum : s32 { msg_rtc_skip = 113, msg_rtc_skip_text = 114, msg_rtc_preloaded = 205 };

class RtcScriptAgent_G : public RtcAgent_Z {
    AGENT_Z(RtcScriptAgent_G, RtcAgent_Z, {&RtcScriptAgent_G::CheckNextCommand, cat_running_rtc},
            {&RtcScriptAgent_G::CheckSkipRtc, cat_running_rtc}, {&RtcScriptAgent_G::CheckSkipText, cat_running_rtc},
            {&RtcScriptAgent_G::CheckEndOfGoto, OnDemand}, {&RtcScriptAgent_G::RtcParticlesEfx, cat_running_rtc},
            &RtcScriptAgent_G::RtcWaitPreLoad);

public:
    /// IsPlayingRtc: a cutscene is under way. IsRtcReallyStarted: its first spoken lines have been loaded, too.
    static inline constinit bool IsPlayingRtc = false, IsRtcReallyStarted = false;
    /// The first cutscene that is playing; null when there is none.
    static RtcScriptAgent_G* GetPlaying();
    /// The cutscene that waits until this actor's animation has ended; null when there is none.
    static RtcScriptAgent_G* GetWaitingFor(const Node_ZHdl& actor);
    static bool IsPlayingAMaxRtc();
    static bool IsPlayingANonInteractiveRtc();
    /// The name of the node at which the next cutscene is placed; empty for none.
    static inline constinit String_Z<32> dummyRtcStart;

    // ---- Lifecycle
    RtcScriptAgent_G() { DisableFlag(AgentFlag::Cutscene | AgentFlag::SuspendsGame); }
    ~RtcScriptAgent_G() override;
    void Init() override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    void Shut() override;

    /// Does nothing while the cutscene is under way: a player may walk out of its volume and in again.
    void Start(s32 onViewport) override;
    /// Ends the cutscene and informs the missions. Unless another cutscene holds the players, scripts continue, and the
    /// level is informed, too. Does nothing if the cutscene hasn't started.
    void End() override;
    /// Stops the cutscene because its level is removed: restores the screen and the console, but informs nobody.
    void Abandon();
    bool IsUnderWay() const override { return phase == Phase::Preloading || phase == Phase::Playing; }
    bool HoldsPlayers() const { return mode == LevelRtc::InGame; }
    void SkipRtc();
    /// If the script is giving the player time to read a text (SetText), continues at once.
    void SkipText();

    // ---- Its script
    void GlobalTrackMessage(RegMessage_Z& message, bool skipping) override;
    void NodeMessage(RegMessage_Z& message, bool skipping) override;
    void PushCommand(const RtcScriptCmd_Z& command) { commands.Add(command); }
    /// Runs the commands up to the next one that must be waited for, or all of them if `toTheEnd`.
    void InterpNextCommand(bool toTheEnd);
    /// Whether it plays to its full length, because it has no EndOfScript.
    bool IsRtcMax() const;
    bool HasSkipMessageFromNow() const;
    bool MayBeSkippedNow() const { return isSkippable && HasSkipMessageFromNow(); }

    /// Finds a node by its name in the level, in the cutscene or among the players' characters. `levelFirst`: prefers
    /// the level's. Null when there is none.
    Node_ZHdl RetrieveNodeRtcNode(const Name_Z& name, bool levelFirst) const;
    /// Null when there is no such slot.
    Node_ZHdl GetSlot(s32 slot) const { return u32(slot) < u32(RtcMessage::NbSlots) ? slots[slot] : Node_ZHdl(); }
    RtcScripted_G* GetScripted() const;

    // ---- Behaviours
    virtual void CheckNextCommand();
    virtual void CheckSkipRtc();
    virtual void CheckSkipText();
    virtual void CheckEndOfGoto();
    virtual void RtcParticlesEfx();
    virtual void RtcWaitPreLoad();

    static constexpr f32 UsualSmoothing = 0.75f;
    f32 AnimSmoothing = UsualSmoothing; ///< how many seconds it takes to blend in an actor's animation
    bool ShutAtEnd = true;              ///< removes the cutscene at its end; otherwise it stays loaded

private:
    enum class Phase { Idle, Preloading, Playing, Ending };

    struct Particles {
        Node_ZHdl node;
        Handle_Z<Skel_Z> skeleton;
        const BoneNode_Z* bone;
        Handle_Z<ParticlesAgent_Z> agent;
    };

    /// The level's entry for this cutscene; null when there is none.
    const LevelRtc* GetListed() const;
    void DelayedStart();
    void Bind(const Game_Z& game);
    void ChooseCamera(Game_Z& game);
    /// Another cutscene that holds the players now; null when there is none. While there is one, the end of this
    /// cutscene doesn't release the players, the speech or the console.
    const RtcScriptAgent_G* GetOtherHolder() const;
    void PauseProtagonist(bool pause);

    bool Run(RtcScriptCmd_Z command) { return STC_CommandFunction[s32(command.type)](command, *this, isSkipping); }
    /// The last command that ran, if it is of that type; otherwise null.
    const RtcScriptCmd_Z* GetCurrent(CMD_RTC_SCRIPT type) const;
    void FinishGotos();

    void StopPlaying();
    /// Ends the speech, lets the console continue, and switches the depth of field off.
    static void GiveBack();
    void ReleasePlayers(const Game_Z& game) const;
    void PushShut(const Game_Z& game) const;

    void StartParticles(const RegMessage_Z& message, void (ParticlesAgent_Z::*start)());
    /// Finds the effect that a message names on its node or bone, or creates it. Null when the libraries don't have it.
    ParticlesAgent_Z* GetParticles(const RegMessage_Z& message);
    void RemoveAllParticles();

    Phase phase = Phase::Idle;
    LevelRtc::Kind mode = LevelRtc::InGame;
    bool collectsSlowly = false; ///< unused objects are deleted over several frames after its end, not at once
    bool hadViewport = true;     ///< its Game_Z was already visible before the start; if not, the end hides it again
    bool isSkippable = true, isSkipping = false;

    DynArray_Z<RtcScriptCmd_Z, 16> commands;
    s32 currentCommand = -1; ///< the index of the last command that ran
    Node_ZHdl slots[RtcMessage::NbSlots];
    DynArray_Z<Particles, 8> particles;
};
