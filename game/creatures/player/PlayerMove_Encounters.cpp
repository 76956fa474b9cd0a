// What a player meets: volumes, hazards, things to collect, and those who see him.
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "EditorText_G.h"
#include "FXVolumeAgent_G.h"
#include "GameParticleMgr_G.h"
#include "IT_COLLECT_G.h"
#include "IT_Carrying.h"
#include "ImpactVolumeAgent_G.h"
#include "LevelAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "SwarmGroupTriggerZone_G.h"
#include "World_Z.h"
#include <algorithm>

namespace {
/// The shapes that CheckHazards tests: those of things and of bones, but not the level's floors and walls.
constexpr ColMasks HazardQuery = {ColKind::Lod | ColKind::BoneBoxes | ColKind::BoneSpheres | u64(GroundKind::Harmful) |
                                      u64(GroundKind::SecondHarmful),
                                  ColKind::Patches | ColKind::Walls};
// As in HazardQuery, the second mask keeps the level's floors and walls out of the results.
constexpr ColMasks CollectQuery = {ColKind::Lod | PrimitiveFlag::Carry | PrimitiveFlag::Listed,
                                   ColKind::Patches | ColKind::Walls};

bool HasCheat(Cheat cheat) { return Profile().IsCheatActive(cheat); }

// The direction from a point to a node, without its height. The height is dropped before
// normalizing, so that a steep way doesn't come out shorter: a difference of (3, 5, 4) becomes (3,
// 0, 4) and then (0.6, 0, 0.8).
Vec3f LevelWay(const Vec3f& from, const Node_Z& to) {
    Vec3f way = to.GetWorldTranslation() - from;
    way.y = 0;
    way.CHNormalize();
    return way;
}

/// The child of "DUMMY_TELEP" that the debug commands ask for.
const Node_Z* FindWantedDummy() {
    const Node_Z* dummies = ScriptMgr().RetrieveNode(Name_Z("DUMMY_TELEP")).Get();
    s32 index = 0;
    for (const Node_Z* dummy = dummies ? dummies->GetHeadSon() : nullptr; dummy; dummy = dummy->GetNext(), ++index) {
        // DummyToGo is either the special value DummyByName or a position among the children,
        // counted from 0. By name, the first line of the child's text has to match DummyToGoName.
        const bool byName = gDebug.DummyToGo == DebugSwitches_G::DummyByName;
        if (byName ? (*EditorLines(dummy->GetUserDefine()).begin()).Is({gDebug.DummyToGoName.Get()})
                   : index == gDebug.DummyToGo)
            return dummy;
    }
    return nullptr;
}
} // namespace

bool PlayerMove_G::CanBeSeen() const {
    // A hero who hides under a thing that he carries can still be seen if he moves fast enough: if the square of
    // CommandMove's length is at least this.
    constexpr f32 Creeping2 = 0.2f;
    // These cases hide him whatever he carries and however he moves. Without a player there is
    // nobody to see, either.
    const Player_G* player = GetPlayer();
    if (!player || HasCheat(Cheat::Stealth) || gDebug.PlayerInvincible || player->HasFennimar() ||
        CurrentState == State::SEENBYHUMAN || CurrentState == State::CAUGHTBYHUMAN || Stealth.UnseenTime > 0)
        return false;
    const IT_Carrying* load = IT_Carrying::CarriedBy(*this);
    // Without a cover he is in plain sight, and in the state CARRYWALK the cover doesn't help him.
    if (!load || !load->IsOfKind(CarryKind::Cover) || CurrentState == State::CARRYWALK) return true;
    // Under a cover, the length of CommandMove decides: 0.4 gives 0.16 and he stays unseen, 0.5
    // gives 0.25 and he is seen. In SMELLOSEARCH the cover hides him at any speed.
    return CurrentState != State::SMELLOSEARCH && CommandMove.GetNorm2() >= Creeping2;
}

// ---- Volumes and hazards

void PlayerMove_G::UpdateFxVolume() {
    const FXVolumeAgent_G* volume = FxVolume.Get();
    if (!volume) return;
    if (!volume->ConditionOK(*this)) {
        // The particle has to be stopped before the handle is cleared, because
        // StopParticleFXVolume finds it through FxVolume.
        StopParticleFXVolume();
        FxVolume = {};
    } else if (GameParticleMgr_G* particles = ParticleMgr()) {
        const Quat rotation = GetRot();
        particles->PlayParticleOriented(volume->particle, Node, false, nullptr, &rotation);
    }
}

// Leaves FxVolume set. As long as the volume's condition holds, the next UpdateFxVolume plays the
// particle again.
void PlayerMove_G::StopParticleFXVolume() {
    GameParticleMgr_G* particles = ParticleMgr();
    if (const FXVolumeAgent_G* volume = FxVolume.Get(); volume && particles)
        particles->KillParticle(volume->particle, GetNode().Get());
}

