/// Plays the effects of the libraries by name, on nodes or at places, out of a pool of agents that only grows.
/// An effect that nobody asks for goes back to the pool after three times its duration.
#pragma once

#include "Message_Z.h"
#include "ObjectGame_Z.h"
#include "ParticlesAgent_Z.h"

class GameParticleMgr_G : public ObjectGame_Z {
public:
    /// The dust of who moves is made ahead of its first use.
    void SetGame(const Game_ZHdl& owner) override;
    void Reset() override;
    void Update(f32 dt) override;

    // ---- By name and node: a node has each effect once. False when the libraries have no such effect.
    /// At `position`; without one it follows the bone, and without that the node. Unless `restart`, one that is playing
    /// is only moved.
    bool PlayParticle(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position = nullptr, s32 bone = -1,
                      Skel_Z* skeleton = nullptr);
    /// The rotation counts only with a position.
    bool PlayParticleOriented(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position,
                              const Quat* rotation);
    // With a bone, only if it follows that one.
    /// What is in the air lives on.
    void StopParticle(const Name_Z& name, const Node_Z* node, const Skel_Z* skeleton = nullptr, s32 bone = -1) {
        FreeParticlesAgent(Request(name, node, skeleton, bone));
    }
    /// It vanishes at once.
    void KillParticle(const Name_Z& name, const Node_Z* node, const Skel_Z* skeleton = nullptr, s32 bone = -1) {
        KillParticlesAgent(Request(name, node, skeleton, bone));
    }
    void KillParticleOnNode(const Node_Z* node);

    // ---- By request, for who drives the agent himself: name, node, skeleton, bone and message id tell effects apart.
    static RegMessage_Z Request(const Name_Z& name, const Node_Z* node, const Skel_Z* skeleton = nullptr,
                                s32 bone = -1);
    /// As the bone of a request: the effect jumps about the body, to another bone in every frame.
    static inline BoneNode_Z* const AnyBone = reinterpret_cast<BoneNode_Z*>(-1);
    /// The one that it has, else a paused one; null when there is no such effect.
    ParticlesAgent_ZHdl GetParticlesAgent(const RegMessage_Z& request);
    /// Asking keeps it from going back to the pool.
    bool IsPlayingParticlesAgent(const RegMessage_Z& request);
    // Whatever their message id.
    void FreeParticlesAgent(const RegMessage_Z& request) { FreeMatching(request, false); }
    void KillParticlesAgent(const RegMessage_Z& request) { FreeMatching(request, true); }
    /// All of the request's node.
    void FreeParticlesFrom(const RegMessage_Z& request) { FreeOnNode(request.node, false); }

    s32 GetNbAgents() const { return records.GetSize(); }

    // ---- For who keeps effects of his own
    /// A paused copy of a library's effect, which the game neither holds still nor wakes; null when there is none.
    static ParticlesAgent_ZHdl CreateResting(Game_Z& game, const Name_Z& effect);
    /// Before it is replayed.
    static void Wake(ParticlesAgent_Z& agent);

private:
    /// Whose an effect is.
    struct Place {
        Node_ZHdl node;
        Handle_Z<Skel_Z> skeleton;
        BoneNode_Z* bone = nullptr; ///< only compared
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
    DynArray_Z<Name_Z> failedNames; ///< not looked for again
};

/// The played level's; null without one.
GameParticleMgr_G* ParticleMgr();
