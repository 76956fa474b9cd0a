// Clams creep about until a player comes; then they stay where they are and snap at him.
#include "CreaturesGroupMove_G.h"
#include "CreaturesMove_G.h"
#include "SwarmGroupTriggerZone_G.h"

static constexpr f32 CreepSpeed = 0.05f, CreepTurnRate = 1.05f;

void CreaturesGroupMove_G::BeginClams() {
    BeginCrawling(&CreaturesGroupMove_G::ClamsUpdate, &CreaturesGroupMove_G::SpaceSpeedUdateSwarmCollision,
                  CreepTurnRate, CreepSpeed);
}

void CreaturesGroupMove_G::ClamsUpdate(const Step& step) {
    constexpr Range SnapSpeed{0.5f, 0.5f};
    ZoneAs<SwarmGroupTriggerZone_G>().UpdateLigne(step.dt);
    if (IsCrushed()) return StayCrushed(step);
    if (TestState(MemberState::Attacking)) {
        if (CreaturesMove_G* hero = GetHero()) ClamAttack(step, *hero);
        return;
    }

    // ClamAttack changes both values, so they are set again for each frame of crawling.
    speedFactor = CreepTurnRate;
    pace = CreepSpeed;
    Crawl(step);
    if (!GetZone()->IsPlayerIn()) return;
    PlayAnim(Anim::MemberStill);
    SetPlaySpeed(SnapSpeed.Draw());
    SetState(MemberState::Attacking);
}

void CreaturesGroupMove_G::ClamAttack(const Step& step, CreaturesMove_G& hero) {
    constexpr f32 TurnRate = 1.5f, Reach = 0.15f, ReachUp = 0.5f;
    speedFactor = TurnRate;
    // With no pace, the forward speed and the limit of the neighbours' push (1.5 * pace) are both
    // 0. The clam therefore has to turn towards its destination, as MovingUpdate would find no
    // travel to turn along.
    pace = 0;
    destination = FeetOf(hero);
    MovingUpdateLookDest(step);

    const Vec3f side = step.to - destination;
    // Height and horizontal distance are tested apart: a clam 0.4 above his feet and 0.1 beside
    // them still reaches him.
    if (std::abs(side.y) < ReachUp && side.HGetNorm() < Reach) {
        if (IsDangerous(&hero))
            Crush(Name_Z("FX_BreakClams"));
        else if (MayBite())
            Bite(hero, step, {side.x, 0, side.z});
    }
    CrawlOnIfAlone();
}
