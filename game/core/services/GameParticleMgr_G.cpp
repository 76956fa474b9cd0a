/*
 * Keeps a list of records, each with an agent, the effect's name and the place it plays on. A
 * record with an empty place is free. GetParticlesAgent looks for a record that already plays the
 * request, then for a free one with the same name, and creates an agent only when both searches
 * fail. Requests set a record's age back to 0, Update lets it grow, and FreeParticle empties the
 * place again. New agents need a game, so SetGame must come before the first request.
 */
#include "GameParticleMgr_G.h"
#include "Bones_G.h"
#include "Game_Z.h"
#include "Random_Z.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"

GameParticleMgr_G* ScriptManager_G::GetParticleMgr() const { return ParticleMgr.Get(); }
GameParticleMgr_G* ParticleMgr() { return ScriptMgr().GetParticleMgr(); }

namespace {

constexpr Name_Z GroundEffects[] = {Name_Z("FX_RunGrass"), Name_Z("FX_Slide"), Name_Z("FX_RunEarth"),
                                    Name_Z("FX_RunEarthMouse")};
constexpr s32 NbOfEachGroundEffect = 3;
/// How long an effect may go without a new request before it returns to the pool, as a multiple of its duration.
constexpr f32 Patience = 3;

constexpr s32 RandNodes[] = {Bone::RightHand, Bone::LeftHand,   Bone::RightForearm, Bone::LeftForearm, Bone::RightArm,
                             Bone::LeftArm,   Bone::RightUpLeg, Bone::LeftUpLeg,    Bone::RightLeg,    Bone::LeftLeg,
                             Bone::RightFoot, Bone::LeftFoot,   Bone::Spine,        Bone::Spine1,      Bone::Head};

// A null node gives an empty handle. If a request has no skeleton or bone either, its place equals
// that of a free record.
Node_ZHdl HandleOf(const Node_Z* node) { return node ? Node_ZHdl(node->GetHandle()) : Node_ZHdl(); }

} // namespace

void GameParticleMgr_G::SetGame(const Game_ZHdl& owner) {
    ObjectGame_Z::SetGame(owner);
    Reset();
    // The agents made in advance are created only while there are no records: four names with
    // three each make up to 12. Later calls keep the pool and only free what was playing.
    if (!records.IsEmpty()) return;
    for (const Name_Z& name : GroundEffects)
        for (s32 i = 0; i < NbOfEachGroundEffect; ++i) AddParticlesAgent(name);
}

void GameParticleMgr_G::Reset() {
    // Gives names that had no effect another chance.
    failedNames.Empty();
    for (Record& record : records) FreeParticle(record, false);
}

void GameParticleMgr_G::Update(f32 dt) {
    for (Record& record : records) {
        ParticlesAgent_Z* agent = record.agent.Get();
        if (!agent || !record.IsInUse()) continue;
        record.age += dt;
        // With a duration of 2 seconds, the effect is freed once more than 6 seconds have passed
        // without a request.
        if (record.age > Patience * agent->GetEmitRange(0)) {
            FreeParticle(record, false);
        } else if (record.place.bone == AnyBone) {
            // The record keeps AnyBone as its bone, so a new bone is drawn in each update. The
            // skeleton is fetched from its handle every time, because it may be gone by now.
            Skel_Z* skeleton = record.place.skeleton.Get();
            agent->Follow(record.place.node.Get(), skeleton, GetRandBone(skeleton));
        }
    }
}

s32 GameParticleMgr_G::GetRandBone(const Skel_Z* skeleton) {
    const s32 bone = RandNodes[Alea(0, s32(std::size(RandNodes)) - 1)];
    // Not every skeleton has to have all of these bones. A draw that misses gives -1, which stands
    // for no bone.
    return skeleton && skeleton->GetBoneNode(bone) ? bone : -1;
}

// ---- Playing

bool GameParticleMgr_G::PlayParticle(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position, s32 bone,
                                     Skel_Z* skeleton) {
    return Play(name, node, restart, position, nullptr, bone, skeleton);
}

bool GameParticleMgr_G::PlayParticleOriented(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position,
                                             const Quat* rotation) {
    return Play(name, node, restart, position, rotation, -1, nullptr);
}

bool GameParticleMgr_G::Play(const Name_Z& name, Node_Z* node, bool restart, const Vec3f* position,
                             const Quat* rotation, s32 bone, Skel_Z* skeleton) {
    // The request leaves out the skeleton and bone, so an effect that plays on one bone of a node
    // is found again when it is asked for on another.
    const RegMessage_Z request = Request(name, node);
    // Ask this before GetParticlesAgent. That call reserves a record for the request, and
    // afterwards the effect would seem to be playing already, so a new one would never be started.
    const bool starts = restart || !IsPlayingParticlesAgent(request);
    ParticlesAgent_Z* agent = GetParticlesAgent(request).Get();
    if (!agent) return false;

    if (position && rotation)
        agent->SetPosAndRot(*position, *rotation);
    else if (position)
        agent->SetPos(*position);
    // An effect that is already playing has its new position by now and must not start over.
    if (!starts) return true;

    Wake(*agent);
    if (!position) agent->Follow(node, skeleton, bone);
    agent->Replay();
    return true;
}

// ---- The pool

