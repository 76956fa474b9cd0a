/// The agent of one node of a level, in one game. It can be found from its node, plays sounds there and can send
/// messages to the agents of all the node's descendants. Game classes derive from it; the game creates them by name for
/// the nodes that need them.
/// Some agents have no node, such as those of cutscenes.
///
/// Lifecycle: created, UseNode, RegisterWithGame, then messages; Suspend and Restore, for example around cutscenes;
/// Reset when the game starts again; UnRegisterFromGame.
#pragma once

#include "ABC_Agent.h"
#include "Node_Z.h"
#include "SoundFlags_Z.h"

class BoneNode_Z;
class Game_Z;
using Game_ZHdl = Handle_Z<Game_Z>;

class Agent_Z : public ABC_Agent {
    AGENT_Z(Agent_Z, ABC_Agent);

public:
    Agent_Z() { EnableFlag(AgentFlag::IsAgent); }
    /// Switches cat_default on.
    void Init() override;

    virtual void UseNode(const Node_ZHdl& newNode);
    virtual void RegisterWithGame(const Game_ZHdl& newGame) { game = newGame; }
    /// Forgets node, game and messages.
    virtual void UnRegisterFromGame(const Game_ZHdl& oldGame);
    /// Returns to the state at the start: drops all messages, switches off all behaviours except those of the kept
    /// categories, and switches cat_default on again.
    virtual void Reset();

    const Node_ZHdl& GetNode() const { return node; }
    const Game_ZHdl& GetGame() const { return game; }
    /// Whether the agent is of one of these kinds, which game classes define and set.
    bool IsKind(u32 bits) const { return (kind & bits) != 0; }
    void EnableKind(u32 bits) { kind |= bits; }

    // Usually, the mover and the animations of an agent run only while a camera is near enough. These distances are
    // squared:
    // - An agent with a mover: maxActiveDistance while it is drawn (0 or less: any distance), minActiveDistance while
    //   it isn't.
    // - An animated agent without a mover: maxActiveDistance. It must also be in view.
    static constexpr f32 DefaultMaxActiveDistance = 25;
    f32 GetMaxActiveDistance() const { return maxActiveDistance; }
    f32 GetMinActiveDistance() const { return minActiveDistance; }

    // ---- Sounds, by their number in the tables of the node's object. Without `from` they come from the agent's own
    // node.
    /// `flags`: PlayFlag
    void SetSound(s32 sound, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr, u32 flags = PlayFlag::FromItsPlace);
    void SetSoundPitchRatio(s32 sound, f32 ratio, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr);
    void SetSoundVolumeFactor(s32 sound, f32 factor, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr);
    void StopSound(s32 sound, Node_Z* from = nullptr);
    bool GetSoundIsPlaying(s32 sound, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr) const;
    void StopSoundOnNode(const Node_ZHdl& from, bool onlyLoops = false);

    /// Sends a message to the agents of a node and of all its descendants, except for objects of the types in
    /// `typeMask` (`1 << MESH_Z`). `brothers`: also to the node's later siblings and their descendants.
    void RecurseMsg(Node_Z* top, s32 id, f32 param, u32 typeMask, bool brothers);

    // ---- For contacts with other agents
    enum Interaction : u64 { Take = 1, BeTaken = 2 };
    enum Authorization : u64 { NoAnswer = 0, Refused = 1, Allowed = 2 };
    /// Whether the agent agrees to pick up `other` (Take), or to be picked up by it (BeTaken). NoAnswer counts as
    /// Allowed.
    virtual Authorization AuthorizeInteractionWith(const Agent_ZHdl& other, Interaction kind) { return Allowed; }
    // The agent's own messages for contacts. Each function sets `id`. Without a message it answers false, and `id`
    // stays as it is.
    virtual bool GetCollisionMessageIn(s32& id) { return false; }             ///< to a volume that it has entered
    virtual bool GetCollisionMessageOut(s32& id) { return false; }            ///< to a volume that it has left
    virtual bool GetCollisionMessageContactActive(s32& id) { return false; }  ///< to an agent that it hits
    virtual bool GetCollisionMessageContactPassive(s32& id) { return false; } ///< to an agent that hits it
    virtual bool GetCollisionMessageAction(s32& id) { return false; }         ///< to a figure that its bones strike
    virtual void SetCollisionMessageContactActive(s32 id) {}
    virtual void SetCollisionMessageContactPassive(s32 id) {}
    virtual void SetCollisionMessageAction(s32 id) {}
    /// For an agent whose mover moves many objects (ObjectsMove_Z): called when one of them is removed.
    virtual void RemoveObjectMove(s32 index) {}
    /// The number that a Menu_Z shows in the text of an item. The item's keyword and parameter tell which number it
    /// wants; 0xFFFF: the agent doesn't have it.
    virtual s32 GetDisplayValue(const Name_Z& keyword, const Name_Z& parameter) { return 0xFFFF; }

protected:
    /// Finds the table in which `manager` keeps the sounds or animations of the node's object. Answers its number, or
    /// -1 when there is none.
    s32 FindTableOfObject(class ClassNameResManager_Z* manager) const;

    f32 maxActiveDistance = DefaultMaxActiveDistance; ///< squared
    f32 minActiveDistance = -1.0f;                    ///< squared; below 0: suspended while it isn't drawn
    u32 keptCategories = 0;                           ///< Reset doesn't change the behaviours of these categories

private:
    Node_ZHdl SoundNode(const Node_Z* from) const { return from ? Node_ZHdl(from->GetHandle()) : node; }

    Node_ZHdl node;
    Game_ZHdl game;
    u32 kind = 0;
    s32 soundTable = -1;
};

/// The agent of a node. Null when there is no node or no agent, or the agent is of another class.
template <class Agent = Agent_Z>
Agent* AgentOf(const Node_Z* node) {
    Agent_Z* agent = node ? node->GetAgent().Get() : nullptr;
    if constexpr (std::is_same_v<Agent, Agent_Z>)
        return agent;
    else
        return AgentCast<Agent>(agent);
}
