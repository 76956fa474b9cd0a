// Which agent a node gets, and how agents join and leave their game.
#include "ABC_ScriptManager.h"
#include "AnimationManager_Z.h"
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "CollisionVol_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "LodAgent_Z.h"
#include "Lod_Z.h"
#include "Log_Z.h"
#include "RtcAgent_Z.h"
#include "SystemDatas_Z.h"

void Game_Z::InitAgent(Node_Z* top) {
    if (!top) return;
    // If this call comes from within another call of InitAgent, that one registers the agents.
    const bool joinsHere = !joining;
    // Agents from this index on are the ones that this call adds. Creation and registration are
    // separate passes, so when the first agent registers, the whole tree already has its agents.
    const s32 firstNew = nodeAgents.GetSize();
    joining = true;
    for (Node_Z* node = top; node; node = node->GetFollowing(top)) CreateAgentForNode(node);
    if (!joinsHere) return;
    // Registering an agent may create others, which are added at the end.
    for (s32 i = firstNew; i < nodeAgents.GetSize(); ++i)
        if (Agent_Z* agent = nodeAgents[i].Get()) agent->RegisterWithGame(Game_ZHdl(GetHandle()));
    // Cleared only after the loop. While it is set, CreateAgentForSystemObject leaves registration
    // to the loop above, which reads the list's size anew at each step and so reaches agents added
    // meanwhile.
    joining = false;
}

void Game_Z::ReleaseAgent(Node_Z* top) {
    if (!top) return;
    // A node without an agent does no harm here: UnRegisterFromGame returns at once for a null
    // handle.
    for (Node_Z* node = top; node; node = node->GetFollowing(top)) UnRegisterFromGame(node->GetAgent());
}

/// Creates the agent of an object with levels of detail. Its class has the object's name, or is one that fits what the
/// object does. Null when the object needs no agent.
static Agent_ZHdl NewLodAgent(const Node_Z& node, const Object_Z& object) {
    const auto newAgent = [](const Name_Z& cls) { return gData.ScriptMgr->NewAgentOf<Agent_Z>(cls); };
    if (object.HasFlag(ObjectFlag::AnimationTable) && Lod_Z::Of(&node)->GetNbLevels() > 0)
        if (const Agent_ZHdl own = newAgent(object.GetName()); own.IsValid()) return own;
    // From here on only actors get an agent. An object with an animation table but no class of its
    // own name also comes this far.
    if (!object.HasFlag(ObjectFlag::IsActor)) return {};
    if (node.HasFlag(NodeFlag::MovedByAnimation)) return newAgent(Name_Z("LodAgent_Z"));
    s32 table;
    const Name_Z record = gData.ClassMgr->GetHandleName(object.GetHandle());
    const bool isAnimated = gData.AnimMgr->GetClassID(object.GetName(), record, table, false);
    return newAgent(isAnimated ? Name_Z("AnimatedAgent_Z") : object.GetName());
}

// Tries the class with the object's own name first, then the general class for its type.
// ROTSHAPE_Z has no general class, so `other` stays null for it.
static Agent_ZHdl NewAgentFor(const Node_Z& node, const Object_Z& object) {
    Name_Z own = object.GetName(), other;
    switch (object.GetGeometryType()) {
    case LOD_Z: return NewLodAgent(node, object);
    case ROTSHAPE_Z: break;
    case PARTICLES_Z: other = Name_Z("ParticlesAgent_Z"); break;
    case COLLISIONVOL_Z:
        other = Name_Z("VolumeAgent_Z");
        // When the volume's name isn't an agent class, the general class takes its place at once,
        // so that name is never looked up as a class.
        if (!static_cast<const CollisionVol_Z&>(object).HasAgentClass(own)) own = other;
        break;
    default: return {};
    }
    const Agent_ZHdl agent = gData.ScriptMgr->NewAgentOf<Agent_Z>(own);
    return agent.IsValid() ? agent : gData.ScriptMgr->NewAgentOf<Agent_Z>(other);
}

