/// A cutscene of the game's own: the messages of its tracks are a script that steers creatures, cameras and texts.
///
/// - Messages become commands of a list, which runs in order; some commands hold it until msg_rtc_continue comes. So a
///   script stands at time 0 and takes as long as it takes. Later on, some messages act at their moment instead.
/// - It ends with the script's last word, with a skip, or at its length, whatever the list still waits for. What
///   is left of the list is run then, so that it always leaves the same scene behind.
/// - One without that last word is a film ("max"): the first player and his camera rest while it runs.
/// - Its level says whether it holds the players (LevelRtc). One that does also holds the console's lines and scripts.
///
/// Sources
///   RtcScriptAgent_G.cpp         start, the list, skipping, end
///   RtcScriptAgent_Messages.cpp  what each message means
///   RtcScriptCmd_Z.cpp           what each command does
///   RtcScripted_G.cpp            its player: arrivals, the skip button, lips
#pragma once

#include "LevelData_G.h"
#include "RtcAgent_Z.h"
#include "RtcMessage_G.h"
#include "RtcScriptCmd_Z.h"

class ParticlesAgent_Z;
class RtcScripted_G;

/// What the agent hears, besides msg_rtc_continue and msg_rtc_goto_ended.
enum : s32 { msg_rtc_skip = 113, msg_rtc_skip_text = 114, msg_rtc_preloaded = 205 };

class RtcScriptAgent_G : public RtcAgent_Z {
    AGENT_Z(RtcScriptAgent_G, RtcAgent_Z, {&RtcScriptAgent_G::CheckNextCommand, cat_running_rtc},
            {&RtcScriptAgent_G::CheckSkipRtc, cat_running_rtc}, {&RtcScriptAgent_G::CheckSkipText, cat_running_rtc},
            {&RtcScriptAgent_G::CheckEndOfGoto, OnDemand}, {&RtcScriptAgent_G::RtcParticlesEfx, cat_running_rtc},
            &RtcScriptAgent_G::RtcWaitPreLoad);

public:
    /// From the start of any, and from when its first spoken lines are there.
    static inline constinit bool IsPlayingRtc = false, IsRtcReallyStarted = false;
    /// The first that plays; null when none does.
    static RtcScriptAgent_G* GetPlaying();
    static bool IsPlayingAMaxRtc();
    static bool IsPlayingANonInteractiveRtc();
    /// The node on which the next cutscene stands; empty for none.
    static inline constinit String_Z<32> dummyRtcStart;

    // ---- Its life
    RtcScriptAgent_G() { DisableFlag(AgentFlag::Cutscene | AgentFlag::SuspendsGame); }
    ~RtcScriptAgent_G() override;
    void Init() override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    void Shut() override;

    void Start(s32 onViewport) override;
    /// Scripts go on, and missions and the level hear of it. Nothing happens unless it has started.
    void End() override;
    /// Its level goes: it gives back picture and console, and tells nobody.
    void Abandon();
    bool IsUnderWay() const override { return phase == Phase::Preloading || phase == Phase::Playing; }
    void SkipRtc();
    /// Ends the wait of a timed text.
    void SkipText();

    // ---- Its script
    void GlobalTrackMessage(RegMessage_Z& message, bool skipping) override;
    void NodeMessage(RegMessage_Z& message, bool skipping) override;
    void PushCommand(const RtcScriptCmd_Z& command) { commands.Add(command); }
    /// Up to the next command that has to be waited for, or `toTheEnd` of the list.
    void InterpNextCommand(bool toTheEnd);
    /// Whether it runs to its full length.
    bool IsRtcMax() const;
    bool HasSkipMessageFromNow() const;
    bool MayBeSkippedNow() const { return isSkippable && HasSkipMessageFromNow(); }

    /// Among the level's nodes, its own and the players' characters; null when there is none.
    Node_ZHdl RetrieveNodeRtcNode(const Name_Z& name, bool levelFirst) const;
    /// Null for a number that is no slot's.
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
    f32 AnimSmoothing = UsualSmoothing; ///< seconds in which an actor's animation blends in
    bool ShutAtEnd = true;              ///< else it stays loaded

private:
    enum class Phase { Idle, Preloading, Playing, Ending };

    struct Particles {
        Node_ZHdl node;
        Handle_Z<Skel_Z> skeleton;
        const BoneNode_Z* bone;
        Handle_Z<ParticlesAgent_Z> agent;
    };

    /// What its level says about it; null when that doesn't list it.
    const LevelRtc* GetListed() const;
    void DelayedStart();
    void Bind(const Game_Z& game);
    void ChooseCamera(Game_Z& game);
    bool HoldsPlayers() const { return mode == LevelRtc::InGame; }
    void PauseProtagonist(bool pause);

    bool Run(RtcScriptCmd_Z command) { return STC_CommandFunction[s32(command.type)](command, *this, isSkipping); }
    /// Null unless the last command that ran is of that type.
    const RtcScriptCmd_Z* GetCurrent(CMD_RTC_SCRIPT type) const;
    void FinishGotos();

    void StopPlaying();
    void ReleasePlayers(const Game_Z& game) const;
    void PushShut(const Game_Z& game) const;

    void StartParticles(const RegMessage_Z& message, void (ParticlesAgent_Z::*start)());
    /// The first message about an effect on a node or bone creates it. Null when the libraries have none.
    ParticlesAgent_Z* GetParticles(const RegMessage_Z& message);
    void RemoveAllParticles();

    Phase phase = Phase::Idle;
    LevelRtc::Kind mode = LevelRtc::InGame;
    bool collectsSlowly = false; ///< what it leaves behind is collected bit by bit
    bool hadViewport = true;     ///< else its game is shown only while it plays
    bool isSkippable = true, isSkipping = false;

    DynArray_Z<RtcScriptCmd_Z, 16> commands;
    s32 currentCommand = -1; ///< the last that ran
    Node_ZHdl slots[RtcMessage::NbSlots];
    DynArray_Z<Particles, 8> particles;
};
