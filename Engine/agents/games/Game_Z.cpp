/*
 * Joins a world with its player slots, cameras, cutscenes and object managers, and switches them
 * on and off together. Init makes the registry, then the world has to be set, and after it the
 * number of players, which creates one camera for each slot. Activate gives the game a range of
 * viewports and wakes its parts; Deactivate puts them to rest and takes the range away. The
 * registry holds that range, and the viewport of each slot is worked out from it. Scripts and
 * agents hear of each change through the script manager and through messages to groups.
 */
#include "Game_Z.h"
#include "ABC_ScriptManager.h"
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "LodAgent_Z.h"
#include "LodMove_Z.h"
#include "Renderer_Z.h"
#include "RtcAgent_Z.h"
#include "SystemDatas_Z.h"

template <class T>
static Handle_Z<T> Create(const char* cls) {
    return Handle_Z<T>(gData.ClassMgr->NewObject(cls));
}

// ---- Set-up

void Game_Z::Init() {
    // The registry has to exist first, because the clip manager is given its handle below.
    objects = Create<ObjectsGame_Z>("ObjectsGame_Z");
    const auto clip = Create<ObjectsGameClip_Z>("ObjectsGameClip_Z");
    DeclareObjectGame(clip);
    if (ObjectsGameClip_Z* clipping = clip.Get()) clipping->SetObjectsGame(objects);
}

bool Game_Z::MarkHandles() {
    // If the base class answers false, the handles below are left unmarked. A new handle through
    // which the game should keep an object alive belongs in this method.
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
    // Managers declared in Init got to know the game before it had a world, so they are told again
    // now that it has one.
    ForEachObjectGame([&](ObjectGame_Z& told) { told.SetGame(self); });
    if (const World_Z* level = world.Get()) subRoot = level->GetNodeByName(Name_Z("SUB_ROOT"));
}

void Game_Z::SetGamePlayerNb(s32 count, GameScreen_Z screen, const Name_Z& cameraClass) {
    // The slots are made once. A later call with another number changes nothing, so the players
    // and cameras in them survive.
    if (!slots.IsEmpty() || !slots.SetSize(count)) return;
    // The -1 means that the game isn't on the screen yet. Two players get one viewport if they
    // share the screen and two otherwise; ActivateGame uses this number when it is called with -1.
    if (ObjectsGame_Z* registry = objects.Get()) registry->SetViewports(-1, screen == GameScreen_Z::Shared ? 1 : count);
    const Vec3f start = GetStartPosition();
    for (s32 i = 0; i < count; ++i) CreateCamera(i, start, cameraClass);
}

/// The position of the cameras before they follow anybody.
Vec3f Game_Z::GetStartPosition() const {
    World_Z* level = world.Get();
    if (!level) return VEC3F_NULL;
    if (const Node_Z* base = level->GetNodeByName(Name_Z("Start_Base")).Get()) return base->GetWorldTranslation();
    // Without a base the cameras start at the centre of the draw grid, at height 0. The grid's y
    // is the world's z: corners (-100, 0) and (300, 200) give (100, 0, 100).
    Vec2f min, max;
    level->GetDrawGrid().GetSize(min, max);
    const Vec2f centre = (min + max) * 0.5f;
    return {centre.x, 0, centre.y};
}

void Game_Z::CreateCamera(s32 index, const Vec3f& position, const Name_Z& cameraClass) {
    Slot& slot = slots[index];
    constexpr char AgentName[] = "CameraAgent";
    slot.cameraAgent = gData.ScriptMgr->NewAgentOf<CameraAgent_Z>(cameraClass, AgentName);
    // A camera class that can't be made is replaced with the plain one, so a wrong class name
    // doesn't leave the slot without a camera.
    if (!slot.cameraAgent.IsValid())
        slot.cameraAgent = gData.ScriptMgr->NewAgentOf<CameraAgent_Z>(Name_Z("CameraAgent_Z"), AgentName);

    String_Z<300> cameraName;
    // Node and camera object share this name, which differs for each slot: "Race" and index 1 give
    // "Race_CAMERA_VP_1".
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
    if (Node_Z* root = level ? level->GetRoot().Get() : nullptr) root->AddSon(slot.cameraNode, false);

    if (CameraAgent_Z* agent = slot.cameraAgent.Get()) {
        // The agent gets its node before it registers, so the game never learns of a camera agent
        // without one.
        agent->UseNode(slot.cameraNode);
        agent->RegisterWithGame(Game_ZHdl(GetHandle()));
    }
}

// ---- Messages