// Creates the agent and lists it, but doesn't register it with the game; the caller must do that.
// A node that already has an agent is refused, so going over the same tree twice adds nothing.
bool Game_Z::CreateAgentForNode(Node_Z* node, const Name_Z& agentClass) {
    const Object_Z* object = node ? node->GetObject() : nullptr;
    if (!object || node->HasFlag(NodeFlag::Detached) || node->GetAgent().IsValid()) return false;
    const GeometryType_Z type = object->GetGeometryType();
    if (type != ROTSHAPE_Z && type != LOD_Z && type != COLLISIONVOL_Z && type != PARTICLES_Z) return false;
    if (const CollisionVol_Z* volume = CollisionVol_Z::Of(node); volume && volume->HasBrokenLink())
        LogLine("Volume %s: one of its links leads to nothing", node->GetDebugName());

    const Agent_ZHdl handle =
        agentClass.IsNull() ? NewAgentFor(*node, *object) : gData.ScriptMgr->NewAgentOf<Agent_Z>(agentClass);
    Agent_Z* agent = handle.Get();
    if (!agent) return false;
    agent->UseNode(Node_ZHdl(node->GetHandle()));
    nodeAgents.Add(handle);
    return true;
}

// Clones a system object into the level and gives the clone an agent. The clone hangs below the
// given parent, else below the game's sub-root, else below the world's root. The result is null
// when the object, the world or the agent can't be had.
Agent_ZHdl Game_Z::CreateAgentForSystemObject(const Name_Z& object, const Name_Z& agentClass, u32 setFlags,
                                              const Node_ZHdl& parent) {
    Node_Z* original = gData.SystemDatas->GetObjectByName(object).Get();
    const World_Z* level = world.Get();
    if (!original || !level) return {};
    Node_Z* above = parent.Get();
    if (!above) above = subRoot.Get();
    if (!above) above = level->GetRoot().Get();
    const Node_ZHdl handle = original->CloneTree();
    Node_Z* node = handle.Get();
    if (!above || !node) return {};

    above->AddSon(handle, false);
    node->SetLight(above->GetLight());
    node->SetHFog(above->GetHFog());
    node->EnableFlag(setFlags);
    node->Changed();
    node->Update();

    const bool created = CreateAgentForNode(node, agentClass);
    const Agent_ZHdl agent = node->GetAgent();
    if (!created) {
        // Without an agent nothing would refer to the clone later, so it is taken out of the level
        // again.
        node->Remove(true, false);
        return {};
    }
    // During InitAgent the agent is already in `nodeAgents`, and the loop there registers it.
    // Registering it here too would do it twice.
    if (!joining) agent.Get()->RegisterWithGame(Game_ZHdl(GetHandle()));
    return agent;
}

void Game_Z::DeleteAgentOfSystemObject(const Agent_ZHdl& handle) {
    const Agent_Z* agent = handle.Get();
    if (!agent) return;
    if (Node_Z* node = agent->GetNode().Get()) node->Remove(true, false);
    UnRegisterFromGame(handle);
}

void Game_Z::DeclareOtherAgent(const Agent_ZHdl& agent) {
    // Contains gives an index, negative when the agent is absent. The check keeps each agent in
    // the list once, which matters because Forget removes a single entry.
    if (nodeAgents.Contains(agent) < 0) nodeAgents.Add(agent);
}

/// Removes the agent from the game's lists. False when it is in none of them.
bool Game_Z::Forget(const Agent_ZHdl& agent) {
    if (const s32 index = nodeAgents.Contains(agent); index >= 0) {
        nodeAgents.Remove(index);
        return true;
    }
    if (const s32 slot = GetPlayerId(agent); slot >= 0) {
        slots[slot].player = {};
        return true;
    }
    for (RtcAgent_ZHdl& cutscene : cutscenes)
        if (cutscene == agent) {
            cutscene = {};
            return true;
        }
    return false;
}

// True when the agent is gone or has now left, false when this game doesn't list it. Forget runs
// before anyone is told, so a nested call for the same agent finds it in no list and stops there.
bool Game_Z::UnRegisterFromGame(Agent_ZHdl handle) {
    Agent_Z* agent = handle.Get();
    if (!agent) return true;
    if (!Forget(handle)) return false;
    ForEachObjectGame([&](ObjectGame_Z& told) { told.UnregistredFromGame(handle); });
    agent->UnRegisterFromGame(Game_ZHdl(GetHandle()));
    return true;
}

void Game_Z::ReleaseAllAgents() {
    while (!nodeAgents.IsEmpty()) {
        const Agent_ZHdl last = nodeAgents.Last();
        // UnRegisterFromGame returns true for a dead handle without removing it from the list.
        // Such an entry must be dropped here, or the loop would never end.
        if (!last.IsValid() || !UnRegisterFromGame(last)) nodeAgents.Remove(nodeAgents.GetSize() - 1);
    }
    for (const Slot& slot : slots)
        if (CameraAgent_Z* camera = slot.cameraAgent.Get()) camera->UnRegisterFromGame(Game_ZHdl(GetHandle()));
}
