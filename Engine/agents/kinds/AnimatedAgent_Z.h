/// Agents that play animations, or get messages from them.
#pragma once

#include "Agent_Z.h"
#include "SequenceAnim_Z.h"

struct RegMessage_Z;

/// An agent that gets messages from animations.
class AnimatedMsgAgent_Z : public Agent_Z {
    AGENT_Z(AnimatedMsgAgent_Z, Agent_Z);

public:
    /// The details of the message that `Message` has found. The message must come from an animation.
    const RegMessage_Z& GetMessage() const;
    /// True when the animation was cut short before the message: it then sends all its remaining messages at once.
    bool WasSentEarly() const;
};

/// An agent that plays animations, by their number in the table of the node's object. It starts with StandAnim. Without
/// a skeleton, or without such an animation, nothing plays.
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
    /// Starts the animation without blending.
    void SetAnimNoSmooth(s32 number);
    /// Starts the animation. The agent gets the message when the animation ends or loops. This function and those up to
    /// ClearAllAnims need AgentFlag::Sequences.
    void SetAnimAndMsg(s32 number, s32 message);
    void SetAnimHdlAndMsg(const Animation_ZHdl& animation, s32 message, s32 layer, f32 param);
    /// Adds an animation after all others in the queue.
    void AddAnim(s32 number);
    void AddAnimAndMsg(s32 number, s32 message, s32 layer, f32 param);
    /// Plays an animation after the current one, and drops the rest of the queue.
    void SetNextAnim(s32 number, s32 layer);
    void SetSeq(const SeqAnim_Z& animation, s32 layer);
    void AddSeq(const SeqAnim_Z& animation, s32 layer);
    void SetNextSeq(const SeqAnim_Z& animation, s32 layer);
    /// Drops the queue. `stop`: also stops the current animation.
    void ClearAnim(s32 layer, bool stop);
    void ClearAllAnims(bool stop) { ClearAnim(SequenceAnim_Z::AllLayers, stop); }
    /// Changes the colour of the skeleton's material with that id, if there is one.
    void SetMaterialDefColor(const Vec3f& color, s32 material);

    bool GetCollisionMessageAction(s32& id) override;
    void SetCollisionMessageAction(s32 id) override { collisionAction = id; }

    const PlayAnim_ZHdl& GetPlayer() const { return player; }

private:
    void Play(s32 number, s32 layer, bool blend);

    SequenceAnim_ZHdl sequence;
    PlayAnim_ZHdl player;
    s32 animationTable = -1;
    s32 collisionAction = 0; ///< the message that GetCollisionMessageAction answers, or 0; this game sets none
};

/// An animated agent without a queue of animations.
class LodDynAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(LodDynAgent_Z, AnimatedAgent_Z);

public:
    LodDynAgent_Z() {
        EnableFlag(AgentFlag::IsLodDynAgent);
        DisableFlag(AgentFlag::Sequences);
    }
};
