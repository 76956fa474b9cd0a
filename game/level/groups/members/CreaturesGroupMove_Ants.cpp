// Ants attack a hero on foot. They don't avoid a ball that he rides, and it can crush them.
#include "CreaturesGroupMove_G.h"
#include "CreaturesMove_G.h"
#include "Skel_Z.h"
#include "States_G.h"
#include "SwarmGroupTriggerZone_G.h"

static constexpr f32 BiteReach = 0.25f, BiteReachUp = 0.1f;

// Loaded ants crawl at 0.075 with the rule that keeps neighbours apart; the others go straight at
// 0.2.
void CreaturesGroupMove_G::BeginAnts(bool carries) {
    constexpr f32 TurnRate = 1.03f, LoadedSpeed = 0.075f, FreeSpeed = 0.2f;
    carrier = carries;
    BeginCrawling(&CreaturesGroupMove_G::AntsUpdate,
                  carries ? &CreaturesGroupMove_G::SpaceSpeedUdateSwarmCollision
                          : &CreaturesGroupMove_G::SpaceSpeedUdateSwarm,
                  TurnRate, carries ? LoadedSpeed : FreeSpeed);

    Skel_Z* body = Skel_Z::Of(GetNode().Get());
    if (!body) return;
    // Each carrier keeps one load: member 4 hides BREAD and shows BACON, member 5 the reverse.
    // Ants that carry nothing hide both.
    const bool even = memberIndex % 2 == 0;
    if (!carries || even) body->HideObjectNamed(Name_Z("BREAD"), true);
    if (!carries || !even) body->HideObjectNamed(Name_Z("BACON"), true);
}

void CreaturesGroupMove_G::AntsUpdate(const Step& step) {
    // Comes before the crush test, so a crushed carrier still makes this call.
    if (carrier) ZoneAs<SwarmGroupTriggerZone_G>().UpdateLigne(step.dt);
    if (IsCrushed()) return StayCrushed(step);
    TestState(MemberState::Attacking) ? AntAttack(step, GetHero()) : AntCrawl(step, GetHero());
}

void CreaturesGroupMove_G::AntCrawl(const Step& step, CreaturesMove_G* hero) {
    constexpr f32 CrushReach = 0.2f;
    // Ants scatter while the hero returns to his checkpoint. Otherwise they'd still be waiting where he fell.
    if (hero && hero->CurrentState == State::CHECKPOINT && GetNode().IsValid())
        return GetZone()->SetNodePosition(*GetNode().Get(), memberIndex);
    Crawl(step);
    if (!hero || !GetZone()->IsPlayerIn()) return;

    const Vec3f side = step.to - hero->GetPos();
    // The order matters: a dangerous hero is never chased from here, only checked for crushing.
    // The last branch is reached only if he is unseen; an ant that happens to be near then bites
    // without starting an attack.
    if (IsDangerous(hero)) {
        if (side.HGetNorm() < CrushReach) Crush(CrushedInsect);
    } else if (!IsHeroUnseen()) {
        SetState(MemberState::Attacking);
    } else if (MayBite() && side.HGetNorm() < BiteReach && side.y > -BiteReachUp) {
        Bite(*hero, step, {side.x, 0, side.z});
    }
}

void CreaturesGroupMove_G::AntAttack(const Step& step, CreaturesMove_G* hero) {
    if (!hero) return SetState(MemberState::Crawling);
    // Set before the move, so that the next Update steers by the hero's present position.
    destination = FeetOf(*hero);
    MovingUpdate(step);
    const Vec3f side = step.to - destination;
    // Here the distance includes height, unlike in AntCrawl; besides, the ant may be at most 0.1
    // below his feet.
    if (MayBite() && side.GetNorm() < BiteReach && side.y > -BiteReachUp) Bite(*hero, step, side);
    CrawlOnIfAlone();
}
