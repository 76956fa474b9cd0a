/*
 * Plays one game on one world: gives nodes their agents, keeps a slot with player and camera for
 * each player, and wakes or rests them as the game gains or loses viewports. SetGameWorld comes
 * before SetGamePlayerNb, whose cameras need the world and the game's name. InitAgent creates
 * agents and then lets them join; UnRegisterFromGame takes them out again. The registry in
 * `objects` holds the viewport range from which slots get their viewports. The last part looks up
 * sub-levels by position and reports those that have been loaded.
 */
#include "Game_Z.h"
#include "ABC_ScriptManager.h"
#include "AnimationManager_Z.h"
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "CollisionVol_Z.h"
#include "Globals_Z.h"
#include "LodAgent_Z.h"
#include "LodMove_Z.h"
#include "Lod_Z.h"
#include "Renderer_Z.h"
#include "RtcAgent_Z.h"
#include "SystemDatas_Z.h"
#include <algorithm>

template <class T>
static Handle_Z<T> Create(const char* cls) {
    return Handle_Z<T>(gData.ClassMgr->NewObject(cls));
}

// ---- Setting it on a world -----------------------------------------------------------------------------------------

void Game_Z::Init() {
    objects = Create<ObjectsGame_Z>("ObjectsGame_Z");
    const auto clip = Create<ObjectsGameClip_Z>("ObjectsGameClip_Z");
    // The clipping manager is declared like any other manager, but it also needs the registry
    // itself, so `objects` must have been created before it.
    DeclareObjectGame(clip);
    if (ObjectsGameClip_Z* clipping = clip.Get()) clipping->SetObjectsGame(objects);
}

bool Game_Z::MarkHandles() {
    // When the base class answers false, the handles below are left alone. Any new handle that the
    // game must keep alive needs a line here.
    if (!BaseObject_Z::MarkHandles()) return false;
    ClassManager_Z& marker = *gData.ClassMgr;
    for (const Slot& slot : slots) {
        marker.MarkHandles(slot.mover);
        marker.MarkHandles(slot.cameraAgent);
        marker.MarkHandles(slot.player);
        marker.MarkHandles(slot.cameraNode);
    }
    for (const Agent_ZHdl& agent : nodeAgents) marker.MarkHandles(agent);
    for (const RtcAgent_ZHdl& agent : cutscenes) marker.MarkHandles(agent);
    for (const ObjectGame_ZHdl& manager : managers) marker.MarkHandles(manager);
    marker.MarkHandles(objects);
    return true;
}

void Game_Z::SetGameWorld(const World_ZHdl& played, const char* gameName) {
    world = played;
    CopyText(name, gameName);
    const Game_ZHdl self(GetHandle());
    // The managers are told only after `world` and `name` are set, so they can already ask the
    // game for both.
    ForEachObjectGame([&](ObjectGame_Z& told) { told.SetGame(self); });
    // Without a node of this name, `subRoot` stays as it is, and CreateAgentForSystemObject falls
    // back to the root of the world.
    if (const World_Z* level = world.Get()) subRoot = level->GetNodeByName(Name_Z("SUB_ROOT"));
}

void Game_Z::SetGamePlayerNb(s32 count, GameScreen_Z screen, const Name_Z& cameraClass) {
    // The number of slots can be set only once: a second call changes nothing, since the first
    // cameras already hang in the world.
    if (!slots.IsEmpty() || !slots.SetSize(count)) return;
    // The game isn't on the screen yet, hence -1 as the first viewport. With GameScreen_Z::Shared,
    // four players still have four slots but only one viewport.
    if (ObjectsGame_Z* registry = objects.Get()) registry->SetViewports(-1, screen == GameScreen_Z::Shared ? 1 : count);
    const Vec3f start = GetStartPosition();
    for (s32 i = 0; i < count; ++i) CreateCamera(i, start, cameraClass);
}

