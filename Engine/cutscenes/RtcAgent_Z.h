/// Plays a cutscene in its game, on one viewport. Two flags decide what is suspended meanwhile:
/// - Without either flag, the viewport's camera.
/// - With AgentFlag::SuspendsGame, the whole game.
/// - With only AgentFlag::KeepsCamera, nothing: the cutscene is seen through the game's camera.
///
/// A subclass can suspend other things, and handle further messages. To use a subclass of RtcPlayer_Z, it clears
/// AgentFlag::Cutscene in its constructor, so that Init creates no RtcPlayer_Z, and calls SetPlayer.
#pragma once

#include "AnimatedAgent_Z.h"

class Animation_Z;
class RtcPlayer_Z;
class Rtc_Z;
using Rtc_ZHdl = Handle_Z<Rtc_Z>;
using RtcPlayer_ZHdl = Handle_Z<RtcPlayer_Z>;

class RtcAgent_Z : public AnimatedMsgAgent_Z {
    AGENT_Z(RtcAgent_Z, AnimatedMsgAgent_Z, {&RtcAgent_Z::RtcEnd, cat_running_rtc});

public:
    RtcAgent_Z() { EnableFlag(AgentFlag::Cutscene); }
    void Init() override;
    bool MarkHandles() override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// Ends a cutscene that is playing.
    void Reset() override;
    void Suspend() override;
    void Restore() override;

    void SetRtc(const Rtc_ZHdl& shown) { cutscene = shown; }
    const Rtc_ZHdl& GetRtc() const { return cutscene; }
    Name_Z GetRtcName() const;

    /// Plays the cutscene from the beginning. The first start also binds the nodes.
    virtual void Start(s32 onViewport);
    /// Skips the rest of the cutscene. The game continues and gets msg_rtc_ended.
    virtual void End();
    /// Ends the cutscene if it is playing, and releases its nodes.
    virtual void Shut();
    /// The agent's behaviour while a cutscene plays: ends the cutscene early if the agent gets msg_rtc_ended.
    virtual void RtcEnd();
    bool IsPlaying() const;
    /// Whether the cutscene has started and not yet ended. Also true while it is suspended.
    virtual bool IsUnderWay() const { return IsPlaying() || IsBehaviorActive(&RtcAgent_Z::RtcEnd); }

    // Called for messages that the RtcPlayer_Z doesn't handle. `ending`: the rest of the cutscene is being skipped.
    virtual void GlobalTrackMessage(RegMessage_Z& message, bool ending) {}
    virtual void NodeMessage(RegMessage_Z& message, bool ending) {}

    const RtcPlayer_ZHdl& GetPlayer() const { return player; }
    f32 GetCurTime() const;
    void SetSpeed(f32 factor);
    // GetNode and GetAnimation take an index in the cutscene's lists. They answer null when nothing is there.
    using Agent_Z::GetNode;
    s32 GetNbNode() const;
    Node_ZHdl GetNode(s32 index) const;
    Handle_Z<Animation_Z> GetAnimation(s32 index) const;
    /// Sends a message to all agents of the game except cutscenes.
    void SendMessageToGame(s32 id, f32 param);

    /// `on`: draws the node with its finest level of detail, however far it is from the camera. Null is ignored.
    static void ShowFinest(const Node_Z* node, bool on);

protected:
    void SetPlayer(const RtcPlayer_ZHdl& own) { player = own; }

    s32 viewport = -1;

private:
    Rtc_ZHdl cutscene;
    RtcPlayer_ZHdl player;
};
using RtcAgent_ZHdl = Handle_Z<RtcAgent_Z>;