ParticlesAgent_ZHdl GameParticleMgr_G::CreateResting(Game_Z& game, const Name_Z& effect) {
    const ParticlesAgent_ZHdl handle(
        game.CreateAgentForSystemObject(effect, Name_Z("ParticlesAgent_Z"), NodeFlag::Collides));
    if (ParticlesAgent_Z* agent = handle.Get()) {
        // KeptBySuspend has to be off for this one Suspend call and goes on again right after it.
        // Keep the order of these three lines.
        agent->DisableFlag(AgentFlag::KeptBySuspend);
        agent->Suspend();
        agent->EnableFlag(AgentFlag::KeptBySuspend | AgentFlag::StaysSuspended);
        agent->Follow(nullptr, nullptr, -1);
        agent->Pause();
    }
    return handle;
}

void GameParticleMgr_G::Wake(ParticlesAgent_Z& agent) {
    // StaysSuspended is off only while Restore runs. Afterwards both flags are on again, as
    // CreateResting left them.
    agent.DisableFlag(AgentFlag::StaysSuspended);
    agent.Restore();
    agent.EnableFlag(AgentFlag::KeptBySuspend | AgentFlag::StaysSuspended);
}

RegMessage_Z GameParticleMgr_G::Request(const Name_Z& name, const Node_Z* node, const Skel_Z* skeleton, s32 bone) {
    RegMessage_Z request;
    request.id = 0;
    request.name = name;
    request.node = HandleOf(node);
    // A bone number means nothing without a skeleton, so the request then names only the node.
    if (skeleton && bone != -1) {
        request.skeleton = Handle_Z<Skel_Z>(skeleton->GetHandle());
        request.bone = skeleton->GetBoneNode(bone);
    }
    return request;
}

// A record whose agent no longer exists never matches. Its request goes on to a free record or a
// new agent.
GameParticleMgr_G::Record* GameParticleMgr_G::Find(const Name_Z& name, const Place& place, s32 message) {
    for (Record& record : records)
        if (record.name == name && record.place == place && record.message == message && record.agent.IsValid())
            return &record;
    return nullptr;
}

bool GameParticleMgr_G::IsPlayingParticlesAgent(const RegMessage_Z& request) {
    Record* record = Find(request.name, PlaceOf(request), request.id);
    if (record) record->age = 0;
    return record != nullptr;
}

ParticlesAgent_ZHdl GameParticleMgr_G::GetParticlesAgent(const RegMessage_Z& request) {
    Record* record = Find(request.name, PlaceOf(request), request.id);
    // A free record has an empty place and message 0, which is how FreeParticle leaves it. If
    // three nodes hold the three agents of FX_Slide, a fourth node finds none here and gets a new
    // agent.
    if (!record) record = Find(request.name, {}, 0);
    if (!record) record = AddParticlesAgent(request.name);
    if (!record) return {};
    // Setting the place is what takes the record out of the pool.
    record->place = PlaceOf(request);
    record->message = request.id;
    record->age = 0;
    return record->agent;
}

GameParticleMgr_G::Record* GameParticleMgr_G::AddParticlesAgent(const Name_Z& name) {
    Game_Z* played = GetGame().Get();
    // Without a game nothing can be created, but that says nothing about the effect, so the name
    // isn't noted as failed.
    if (!played || failedNames.Contains(name) >= 0) return nullptr;
    const ParticlesAgent_ZHdl handle = CreateResting(*played, name);
    if (!handle.IsValid() || records.Add({handle, name}) < 0) {
        // Noting the name keeps a missing effect from being looked up again with each request.
        failedNames.Add(name);
        return nullptr;
    }
    return &records.Last();
}

// ---- Giving back

void GameParticleMgr_G::KillParticleOnNode(const Node_Z* node) { FreeOnNode(HandleOf(node), true); }

void GameParticleMgr_G::FreeMatching(const RegMessage_Z& request, bool kill) {
    // For an effect that PlayParticle plays on a bone, the record names only the node. The effect's agent knows the
    // bone.
    const auto isOnThatBone = [&](const Record& record) {
        const ParticlesAgent_Z* agent = record.agent.Get();
        // If PlayParticle started the effect on the right hand, its record holds just the node,
        // while a request to stop it there also holds skeleton and bone. The two places differ, so
        // the agent's own bone decides. Records that name a bone themselves are left to the plain
        // comparison.
        return request.bone && agent && record.place == Place{request.node} && agent->GetFollowedBone() == request.bone;
    };
    for (Record& record : records)
        if (record.name == request.name && (record.place == PlaceOf(request) || isOnThatBone(record)))
            FreeParticle(record, kill);
}

void GameParticleMgr_G::FreeOnNode(const Node_ZHdl& node, bool kill) {
    for (Record& record : records)
        if (record.place.node == node) FreeParticle(record, kill);
}

void GameParticleMgr_G::FreeParticle(Record& record, bool kill) {
    ParticlesAgent_Z* agent = record.agent.Get();
    if (!agent) return;
    // From here on, GetParticlesAgent can give the record to another request. The age can stay as
    // it is, because that call sets it to 0.
    record.place = {};
    record.message = 0;
    agent->Follow(nullptr, nullptr, -1);
    if (kill) agent->Reset();
    // Pause the agent, even if it has just been reset: a reset leaves it playing, and some code starts an agent only if
    // it is paused.
    agent->Pause();
}
