// Suspends the things that are out of sight or far away, and wakes them when they come into view.
#include "Agent_Z.h"
#include "Camera_Z.h"
#include "Globals_Z.h"
#include "ObjectsGame_Z.h"
#include "Particles_Z.h"
#include "PlayParticles_Z.h"
#include "Renderer_Z.h"
#include <algorithm>

namespace {

/// Tells whether the cameras of a game see a node, and how near they are.
class Sight {
public:
    Sight(s32 firstViewport, s32 nbViewports) {
        for (s32 i = 0; i < nbViewports && firstViewport >= 0; ++i) {
            const Viewport_Z& viewport = gData.MainRdr->GetViewport(firstViewport + i);
            const Camera_Z* camera = viewport.GetCameraObject();
            // The zoom of a viewport is negative until it has been drawn for the first time: count that as 0.
            if (camera) views.Add({camera, Max(viewport.GetInvDTang(), 0.0f) * gData.MainRdr->GetParticlesFadeDist()});
        }
    }

    /// Whether a camera is nearer to the node than `distance`, which is squared. `inView`: only cameras that see the
    /// node count.
    bool IsNearerThan(const Node_Z& node, f32 distance, bool inView) const {
        return std::ranges::any_of(views, [&](const View& view) {
            const Sphere_Z seen = view.Seen(node.GetWorldSphere());
            return seen.Centre.GetNorm2() < distance && (!inView || view.Shows(seen));
        });
    }

    /// Whether a camera sees the sphere `around`, and is near enough that the node hasn't faded out.
    bool IsVisible(const Node_Z& node, const Sphere_Z& around) const {
        const f32 fadeOut = node.GetObject() ? node.GetObject()->GetFadeOut() : 0;
        return std::ranges::any_of(views, [&](const View& view) {
            constexpr f32 FadeLength = 1;
            const Sphere_Z seen = view.Seen(around);
            const f32 fadesAt = fadeOut * view.fadeScale * node.GetWorldScale();
            return view.Shows(seen) && (fadeOut <= 0 || seen.Centre.GetNorm() - fadesAt < FadeLength);
        });
    }

private:
    struct View {
        const Camera_Z* camera;
        f32 fadeScale;

        Sphere_Z Seen(const Sphere_Z& sphere) const { return {camera->GetViewMatrix() * sphere.Centre, sphere.Radius}; }
        bool Shows(const Sphere_Z& seen) const {
            u32 crossed;
            return SphereVsFrustrum(camera->GetFrustrum(), seen, crossed);
        }
    };
    StaticArray_Z<View, 4> views;
};

bool DecidesItself(const Agent_Z& agent) { return agent.HasFlag(AgentFlag::KeptBySuspend | AgentFlag::StaysSuspended); }

void SetAwake(Agent_Z& agent, bool awake) { awake ? agent.Restore() : agent.Suspend(); }

void ClipMover(const Sight& sight, ObjectMove_Z& mover) {
    Node_Z* node = mover.GetNode().Get();
    if (!node) return;
    const bool drawn = node->HasFlag(NodeFlag::Drawn);
    node->DisableFlag(NodeFlag::Drawn);
    Agent_Z* agent = node->GetAgent().Get();
    if (mover.HasFlag(MoverFlag::Player) || (agent && DecidesItself(*agent))) return;

    const f32 far = agent ? agent->GetMaxActiveDistance() : Agent_Z::DefaultMaxActiveDistance;
    const f32 near = agent ? agent->GetMinActiveDistance() : 0;
    const bool awake =
        drawn ? far <= 0 || sight.IsNearerThan(*node, far, true) : sight.IsNearerThan(*node, near, false);
    if (agent)
        SetAwake(*agent, awake);
    else if (awake)
        mover.Activate();
    else
        mover.Deactivate();
}

void ClipNode(const Sight& sight, const Node_Z& node) {
    Agent_Z* agent = node.GetAgent().Get();
    if (!agent || DecidesItself(*agent)) return;
    SetAwake(*agent, !node.HasFlag(NodeFlag::Hidden) && sight.IsNearerThan(node, agent->GetMaxActiveDistance(), true) &&
                         sight.IsVisible(node, node.GetWorldSphere()));
}

void ClipParticles(const Sight& sight, const PlayParticles_Z& player) {
    const Node_Z* node = player.GetNode().Get();
    Agent_Z* agent = node && !node->HasFlag(NodeFlag::Hidden) ? node->GetAgent().Get() : nullptr;
    if (!agent || DecidesItself(*agent)) return;
    if (const ParticlesData_Z* data = NodeParticles_Z(node).data)
        SetAwake(*agent, sight.IsVisible(*node, data->GetSphere()));
}

} // namespace

void ObjectsGameClip_Z::Update(f32 dt) {
    ObjectsGame_Z* objects = registry.Get();
    if (!objects) return;
    objects->UpdateBuffer();
    objects->busy = true;
    UpdateObjectActivity(*objects);
    objects->busy = false;
}

void ObjectsGameClip_Z::UpdateObjectActivity(const ObjectsGame_Z& objects) const {
    const Sight sight(GetFirstViewport(), gData.MainRdr ? GetNbViewports() : 0);
    for (s32 i = objects.movers.GetSize() - 1; i >= 0; --i)
        if (ObjectMove_Z* mover = objects.movers[i].Get()) ClipMover(sight, *mover);
    for (s32 i = 0; i < objects.nodes.GetSize(); ++i)
        if (const Node_Z* node = objects.nodes[i].Get()) ClipNode(sight, *node);
    for (s32 i = 0; i < objects.particles.GetSize(); ++i)
        if (const PlayParticles_Z* player = objects.particles[i].Get()) ClipParticles(sight, *player);
}
