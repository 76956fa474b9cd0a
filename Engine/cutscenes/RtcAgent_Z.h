/// Plays a cutscene in its game, on one viewport. Meanwhile the viewport's camera rests; with AgentFlag::SuspendsGame
/// the whole game, with AgentFlag::KeepsCamera nothing.
/// A subclass gives meaning to further messages. For a player of another class it clears AgentFlag::Cutscene and calls
/// SetPlayer.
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

    /// From the beginning; the first start binds the nodes.
    virtual void Start(s32 onViewport);
    /// What is left is skipped; the game goes on and hears msg_rtc_ended.
    virtual void End();
    /// Ends, if need be, and lets go of the nodes.
    virtual void Shut();
    /// The behaviour: somebody else says that it is over.
    virtual void RtcEnd();
    bool IsPlaying() const;
    /// From its start to its end, also while it is suspended.
    virtual bool IsUnderWay() const { return IsPlaying() || IsBehaviorActive(&RtcAgent_Z::RtcEnd); }

    // The messages that the player doesn't know. `ending`: they are being skipped.
    virtual void GlobalTrackMessage(RegMessage_Z& message, bool ending) {}
    virtual void NodeMessage(RegMessage_Z& message, bool ending) {}

    const RtcPlayer_ZHdl& GetPlayer() const { return player; }
    f32 GetCurTime() const;
    void SetSpeed(f32 factor);
    // By their place in the cutscene's lists; null for what isn't there.
    using Agent_Z::GetNode;
    s32 GetNbNode() const;
    Node_ZHdl GetNode(s32 index) const;
    Handle_Z<Animation_Z> GetAnimation(s32 index) const;
    /// To all but the cutscenes.
    void SendMessageToGame(s32 id, f32 param);

    /// With its finest level of detail, however far from the cutscene's cameras it stands. Null is nothing.
    static void ShowFinest(const Node_Z* node, bool on);

protected:
    void SetPlayer(const RtcPlayer_ZHdl& own) { player = own; }

    s32 viewport = -1;

private:
    Rtc_ZHdl cutscene;
    RtcPlayer_ZHdl player;
};
using RtcAgent_ZHdl = Handle_Z<RtcAgent_Z>;
