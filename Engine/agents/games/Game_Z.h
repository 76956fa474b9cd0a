/// One game, running on one loaded world: its players with their cameras, the agents of the world's nodes, its
/// cutscenes and the viewports that show it.
///
/// The game manager creates a game on a world, gives it viewports (which makes it active) and updates it. Each player
/// has a slot, counted from 0. The slot has a camera from the start; the player can be added and removed at any time.
/// The game sends messages to groups of agents (GameGroup).
///
/// Sources: Game_Z.cpp (set-up, messages, screen), GameAgents.cpp, GamePlayers.cpp, GameRegistry.cpp,
/// GameCutscenes.cpp, GameSubLevels.cpp.
#pragma once

#include "ObjectsGame_Z.h"
#include "World_Z.h"

class CameraAgent_Z;
class LodAgent_Z;
class LodMove_Z;
class RtcAgent_Z;
class Rtc_Z;
using CameraAgent_ZHdl = Handle_Z<CameraAgent_Z>;
using LodAgent_ZHdl = Handle_Z<LodAgent_Z>;
using LodMove_ZHdl = Handle_Z<LodMove_Z>;
using RtcAgent_ZHdl = Handle_Z<RtcAgent_Z>;
using Rtc_ZHdl = Handle_Z<Rtc_Z>;

/// The agents that get a message, in this order.
namespace GameGroup {
enum : u32 {
    Players = 1,
    Cameras = 2,
    Cutscenes = 4, ///< those that are running
    NodeAgents = 8,
    AllButCutscenes = Players | Cameras | NodeAgents,
    All = 15
};
}

/// How many viewports a game asks for.
enum class GameScreen_Z { OneForEach, Shared };

class Game_Z : public BaseObject_Z {
public:
    static constexpr s32 MaxPlayers = 4;
    static constexpr s32 AnyRtc = -1;

    void Init() override;
    bool MarkHandles() override;

    // ---- Set-up; GameManager_Z::AddGame does it
    void SetGameWorld(const World_ZHdl& played, const char* gameName);
    /// Creates the slots with their cameras. Their number can't change afterwards.
    void SetGamePlayerNb(s32 count, GameScreen_Z screen, const Name_Z& cameraClass);
    const World_ZHdl& GetWorld() const { return world; }
    const char* GetGameName() const { return name; }

    // ---- The agents of nodes
    /// Creates the agents of a node and of all its descendants. They are registered with the game when all of them
    /// exist.
    void InitAgent(Node_Z* top);
    /// Unregisters the agents of a node and of all its descendants.
    void ReleaseAgent(Node_Z* top);
    /// Creates a node's agent, but doesn't register it with the game yet. Without a class the node's object decides.
    /// False when no agent was created.
    bool CreateAgentForNode(Node_Z* node, const Name_Z& agentClass = Name_Z());
    /// Places a copy of an object from the object libraries in the world, with an agent. Without a parent it becomes a
    /// child of "SUB_ROOT", or of the root if there is no such node. Null when there is no such object or no such
    /// class.
    Agent_ZHdl CreateAgentForSystemObject(const Name_Z& object, const Name_Z& agentClass, u32 setFlags,
                                          const Node_ZHdl& parent = {});
    /// Also removes the agent's node from the world.
    void DeleteAgentOfSystemObject(const Agent_ZHdl& agent);
    /// Registers an agent that has no node in the world, so that the game informs it, too.
    void DeclareOtherAgent(const Agent_ZHdl& agent);
    /// False when the game doesn't know the agent.
    bool UnRegisterFromGame(Agent_ZHdl agent);
    /// Unregisters all agents except players and cutscenes, because the game is being removed.
    void ReleaseAllAgents();
    const DynArray_Z<Agent_ZHdl, 100>& GetNodeAgents() const { return nodeAgents; }

    // ---- Messages to groups (GameGroup)
    void SendMessage(u32 groups, const BaseObject_Z& sender, s32 id, f32 param);
    void SendMessage(u32 groups, s32 id, f32 param) { SendMessage(groups, *this, id, param); }
    /// Drops each agent's oldest message with this id.
    void FlushMessage(s32 id);

    // ---- On the screen
    /// Shows the game in `nbVp` viewports, from `firstVp` on. Player i gets viewport `firstVp + i % nbVp`.
    void Activate(s32 firstVp, s32 nbVp);
    void Deactivate();
    bool IsActive() const { return GetFirstVp() >= 0; }
    /// Stops the players, cameras, movers, figures and particles, but not the animations of nodes. The game keeps its
    /// viewports.
    void Suspend();
    void Restore();
    /// Returns the level, its players and its agents to their state at the start of the game.
    void Reset();
    void Update(f32 dt);
    /// -1 while the game is not active.
    s32 GetFirstVp() const;
    s32 GetNbVp() const;
    /// The viewport of a player slot; -1 while the game is not active.
    s32 GetViewportOf(s32 slot) const;
    /// Shows the player's camera in the viewport, for example after a cutscene.
    void RestoreVpCamera(s32 viewport);
    void SuspendVpCamera(s32 viewport);

