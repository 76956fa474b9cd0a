/// Agents are the things that act in the game: a lamp, a guard, a trigger volume. An agent sleeps until a message wakes
/// it. In the next update it runs its behaviours once, and sleeps again. A sleeping agent costs no time.
///
/// A behaviour is a virtual function that reacts to messages. A class names its behaviours once:
///
///     class Lamp_G : public Agent_Z {
///         AGENT_Z(Lamp_G, Agent_Z, &Lamp_G::Glow, &Lamp_G::Flicker);
///
///     public:
///         virtual void Glow() {
///             if (Message(msg_touched)) SwitchOn();
///         }
///         /// During each storm, from the first thunder on.
///         virtual void Flicker() {
///             if (Starting() && !Message(msg_thunder)) return StartOver();
///             if (Message(msg_storm_over)) return StartOver();
///             Dim();
///             SendTimed(msg_flicker, this, 0.1f); // wakes it again
///         }
///     };
///
///     RegisterAgents<Lamp_G>(); // where the classes are registered: levels and scripts create it by its name
///
/// - `Message` finds the messages that arrived before this run. Those that are sent during it, also by the agent
///   itself, belong to the next run.
/// - Behaviours that are switched on together run in the order in which they are named, those of the base class first.
///   If another behaviour is switched on later for the first time, it runs before them.
/// - A subclass changes a behaviour by overriding the function. A behaviour keeps its data in members of the class.
/// - Behaviours belong to categories, which are switched on and off together. The default is cat_default, which an
///   Agent_Z switches on when it is created or reset. `{&Lamp_G::Glow, OnDemand}` runs only after
///   `ActivateBehavior(&Lamp_G::Glow)`.
/// - If other code needs all agents of a class, the class keeps an InstanceList.
///
/// `kinds/` has the agents from which a game derives its own (start at Agent_Z.h), `games/` the code that creates them
/// for the nodes of a level (Game_Z.h), `cameras/` the cameras that follow a player.
#pragma once

#include "ABC_Message_Engine.h"
#include "BaseObject_Z.h"
#include "Flags_Z.h"
#include <span>
#include <type_traits>
#include <utility>

/// A bit for each group of behaviours.
enum AgentCategory_Z : u32 {
    OnDemand = 0, ///< in no category
    cat_default = 1 << 0,
    cat_check_thrown = 1 << 1,
    cat_thrown = 1 << 2,
    cat_running_rtc = 1 << 3,
    cat_running_stream = 1 << 4,
};

using BehaviorFunction_Z = void (ABC_Agent::*)();

/// A behaviour as its class declares it: `&Lamp_G::Glow`, or with its categories `{&Lamp_G::Glow, cat_running_rtc}`. A
/// subclass that lists an inherited behaviour again gives it other categories.
struct AgentBehavior_Z {
    AgentBehavior_Z() = default;
    template <class Agent>
    AgentBehavior_Z(void (Agent::*behavior)(), u32 publicIn = cat_default, u32 privateIn = 0)
        : function(static_cast<BehaviorFunction_Z>(behavior)), publicIn(publicIn), privateIn(privateIn) {}

    BehaviorFunction_Z function = nullptr;
    u32 publicIn = 0;  ///< categories that switch it on and off
    u32 privateIn = 0; ///< categories that only switch it off
};

struct AgentClass_Z {
    const char* name;
    const AgentClass_Z* parent;
    std::span<const AgentBehavior_Z> behaviors;
};

/// Put this first in every agent class. Its parameters are the class, its base class and its own behaviours.
#define AGENT_Z(Class, Parent, ...)                                                                                    \
public:                                                                                                                \
    static const AgentClass_Z& GetClass() {                                                                            \
        static const AgentBehavior_Z behaviors[] = {__VA_ARGS__ __VA_OPT__(, ) AgentBehavior_Z()};                     \
        static const AgentClass_Z cls{#Class, &Parent::GetClass(),                                                     \
                                      std::span(behaviors).first(std::size(behaviors) - 1)};                           \
        return cls;                                                                                                    \
    }                                                                                                                  \
    const AgentClass_Z& GetAgentClass() const override { return GetClass(); }                                          \
    using AgentType_Z = Class

/// The state of one of an agent's behaviours.
struct ABC_Behavior {
    AgentBehavior_Z declared;
    bool active = false;
    bool started = false;
    bool visited = false; ///< whether it has had its turn in the current run
    ABC_Behavior* next = nullptr;
};

struct ABC_Message {
    BaseObject_ZHdl sender; ///< who sent it; a timed message has its receiver here until it is delivered
    s32 id = 0;
    f32 param = NoParam;
    f32 time = -1.0f; ///< when it was sent; for a timed message: the seconds left until delivery, 0 or less afterwards
    ABC_Message* next = nullptr;
};

struct ABC_MessageList {
    ABC_Message* first = nullptr;
    ABC_Message* last = nullptr;

    void Add(ABC_Message* message);
    void AddFirst(ABC_Message* message);
    /// Removes the messages for which `matches(message)` is true, and returns them in their order.
    template <class Matches>
    ABC_MessageList Take(Matches matches) {
        ABC_MessageList all = std::exchange(*this, {}), taken;
        while (ABC_Message* message = all.first) {
            all.first = message->next;
            (matches(*message) ? taken : *this).Add(message);
        }
        return taken;
    }
};

/// The script manager has a list of agents for each state. The state is the list's index.
enum abc_agentState : s32 { AgentNew, AgentWaiting, AgentRunning, AgentMarked, NbAgentStates };

