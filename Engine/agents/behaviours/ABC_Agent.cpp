/*
 * Runs an agent's behaviours over the messages it has received. Receiving queues a message in
 * `incoming` and marks the agent. Execution then moves that queue to `messages`, gives each active
 * behaviour its turn, and releases what was read. Behaviour records are created on first use and
 * stay linked, newest first, so switching one off only clears flags. Messages, behaviour records
 * and state lists come from the script manager, which must exist before an agent is used.
 */
#include "ABC_Agent.h"
#include "ABC_ScriptManager.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"

// The class must have a parent, because its name is read here; ABC_Agent's own description has
// none.
void RegisterAgent(const AgentClass_Z& cls, BaseObject_Z* (*factory)()) {
    gData.ClassMgr->RegisterClass(cls.name, cls.parent->name, factory);
}

const AgentClass_Z& ABC_Agent::GetClass() {
    static constexpr AgentClass_Z cls{"ABC_Agent", nullptr, {}};
    return cls;
}

ABC_Agent::~ABC_Agent() {
    if (gData.ScriptMgr) gData.ScriptMgr->RemoveAgent(*this);
}

// ---- Running

void ABC_Agent::SetState(abc_agentState newState) {
    gData.ScriptMgr->File(*this, newState);
    state = newState;
}

void ABC_Agent::Activate() {
    if (state != AgentRunning) SetState(AgentMarked);
}

void ABC_Agent::Deactivate() {
    // A new agent stays new; pending messages stay queued in either case.
    if (state != AgentNew) SetState(AgentWaiting);
}

void ABC_Agent::Execution() {
    for (ABC_Behavior* behavior = behaviors; behavior; behavior = behavior->next) behavior->visited = false;
    // This must come before the behaviours run. One that sends its own agent a message marks it
    // again, and going to sleep after the loop would undo that mark.
    SetState(AgentWaiting);
    messages = std::exchange(incoming, {});

    rescan = false;
    // `rescan` stays set for the rest of the run, and `visited` keeps behaviours that have had
    // their turn from running again.
    for (current = NextToRun(behaviors); current; current = NextToRun(rescan ? behaviors : current)) {
        current->visited = true;
        starting = !current->started;
        // Set before the call, so that a StartOver inside the behaviour can clear it again.
        current->started = true;
        (this->*current->declared.function)();
    }
    gData.ScriptMgr->Release(messages);
}

ABC_Behavior* ABC_Agent::NextToRun(ABC_Behavior* from) const {
    while (from && (!from->active || from->visited)) from = from->next;
    return from;
}

void ABC_Agent::StartOver() {
    if (CHECK_Z(current, "StartOver outside of a behaviour")) current->started = false;
}

// ---- Behaviours

ABC_Behavior* ABC_Agent::GetBehavior(BehaviorFunction_Z function) const {
    ABC_Behavior* behavior = behaviors;
    while (behavior && behavior->declared.function != function) behavior = behavior->next;
    return behavior;
}

/// The declaration of a behaviour in the agent's class, or else in the nearest base class.
static AgentBehavior_Z FindDeclared(const AgentClass_Z* cls, BehaviorFunction_Z function) {
    for (; cls; cls = cls->parent)
        for (const AgentBehavior_Z& behavior : cls->behaviors)
            if (behavior.function == function) return behavior;
    // A function that no class lists can still be switched on by hand, but belongs to no category.
    return {function, OnDemand};
}

ABC_Behavior* ABC_Agent::FindOrCreate(BehaviorFunction_Z function) {
    if (ABC_Behavior* known = GetBehavior(function)) return known;
    ABC_Behavior* created = gData.ScriptMgr->NewBehavior();
    if (!created) return nullptr;
    created->declared = FindDeclared(&GetAgentClass(), function);
    created->next = behaviors;
    return behaviors = created;
}

void ABC_Agent::Activate(ABC_Behavior* behavior) {
    if (!behavior || behavior->active) return;
    behavior->active = true;
    behavior->started = false;
    rescan = true;
}

// The walk goes from the agent's class to its bases, so newly created base behaviours end up
// before those of the subclass.
void ABC_Agent::ActivateCategory(AgentCategory_Z category) {
    // Begin with the last behaviour. Each new one is put at the front of the agent's list, so the first one ends up in
    // front.
    for (const AgentClass_Z* cls = &GetAgentClass(); cls; cls = cls->parent)
        for (size_t i = cls->behaviors.size(); i-- > 0;) {
            if (!(cls->behaviors[i].publicIn & category)) continue;
            // A subclass may have named this behaviour again without the category. In that case, don't switch it on.
            ABC_Behavior* behavior = FindOrCreate(cls->behaviors[i].function);
            if (behavior && behavior->declared.publicIn & category) Activate(behavior);
        }
}

void ABC_Agent::DeactivateCategory(AgentCategory_Z category) {
    for (ABC_Behavior* behavior = behaviors; behavior; behavior = behavior->next)
        if ((behavior->declared.publicIn | behavior->declared.privateIn) & category) behavior->active = false;
}

void ABC_Agent::DeactivateAllBehaviors() {
    for (ABC_Behavior* behavior = behaviors; behavior; behavior = behavior->next) behavior->active = false;
}

// OnDemand behaviours share no bit with `kept`, so they are reset too. Clearing `visited` lets a
// behaviour that is switched on again during the same run have a second turn.
void ABC_Agent::ResetAllBehaviorsExceptCategories(u32 kept) {
    for (ABC_Behavior* behavior = behaviors; behavior; behavior = behavior->next)
        if (!((behavior->declared.publicIn | behavior->declared.privateIn) & kept))
            behavior->active = behavior->started = behavior->visited = false;
}

// ---- Messages

void ABC_Agent::Receive(s32 id, const BaseObject_ZHdl& sender, f32 param) {
    ABC_Message* message = gData.ScriptMgr->NewMessage();
    // Without a message, the agent isn't woken either.
    if (!message) return;
    message->sender = sender;
    message->id = id;
    message->param = param;
    message->time = gData.ScriptMgr->GetTime();
    Receive(message);
}

void ABC_Agent::Receive(ABC_Message* message) {
    incoming.Add(message);
    Activate();
}

// The message stays in the list, so later behaviours in this run find it too. When none matches,
// the sender and parameter of the last match remain.
bool ABC_Agent::Message(s32 id) {
    for (const ABC_Message* message = messages.first; message; message = message->next) {
        if (message->id != id) continue;
        messageSender = message->sender;
        messageParam = message->param;
        return true;
    }
    return false;
}

bool ABC_Agent::FlushMessage(s32 id) {
    bool found = false;
    // `found = true` is an assignment that ends the matching. With two such messages in `messages`
    // and one in `incoming`, only the first of the two is taken.
    auto isFirst = [&](const ABC_Message& message) { return !found && message.id == id && (found = true); };
    gData.ScriptMgr->Release(messages.Take(isFirst));
    gData.ScriptMgr->Release(incoming.Take(isFirst));
    return found;
}

bool ABC_Agent::FlushEveryMessage(s32 id, const ABC_Agent* sender) {
    bool found = false;
    auto matches = [&](const ABC_Message& message) {
        return message.id == id && (!sender || message.sender.Get() == sender) && (found = true);
    };
    gData.ScriptMgr->Release(messages.Take(matches));
    gData.ScriptMgr->Release(incoming.Take(matches));
    return found;
}

void ABC_Agent::FlushAllMessages(bool timedToo) {
    gData.ScriptMgr->Release(messages);
    gData.ScriptMgr->Release(incoming);
    if (timedToo) gData.ScriptMgr->FlushTimedMessagesTo(this, 0);
}
