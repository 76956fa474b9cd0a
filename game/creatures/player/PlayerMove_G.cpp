#include "PlayerMove_G.h"
#include "Bones_G.h"
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "EditorText_G.h"
#include "FXVolumeAgent_G.h"
#include "GameParticleMgr_G.h"
#include "Game_Z.h"
#include "GangAgent_G.h"
#include "IT_COLLECT_G.h"
#include "IT_Carrying.h"
#include "ImpactVolumeAgent_G.h"
#include "LevelAgent_G.h"
#include "Lod_Z.h"
#include "Player_G.h"
#include "RepulseAnimatedAgent_G.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "Smooth_Z.h"

namespace {
/// Only the shapes of things and of bones hurt, never a floor.
constexpr ColMasks HazardQuery = {ColKind::Lod | ColKind::BoneBoxes | ColKind::BoneSpheres | u64(GroundKind::Harmful) |
                                      u64(GroundKind::SecondHarmful),
                                  ColKind::Patches | ColKind::Walls};
constexpr ColMasks CollectQuery = {ColKind::Lod | PrimitiveFlag::Carry | PrimitiveFlag::Listed,
                                   ColKind::Patches | ColKind::Walls};

constexpr f32 MaxRepulseSpeed = 2, LeastRepulseSpeed = 0.05f;
constexpr f32 RepulseDecay = 1.5f; ///< for Smooth

bool HasCheat(Cheat cheat) { return ScriptMgr().GetDVXGameMgr().IsCheatActive(cheat); }

Vec3f LevelWay(const Vec3f& from, const Node_Z& to) {
    Vec3f way = to.GetWorldTranslation() - from;
    way.y = 0;
    way.CHNormalize();
    return way;
}

/// A named sphere of a node's object, in the world.
std::optional<Sphere_Z> FindSphere(const Node_Z* node, const char* name) {
    const Lod_Z* object = Lod_Z::Of(node);
    s32 index = 0;
    const SphereCol_Z* sphere = object ? object->ItSphere(index, Name_Z(name)) : nullptr;
    if (!sphere) return {};
    return Sphere_Z(node->GetWorldMatrix() * sphere->Shape.Centre, sphere->Shape.Radius * node->GetWorldScale());
}

/// The son of "DUMMY_TELEP" that the debug commands ask for.
const Node_Z* FindWantedDummy() {
    const Node_Z* dummies = ScriptMgr().RetrieveNode(Name_Z("DUMMY_TELEP")).Get();
    s32 index = 0;
    for (const Node_Z* dummy = dummies ? dummies->GetHeadSon() : nullptr; dummy; dummy = dummy->GetNext(), ++index) {
        const bool byName = gDebug.DummyToGo == DebugSwitches_G::DummyByName;
        if (byName ? (*EditorLines(dummy->GetUserDefine()).begin()).Is(gDebug.DummyToGoName.Get())
                   : index == gDebug.DummyToGo)
            return dummy;
    }
    return nullptr;
}
} // namespace

void PlayerMove_G::Reset() {
    FriendsMove_G::Reset();
    MoveToRequested = Repulsed = false;
    RepulseSpeed = VEC3F_NULL;
    RepulsedTime = 0;
    FxVolume = {};
    RiddenBall = {};
    Stealth = {};
}

Player_G* PlayerMove_G::GetPlayer() const { return AgentCast<Player_G>(GetAgent().Get()); }

f32 PlayerMove_G::GetDepthAdd() const { return GetPlayerPP(Slot::WaterDamping); }

void PlayerMove_G::Update(f32 dt) {
    Player_G* player = GetPlayer();
    if (!player || !UpdateFastPtrs()) return;

    // What hurts is known before his state runs.
    UpdateFxVolume();
    if (!ScriptMgr().GetLevelAgent().PlayerInteractionsFreezed()) {
        CheckHazards();
        if (!Flashing && !player->HasFennimar()) CheckImpactVolumes(*player);
    }
    FriendsMove_G::Update(dt);

    if (!player->HasFennimar()) GetCollectNear(*player);
    Stealth.Update(*this, dt);
    UpdateRepulsion(*player, dt);
    if (gDebug.ActiveTeleport) UpdateDebugTeleport(*player, dt);
}

bool PlayerMove_G::CanBeSeen() const {
    constexpr f32 Creeping2 = 0.2f; // the stick, squared
    const Player_G* player = GetPlayer();
    if (!player || HasCheat(Cheat::Stealth) || gDebug.PlayerInvincible || player->HasFennimar() ||
        CurrentState == State::SEENBYHUMAN || CurrentState == State::CAUGHTBYHUMAN || Stealth.UnseenTime > 0)
        return false;
    const IT_Carrying* load = IT_Carrying::CarriedBy(*this);
    if (!load || !load->IsOfKind(CarryKind::Cover) || CurrentState == State::CARRYWALK) return true;
    return CurrentState != State::SMELLOSEARCH && CommandMove.GetNorm2() >= Creeping2;
}