/// Where the cameras wait for something to look at.
Vec3f Game_Z::GetStartPosition() const {
    World_Z* level = world.Get();
    if (!level) return VEC3F_NULL;
    if (const Node_Z* base = level->GetNodeByName(Name_Z("Start_Base")).Get()) return base->GetWorldTranslation();
    Vec2f min, max;
    level->GetDrawGrid().GetSize(min, max);
    const Vec2f centre = (min + max) * 0.5f;
    return {centre.x, 0, centre.y};
}

void Game_Z::CreateCamera(s32 index, const Vec3f& position, const Name_Z& cameraClass) {
    Slot& slot = slots[index];
    constexpr char AgentName[] = "CameraAgent";
    slot.cameraAgent = gData.ScriptMgr->NewAgentOf<CameraAgent_Z>(cameraClass, AgentName);
    // If the game's own camera class can't be created, the engine's class takes its place.
    if (!slot.cameraAgent.IsValid())
        slot.cameraAgent = gData.ScriptMgr->NewAgentOf<CameraAgent_Z>(Name_Z("CameraAgent_Z"), AgentName);

    String_Z<300> cameraName;
    // The node and its camera object share this name. For a game called "A", slot 1 gives
    // "A_CAMERA_VP_1".
    cameraName.Sprintf("%s_CAMERA_VP_%d", name, index);
    slot.cameraNode = Node_ZHdl(gData.ClassMgr->NewObject(Name_Z("Node_Z"), Name_Z(cameraName)));
    const Camera_ZHdl camera(gData.ClassMgr->NewObject(Name_Z("Camera_Z"), Name_Z(cameraName)));
    Node_Z* node = slot.cameraNode.Get();
    if (!node) return;
    node->SetTranslation(position);
    node->SetLight(gData.SystemDatas->GetDefaultLight().Get());
    node->SetObject(camera.Get());
    node->Changed();
    node->Update();
    const World_Z* level = world.Get();
    // Without a world, the node stays outside any tree, but the agent below still gets it.
    if (Node_Z* root = level ? level->GetRoot().Get() : nullptr) root->AddSon(slot.cameraNode, false, true);

    if (CameraAgent_Z* agent = slot.cameraAgent.Get()) {
        // The agent gets its node before it joins, so the node is there when RegisterWithGame
        // runs.
        agent->UseNode(slot.cameraNode);
        agent->RegisterWithGame(Game_ZHdl(GetHandle()));
    }
}

// ---- The agents of nodes -------------------------------------------------------------------------------------------

void Game_Z::InitAgent(Node_Z* top) {
    if (!top) return;
    // A nested call leaves it to the outer one to let its agents join.
    const bool joinsHere = !joining;
    // Agents are appended to `nodeAgents`, so all that are created from here on have this index or
    // a higher one. The second pass begins there and leaves older agents alone.
    const s32 firstNew = nodeAgents.GetSize();
    joining = true;
    for (Node_Z* node = top; node; node = node->GetFollowing(top)) CreateAgentForNode(node);
    if (!joinsHere) return;
    // An agent that joins may bring others, at the end.
    for (s32 i = firstNew; i < nodeAgents.GetSize(); ++i)
        if (Agent_Z* agent = nodeAgents[i].Get()) agent->RegisterWithGame(Game_ZHdl(GetHandle()));
    // The flag is cleared only after the second pass. Until then, nested calls and
    // CreateAgentForSystemObject just append their agents, and the loop above reaches them because
    // it reads the size anew in each round. Clearing it earlier would make such agents join twice.
    joining = false;
}

void Game_Z::ReleaseAgent(Node_Z* top) {
    if (!top) return;
    for (Node_Z* node = top; node; node = node->GetFollowing(top)) UnRegisterFromGame(node->GetAgent());
}

