/// The agent of one node of a level, in one game: it can be found from its node, make its sounds and send messages to
/// everything below it. Game classes derive from it; each is created by its name for the nodes that ask for it.
///
/// Its life: created, UseNode, RegisterWithGame, then messages; Suspend and Restore around cutscenes, Reset when the
/// game starts anew; UnRegisterFromGame.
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
    /// Back to the start: no messages, and only what cat_default and the kept categories hold is on.
    virtual void Reset();

    const Node_ZHdl& GetNode() const { return node; }
    const Game_ZHdl& GetGame() const { return game; }
    /// What kind of thing it stands for; game classes set it, and volumes ask for it.
    bool IsKind(u32 bits) const { return (kind & bits) != 0; }
    void EnableKind(u32 bits) { kind |= bits; }

    // Squared distances from a camera: what is seen runs within the greater, what isn't within the lesser.
    static constexpr f32 DefaultMaxActiveDistance = 25;
    f32 GetMaxActiveDistance() const { return maxActiveDistance; }
    f32 GetMinActiveDistance() const { return minActiveDistance; }

    // ---- Its sounds, by their number in the tables of its object. Without a node they are heard from its own.
    /// `flags`: PlayFlag
    void SetSound(s32 sound, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr, u32 flags = PlayFlag::FromItsPlace);
    void SetSoundPitchRatio(s32 sound, f32 ratio, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr);
    void SetSoundVolumeFactor(s32 sound, f32 factor, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr);
    void StopSound(s32 sound, Node_Z* from = nullptr);
    bool GetSoundIsPlaying(s32 sound, Node_Z* from = nullptr, BoneNode_Z* bone = nullptr) const;
    void StopSoundOnNode(const Node_ZHdl& from, bool onlyLoops = false);

    /// Sends a message to the agents of a node and of everything below, but for those whose object is of a masked type
    /// (`1 << MESH_Z`). `brothers`: also to the nodes that follow.
    void RecurseMsg(Node_Z* top, s32 id, f32 param, u32 typeMask, bool brothers);

    // ---- What others ask before they touch it
    enum Interaction : u64 { Take = 1, BeTaken = 2 };
    enum Authorization : u64 { NoAnswer = 0, Refused = 1, Allowed = 2 }; ///< only a refusal stops it
    virtual Authorization AuthorizeInteractionWith(const Agent_ZHdl& other, Interaction kind) { return Allowed; }
    /// The messages that its mover sends on contact; false when it has none, and `id` stays.
    virtual bool GetCollisionMessageIn(s32& id) { return false; }
    virtual bool GetCollisionMessageOut(s32& id) { return false; }
    virtual bool GetCollisionMessageContactActive(s32& id) { return false; }
    virtual bool GetCollisionMessageContactPassive(s32& id) { return false; }
    virtual bool GetCollisionMessageAction(s32& id) { return false; }
    virtual void SetCollisionMessageContactActive(s32 id) {}
    virtual void SetCollisionMessageContactPassive(s32 id) {}
    virtual void SetCollisionMessageAction(s32 id) {}
    /// One of its many objects is gone (ObjectsMove_Z).
    virtual void RemoveObjectMove(s32 index) {}
    /// A number for a menu to show.
    virtual s32 GetDisplayValue(const Name_Z& keyword, const Name_Z& parameter) { return 0xFFFF; }

protected:
    /// The number of the tables that a manager keeps for the node's object; -1 when there are none.
    s32 FindClassOfObject(class ClassNameResManager_Z* manager) const;

    f32 maxActiveDistance = DefaultMaxActiveDistance; ///< squared
    f32 minActiveDistance = -1.0f;                    ///< squared; below 0: none
    u32 keptCategories = 0;                           ///< Reset leaves their behaviours alone

private:
    Node_ZHdl SoundNode(const Node_Z* from) const { return from ? Node_ZHdl(from->GetHandle()) : node; }

    Node_ZHdl node;
    Game_ZHdl game;
    u32 kind = 0;
    s32 soundClass = -1;
};

/// Null for a null node, for one without an agent, and when that is of another class.
template <class Agent = Agent_Z>
Agent* AgentOf(const Node_Z* node) {
    Agent_Z* agent = node ? node->GetAgent().Get() : nullptr;
    if constexpr (std::is_same_v<Agent, Agent_Z>)
        return agent;
    else
        return AgentCast<Agent>(agent);
}
