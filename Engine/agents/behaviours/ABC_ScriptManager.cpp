#include "ABC_ScriptManager.h"
#include "AnimatedAgent_Z.h"
#include "AnimationManager_Z.h"
#include "Breakable_Z.h"
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "File_Z.h"
#include "Globals_Z.h"
#include "LodAgent_Z.h"
#include "ParticlesAgent_Z.h"
#include "RtcAgent_Z.h"
#include "SkinAgent_Z.h"
#include "StreamAgent_Z.h"
#include "VolumeAgent_Z.h"
#include <cstdlib>
#include <cstring>

void ABC_ScriptManager::Init() {
    RegisterAgents<Agent_Z, StreamAgent_Z, AnimatedMsgAgent_Z, AnimatedAgent_Z, LodDynAgent_Z, SkinAgent_Z,
                   MovingAgent_Z, Throwable_Z, LodAgent_Z, Breakable_Z, VolumeAgent_Z, SubLevelVolumeAgent_Z,
                   CameraAgent_Z, ParticlesAgent_Z, RtcAgent_Z>();
}

void ABC_ScriptManager::MarkHandles() { gData.ClassMgr->MarkHandles(streamAgent); }

// ---- Agents and their lists

void ABC_AgentList_Z::Add(ABC_Agent& agent) {
    agent.list = this;
    agent.next = nullptr;
    agent.previous = last;
    (last ? last->next : first) = &agent;
    last = &agent;
}

void ABC_AgentList_Z::Remove(ABC_Agent& agent) {
    (agent.previous ? agent.previous->next : first) = agent.next;
    (agent.next ? agent.next->previous : last) = agent.previous;
    agent.list = nullptr;
}

ABC_AgentHdl ABC_ScriptManager::NewAgent(const Name_Z& cls, const char* name) {
    constexpr Name_Z Root("ABC_Agent");
    ClassManager_Z& classes = *gData.ClassMgr;
    if (!classes.IsObjectInherit(cls, Root)) return {};
    const ABC_AgentHdl created(name ? classes.NewObject(cls, Name_Z(name)) : classes.NewObject(cls));
    ABC_Agent* agent = created.Get();
    if (!agent) return {};
    agent->SetName(cls, false);
    // Put the agent into the list for its state. It is already in a list if it was sent a message during its Init.
    if (!agent->list) File(*agent, agent->state);
    return created;
}

void ABC_ScriptManager::File(ABC_Agent& agent, abc_agentState state) {
    if (agent.list) agent.list->Remove(agent);
    agents[agent.HasFlag(AgentFlag::AlwaysRuns) ? AlwaysRunning : Pausable][state].Add(agent);
}

void ABC_ScriptManager::RemoveAgent(ABC_Agent& agent) {
    agent.FlushAllMessages(true);
    while (ABC_Behavior* behavior = agent.behaviors) {
        agent.behaviors = behavior->next;
        behaviors.Release(behavior);
    }
    if (agent.list) agent.list->Remove(agent);
}

// ---- The update

void ABC_ScriptManager::Update(f32 dt) {
    if (!CHECK_Z(!updating, "agents are running already")) return;
    updating = true;
    CheckTimedMessages(dt);
    // A script that activates a game also calls this, perhaps from an object that a collection would delete.
    const bool wasForbidden = gData.ClassMgr->ForbidCheckHandles(true);
    Run(AlwaysRunning);
    if (!paused) {
        // From now on, agents can read the messages that animations sent in the last frame.
        if (dt != 0) gData.AnimMgr->SwapMsgArray();
        time += dt;
        Run(Pausable);
    }
    // Keep one bank of messages: otherwise each frame that sends a message would allocate it again.
    if (messages.GetCapacity() > messages.BankSize) messages.Minimize();
    behaviors.Minimize();
    updating = false;
    gData.ClassMgr->ForbidCheckHandles(wasForbidden);
}

void ABC_ScriptManager::Run(Group group) {
    ABC_AgentList_Z& marked = agents[group][AgentMarked];
    ABC_AgentList_Z& running = agents[group][AgentRunning];
    while (marked.first) marked.first->SetState(AgentRunning);
    // An agent leaves the list when it runs, and may remove others from it.
    while (running.first) running.first->Execution();
}