    // ---- Players, by slot. Handles are null when there is no such slot. Those of player and mover are also null while
    // the slot has no player; it has its camera even then.
    s32 GetNbPlayers() const { return slots.GetSize(); }
    LodAgent_ZHdl GetPlayer(s32 slot) const { return GetSlot(slot).player; }
    LodMove_ZHdl GetPlayerMove(s32 slot) const { return GetSlot(slot).mover; }
    CameraAgent_ZHdl GetCameraAgent(s32 slot) const { return GetSlot(slot).cameraAgent; }
    Node_ZHdl GetCameraNode(s32 slot) const { return GetSlot(slot).cameraNode; }
    /// Adds a copy of the character from the object libraries, and puts him on the slot's plot: "Plot1" for the first
    /// slot. False when the slot is taken or there is no such character. `team` -1: none.
    bool AddGamePlayer(s32 slot, const Name_Z& character, s32 team);
    /// Puts the player on the plot with that number, a node such as "Plot1". He faces the node "Start_Base", or
    /// "Start_Base2" for base 2. If there is no such base, he keeps his direction. False when there is no such plot or
    /// no player.
    bool SetPlayerLocated(s32 slot, s32 plot, s32 base = UsualBase);
    static constexpr s32 UsualBase = -1;
    void RemoveGamePlayer(s32 slot);
    void ActivatePlayer(s32 slot);
    void DeactivatePlayer(s32 slot);
    /// The player's slot, or -1.
    s32 GetPlayerId(const Agent_ZHdl& agent) const;
    bool GetPlayerPos(Vec3f& position, s32 slot = 0) const;
    /// Puts the player on the ground in front of his camera.
    void SetPersoCameraPos(s32 slot);
    /// Added to the names of plots and start bases, because a level can be entered at several places.
    static inline constinit char m_AddStartBaseName[256] = "";

    // ---- What the game updates and suspends (ObjectsGame_Z)
    void DeclarePlayerManipulators(s32 slot, const PlayAnim_ZHdl& player, const LodMove_ZHdl& mover);
    void DeclareObjectManipulator(const ObjectMove_ZHdl& mover);
    void UnDeclareObjectManipulator(const ObjectMove_ZHdl& mover);
    void DeclareNodeManipulator(const Node_ZHdl& node);
    void UnDeclareNodeManipulator(const Node_ZHdl& node);
    void DeclareSkelManipulator(const PlayAnim_ZHdl& player);
    void UnDeclareSkelManipulator(const PlayAnim_ZHdl& player);
    void DeclareParticlesManipulator(const PlayParticles_ZHdl& player);
    void UnDeclareParticlesManipulator(const PlayParticles_ZHdl& player);
    /// Adds one of the game's managers, such as that of the creatures or of the items.
    void DeclareObjectGame(const ObjectGame_ZHdl& manager);

    // ---- Cutscenes, each in a numbered slot
    void SetNbRtc(s32 count) { cutscenes.SetSize(Max(count, 0)); }
    void SetRtc(s32 slot, const Rtc_ZHdl& cutscene, const Name_Z& agentClass);
    /// Starts the cutscene in this slot. `offset`: its viewport; 0 is the game's first.
    void StartRtc(s32 slot, s32 offset);
    void ShutRtc(s32 slot);
    bool IsRtcActive(s32 slot) const;
    /// Whether the game may be suspended: only while no cutscene is playing.
    bool TryToSuspend() const { return !IsRtcActive(AnyRtc); }
    s32 GetNbRtc() const { return cutscenes.GetSize(); }
    /// Null for an empty slot.
    RtcAgent_ZHdl GetRtc(s32 slot) const;

    // ---- Parts of the level (SubWorldData_Z). `id`: the number that commands use for a part. GetSubId answers the
    // part's index in the world's table, or -1.
    s32 GetSubId(s32 id, SubWorldData_Z::Kind kind) const;
    void AddSubLevel(const SubWorld_ZHdl& part, s32 id);
    /// Finds the parts of the level that are needed at a position. `indices` receives their indices in the world's
    /// table, and `ids` the numbers that commands use for them. Answers how many there are.
    s32 GetSubLevelId(const Vec3f& position, DynArray_Z<s32>& indices, DynArray_Z<s32>& ids) const;
    /// Sends `message` to the agent `waiter` as soon as the streamed parts of the level can be used. That is at once,
    /// unless the program is writing archives. Without a `waiter`, tries again to send the message of an earlier call,
    /// if that is still waiting.
    void Stream(const Agent_ZHdl& waiter = {}, s32 message = 0);

private:
    struct Slot {
        CameraAgent_ZHdl cameraAgent;
        Node_ZHdl cameraNode;
        LodAgent_ZHdl player;
        LodMove_ZHdl mover;
    };

    const Slot& GetSlot(s32 slot) const;
    Node_Z* AddPlayerBody(s32 slot, const Name_Z& character) const;
    bool PutOnPlot(s32 slot, s32 plot, s32 base, const char* startBase);
    bool Forget(const Agent_ZHdl& agent);
    Vec3f GetStartPosition() const;
    void CreateCamera(s32 slot, const Vec3f& position, const Name_Z& cameraClass);
    void SetViewports(s32 first, s32 count);
    /// Calls `act` for `objects`, then for each of the `managers`.
    template <class Act>
    void ForEachObjectGame(Act act) const {
        if (ObjectsGame_Z* registry = objects.Get()) act(*registry);
        for (const ObjectGame_ZHdl& handle : managers)
            if (ObjectGame_Z* manager = handle.Get()) act(*manager);
    }
    template <class Act>
    void ForEachAgent(u32 groups, Act act) const;
    template <class Act>
    void ForEachRtc(s32 slot, Act act) const;

    World_ZHdl world;
    Node_ZHdl subRoot; ///< the default parent in CreateAgentForSystemObject
    char name[256] = "";
    DynArray_Z<Slot, MaxPlayers> slots;
    Handle_Z<ObjectsGame_Z> objects; ///< also holds the game's viewports
    DynArray_Z<ObjectGame_ZHdl, 16> managers;
    DynArray_Z<Agent_ZHdl, 100> nodeAgents;
    DynArray_Z<RtcAgent_ZHdl, 4> cutscenes;

    bool joining = false; ///< whether agents that are created now are registered later, all together

    Agent_ZHdl streamWaiter;
    s32 streamMessage = 0;
};