template <class Act>
void Game_Z::ForEachAgent(u32 groups, Act act) const {
    // Takes handles of different types and passes over those whose agent is gone. The groups are
    // visited in a fixed order: players, cameras, cutscenes, node agents. Of the cutscenes, only
    // those that are playing are reached.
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

void Game_Z::FlushMessage(s32 id) {
    ForEachAgent(GameGroup::All, [id](ABC_Agent& agent) { agent.FlushMessage(id); });
}

// ---- On the screen

s32 Game_Z::GetFirstVp() const {
    const ObjectsGame_Z* registry = objects.Get();
    return registry ? registry->GetFirstViewport() : -1;
}

s32 Game_Z::GetNbVp() const {
    const ObjectsGame_Z* registry = objects.Get();
    return registry ? registry->GetNbViewports() : 0;
}

// Slots beyond the number of viewports start again at the first. With first viewport 1 and two
// viewports, slots 0, 1 and 2 get 1, 2 and 1. The Max prevents a division by zero when there is no
// registry.
s32 Game_Z::GetViewportOf(s32 slot) const { return IsActive() ? GetFirstVp() + slot % Max(GetNbVp(), 1) : -1; }

void Game_Z::SetViewports(s32 first, s32 count) {
    ForEachObjectGame([&](ObjectGame_Z& told) { told.SetViewports(first, count); });
}

void Game_Z::Activate(s32 firstVp, s32 nbVp) {
    // Must be read before the range changes: it tells a game that appears from one that only moves
    // to other viewports.
    const bool wasActive = IsActive();
    // The registry needs the new range first, because GetViewportOf calculates with it below.
    SetViewports(firstVp, nbVp);
    for (s32 i = 0; i < slots.GetSize(); ++i) {
        if (LodAgent_Z* player = slots[i].player.Get()) player->SetViewportId(GetViewportOf(i));
        if (CameraAgent_Z* camera = slots[i].cameraAgent.Get()) {
            // The camera rests while its viewport changes. Restore then wakes the cameras that
            // have a viewport to themselves.
            camera->Suspend();
            camera->SetViewport(GetViewportOf(i));
        }
    }
    if (World_Z* level = world.Get()) level->SetViewports(firstVp, nbVp);
    Restore();

    const Game_ZHdl self(GetHandle());
    // Drop a message about leaving the screen that is still waiting; otherwise an agent would act
    // on it after the game is back.
    FlushMessage(msg_game_deactivated);
    if (!wasActive) {
        SendMessage(GameGroup::All, msg_game_activated, NoParam);
        gData.ScriptMgr->Update(0); // runs the agents at once, so that they react to msg_game_activated
        gData.ScriptMgr->ActivateGame(self);
    }
    gData.ScriptMgr->ViewportDone(self);
}

void Game_Z::Deactivate() {
    if (!IsActive()) return;
    Suspend();
    for (const Slot& slot : slots) {
        if (LodAgent_Z* player = slot.player.Get()) player->SetViewportId(-1);
        if (CameraAgent_Z* camera = slot.cameraAgent.Get()) camera->SetViewport(-1);
    }
    // Suspend doesn't deal with cutscenes, so they are stopped here.
    for (const RtcAgent_ZHdl& cutscene : cutscenes)
        if (RtcAgent_Z* agent = cutscene.Get()) agent->Suspend();
    FlushMessage(msg_game_activated);
    // Only the first viewport is given up. The number is kept, so that ActivateGame can later show
    // the game with as many as before.
    SetViewports(-1, GetNbVp());
    if (World_Z* level = world.Get()) level->SetViewports(0, 0);
    SendMessage(GameGroup::All, msg_game_deactivated, NoParam);
}

void Game_Z::Suspend() {
    for (s32 i = 0; i < slots.GetSize(); ++i) DeactivatePlayer(i);
    for (const ObjectGame_ZHdl& manager : managers)
        if (ObjectGame_Z* resting = manager.Get()) resting->Deactivate();
    if (ObjectsGame_Z* registry = objects.Get()) registry->Deactivate();
}

void Game_Z::Restore() {
    for (s32 i = 0; i < slots.GetSize(); ++i) {
        if (LodAgent_Z* player = slots[i].player.Get()) player->Restore();
        // Only as many cameras run as there are viewports. With three slots and two viewports the
        // third camera is suspended, although GetViewportOf gives it the first viewport too.
        if (i < GetNbVp())
            RestoreVpCamera(GetViewportOf(i));
        else if (CameraAgent_Z* camera = slots[i].cameraAgent.Get())
            camera->Suspend();
    }
    for (const ObjectGame_ZHdl& manager : managers)
        if (ObjectGame_Z* woken = manager.Get()) woken->Activate();
    // Activate the registry last: it informs the volumes about who is inside them, and their agents may react at once.
    if (ObjectsGame_Z* registry = objects.Get()) registry->Activate();
}

void Game_Z::RestoreVpCamera(s32 viewport) {
    // The reverse of GetViewportOf for the cameras that run: with first viewport 2, viewport 3
    // belongs to slot 1. Viewports of other games fall outside the slots and are ignored.
    const s32 slot = viewport - GetFirstVp();
    if (!IsActive() || slot < 0 || slot >= slots.GetSize()) return;
    Viewport_Z& view = gData.MainRdr->GetViewport(viewport);
    view.SetCamera(slots[slot].cameraNode);
    view.SetWorld(world);
    if (CameraAgent_Z* camera = slots[slot].cameraAgent.Get()) camera->Restore();
}

// Goes by the viewport stored in each camera, so it reaches all slots that share the viewport.
void Game_Z::SuspendVpCamera(s32 viewport) {
    for (const Slot& slot : slots)
        if (CameraAgent_Z* camera = slot.cameraAgent.Get(); camera && camera->GetViewport() == viewport)
            camera->Suspend();
}

void Game_Z::Reset() {
    if (World_Z* level = world.Get()) {
        // The world is reset before the players and agents, so that they start again in a level
        // that is already back in its first state.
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
    // The size is read again on each turn, in case an agent's Reset changes the list.
    for (s32 i = 0; i < nodeAgents.GetSize(); ++i)
        if (Agent_Z* agent = nodeAgents[i].Get()) agent->Reset();
    for (const ObjectGame_ZHdl& manager : managers)
        if (ObjectGame_Z* told = manager.Get()) told->Reset();
    // Sent after everything has been reset, so no agent reacts to a half-reset game. The scripts
    // are told last.
    SendMessage(GameGroup::All, msg_game_reset, NoParam);
    gData.ScriptMgr->GameReseted(Game_ZHdl(GetHandle()));
}

void Game_Z::Update(f32 dt) {
    if (IsActive()) {
        // The world of an inactive game stands still. Such a game only tries again to deliver a
        // stream message, which Stream holds back while archives are being written.
        if (World_Z* level = world.Get()) level->Update(dt);
    } else if (streamWaiter.IsValid()) {
        Stream();
    }
}
