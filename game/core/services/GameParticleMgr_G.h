/// Plays the libraries' particle effects by name, on nodes or at positions. The agents for them come from a pool that
/// only grows. An effect goes back to the pool when nothing has asked for it for three times its duration.
#pragma once

#include "Message_Z.h"
#include "ObjectGame_Z.h"
#include "ParticlesAgent_Z.h"

class GameParticleMgr_G : public ObjectGame_Z {
public:
    /// Also creates in advance the agents for the dust behind moving characters.
    void SetGame(const Game_ZHdl& owner) override;
    void Reset() override;
    void Update(f32 dt) override;

    // ---- By name and node: a node has each effect once. False when the libraries have no such effect.
    /// Plays an effect at `position`. Without one, the effect follows the bone, or else the node. If it is already
    /// playing, it is only moved, unless `restart` is true.
    bool PlayParticle(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position = nullptr, s32 bone = -1,
                      Skel_Z* skeleton = nullptr);
    /// The rotation only has an effect together with a position.
    bool PlayParticleOriented(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position,
                              const Quat* rotation);
    // If a bone is given, these only end an effect that follows it.
    /// Ends an effect. Its particles stay until their time is over.
    void StopParticle(const Name_Z& name, const Node_Z* node, const Skel_Z* skeleton = nullptr, s32 bone = -1) {
        FreeParticlesAgent(Request(name, node, skeleton, bone));
    }
    /// Ends an effect and removes its particles at once.
    void KillParticle(const Name_Z& name, const Node_Z* node, const Skel_Z* skeleton = nullptr, s32 bone = -1) {
        KillParticlesAgent(Request(name, node, skeleton, bone));
    }
    void KillParticleOnNode(const Node_Z* node);

    // ---- By request, for code that controls the agent itself. Name, node, skeleton, bone and message id tell effects
    // apart.
    static RegMessage_Z Request(const Name_Z& name, const Node_Z* node, const Skel_Z* skeleton = nullptr,
                                s32 bone = -1);
    /// In place of a request's bone: the effect jumps to a random bone in every frame.
    static inline BoneNode_Z* const AnyBone = reinterpret_cast<BoneNode_Z*>(-1);
    /// The agent that plays the request. If none does, reserves a paused agent for it, which the caller must start.
    /// Null when there is no such effect.
    ParticlesAgent_ZHdl GetParticlesAgent(const RegMessage_Z& request);
    /// Whether an agent plays the request. The call also keeps the effect from going back to the pool.
    bool IsPlayingParticlesAgent(const RegMessage_Z& request);
    // These ignore the message id.
    void FreeParticlesAgent(const RegMessage_Z& request) { FreeMatching(request, false); }
    void KillParticlesAgent(const RegMessage_Z& request) { FreeMatching(request, true); }
    /// Ends all effects on the request's node.
    void FreeParticlesFrom(const RegMessage_Z& request) { FreeOnNode(request.node, false); }

    s32 GetNbAgents() const { return records.GetSize(); }

    // ---- For code that keeps its own effects
    /// Creates one of the libraries' effects, but doesn't play it yet: for that, call Wake and then Replay. Null when
    /// there is no such effect.
    static ParticlesAgent_ZHdl CreateResting(Game_Z& game, const Name_Z& effect);
    /// Makes such an effect ready to be played. Afterwards the game doesn't suspend it, not even when it is far away.
    static void Wake(ParticlesAgent_Z& agent);

private:
    /// What an effect plays on.
    struct Place {
        Node_ZHdl node;
        Handle_Z<Skel_Z> skeleton;
        BoneNode_Z* bone = nullptr; ///< only compared, because it may be AnyBone
        bool operator==(const Place&) const = default;
    };
    struct Record {
        ParticlesAgent_ZHdl agent;
        Name_Z name;
        Place place = {};
        s32 message = 0;
        f32 age = 0; ///< seconds since it was last asked for

        bool IsInUse() const { return place != Place(); }
    };

    static Place PlaceOf(const RegMessage_Z& request) { return {request.node, request.skeleton, request.bone}; }
    Record* Find(const Name_Z& name, const Place& place, s32 message);
    Record* AddParticlesAgent(const Name_Z& name);
    bool Play(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position, const Quat* rotation, s32 bone,
              Skel_Z* skeleton);
    void FreeMatching(const RegMessage_Z& request, bool kill);
    void FreeOnNode(const Node_ZHdl& node, bool kill);
    static void FreeParticle(Record& record, bool kill);
    static s32 GetRandBone(const Skel_Z* skeleton);

    DynArray_Z<Record, 8> records;
    DynArray_Z<Name_Z> failedNames; ///< names without an effect; not looked for again until Reset
};

/// The manager of the current level; null when there is no level.
GameParticleMgr_G* ParticleMgr();
