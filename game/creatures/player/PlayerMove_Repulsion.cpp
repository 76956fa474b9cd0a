// Pushes a player aside when he would stand on or inside others.
#include "BonePlace.h"
#include "Bones_G.h"
#include "DVXGameMgr_G.h"
#include "GangAgent_G.h"
#include "Lod_Z.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "RepulseAnimatedAgent_G.h"
#include "ScriptManager_G.h"
#include "Smooth_Z.h"
#include "States_G.h"

namespace {
constexpr f32 MaxRepulseSpeed = 2, LeastRepulseSpeed = 0.05f;
constexpr f32 RepulseDecay = 1.5f; ///< how fast RepulseSpeed fades, as a rate of Smooth

// How hard he is pushed by a GangAgent_G, by a RepulseAnimatedAgent_G, by a creature, and by what a creature carries.
// In units / s².
constexpr f32 GangPush = 5, FigurePush = 10, CreaturePush = 5, LoadPush = 15;

/// A named sphere of a node's object, in the world.
std::optional<Sphere_Z> FindSphere(const Node_Z* node, const char* name) {
    const Lod_Z* object = Lod_Z::Of(node);
    s32 index = 0;
    const SphereCol_Z* sphere = object ? object->ItSphere(index, Name_Z(name)) : nullptr;
    if (!sphere) return {};
    return Sphere_Z(node->GetWorldMatrix() * sphere->Shape.Centre, sphere->Shape.Radius * node->GetWorldScale());
}
} // namespace

void PlayerMove_G::UpdateRepulsion(const Player_G& player, f32 dt) {
    constexpr f32 GangRadius = 0.25f, FigureRadius = 0.2f;
    Repulsed = false;
    for (const GangAgent_G* gang : GangAgent_G::instances)
        RepulseFromBone(*gang, Bone::Spine1, GangRadius, dt, GangPush);
    for (const RepulseAnimatedAgent_G* figure : RepulseAnimatedAgent_G::instances)
        RepulseFromBone(*figure, Bone::Spine, FigureRadius, dt, FigurePush);
    for (const Creatures_G* other : Creatures_G::instances) {
        const Node_Z* body = other->GetNode().Get();
        if (other == &player || !body || !other->GetMover() || body->HasFlag(NodeFlag::Hidden) ||
            !body->HasFlag(NodeFlag::Collides))
            continue;
        StrikeIfInWrath(player, *other);
        RepulseFromCreature(*other, dt);
    }

    RepulseSpeed = Smooth(RepulseSpeed, VEC3F_NULL, RepulseDecay, dt);
    if (RepulseSpeed.GetNorm() > LeastRepulseSpeed) SetMyPos(GetPos() + RepulseSpeed * dt, false);
    RepulsedTime = Repulsed ? RepulsedTime + dt : 0;
}

/// While the cheat Wrath is active, a lone hero kills enemies by coming near them. Kills `other` if it is such an enemy
/// and the cheat works on it (IsInWrath).
void PlayerMove_G::StrikeIfInWrath(const Player_G& player, const Creatures_G& other) const {
    constexpr f32 Reach = 0.8f;
    if (!other.IsEnemy() || !other.IsInWrath() || !player.HasPelo() || ScriptMgr().GetNbPlayer() != 1) return;
    CreaturesMove_G& enemy = *other.GetMover();
    if (enemy.Dead || enemy.CurrentState == State::DEATHENEMIES || !Profile().IsCheatActive(Cheat::Wrath)) return;
    if ((enemy.GetPos() - GetPos()).GetNorm2() < Reach * Reach) enemy.ForceCurrentState(State::DEATHENEMIES);
}

void PlayerMove_G::RepulseFromBone(const Agent_Z& figure, s32 boneId, f32 radius, f32 dt, f32 strength) {
    const Node_Z* body = figure.GetNode().Get();
    if (!body || body->HasFlag(NodeFlag::Hidden)) return;
    if (const auto bone = GetBonePlace(*body, boneId)) RepulseFromPos(*bone, radius, dt, strength);
}

void PlayerMove_G::RepulseFromCreature(const Creatures_G& other, f32 dt) {
    constexpr f32 Tallest = 0.5f, HighestAbove = 0.1f;
    // How near he must be for a creature or its load to push him, as multiples of the radius of its sphere.
    constexpr f32 BodyReach = 1.5f, LoadReach = 2;
    const CreaturesMove_G& mover = *other.GetMover();
    const Vec3f position = GetPos();
    if (IsWallClimbing() || other.GetPersoHeight() > Tallest || mover.GetCommandType() == CommandType::Tapette ||
        mover.GetPos().y > position.y + HighestAbove)
        return;

    const std::optional<Sphere_Z> body = FindSphere(other.GetNode().Get(), "DURL");
    if (body && position.y < body->Centre.y + 2 * body->Radius)
        RepulseFromPos(body->Centre, BodyReach * body->Radius, dt, CreaturePush);

    const ObjectThrow_Z* carried = mover.GetCarried().Get();
    if (const std::optional<Sphere_Z> load = FindSphere(carried ? carried->GetNode().Get() : nullptr, "REPULSE"))
        if (const f32 reach = LoadReach * load->Radius; (load->Centre - position).GetNorm2() < reach * reach)
            RepulseFromPos(load->Centre, reach, dt, LoadPush);
}

void PlayerMove_G::RepulseFromPos(const Vec3f& centre, f32 radius, f32 dt, f32 strength) {
    const Vec3f offset = GetPos() - centre;
    const f32 distance = offset.HGetNorm();
    if (Abs(offset.y) >= radius || distance >= radius) return;
    const Vec3f away = distance > 1e-6f ? Vec3f(offset.x, 0, offset.z) / distance : VEC3F_FRONT;
    const f32 leaving = (GetSpeed() + RepulseSpeed) * away;
    if (leaving >= MaxRepulseSpeed) return;

    // The push grows over the outer quarter of the radius. Farther in, it has its full strength.
    const f32 push = Min(4 * (radius - distance) / radius, 1.0f) * strength * dt;
    RepulseSpeed += away * Min(push, MaxRepulseSpeed - leaving);
    Repulsed = true;
}