void ABC_ScriptManager::MinimizeReserve() {
    messages.Minimize();
    behaviors.Minimize();
}

// ---- Messages

void ABC_MessageList::Add(ABC_Message* message) {
    message->next = nullptr;
    (last ? last->next : first) = message;
    last = message;
}

void ABC_MessageList::AddFirst(ABC_Message* message) {
    message->next = first;
    first = message;
    if (!last) last = message;
}

void ABC_ScriptManager::Release(ABC_MessageList& list) {
    while (ABC_Message* message = list.first) {
        list.first = message->next;
        messages.Release(message);
    }
    list.last = nullptr;
}

void ABC_ScriptManager::Send(s32 id, ABC_Agent* target, f32 param) {
    if (target) target->Receive(id, BaseObject_ZHdl(), param);
}

void ABC_ScriptManager::SendTimed(s32 id, ABC_Agent* target, f32 delay, f32 param) {
    ABC_Message* message = target ? NewMessage() : nullptr;
    if (!message) return;
    message->sender = target->GetHandle();
    message->id = id;
    message->param = param;
    message->time = delay;
    timed.AddFirst(message);
}

void ABC_ScriptManager::FlushTimedMessagesTo(const ABC_Agent* target, s32 id) {
    if (!timed.first) return;
    Release(timed.Take([&](const ABC_Message& message) {
        return message.sender == target->GetHandle() && (id == 0 || message.id == id);
    }));
}

void ABC_ScriptManager::CheckTimedMessages(f32 dt) {
    ABC_MessageList due = timed.Take([&](ABC_Message& message) {
        const ABC_Agent* target = ABC_AgentHdl(message.sender).Get();
        if (paused && target && !target->HasFlag(AgentFlag::AlwaysRuns)) return false;
        return (message.time -= dt) <= 0;
    });
    while (ABC_Message* message = due.first) {
        due.first = message->next;
        ABC_Agent* target = ABC_AgentHdl(message->sender).Get();
        message->sender = BaseObject_ZHdl();
        if (target)
            target->Receive(message);
        else
            messages.Release(message);
    }
}

// ---- Names of messages

void ABC_ScriptManager::ReadEnumFromFiles() {
    ReadEnumFromFile("..\\Engine\\Includes\\ABC_Message_Engine.h", messageNames);
}

/// Reads the next word outside of comments. False at the end of the file.
static bool ReadWord(File_Z& file, char (&word)[256]) {
    while (file.ReadString(word)) {
        if (std::strstr(word, "/*")) {
            const char* end;
            while (!(end = std::strstr(word, "*/")))
                if (!file.ReadString(word)) return false;
            std::memmove(word, end + 2, std::strlen(end + 2) + 1);
        }
        if (std::strstr(word, "//")) {
            // ReadString has also read the character behind the word. Step back, since that may be the end of the line.
            file.SetCurPos(u32(file.GetCurPos()) - 1);
            while (!file.IsEOF() && file.ReadChar() != '\n') {
            }
        } else if (*word) {
            return true;
        }
    }
    return false;
}

void ABC_ScriptManager::ReadEnumFromFile(const char* path, HashTableBase_Z<S32Hash_Z>& names) {
    File_Z file;
    char word[256];
    if (!gData.ClassMgr->GetFile(path, file)) return;
    while (file.ReadString(word) && !std::strchr(word, '{')) {
    }

    s32 value = names.GetCount();
    u32 latest = 0;
    while (ReadWord(file, word) && !std::strchr(word, '}')) {
        if (std::strchr(word, '=')) {
            S32Hash_Z* name = names.Find(latest);
            if (name && file.ReadString(word)) value = (name->value = std::atoi(word)) + 1;
        } else {
            if (char* comma = std::strchr(word, ',')) *comma = 0;
            latest = Name_Z(word).GetID();
            if (names.Insert({latest, value})) ++value;
        }
    }
}
