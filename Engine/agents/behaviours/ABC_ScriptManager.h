/// Runs the agents that have been woken, delivers timed messages, and informs the game about events in the engine. The
/// game derives its own class from it.
///
/// An update first delivers the timed messages that are due. Then it runs the agents that always run, and unless the
/// game is paused, the others. Within each of these two groups, the agents run in the order in which they were last
/// woken: each message wakes an agent again. If a sleeping agent is woken after its group has started to run, it has
/// its turn in the next update.
#pragma once

#include "ABC_Agent.h"
#include "BnkLinkArray_Z.h"
#include "HashTable_Z.h"

class Game_Z;
class Node_Z;
class World_Z;
struct DrawInfo_Z;
struct RegMessage_Z;

struct ABC_AgentList_Z {
    ABC_Agent* first = nullptr;
    ABC_Agent* last = nullptr;

    void Add(ABC_Agent& agent);
    void Remove(ABC_Agent& agent);
};

class ABC_ScriptManager : public HeapObject_Z {
public:
    /// Registers the engine's agent classes.
    virtual void Init();
    virtual ~ABC_ScriptManager() = default;
    virtual void Shut() {}
    virtual void Update(f32 dt);
    virtual void MarkHandles();
    virtual void Minimize() { MinimizeReserve(); }

    /// Creates an agent. Null when there is no such class, or it isn't an agent class. `name` is the agent's name in
    /// the handle table; without it, that name is generated. GetName answers the name of the class.
    ABC_AgentHdl NewAgent(const Name_Z& cls, const char* name = nullptr);
    ABC_AgentHdl NewAgent(const char* cls) { return NewAgent(Name_Z(cls)); }
    /// Creates an agent of the class `cls`. Null when there is no such class, or when it isn't derived from `Agent`.
    template <class Agent>
    Handle_Z<Agent> NewAgentOf(const Name_Z& cls, const char* name = nullptr) {
        const Handle_Z<Agent> agent(NewAgent(cls, name));
        return agent.IsValid() && agent.Get()->IsA(Agent::GetClass()) ? agent : Handle_Z<Agent>();
    }

    /// Delivers a message in the next update after `delay` seconds. While the game is paused, only agents that always
    /// run get their messages. Of several messages that are due at once, the last one sent arrives first.
    void SendTimed(s32 id, ABC_Agent* target, f32 delay, f32 param = NoParam);
    /// Delivers a message at once, without a sender.
    void Send(s32 id, ABC_Agent* target, f32 param = NoParam);
    /// Drops the agent's timed messages with this id that haven't been delivered yet. Id 0: all of them.
    void FlushTimedMessagesTo(const ABC_Agent* target, s32 id);

    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    f32 GetTime() const { return time; } ///< seconds, without pauses

    /// Creates the agent that loads archives; `cls` is StreamAgent_Z or derived from it.
    void SetStreamAgent(const Name_Z& cls) { streamAgent = NewAgent(cls); }
    const ABC_AgentHdl& GetStreamAgent() const { return streamAgent; }

    /// Reads the names of the messages from ABC_Message_Engine.h, for tools that use them. The game reads none.
    virtual void ReadEnumFromFiles();
    /// Adds the names of an enumeration. A name without a value gets the next number.
    static void ReadEnumFromFile(const char* path, HashTableBase_Z<S32Hash_Z>& names);

    // ---- Called at events in the engine. The game overrides those that it needs.
    virtual void Draw(DrawInfo_Z& info) {}
    /// Called for a new game, before its nodes get their agents. GameAgentSet is called afterwards.
    virtual void GameSet(const Handle_Z<Game_Z>& game) {}
    virtual void GameAgentSet(const Handle_Z<Game_Z>& game) {}
    virtual void ActivateGame(const Handle_Z<Game_Z>& game) {}
    /// Called each time a game is given viewports, even if it had some before.
    virtual void ViewportDone(const Handle_Z<Game_Z>& game) {}
    virtual void GameReseted(const Handle_Z<Game_Z>& game) {}
    virtual void RemoveGame(const Handle_Z<Game_Z>& game) {}
    virtual void GameRemoved() {}
    virtual void WorldAdded(const Handle_Z<World_Z>& world) {}
    /// Called for each tree of nodes that a streamed part of a level has added to the world. `part`: the tree's top
    /// node.
    virtual void StreamDone(const Handle_Z<Game_Z>& game, const Handle_Z<Node_Z>& part) {}
    virtual void StreamDone(const Handle_Z<Game_Z>& game, s32 subLevel) {}
    virtual void StreamRemoving(const Handle_Z<Game_Z>& game, const Handle_Z<Node_Z>& part) {}
    /// Called when the animation of a node reaches a message on its track.
    virtual void InterpKeyframeMsg(const RegMessage_Z& message) {}

    // ---- For agents
    void File(ABC_Agent& agent, abc_agentState state);
    void RemoveAgent(ABC_Agent& agent);
    /// NewMessage and NewBehavior answer null when the heap is full.
    ABC_Message* NewMessage() { return messages.New(); }
    ABC_Behavior* NewBehavior() { return behaviors.New(); }
    void Release(ABC_MessageList& list);
    void Release(ABC_MessageList&& list) { Release(list); }
    /// Frees memory that messages and behaviours don't use any more.
    void MinimizeReserve();
    const BnkLinkArray_Z<ABC_Message>& GetMessagePool() const { return messages; }
    const BnkLinkArray_Z<ABC_Behavior>& GetBehaviorPool() const { return behaviors; }

private:
    enum Group : s32 { AlwaysRunning, Pausable, NbGroups };
    void CheckTimedMessages(f32 dt);
    void Run(Group group);

    bool paused = false;
    bool updating = false;
    f32 time = 0;
    ABC_AgentHdl streamAgent;
    ABC_AgentList_Z agents[NbGroups][NbAgentStates];
    ABC_MessageList timed; ///< the newest first
    BnkLinkArray_Z<ABC_Message> messages;
    BnkLinkArray_Z<ABC_Behavior> behaviors;
    HashTableBase_Z<S32Hash_Z> messageNames;
};