// Looks for harmful shapes that touch his body and notes the contact in his event flags and impact
// fields. The loop doesn't stop at the first one: each harmful contact overwrites ImpactVector and
// ImpactDamage.
void PlayerMove_G::CheckHazards() {
    const World_Z* world = GetWorld();
    Sphere_Z body;
    ColSphereResults contacts;
    if (!world || !GetSphere(body, BodySphere) || !world->GetCollisionSphere(body, contacts, HazardQuery)) return;

    for (const ColSphereResult_Z& contact : contacts) {
        const GroundKind kind = GroundKindOf(contact.Flags);
        // The query also finds things and bones that do no harm, so the kind has to be checked
        // again for each contact.
        if (!contact.Node || (kind != GroundKind::Harmful && kind != GroundKind::SecondHarmful)) continue;
        EventFlags |= CreatureEvent::HarmfulContact;
        ImpactVector = LevelWay(GetPos(), *contact.Node);
        // The condition becomes 1 or 0. A SecondHarmful contact sets the event but costs no
        // health, and the two cheats do the same for a Harmful one.
        ImpactDamage = kind == GroundKind::Harmful && !HasCheat(Cheat::NoDamage) && !HasCheat(Cheat::Shielded);

        const Creatures_G* touched = AgentOf<Creatures_G>(contact.Node);
        // An enemy learns of the contact through its own event flags.
        if (touched && touched->IsKind(AgentKind::Enemy) && touched->GetMover())
            touched->GetMover()->EventFlags |= CreatureEvent::TouchedByPlayer;
    }
}

void PlayerMove_G::UpdateVolume(SeadZone_Z& zone, bool initial) {
    if (LevelAgent().IsLevelSet()) FriendsMove_G::UpdateVolume(zone, initial);
}

// Volumes are tested at this point, a little above the feet, and not on the ground itself. For a
// height of 0.2 it lies 0.02 higher. Without a player, the feet are used as they are.
Vec3f PlayerMove_G::AnklesAbove(const Vec3f& feet) const {
    constexpr f32 AnkleHeight = 0.1f; // as a fraction of his height
    const Player_G* player = GetPlayer();
    return feet + VEC3F_UP * (player ? AnkleHeight * player->GetPersoHeight() : 0);
}

// Tests a given place, not where he stands, and changes nothing on him. It uses the same point
// above the feet as CheckImpactVolumes, but also counts swarms that bite there.
bool PlayerMove_G::IsHurtAt(const Vec3f& feet) const {
    const Vec3f ankles = AnklesAbove(feet);
    return std::ranges::any_of(ImpactVolumeAgent_G::instances,
                               [&](const ImpactVolumeAgent_G* volume) { return volume->InsideVol(ankles); }) ||
           std::ranges::any_of(SwarmGroupTriggerZone_G::instances,
                               [&](const SwarmGroupTriggerZone_G* zone) { return zone->BitesAt(ankles); });
}

void PlayerMove_G::CheckImpactVolumes() {
    const Vec3f ankles = AnklesAbove(Position);
    for (ImpactVolumeAgent_G* volume : ImpactVolumeAgent_G::instances) {
        const Node_Z* place = volume->GetNode().Get();
        if (!place || !volume->InsideVol(ankles)) continue;
        // The flags add up over the volumes that he is in, so he can get FireHit and VolumeHit in
        // the same call.
        EventFlags |= volume->burns ? CreatureEvent::FireHit : CreatureEvent::VolumeHit;
        volume->StartAnimations();
        ImpactDamage = volume->damage;

        // If the volume's first child has no object, it marks the point to which he is thrown.
        if (const Node_Z* landing = place->GetHeadSon(); landing && !landing->GetObject()) {
            EventFlags |= CreatureEvent::EjectedToPoint;
            // Here ImpactVector is a position in the world, while the other branch stores a level
            // direction towards the volume. EjectedToPoint announces the position.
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
        // A negative radius means that the item isn't attracted. It has to be sorted out before
        // the squaring below, which would turn -1 into 1.
        if (radius < 0 || !place || item->CollectFarFormCamera() || !item->CanTakeThisCollect(&player, false)) continue;
        // Both sides are squared, which saves a root: with a radius of 2, an item at a distance of
        // 1.5 comes, since 2.25 is less than 4. A radius of 0 attracts nothing.
        if ((place->GetWorldTranslation() - position).GetNorm2() < radius * radius) item->GotoPlayer(player);
    }
}

void PlayerMove_G::UpdateSphereCollisionCollectable(SeadZone_Z& zone, const Sphere_Z& reach) {
    Player_G* player = GetPlayer();
    const World_Z* world = GetWorld();
    if (!player || !world || player->HasFennimar()) return;
    ColSphereResults contacts;
    world->GetCollisionSphere(zone, reach, contacts, CollectQuery);
    // The query can also return shapes that belong to other things; AgentOf picks out the
    // collectable items.
    for (const ColSphereResult_Z& contact : contacts)
        if (IT_COLLECT_G* item = AgentOf<IT_COLLECT_G>(contact.Node)) item->Collected(*player);
}

// ---- For developers

void PlayerMove_G::UpdateDebugTeleport(Player_G& player, f32 dt) {
    constexpr f32 Pause = 1; // seconds between two teleports
    CheatTime = Max(CheatTime - dt, 0.0f);
    // A request that arrives during the pause isn't lost: its fields are cleared further down, so
    // it is carried out once the time is up.
    if (CheatTime > 0 || (gDebug.DummyToGo < 0 && !MoveToRequested)) return;
    CheatTime = Pause;

    // The search reads DummyToGo, so it must come before the reset. The reset happens even if no
    // dummy is found; otherwise the search would be repeated after each pause.
    const Node_Z* dummy = FindWantedDummy();
    gDebug.DummyToGo = DebugSwitches_G::NoDummy;
    // A requested position wins over a dummy, and a dummy asked for at the same time is dropped.
    if (std::exchange(MoveToRequested, false))
        player.SetLastCheckPointPosAndRot(MoveToPosition, QUAT_NULL);
    else if (dummy)
        player.SetLastCheckPointPosAndRot(dummy->GetWorldTranslation(), dummy->GetWorldRotation());
    else
        return;
    // The target was stored as his last checkpoint before this change of state, so a teleport
    // replaces the checkpoint that he had.
    SetCurrentState(State::CHECKPOINT);
}
