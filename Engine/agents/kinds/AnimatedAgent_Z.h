/// Agents whose node is moved by animations.
#pragma once

#include "Agent_Z.h"
#include "SequenceAnim_Z.h"

struct RegMessage_Z;

/// Hears the messages that stand on animations.
class AnimatedMsgAgent_Z : public Agent_Z {
    AGENT_Z(AnimatedMsgAgent_Z, Agent_Z);

public:
    /// What the message that `Message` found has to say; empty when it came from no animation.
    const RegMessage_Z& GetMessage() const;
    /// The animation was cut short and never got to that message.
    bool WasNeverReached() const;
};

/// Plays animations by their number in the table of its object; StandAnim plays from the start.
/// Without a skeleton, or without that animation, nothing happens.
class AnimatedAgent_Z : public AnimatedMsgAgent_Z {
    AGENT_Z(AnimatedAgent_Z, AnimatedMsgAgent_Z);

public:
    static constexpr s32 StandAnim = 0;

    AnimatedAgent_Z() {
        EnableFlag(AgentFlag::Animated | AgentFlag::Sequences | AgentFlag::IsAnimatedAgent | AgentFlag::Sounds);
    }
    void Init() override;
    void UseNode(const Node_ZHdl& newNode) override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    void Suspend() override;
    void Restore() override;
    bool MarkHandles() override;

    Animation_ZHdl GetAnimation(s32 number) const;
    void SetAnim(s32 number, s32 layer);
    /// Jumps into the first pose.
    void SetAnimNoSmooth(s32 number);
    /// The agent gets the message when the animation ends or loops. Like all that follows, only with sequences.
    void SetAnimAndMsg(s32 number, s32 message);
    void SetAnimHdlAndMsg(const Animation_ZHdl& animation, s32 message, s32 layer, f32 param);
    /// Plays after all that is queued.
    void AddAnim(s32 number);
    void AddAnimAndMsg(s32 number, s32 message, s32 layer, f32 param);
    /// Plays after the running one, in the place of what is queued.
    void SetNextAnim(s32 number, s32 layer);
    void SetSeq(const SeqAnim_Z& animation, s32 layer);
    void AddSeq(const SeqAnim_Z& animation, s32 layer);
    void SetNextSeq(const SeqAnim_Z& animation, s32 layer);
    /// `stop`: also what plays.
    void ClearAnim(s32 layer, bool stop);
    void ClearAllAnims(bool stop) { ClearAnim(SequenceAnim_Z::AllLayers, stop); }
    /// For the skeleton's material with that id, if it has one.
    void SetMaterialDefColor(const Vec3f& color, s32 material);

    bool GetCollisionMessageAction(s32& id) override;
    void SetCollisionMessageAction(s32 id) override { collisionAction = id; }

    const PlayAnim_ZHdl& GetPlayer() const { return player; }

private:
    void Play(s32 number, s32 layer, bool blend);

    SequenceAnim_ZHdl sequence;
    PlayAnim_ZHdl player;
    s32 animationClass = -1;
    s32 collisionAction = 0; ///< a message, 0 for none; this game has none
};

/// Stands for an object with levels of detail that is animated from outside.
class LodDynAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(LodDynAgent_Z, AnimatedAgent_Z);

public:
    LodDynAgent_Z() {
        EnableFlag(AgentFlag::IsLodDynAgent);
        DisableFlag(AgentFlag::Sequences);
    }
};
