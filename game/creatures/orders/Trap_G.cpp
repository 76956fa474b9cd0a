// A trap snaps at the first creature that steps on it. A hero dies of this, and the trap stays. An enemy dies, too, but
// the trap then takes a hit as if from a stick.
#include "CommandFuncs_G.h"
#include "CreaturesMove_G.h"
#include "Enemies_G.h"
#include "HitTests_G.h"
#include "LevelAgent_G.h"
#include "States_G.h"

namespace {

/// Whether a creature is near enough to be caught. A creature that stands still is safe, unless it is a player.
bool Springs(const CreaturesMove_G* trap, const Creatures_G& creature) {
    constexpr f32 Reach = 0.2f, ReachForEnemies = 0.3f;
    const CreaturesMove_G* victim = creature.GetMover();
    if (!victim || victim == trap || victim->Dead) return false;
    const Vec3f speed = victim->TotalSpeed;
    if (!creature.IsPlayer() && Max(Max(Abs(speed.x), Abs(speed.y)), Abs(speed.z)) < 1e-6f) return false;
    return (victim->GetPos() - trap->Position).GetNorm() < (creature.IsEnemy() ? ReachForEnemies : Reach);
}

void SnapAtEnemy(CreaturesMove_G* trap, const Enemies_G& enemy) {
    if (enemy.NoTapetteImpact) return;
    enemy.GetMover()->EventFlags |= CreatureEvent::Ejected;
    enemy.GetMover()->ForceCurrentState(State::IMPACTENEMIES);
    trap->EventFlags |= CreatureEvent::StickHit;
    trap->ForceCurrentState(State::IMPACTENEMIES);
}

void SnapAtFriend(CreaturesMove_G* trap, CreaturesMove_G& victim) {
    constexpr s32 Fatal = 1000;
    if (trap->CurrentState == State::CARRYUSESTICK || IsShielded() || IsSafeFromEnemies()) return;
    victim.EventFlags |= CreatureEvent::Ejected;
    victim.ImpactVector = trap->Position - victim.GetPos();
    victim.ImpactVector.CNormalize();
    victim.ImpactDamage = Fatal;
    if (trap->CurrentState != State::TAPETTEATTACK) trap->ForceCurrentState(State::TAPETTEATTACK);
}

} // namespace

bool Tapette(CreaturesMove_G* c, f32, PCommand_Z&, PCom_Z&) {
    if (!AsEnemy(c) || !ComputeEnemy(c) || LevelAgent().PlayerInteractionsFreezed()) return false;
    for (Creatures_G* creature : Creatures_G::instances) {
        if (!Springs(c, *creature)) continue;
        if (const Enemies_G* enemy = AgentCast<Enemies_G>(creature))
            SnapAtEnemy(c, *enemy);
        else
            SnapAtFriend(c, *creature->GetMover());
        break;
    }
    return false;
}
