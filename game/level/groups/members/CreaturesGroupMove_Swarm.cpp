// The dangerous swarm attacks a player, but flees from a light or from a ball that he rides.
#include "CreaturesGroupMove_G.h"
#include "CreaturesMove_G.h"
#include "SwarmMeanGroupTriggerZone_G.h"

static constexpr f32 CrawlSpeed = 0.2f, FleeSpeed = 0.3f, Reach = 0.15f;

void CreaturesGroupMove_G::BeginSwarming() {
    constexpr f32 TurnRate = 1.2f;
    BeginCrawling(&CreaturesGroupMove_G::SwarmingUpdate, &CreaturesGroupMove_G::SpaceSpeedUdateSwarmCollision, TurnRate,
                  CrawlSpeed);
    // From now on MovingUpdate sets the animation's speed from the distance really covered, so a
    // member that is held back moves its legs more slowly.
    lightPending = animFollowsTravel = true;
    PlayAnim(Anim::MemberStill);
    // Replaces the random speed that Stroll set within BeginCrawling.
    SetPlaySpeed(1);
}

void CreaturesGroupMove_G::SwarmingUpdate(const Step& step) {
    auto& swarm = ZoneAs<SwarmMeanGroupTriggerZone_G>();
    swarm.UpdateLigne(step.dt);
    if (IsCrushed()) return StayCrushed(step);
    if (TestState(MemberState::Fleeing)) return SwarmFlee(step);

    // SwarmFlee leaves the pace at 0.3, so it is set back here.
    pace = CrawlSpeed;
    CreaturesMove_G* hero = GetHero();
    if (!hero) return;
    TestState(MemberState::Attacking) ? SwarmAttack(step, *hero) : SwarmCrawl(step, *hero);
    // Comes last, so that a danger overrides an attack begun or continued in this frame.
    if (swarm.GetDangerIn().IsValid()) BeginFleeing();
}

void CreaturesGroupMove_G::SwarmCrawl(const Step& step, CreaturesMove_G& hero) {
    const bool visited = GetZone()->IsPlayerIn();
    if (visited && IsDangerous(&hero)) {
        BeginFleeing();
    } else if (visited && MayBite()) {
        // An unseen hero isn't followed, but a member that is close enough still bites him.
        if (!IsHeroUnseen()) SetState(MemberState::Attacking);
        const Vec3f side = step.to - hero.GetPos();
        if (side.GetNorm() < Reach) Bite(hero, step, side);
    }
    // Runs in each case, even when the member begins to flee, because this is what applies the
    // frame's step.
    Crawl(step);
}

/// Follows and bites the hero. An attack that has started continues even while the player can't act.
void CreaturesGroupMove_G::SwarmAttack(const Step& step, CreaturesMove_G& hero) {
    destination = FeetOf(hero);
    MovingUpdate(step);
    const Vec3f side = step.to - destination;
    if (side.GetNorm() < Reach) Bite(hero, step, side);
    CrawlOnIfAlone();
}

void CreaturesGroupMove_G::BeginFleeing() {
    // The danger's box replaces the zone's box as the limit in ComputeNewPos until the flight
    // ends.
    keepBox = ZoneAs<SwarmMeanGroupTriggerZone_G>().GetDangerBox();
    SetState(MemberState::Fleeing);
}

void CreaturesGroupMove_G::SwarmFlee(const Step& step) {
    pace = FleeSpeed;
    const Agent_Z* danger = ZoneAs<SwarmMeanGroupTriggerZone_G>().GetDangerFlee().Get();
    if (const Node_Z* feared = danger ? danger->GetNode().Get() : nullptr) {
        Vec3f away = step.to - feared->GetWorldTranslation();
        away.y = 0;
        // The reach alone isn't enough: a member this close is crushed only if the hero is
        // dangerous. The rest of the function still runs, and StayCrushed takes over at the next
        // call.
        if (away.GetNorm() < Reach && IsDangerous(GetHero())) Crush(CrushedInsect);
        // Puts the goal as far ahead as the danger is behind: with the danger at x = 0 and the
        // member at 0.3, it is 0.6. It is renewed in each frame, so the member doesn't arrive
        // while the danger lasts.
        destination = step.to + away;
    } else {
        // The danger is gone: the zone's box applies again, and Stroll ends the flight by setting
        // Crawling.
        keepBox = GetZone()->GetBox();
        Stroll();
    }
    MovingUpdate(step);
}
