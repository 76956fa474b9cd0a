/// The agent of a node that shows a particle effect. It owns the object that plays the effect, and can make the node
/// follow another node or a bone.
/// After a reset, the effect doesn't run until the agent is restored. Usually, the game restores it when a camera sees
/// the effect.
#pragma once

#include "Agent_Z.h"
#include "PlayParticles_Z.h"

class Skel_Z;

class ParticlesAgent_Z : public Agent_Z {
    AGENT_Z(ParticlesAgent_Z, Agent_Z);

public:
    ParticlesAgent_Z() { EnableFlag(AgentFlag::Particles); }
    void Init() override;
    bool MarkHandles() override;
    void UseNode(const Node_ZHdl& newNode) override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;
    void Suspend() override;
    void Restore() override;

    // ---- Playing
    /// Stops emitting new particles. Existing particles live on.
    void Pause();
    bool IsPaused() const;
    void Resume();
    void Replay();
    /// The duration of an emitter, in seconds.
    f32 GetEmitRange(s32 emitter) const;
    /// The name of the effect that its node shows.
    Name_Z GetParticlesName() const;
    void SetPlayParticles(const PlayParticles_ZHdl& newPlayer) { player = newPlayer; }

    // ---- Placing its node
    /// Makes the agent's node follow a bone of `target`, or `target` itself if the skeleton doesn't have that bone.
    /// Without a target the node stays where it is.
    void Follow(Node_Z* target, Skel_Z* skeleton, s32 bone);
    /// The bone of the target that it follows or last followed; null when there is none.
    BoneNode_Z* GetFollowedBone() const;
    virtual void DoFollow();
    void SetPos(const Vec3f& position);
    void SetPosAndRot(const Vec3f& position, const Quat& rotation);
    void SetPosAndRot(Node_Z* target, BoneNode_Z* bone);

private:
    void Play(void (PlayParticles_Z::*start)());

    PlayParticles_ZHdl player;
    Node_ZHdl followedNode;
    Handle_Z<Skel_Z> followedSkeleton;
    s32 followedBone = -1;
};
using ParticlesAgent_ZHdl = Handle_Z<ParticlesAgent_Z>;
