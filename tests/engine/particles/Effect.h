/// A playing particle effect on a node of its own, with its agent.
#pragma once

#include "ParticlesAgent_Z.h"
#include "ParticlesManager_Z.h"
#include "ParticlesWriter.h"
#include "Records.h"
#include "World.h"

struct Effect {
    // Data, object and agent are created under one name, which also goes into the header. The data
    // is filled before the object reads its links and its own record, and the object is finished
    // before the node receives it.
    Effect(World& world, const std::string& name, const ParticlesWriter& record, const Vec3f& place = VEC3F_NULL)
        : node(world.AddNode(name.c_str(), nullptr, place)),
          agent(*ParticlesAgent_ZHdl(world.Create("ParticlesAgent_Z", name.c_str())).Get()) {
        BaseObject_Z& data = *gData.ClassMgr->NewResource(Name_Z("ParticlesData_Z"), Name_Z(name.c_str())).Get();
        LoadRecord(data, record.GetData());
        Particles_Z& object = *Handle_Z<Particles_Z>(world.Create("Particles_Z", name.c_str())).Get();
        const ByteWriter header = record.GetHeader(name, name);
        DataReader_Z links = ReadFrom(header);
        object.LoadLinks(links);
        LoadRecord(object, record);
        object.EndLoad();
        object.AfterEndLoad();

        node.SetObject(&object);
        node.AfterEndLoad();
        node.Update();
        // The agent is given its node before it is restored, so that there is a node to act on.
        agent.UseNode(Node_ZHdl(node.GetHandle()));
        agent.Restore();
    }

    /// The particles that are drawn, the oldest first.
    std::vector<_ParticleElement_Z> Live() const {
        // Only the first emitter is read. The elements are copied, so the result stays as it is
        // while the world runs on.
        std::vector<_ParticleElement_Z> live;
        for (const ParticleSphere_Z& group : NodeParticles_Z(&node).data->GetEmitters()[0].spheres)
            for (s16 i = 0, item = group.first; i < group.count; ++i, item = gData.ParticlesMgr->GetNext(item))
                live.push_back((*gData.ParticlesMgr)[item]);
        return live;
    }
    bool IsHidden() const { return node.HasFlag(NodeFlag::Hidden); }

    // These are references: an Effect returned by value still names the same node, and its end
    // destroys neither node nor agent.
    Node_Z& node;
    ParticlesAgent_Z& agent;
};