/// What an object with levels of detail says about its agent: one of its own name, one for what it does, or none.
static Agent_ZHdl NewLodAgent(const Node_Z& node, const Object_Z& object) {
    const auto newAgent = [](const Name_Z& cls) { return gData.ScriptMgr->NewAgentOf<Agent_Z>(cls); };
    if (object.HasFlag(ObjectFlag::AnimationTable) && Lod_Z::Of(&node)->GetNbLevels() > 0)
        if (const Agent_ZHdl own = newAgent(object.GetName()); own.IsValid()) return own;
    if (!object.HasFlag(ObjectFlag::IsActor)) return {};
    if (node.HasFlag(NodeFlag::MovedByAnimation)) return newAgent(Name_Z("LodAgent_Z"));
    s32 table;
    const Name_Z record = gData.ClassMgr->GetHandleName(object.GetHandle());
    const bool isAnimated = gData.AnimMgr->GetClassID(object.GetName(), record, table, false);
    return newAgent(isAnimated ? Name_Z("AnimatedAgent_Z") : object.GetName());
}

// Tries the class named like the object first, then the general class for its type. A ROTSHAPE_Z
// has no general class, so it gets an agent only if its own name is that of a class.
static Agent_ZHdl NewAgentFor(const Node_Z& node, const Object_Z& object) {
    Name_Z own = object.GetName(), other;
    switch (object.GetGeometryType()) {
    case LOD_Z: return NewLodAgent(node, object);
    case ROTSHAPE_Z: break;
    case PARTICLES_Z: other = Name_Z("ParticlesAgent_Z"); break;
    case COLLISIONVOL_Z:
        other = Name_Z("VolumeAgent_Z");
        // A volume that names no agent class goes straight to VolumeAgent_Z, without a search for
        // a class of its own name.
        if (!static_cast<const CollisionVol_Z&>(object).HasAgentClass(own)) own = other;
        break;
    default: return {};
    }
    const Agent_ZHdl agent = gData.ScriptMgr->NewAgentOf<Agent_Z>(own);
    return agent.IsValid() ? agent : gData.ScriptMgr->NewAgentOf<Agent_Z>(other);
}

// Only creates the agent and lists it; joining the game is left to the caller. False means that
// nothing was created, also when the node already has an agent, so walking the same tree twice
// gives no duplicates.
bool Game_Z::CreateAgentForNode(Node_Z* node, const Name_Z& agentClass) {
    const Object_Z* object = node ? node->GetObject() : nullptr;
    if (!object || node->HasFlag(NodeFlag::Detached) || node->GetAgent().IsValid()) return false;
    constexpr u32 WithAgents = 1u << ROTSHAPE_Z | 1u << LOD_Z | 1u << COLLISIONVOL_Z | 1u << PARTICLES_Z;
    const u32 type = object->GetGeometryType();
    // The type is used as a shift count, and shifting a 32-bit value by 32 or more is undefined,
    // so larger types are turned away first.
    if (type >= 32 || !(WithAgents >> type & 1)) return false;

    const Agent_ZHdl handle =
        agentClass.IsNull() ? NewAgentFor(*node, *object) : gData.ScriptMgr->NewAgentOf<Agent_Z>(agentClass);
    Agent_Z* agent = handle.Get();
    if (!agent) return false;
    agent->UseNode(Node_ZHdl(node->GetHandle()));
    nodeAgents.Add(handle);
    return true;
}