// ---- Volumes and hazards

void PlayerMove_G::UpdateFxVolume() {
    const FXVolumeAgent_G* volume = FxVolume.Get();
    if (!volume) return;
    if (!volume->ConditionOK(*this)) {
        StopParticleFXVolume();
        FxVolume = {};
    } else if (GameParticleMgr_G* particles = ScriptMgr().GetParticleMgr()) {
        const Quat rotation = GetRot();
        particles->PlayParticleOriented(volume->particle, Node, false, nullptr, &rotation);
    }
}

void PlayerMove_G::StopParticleFXVolume() {
    GameParticleMgr_G* particles = ScriptMgr().GetParticleMgr();
    if (const FXVolumeAgent_G* volume = FxVolume.Get(); volume && particles)
        particles->KillParticle(volume->particle, GetNode().Get());
}

void PlayerMove_G::CheckHazards() {
    const World_Z* world = GetWorld();
    Sphere_Z body;
    ColSphereResults contacts;
    if (!world || !GetSphere(body, BodySphere) || !world->GetCollisionSphere(body, contacts, HazardQuery)) return;

    for (const ColSphereResult_Z& contact : contacts) {
        const GroundKind kind = GroundKindOf(contact.Flags);
        if (!contact.Node || (kind != GroundKind::Harmful && kind != GroundKind::SecondHarmful)) continue;
        EventFlags |= CreatureEvent::HarmfulContact;
        EnemyTimer3 = 2;
        ImpactVector = LevelWay(GetPos(), *contact.Node);
        ImpactDamage = kind == GroundKind::Harmful && !HasCheat(Cheat::NoDamage) && !HasCheat(Cheat::Shielded);

        const Creatures_G* touched = AgentCast<Creatures_G>(contact.Node->GetAgent().Get());
        if (touched && touched->IsKind(AgentKind::Enemy) && touched->GetMover())
            touched->GetMover()->EventFlags |= CreatureEvent::TouchedByPlayer;
    }
}

void PlayerMove_G::CheckImpactVolumes(const Player_G& player) {
    const Vec3f ankles = Position + VEC3F_UP * (0.1f * player.GetPersoHeight());
    for (ImpactVolumeAgent_G* volume : ImpactVolumeAgent_G::instances) {
        const Node_Z* place = volume->GetNode().Get();
        if (!place || !volume->InsideVol(ankles)) continue;
        EventFlags |= volume->burns ? CreatureEvent::FireHit : CreatureEvent::VolumeHit;
        volume->StartAnimations();
        ImpactDamage = volume->damage;

        // An empty first son is where it throws him.
        if (const Node_Z* landing = place->GetHeadSon(); landing && !landing->GetObject()) {
            EventFlags |= CreatureEvent::EjectedToPoint;
            ImpactVector = landing->GetWorldTranslation();
        } else {
            ImpactVector = LevelWay(GetPos(), *place);
        }
    }
}

// ---- Collecting

void PlayerMove_G::GetCollectNear(Player_G& player) {
    const Vec3f position = GetPos();
    for (IT_COLLECT_G* item : IT_COLLECT_G::instances) {
        const f32 radius = item->GetAttractionRadius();
        const Node_Z* place = item->GetNode().Get();
        if (radius < 0 || !place || item->CollectFarFormCamera() || !item->CanTakeThisCollect(&player, false)) continue;
        if ((place->GetWorldTranslation() - position).GetNorm2() < radius * radius) item->GotoPlayer(player);
    }
}

void PlayerMove_G::UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) {
    Player_G* player = GetPlayer();
    const World_Z* world = GetWorld();
    if (!player || !world || player->HasFennimar()) return;
    ColSphereResults contacts;
    world->GetCollisionSphere(zone, reach, contacts, CollectQuery);
    for (const ColSphereResult_Z& contact : contacts)
        if (IT_COLLECT_G* item = contact.Node ? AgentCast<IT_COLLECT_G>(contact.Node->GetAgent().Get()) : nullptr)
            item->Collected(*player);
}

// ---- Being pushed aside

