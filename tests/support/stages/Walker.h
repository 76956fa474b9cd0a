/// An agent that walks through a level and is noticed by the volumes there.
///
///     Walker& mouse = AddWalker(game, "MOUSE", {0, 0, 0});
///     mouse.Walk({1, 0, 0});
#pragma once

#include "ABC_ScriptManager.h"
#include "Agent_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "ObjectMove_Z.h"

class Feet : public ObjectMove_Z {
public:
    Feet() { EnableFlag(MoverFlag::Volumes); }
    void Reset() override {
        ObjectMove_Z::Reset();
        EnableFlag(MoverFlag::Volumes);
    }
    void Update(f32 dt) override { speed = walk; }

    Vec3f walk = VEC3F_NULL;
};

class Walker : public Agent_Z {
    AGENT_Z(Walker, Agent_Z);

public:
    void Init() override {
        Agent_Z::Init();
        EnableFlag(AgentFlag::KeptBySuspend); // so that he also walks where no camera sees him
        feet = Handle_Z<Feet>(gData.ClassMgr->CreateNewHandle(new Feet, Name_Z("FEET"), -1, 0));
    }
    void UseNode(const Node_ZHdl& newNode) override {
        Agent_Z::UseNode(newNode);
        feet.Get()->SetNodeObject(newNode);
    }
    void RegisterWithGame(const Game_ZHdl& newGame) override {
        Agent_Z::RegisterWithGame(newGame);
        newGame.Get()->DeclareObjectManipulator(feet);
    }
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override {
        Agent_Z::UnRegisterFromGame(oldGame);
        oldGame.Get()->UnDeclareObjectManipulator(feet);
    }
    void Suspend() override { feet.Get()->Deactivate(); }
    void Restore() override { feet.Get()->Activate(); }
    bool MarkHandles() override {
        if (!Agent_Z::MarkHandles()) return false;
        gData.ClassMgr->MarkHandles(feet);
        return true;
    }
    /// Sets the speed, in units per second.
    void Walk(const Vec3f& speed) { feet.Get()->walk = speed; }

private:
    Handle_Z<Feet> feet;
};

/// Adds a walking agent. Its node is a child of the level's root, and has the size of a ball of that radius.
template <class Agent = Walker>
Agent& AddWalker(Game_Z& game, const char* name, const Vec3f& place, f32 radius = 0.1f) {
    struct Body : Object_Z {
        explicit Body(f32 radius) {
            sphere = {VEC3F_NULL, radius};
            flags = ObjectFlag::NoDrawGrid;
            geometryType = ROTSHAPE_Z;
        }
    };
    RegisterAgents<Walker, Agent>();
    const Node_ZHdl node(gData.ClassMgr->NewObject(Name_Z("Node_Z"), Name_Z(name)));
    node.Get()->SetObject(Object_ZHdl(gData.ClassMgr->CreateNewHandle(new Body(radius), Name_Z(name), -1, 0)).Get());
    node.Get()->SetTranslation(place);
    Node_Z* root = game.GetWorld().Get()->GetRoot().Get();
    root->AddSon(node, false);
    root->Update();
    game.CreateAgentForNode(node.Get(), Name_Z(Agent::GetClass().name));
    Agent& agent = static_cast<Agent&>(*node.Get()->GetAgent().Get());
    agent.RegisterWithGame(Game_ZHdl(game.GetHandle()));
    agent.Restore();
    return agent;
}