// Clones a tree from the system data, hangs it into the level and gives its top node an agent. The
// place is `parent`, else SUB_ROOT, else the root of the world. The result is an empty handle if
// any step fails.
Agent_ZHdl Game_Z::CreateAgentForSystemObject(const Name_Z& object, const Name_Z& agentClass, const Node_ZHdl& parent,
                                              u32 setFlags, u32 clearFlags) {
    Node_Z* original = gData.SystemDatas->GetObjectByName(object).Get();
    const World_Z* level = world.Get();
    if (!original || !level) return {};
    Node_Z* above = parent.Get();
    if (!above) above = subRoot.Get();
    if (!above) above = level->GetRoot().Get();
    const Node_ZHdl handle = original->CloneTree();
    Node_Z* node = handle.Get();
    if (!above || !node) return {};

    above->AddSon(handle, false, true);
    // A clone brings the light and fog of the system data with it; those of its new parent make it
    // fit its surroundings.
    node->SetLight(above->GetLight());
    node->SetHFog(above->GetHFog());
    node->EnableFlag(setFlags);
    // Clearing comes second, so a flag in both sets ends up cleared. Both come before the agent is
    // created, because CreateAgentForNode refuses a node with NodeFlag::Detached.
    node->DisableFlag(clearFlags);
    node->Changed();
    node->Update();

    const bool created = CreateAgentForNode(node, agentClass);
    const Agent_ZHdl agent = node->GetAgent();
    if (!created) {
        // Without an agent, the clone would stay in the level with nobody to remove it.
        node->Remove(true, false);
        return {};
    }
    // While InitAgent is at work, its second pass lets this agent join; doing it here as well
    // would be once too often.
    if (!joining) agent.Get()->RegisterWithGame(Game_ZHdl(GetHandle()));
    return agent;
}

void Game_Z::DeleteAgentOfSystemObject(const Agent_ZHdl& handle) {
    const Agent_Z* agent = handle.Get();
    if (!agent) return;
    // The node is asked for and taken out of the tree while the agent is still registered, since
    // it is the agent that knows it.
    if (Node_Z* node = agent->GetNode().Get()) node->Remove(true, false);
    UnRegisterFromGame(handle);
}

void Game_Z::DeclareOtherAgent(const Agent_ZHdl& agent) {
    // A second entry would bring the agent every message twice, and UnRegisterFromGame would
    // remove only one of the two.
    if (nodeAgents.Contains(agent) < 0) nodeAgents.Add(agent);
}

// Takes the handle by value: a reference to the handle in a slot would become empty when the slot
// is cleared, before the managers are told. Answers true for an agent that no longer exists, and
// false for one that this game doesn't list.
bool Game_Z::UnRegisterFromGame(Agent_ZHdl handle) {
    Agent_Z* agent = handle.Get();
    if (!agent) return true;
    const auto known = [&] {
        if (const s32 index = nodeAgents.Contains(handle); index >= 0) {
            nodeAgents.Remove(index);
            return true;
        }
        for (Slot& slot : slots)
            if (slot.player == handle) {
                // Slots and cutscenes are emptied, not removed, because others refer to them by
                // index.
                slot.player = {};
                return true;
            }
        for (RtcAgent_ZHdl& cutscene : cutscenes)
            if (cutscene == handle) {
                cutscene = {};
                return true;
            }
        return false;
    };
    // The agent has left the lists before anyone is told. If a manager or the agent calls this
    // method again, the second call normally finds nothing and ends here.
    if (!known()) return false;
    ForEachObjectGame([&](ObjectGame_Z& told) { told.UnregistredFromGame(handle); });
    agent->UnRegisterFromGame(Game_ZHdl(GetHandle()));
    return true;
}

void Game_Z::ReleaseAllAgents() {
    while (!nodeAgents.IsEmpty()) {
        const Agent_ZHdl last = nodeAgents.Last();
        // Each round shortens the list: either UnRegisterFromGame removes the entry, or it is
        // dropped here because its agent is gone. Otherwise the loop would never end.
        if (!last.IsValid() || !UnRegisterFromGame(last)) nodeAgents.Remove(nodeAgents.GetSize() - 1);
    }
    // UnRegisterFromGame doesn't search the camera agents of the slots, so they are told directly.
    // The slots keep their handles.
    for (const Slot& slot : slots)
        if (CameraAgent_Z* camera = slot.cameraAgent.Get()) camera->UnRegisterFromGame(Game_ZHdl(GetHandle()));
}

// ---- Messages ------------------------------------------------------------------------------------------------------