class ABC_Agent : public BaseObject_Z {
public:
    ~ABC_Agent() override;

    static const AgentClass_Z& GetClass();
    virtual const AgentClass_Z& GetAgentClass() const { return GetClass(); }
    /// Whether the agent is of that class, or of one derived from it.
    bool IsA(const AgentClass_Z& cls) const {
        const AgentClass_Z* own = &GetAgentClass();
        while (own && own != &cls) own = own->parent;
        return own != nullptr;
    }

    /// Takes a message and wakes up. Usually called through `Send(msg_touched, lamp)`.
    void Receive(s32 id, const BaseObject_ZHdl& sender, f32 param);
    void Receive(ABC_Message* message);
    /// Wakes the agent. It runs in the next update, or already in the current one (see ABC_ScriptManager.h).
    void Activate();
    void Deactivate();
    abc_agentState GetState() const { return state; }
    /// Stop and restart what moves the agent, for example during a cutscene or when it is far away.
    virtual void Suspend() {}
    virtual void Restore() {}

    // ---- Flags (AgentFlag)
    bool HasFlag(u32 bits) const { return (flags & bits) != 0; }
    void EnableFlag(u32 bits) { flags |= bits; }
    void DisableFlag(u32 bits) { flags &= ~bits; }

    // ---- Switching behaviours on and off. Switching one on starts it from the beginning, unless it is on already.
    template <class Agent>
    void ActivateBehavior(void (Agent::*behavior)()) {
        Activate(FindOrCreate(static_cast<BehaviorFunction_Z>(behavior)));
    }
    template <class Agent>
    void DeactivateBehavior(void (Agent::*behavior)()) {
        if (ABC_Behavior* known = GetBehavior(behavior)) known->active = false;
    }
    template <class Agent>
    bool IsBehaviorActive(void (Agent::*behavior)()) const {
        const ABC_Behavior* known = GetBehavior(behavior);
        return known && known->active;
    }
    template <class Agent>
    bool IsBehaviorStarted(void (Agent::*behavior)()) const {
        const ABC_Behavior* known = GetBehavior(behavior);
        return known && known->started;
    }
    /// Switches on the behaviours that are public in the category.
    void ActivateCategory(AgentCategory_Z category);
    void DeactivateCategory(AgentCategory_Z category);
    void DeactivateAllBehaviors();
    /// Switches off all behaviours that are in none of these categories.
    void ResetAllBehaviorsExceptCategories(u32 kept);

    // ---- For behaviours
    /// Whether a message with this id has arrived. GetMessageSender and GetMessageParam then refer to the oldest one.
    bool Message(s32 id);
    const BaseObject_ZHdl& GetMessageSender() const { return messageSender; }
    f32 GetMessageParam() const { return messageParam; }
    /// Drops the oldest message with this id; false when there is none.
    bool FlushMessage(s32 id);
    /// Drops all messages with this id, or only those of one sender. False when there are none.
    bool FlushEveryMessage(s32 id, const ABC_Agent* sender = nullptr);
    void FlushAllMessages(bool timedToo);
    /// True in the current behaviour's first run after it was switched on, and in the first after each StartOver.
    bool Starting() const { return starting; }
    /// Makes the current behaviour start again in the agent's next run. A behaviour calls this while it still waits for
    /// its cue, or when it has finished and is to run again.
    void StartOver();

private:
    friend class ABC_ScriptManager;
    friend struct ABC_AgentList_Z;

    void SetState(abc_agentState newState);
    void Execution();
    ABC_Behavior* NextToRun(ABC_Behavior* from) const;
    ABC_Behavior* GetBehavior(BehaviorFunction_Z function) const;
    template <class Agent>
    ABC_Behavior* GetBehavior(void (Agent::*behavior)()) const {
        return GetBehavior(static_cast<BehaviorFunction_Z>(behavior));
    }
    ABC_Behavior* FindOrCreate(BehaviorFunction_Z function);
    void Activate(ABC_Behavior* behavior);

    abc_agentState state = AgentNew;
    u32 flags = 0;
    // The script manager's list of agents in the same state.
    struct ABC_AgentList_Z* list = nullptr;
    ABC_Agent* next = nullptr;
    ABC_Agent* previous = nullptr;

    ABC_Behavior* behaviors = nullptr; ///< the newest first
    ABC_Behavior* current = nullptr;   ///< the behaviour that is running
    bool starting = false;
    bool rescan = false; ///< this run has switched on a behaviour. It may be before `current`, so the search for the
                         ///< next one to run starts at the front again.

    ABC_MessageList messages; ///< those that the current run reads
    ABC_MessageList incoming;
    BaseObject_ZHdl messageSender;
    f32 messageParam = 0;
};
using ABC_AgentHdl = Handle_Z<ABC_Agent>;

/// The agent as an object of that class; null when it isn't one.
template <class Agent>
Agent* AgentCast(ABC_Agent* agent) {
    return agent && agent->IsA(Agent::GetClass()) ? static_cast<Agent*>(agent) : nullptr;
}

void RegisterAgent(const AgentClass_Z& cls, BaseObject_Z* (*factory)());

/// Registers agent classes, so that they can be created by name.
template <class... Agents>
void RegisterAgents() {
    static_assert((std::is_same_v<typename Agents::AgentType_Z, Agents> && ...), "an agent class begins with AGENT_Z");
    (RegisterAgent(Agents::GetClass(), [] { return static_cast<BaseObject_Z*>(new Agents); }), ...);
}
