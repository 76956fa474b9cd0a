#include "GuardVision_G.h"
#include "CommandFuncs_G.h"
#include "Enemies_G.h"
#include "GuardAgent_G.h"
#include "LevelAgent_G.h"
#include "PlayerMove_G.h"
#include "PlayerQueries_G.h"
#include "RtcScriptAgent_G.h"
#include "States_G.h"

namespace {

using namespace CreatureEvent;

/// Notes what the enemy sees, and answers `sees`. Must be called in every frame: a checkpoint empties the hero's
/// list of those who see him, and this puts the enemy back on it.
bool Report(CreaturesMove_G* c, bool inCone, bool sees) {
    c->EventFlags &= ~u64(GuardSeesPlayer | PlayerInViewCone | TouchedByPlayer);
    if (inCone) c->EventFlags |= PlayerInViewCone;
    if (sees) c->EventFlags |= GuardSeesPlayer;
    if (PlayerMove_G* hero = GetHeroMover()) {
        hero->Stealth.OnDangerCreatures(inCone, *c->Agent);
        hero->Stealth.OnSightCreatures(sees, *c->Agent);
    }
    return sees;
}

/// The hero; null when the enemy can't look for him now.
PlayerMove_G* HeroToLookFor(const CreaturesMove_G* c) {
    PlayerMove_G* hero = GetHeroMover();
    return hero && hero->Agent && !hero->Agent->HasFennimar() && !c->HasEvent(Blind) && MayKeepWatch(c) ? hero
                                                                                                        : nullptr;
}

GuardAgent_G::Gaze GazeOf(const CreaturesMove_G* c) {
    return GuardAgent_G::GetGaze(*c->Node).value_or(GuardAgent_G::Gaze{c->Position, FrontOf(*c->Node)});
}

/// Whether the hero is in the enemy's view cone, which is wider while it sees him.
bool IsInCone(const CreaturesMove_G* c, const PlayerMove_G& hero, const GuardAgent_G::Gaze& gaze, f32 range) {
    constexpr f32 Cone = 0.8f, WiderCone = 0.75f; // cosines
    return GuardAgent_G::InSight(hero.GetPos(), gaze.eye, gaze.direction, range) >
           (c->HasEvent(GuardSeesPlayer) ? WiderCone : Cone);
}

} // namespace

bool MayKeepWatch(const CreaturesMove_G* c) {
    const Enemies_G* enemy = AsEnemy(c);
    return enemy && GuardAgent_G::CanSee(enemy->GetDummyNode()) && !RtcScriptAgent_G::IsPlayingRtc &&
           !LevelAgent().PlayerInteractionsFreezed();
}

void StopWatching(CreaturesMove_G* c) { Report(c, false, false); }

bool WatchAsWanderer(CreaturesMove_G* c) {
    // While it sees him, it sees FartherOnceSeen units farther. For Stare seconds after it was startled, it also sees
    // through obstacles.
    constexpr f32 FartherOnceSeen = 0.3f, Stare = 0.5f;
    const PlayerMove_G* hero = HeroToLookFor(c);
    if (!hero) return Report(c, false, false);

    // While it sees him, it keeps looking from the same height, even if it jumps with surprise or bends down.
    const bool saw = c->HasEvent(GuardSeesPlayer);
    GuardAgent_G::Gaze gaze = GazeOf(c);
    if (saw) gaze.eye.y = c->SeenEyeHeight;
    c->SeenEyeHeight = gaze.eye.y;

    const bool inCone = IsInCone(c, *hero, gaze, AsEnemy(c)->SeeDist + (saw ? FartherOnceSeen : 0));
    const bool stares = c->StartledTime > 0 && c->StartledTime < Stare;
    const bool sees =
        hero->CanBeSeen() && (c->HasEvent(TouchedByPlayer) ||
                              (inCone && (stares || GuardAgent_G::TestEyeCollision(*c->Node, gaze.eye, *hero))));
    if (sees && !c->IsInState(SP_STARTLED)) c->ForceCurrentState(State::SURPRISEDBYRUNNER);
    return Report(c, inCone, sees);
}

bool WatchAsThrower(CreaturesMove_G* c) {
    constexpr f32 Range = 1000;
    const PlayerMove_G* hero = HeroToLookFor(c);
    if (!hero || hero->CurrentState == State::DEATHBLUR) return Report(c, false, false);

    const GuardAgent_G::Gaze gaze = GazeOf(c);
    const bool inCone = IsInCone(c, *hero, gaze, Range);
    const bool sees = inCone && hero->CanBeSeen() && GuardAgent_G::TestEyeCollision(*c->Node, gaze.eye, *hero);
    if (sees && !c->IsInState(SP_THROWINGGUARD)) c->ForceCurrentState(State::SURPRISETHROWINGGUARD);
    if (sees) c->SetPositionToFace(hero->GetPos());
    return Report(c, inCone, sees);
}