template <class Act>
void Game_Z::ForEachAgent(u32 groups, Act act) const {
    const auto visit = [&](const auto& handle) {
        if (auto* agent = handle.Get()) act(*agent);
    };
    if (groups & GameGroup::Players)
        for (const Slot& slot : slots) visit(slot.player);
    if (groups & GameGroup::Cameras)
        for (const Slot& slot : slots) visit(slot.cameraAgent);
    if (groups & GameGroup::Cutscenes)
        for (s32 i = 0; i < cutscenes.GetSize(); ++i)
            if (IsRtcActive(i)) visit(cutscenes[i]);
    if (groups & GameGroup::NodeAgents)
        for (const Agent_ZHdl& agent : nodeAgents) visit(agent);
}

void Game_Z::SendMessage(u32 groups, const BaseObject_Z& sender, s32 id, f32 param) {
    ForEachAgent(groups, [&](ABC_Agent& agent) { sender.Send(id, &agent, param); });
}

void Game_Z::FlushMessage(u32 groups, s32 id) {
    ForEachAgent(groups, [id](ABC_Agent& agent) { agent.FlushMessage(id); });
}

// ---- Its life on the screen ----------------------------------------------------------------------------------------

s32 Game_Z::GetFirstVp() const {
    const ObjectsGame_Z* registry = objects.Get();
    return registry ? registry->GetFirstViewport() : -1;
}

s32 Game_Z::GetNbVp() const {
    const ObjectsGame_Z* registry = objects.Get();
    return registry ? registry->GetNbViewports() : 0;
}

// Slots beyond the number of viewports begin again at the first one. With viewports 1 and 2, slots
// 0 to 3 get 1, 2, 1, 2; on a shared screen, all get the same one. Max keeps the divisor from
// being 0.
s32 Game_Z::GetViewportOf(s32 slot) const { return IsActive() ? GetFirstVp() + slot % Max(GetNbVp(), 1) : -1; }

void Game_Z::SetViewports(s32 first, s32 count) {
    ForEachObjectGame([&](ObjectGame_Z& told) { told.SetViewports(first, count); });
}

// Also serves to move a running game to other viewports: it then gets no msg_game_activated, but
// ViewportDone is called all the same.
void Game_Z::Activate(s32 firstVp, s32 nbVp) {
    const bool wasActive = IsActive();
    // Comes before the loop, because GetViewportOf reads the new range from the registry. For the
    // same reason `wasActive` had to be read earlier.
    SetViewports(firstVp, nbVp);
    for (s32 i = 0; i < slots.GetSize(); ++i) {
        if (LodAgent_Z* player = slots[i].player.Get()) player->SetViewportId(GetViewportOf(i));
        if (CameraAgent_Z* camera = slots[i].cameraAgent.Get()) {
            camera->Suspend();
            camera->SetViewport(GetViewportOf(i));
        }
    }
    if (World_Z* level = world.Get()) level->SetViewports(firstVp, nbVp);
    Restore();

    const Game_ZHdl self(GetHandle());
    // Agents shouldn't still find the opposite message waiting when the game comes back;
    // Deactivate does the same the other way round.
    FlushMessage(GameGroup::All, msg_game_deactivated);
    if (!wasActive) {
        SendMessage(GameGroup::All, msg_game_activated, NoParam);
        gData.ScriptMgr->Update(0); // they answer in the same frame
        gData.ScriptMgr->ActivateGame(self);
    }
    gData.ScriptMgr->ViewportDone(self);
}

void Game_Z::Deactivate() {
    if (!IsActive()) return;
    // Players and managers are put to rest while the game still has its viewports; only then are
    // these taken away.
    Suspend();
    for (const Slot& slot : slots) {
        if (LodAgent_Z* player = slot.player.Get()) player->SetViewportId(-1);
        if (CameraAgent_Z* camera = slot.cameraAgent.Get()) camera->SetViewport(-1);
    }
    for (const RtcAgent_ZHdl& cutscene : cutscenes)
        if (RtcAgent_Z* agent = cutscene.Get()) agent->Suspend();
    FlushMessage(GameGroup::All, msg_game_activated);
    // Only the first viewport becomes -1. The number is kept, so GetNbVp still gives it while the
    // game is off the screen.
    SetViewports(-1, GetNbVp());
    if (World_Z* level = world.Get()) level->SetViewports(0, 0);
    SendMessage(GameGroup::All, msg_game_deactivated, NoParam);
}

