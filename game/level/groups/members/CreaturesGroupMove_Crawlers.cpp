// What clams, ants and the dangerous swarm have in common: they stroll, bite and get crushed.
#include "CreaturesGroupMove_G.h"
#include "DVXGameMgr_G.h"
#include "GameParticleMgr_G.h"
#include "IT_BallWalk_G.h"
#include "LevelAgent_G.h"
#include "PlayerMove_G.h"
#include "Sound_G.h"
#include "SwarmGroupTriggerZone_G.h"

// Begin sets the behaviour, and a member with a behaviour in state Initial counts as crushed.
// Stroll must therefore follow, to set Crawling. The zone's box becomes the limit that
// ComputeNewPos enforces.
void CreaturesGroupMove_G::BeginCrawling(Behaviour newBehaviour, SpeedRule newRule, f32 turnRate, f32 crawlSpeed) {
    Begin(newBehaviour, newRule, Medium);
    keepBox = GetZone()->GetBox();
    speedFactor = turnRate;
    pace = crawlSpeed;
    Stroll();
}

/// Makes the member stroll, with its animation at a random speed.
void CreaturesGroupMove_G::Stroll() {
    constexpr Range StepSpeed{0.7f, 0.3f};
    SetState(MemberState::Crawling);
    destination = PosInVolumeOnGround();
    SetPlaySpeed(StepSpeed.Draw());
}

void CreaturesGroupMove_G::Crawl(const Step& step) {
    constexpr f32 NearEnough = 0.1f;
    // Only the horizontal distance counts: the crawlers' speed rules never move them up or down,
    // so a difference in height might never close.
    if ((destination - step.to).HGetNorm() <= NearEnough) destination = PosInVolumeOnGround();
    MovingUpdate(step);
}

void CreaturesGroupMove_G::CrawlOnIfAlone() {
    // An attack may have just crushed the member. Without this test, Stroll would set Crawling and
    // bring it back.
    if (IsCrushed() || GetZone()->IsPlayerIn()) return;
    PlayAnim(Anim::MemberMove);
    Stroll();
}

Vec3f CreaturesGroupMove_G::FeetOf(const CreaturesMove_G& hero) {
    return hero.GetPos() - VEC3F_UP * (hero.IsOnBall() ? IT_BallWalkMove_G::Height : 0);
}

bool CreaturesGroupMove_G::MayBite() { return !LevelAgent().PlayerInteractionsFreezed(); }

bool CreaturesGroupMove_G::IsHeroUnseen() { return Profile().GetShop().IsActive(Cheat::Stealth); }

// The blow points away from the zone's centre if it has one, otherwise along `side`. Damage is
// assigned, not added: if two members bite before the hero's fields are read, it is still 1, and
// the later direction counts.
void CreaturesGroupMove_G::Bite(CreaturesMove_G& hero, const Step& step, const Vec3f& side) const {
    const std::optional<Vec3f>& centre = ZoneAs<SwarmGroupTriggerZone_G>().GetCentre();
    hero.ImpactDamage = 1;
    hero.ImpactVector = centre ? step.to - *centre : side;
    hero.ImpactVector.CNormalize();
    hero.EventFlags |= CreatureEvent::Blow;
}

void CreaturesGroupMove_G::Crush(const Name_Z& effect) {
    if (GameParticleMgr_G* effects = ParticleMgr()) effects->PlayParticle(effect, GetNode().Get(), true);
    if (GroupAgent_G* member = GetMember()) member->SetSound(Sound::Dying);
    // Initial together with a behaviour is what IsCrushed tests. The behaviour stays set, so that
    // its next call reaches StayCrushed, which hides the member.
    SetState(MemberState::Initial);
}

void CreaturesGroupMove_G::StayCrushed(const Step& step) {
    Stay(step);
    if (const GroupAgent_G* member = GetMember()) member->Hide();
}