void PlayerMove_G::UpdateRepulsion(const Player_G& player, f32 dt) {
    Repulsed = false;
    for (const GangAgent_G* gang : GangAgent_G::instances) RepulseFromBone(*gang, Bone::Spine1, 0.25f, dt, 5);
    for (const RepulseAnimatedAgent_G* figure : RepulseAnimatedAgent_G::instances)
        RepulseFromBone(*figure, Bone::Spine, 0.2f, dt, 10);
    for (const Creatures_G* other : Creatures_G::instances) {
        const Node_Z* body = other->GetNode().Get();
        if (other == &player || !body || !other->GetMover() || body->HasFlag(NodeFlag::Hidden) ||
            !body->HasFlag(NodeFlag::Collides))
            continue;
        StrikeIfInWrath(player, *other);
        RepulseFromCreature(*other, dt);
    }

    RepulseSpeed = Smooth(RepulseSpeed, VEC3F_NULL, RepulseDecay, dt);
    if (RepulseSpeed.GetNorm() > LeastRepulseSpeed) SetMyPos(GetPos() + RepulseSpeed * dt, true, false);
    RepulsedTime = Repulsed ? RepulsedTime + dt : 0;
}

/// An extra of the shop.
void PlayerMove_G::StrikeIfInWrath(const Player_G& player, const Creatures_G& other) const {
    constexpr f32 Reach = 0.8f;
    if (!other.IsEnemy() || !other.IsInWrath() || !player.HasPelo() || ScriptMgr().GetNbPlayer() != 1) return;
    CreaturesMove_G& enemy = *other.GetMover();
    if (enemy.Dead || enemy.CurrentState == State::DEATHENEMIES || !HasCheat(Cheat::Wrath)) return;
    if ((enemy.GetPos() - GetPos()).GetNorm2() < Reach * Reach) enemy.ForceCurrentState(State::DEATHENEMIES);
}

void PlayerMove_G::RepulseFromBone(const Agent_Z& figure, s32 boneId, f32 radius, f32 dt, f32 strength) {
    const Node_Z* body = figure.GetNode().Get();
    const Skel_Z* skeleton = Skel_Z::Of(body);
    if (const BoneNode_Z* bone = skeleton ? skeleton->GetBoneNode(boneId) : nullptr;
        bone && !body->HasFlag(NodeFlag::Hidden))
        RepulseFromPos(body->GetWorldMatrix() * bone->GetWorldTranslation(), radius, dt, strength);
}

void PlayerMove_G::RepulseFromCreature(const Creatures_G& other, f32 dt) {
    constexpr f32 Tallest = 0.5f, HighestAbove = 0.1f;
    const CreaturesMove_G& mover = *other.GetMover();
    const Vec3f position = GetPos();
    if (IsWallClimbing() || other.GetPersoHeight() > Tallest || mover.GetCommandType() == CommandType::Tapette ||
        mover.GetPos().y > position.y + HighestAbove)
        return;

    const std::optional<Sphere_Z> body = FindSphere(other.GetNode().Get(), "DURL");
    if (body && position.y < body->Centre.y + 2 * body->Radius)
        RepulseFromPos(body->Centre, 1.5f * body->Radius, dt, 5);

    const ObjectThrow_Z* carried = mover.GetCarried().Get();
    if (const std::optional<Sphere_Z> load = FindSphere(carried ? carried->GetNode().Get() : nullptr, "REPULSE"))
        if (const f32 reach = 2 * load->Radius; (load->Centre - position).GetNorm2() < reach * reach)
            RepulseFromPos(load->Centre, reach, dt, 15);
}

void PlayerMove_G::RepulseFromPos(const Vec3f& centre, f32 radius, f32 dt, f32 strength) {
    const Vec3f offset = GetPos() - centre;
    const f32 distance = offset.HGetNorm();
    if (Abs(offset.y) >= radius || distance >= radius) return;
    const Vec3f away = distance > 1e-6f ? Vec3f(offset.x, 0, offset.z) / distance : VEC3F_FRONT;
    const f32 leaving = (GetSpeed() + RepulseSpeed) * away;
    if (leaving >= MaxRepulseSpeed) return;

    // The push grows over the outer quarter.
    const f32 push = Min(4 * (radius - distance) / radius, 1.0f) * strength * dt;
    RepulseSpeed += away * Min(push, MaxRepulseSpeed - leaving);
    Repulsed = true;
}

// ---- For developers

void PlayerMove_G::UpdateDebugTeleport(Player_G& player, f32 dt) {
    CheatTime = Max(CheatTime - dt, 0.0f);
    if (CheatTime > 0 || (gDebug.DummyToGo < 0 && !MoveToRequested)) return;
    CheatTime = 1;

    const Node_Z* dummy = FindWantedDummy();
    gDebug.DummyToGo = DebugSwitches_G::NoDummy;
    if (std::exchange(MoveToRequested, false))
        player.SetLastCheckPointPosAndRot(MoveToPosition, QUAT_NULL);
    else if (dummy)
        player.SetLastCheckPointPosAndRot(dummy->GetWorldTranslation(), dummy->GetWorldRotation());
    else
        return;
    SetCurrentState(State::CHECKPOINT);
    if (Game_Z* played = player.GetGame().Get()) played->Stream(player.CheckPointPos);
}