void Game_Z::Suspend() {
    for (s32 i = 0; i < slots.GetSize(); ++i) DeactivatePlayer(i);
    ForEachObjectGame([](ObjectGame_Z& resting) { resting.Deactivate(); });
}

// All players wake, but only as many cameras as there are viewports. With four slots and two
// viewports, cameras 0 and 1 run, and 2 and 3 are suspended.
void Game_Z::Restore() {
    for (s32 i = 0; i < slots.GetSize(); ++i) {
        if (LodAgent_Z* player = slots[i].player.Get()) player->Restore();
        if (i < GetNbVp())
            RestoreVpCamera(GetViewportOf(i));
        else if (CameraAgent_Z* camera = slots[i].cameraAgent.Get())
            camera->Suspend();
    }
    ForEachObjectGame([](ObjectGame_Z& woken) { woken.Activate(); });
}

void Game_Z::RestoreVpCamera(s32 viewport) {
    // The reverse of GetViewportOf for the first round of slots: if the game begins at viewport 2,
    // viewport 3 belongs to slot 1.
    const s32 slot = viewport - GetFirstVp();
    if (!IsActive() || slot < 0 || slot >= slots.GetSize()) return;
    Viewport_Z& view = gData.MainRdr->GetViewport(viewport);
    // The viewport gets its camera node and world before the camera's agent starts again.
    view.SetCamera(slots[slot].cameraNode);
    view.SetWorld(world);
    if (CameraAgent_Z* camera = slots[slot].cameraAgent.Get()) camera->Restore();
}

void Game_Z::SuspendVpCamera(s32 viewport) {
    // Compares the viewport of each camera instead of computing a slot, since several slots can
    // share one viewport.
    for (const Slot& slot : slots)
        if (CameraAgent_Z* camera = slot.cameraAgent.Get(); camera && camera->GetViewport() == viewport)
            camera->Suspend();
}

// Goes from the level to those who act in it: world and registry first, then players, cameras,
// cutscenes, node agents and managers. The message and the script manager come last, when
// everything is back at its start.
void Game_Z::Reset() {
    if (World_Z* level = world.Get()) {
        level->Reset();
        if (ObjectsGame_Z* registry = objects.Get()) registry->Reset();
        level->UpdateLodData();
    }
    for (const Slot& slot : slots) {
        if (LodAgent_Z* player = slot.player.Get()) player->Reset();
        if (CameraAgent_Z* camera = slot.cameraAgent.Get()) camera->Reset();
    }
    for (const RtcAgent_ZHdl& cutscene : cutscenes)
        if (RtcAgent_Z* agent = cutscene.Get()) agent->Reset();
    // Counts by index and reads the size in each round, so the loop stays valid if an agent's
    // Reset adds others.
    for (s32 i = 0; i < nodeAgents.GetSize(); ++i)
        if (Agent_Z* agent = nodeAgents[i].Get()) agent->Reset();
    for (const ObjectGame_ZHdl& manager : managers)
        if (ObjectGame_Z* told = manager.Get()) told->Reset();
    SendMessage(GameGroup::All, msg_game_reset, NoParam);
    gData.ScriptMgr->GameReseted(Game_ZHdl(GetHandle()));
}

void Game_Z::Update(f32 dt) {
    if (IsActive()) {
        if (World_Z* level = world.Get()) level->Update(dt);
    } else if (streamWaiter.IsValid()) {
        // Off the screen, the world stands still, but an agent that waits for parts of the level
        // still gets its answer. The position has no influence on that.
        Stream(VEC3F_NULL);
    }
}

