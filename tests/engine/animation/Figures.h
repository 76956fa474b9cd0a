/// Builds a figure and its animations from a test's records, with an agent that plays them.
#pragma once

#include "AnimationWriter.h"
#include "FigureWriter.h"
#include "Listener.h"
#include "Records.h"
#include "Skel_Z.h"

// Turns written records into loaded resources and joins them into a figure that can play. Build
// loads the skeleton and hangs it on the node before the agent takes that node and is restored, so
// skel, agent and player stay null until Build has run, and Bone and At need it first.
struct Figures : testing::Test {
    template <class T>
    T& Load(const char* cls, const std::string& name, const ByteWriter& record) {
        T& loaded = *Handle_Z<T>(gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name.c_str()))).Get();
        loaded.SetName(Name_Z(name.c_str()), false);
        LoadRecord(loaded, record);
        loaded.EndLoad();
        loaded.AfterEndLoad();
        return loaded;
    }
    Animation_ZHdl Add(const AnimationWriter& move) {
        // The counter is raised before it is used, so the names run MOVE1, MOVE2 and so on, and
        // two animations of one test never share a name.
        return Animation_ZHdl(Load<Animation_Z>("Animation_Z", "MOVE" + std::to_string(++nbMoves), move).GetHandle());
    }
    void Build(const SkeletonWriter& record, u32 agentFlags = 0) {
        skel = &Load<Skel_Z>("Skel_Z", "FIGURE", record);
        node.SetObjectDatas(Skel_ZHdl(skel->GetHandle()));
        node.EnableFlag(NodeFlag::HasSkeleton);
        agent = &Listener::On(world, node, agentFlags);
        agent->Restore();
        player = agent->GetPlayer().Get();
    }
    BoneNode_Z& Bone(const char* name) const { return *skel->FindNodeByName(Name_Z(name)); }
    Vec3f At(const char* name) const { return Bone(name).GetWorldTranslation(); }

    World world;
    Node_Z& node = world.AddNode("FIGURE");
    Skel_Z* skel = nullptr;
    Listener* agent = nullptr;
    PlayAnim_Z* player = nullptr;
    s32 nbMoves = 0;
};