// ---- Parts of the level --------------------------------------------------------------------------------------------

s32 Game_Z::GetSubId(s32 id, SubWorldData_Z::Kind kind) const {
    World_Z* level = world.Get();
    if (!level) return -1;
    for (s32 i = 0; i < level->GetSubLevels().GetSize(); ++i) {
        const SubWorldData_Z& entry = level->GetSubLevels()[i];
        if (entry.kind == kind && entry.id == id) return i;
    }
    return -1;
}

void Game_Z::AddSubLevel(const SubWorld_ZHdl& part, s32 id) {
    const s32 index = GetSubId(id, SubWorldData_Z::SubLevel);
    if (index < 0) return;
    // An index from GetSubId proves that the world exists, so it isn't tested again.
    SubWorldData_Z& entry = world.Get()->GetSubLevels()[index];
    SubWorld_Z* loaded = part.Get();
    entry.part = part;
    // Both bits go first. If the part couldn't be loaded, the entry is then neither coming nor
    // present, and nobody is told.
    entry.state &= ~(SubWorldData_Z::Coming | SubWorldData_Z::Present);
    if (!loaded) return;
    entry.state |= SubWorldData_Z::Present;
    const Game_ZHdl self(GetHandle());
    loaded->UnHide(self);
    gData.ScriptMgr->StreamDone(self, index);
    // The parameter is the index in the world's list, not the id that the caller gave.
    SendMessage(GameGroup::AllButCutscenes, msg_sublevel_added, f32(index));
}

// Finds the first sub-level whose range contains the position, seen from above, and adds its
// companions. Both lists are emptied first; the result is their common length, 0 if nothing fits.
s32 Game_Z::GetSubLevelId(const Vec3f& position, DynArray_Z<s32>& indices, DynArray_Z<s32>& ids) const {
    indices.Empty();
    ids.Empty();
    World_Z* level = world.Get();
    if (!level) return 0;
    const auto& parts = level->GetSubLevels();
    // A sub-level is passed over while another part that is present or on its way lists it as
    // covered.
    const auto isCovered = [&](s32 index) {
        constexpr u8 There = SubWorldData_Z::Coming | SubWorldData_Z::Present;
        return std::ranges::any_of(
            parts, [&](const SubWorldData_Z& part) { return part.state & There && part.covered.Contains(index) >= 0; });
    };
    for (s32 i = 0; i < parts.GetSize(); ++i) {
        const SubWorldData_Z& part = parts[i];
        if (part.kind != SubWorldData_Z::SubLevel || isCovered(i)) continue;
        if (!part.range.Inside({position.x, position.z})) continue;
        indices.Add(i);
        // Companions outside the list and repeated ones are dropped. If entry 4 of 8 fits and has
        // the companions 2, 4 and 9, the indices are 4 and 2, sorted below to 2 and 4.
        for (s32 index : part.companions)
            if (index >= 0 && index < parts.GetSize() && indices.Contains(index) < 0) indices.Add(index);
        break;
    }
    std::sort(indices.begin(), indices.end());
    // The ids are read after sorting, so both lists have the same order and ids[n] belongs to
    // indices[n].
    for (s32 index : indices) ids.Add(parts[index].id);
    return indices.GetSize();
}

void Game_Z::Stream(const Vec3f& position, const Agent_ZHdl& waiter, s32 message) {
    if (waiter.IsValid()) {
        // There is room for one waiter: a new one replaces an earlier one that hasn't been
        // answered. Calls without a waiter only try to answer the one that is stored.
        streamWaiter = waiter;
        streamMessage = message;
    }
    // Scripts load the parts; while archives are being written there are none to wait for.
    Agent_Z* waiting = streamWaiter.Get();
    if (!waiting || gData.ClassMgr->IsBigFileWrite) return;
    // Emptied before sending, so each request is answered once, and a new request made in reply to
    // the message isn't wiped out.
    streamWaiter = {};
    Send(streamMessage, waiting, NoParam);
}
