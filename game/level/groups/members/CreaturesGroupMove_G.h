/// Moves one member of a group. It collides with nothing. Instead of the state machine of larger creatures, it has two
/// functions, which its zone chooses by calling one of the Begin operations:
/// - a speed rule, called by Update: answers the velocity for moving towards the destination;
/// - a behaviour, called by Place: moves and turns the member and decides what it does next.
///
/// Sources: CreaturesGroupMove_G.cpp (lifecycle and frame), _Steering, _Crawlers (what all crawlers share), and one for
/// each kind: _Flyers, _Clams, _Ants, _Swarm, _Pigeons.
#pragma once

#include "Anim_G.h"
#include "Box_Z.h"
#include "ObjectMove_Z.h"
#include "Random_Z.h"
#include <optional>

class CreaturesMove_G;
class GroupAgent_G;
class GroupTriggerZone_G;

enum class MemberState : u32 {
    Initial = 0x1, ///< the first state; a crawler returns to it when it is crushed
    Crawling = 0x4,
    Perched = 0x10,
    Hovering = 0x20, ///< around the player
    Fleeing = 0x40,
    ToPerch = 0x200,
    Wandering = 0x400,
    Attacking = 0x2000,

    // Pigeons
    Eating = 0x4000,
    AtRefuge = 0x8000,
    FlyingBack = 0x10000,
    ToRefuge = 0x20000,
};

class CreaturesGroupMove_G : public ObjectMove_Z {
public:
    // ---- Lifecycle
    void Init() override;
    /// Puts the member back where it joined its group, and takes its behaviour away.
    void Reset() override;
    void Join(const GroupTriggerZone_G& group, s32 index);
    void Leave();
    /// Null while the member belongs to no group.
    GroupTriggerZone_G* GetZone() const;
    s32 GetMemberIndex() const { return memberIndex; }

    // ---- Behaviours, each for the members of one class of zone
    void BeginHovering();
    void BeginClams();
    void BeginAnts(bool carries);
    void BeginSwarming();
    void BeginPigeon();
    /// From now on, the member's turning speed changes a little from time to time.
    void RedrawSpeedFactor() { factorRedraw = true; }
    /// Restarts the animation that the member's behaviour last asked for.
    void ReplayAnim() { PlayAnim(anim); }

    bool TestState(MemberState asked) const { return state == asked; }
    bool IsCrushed() const { return behaviour && TestState(MemberState::Initial); }

    // ---- A frame
    void Update(f32 dt) override;
    void ComputeNewPos(MoveStep_Z& step, f32 dt) override;
    void Place(const MoveStep_Z& step, f32 dt) override;
    /// Gives the member the light of its position, once after each start. Members cast no shadow.
    void UpdateShadow(SeadZone_Z& near, const ColLineResult_Z& ground, f32 dt) override;

private:
    struct Step {
        Vec3f from, to;
        f32 dt;
    };
    using Behaviour = void (CreaturesGroupMove_G::*)(const Step& step);
    using SpeedRule = Vec3f (CreaturesGroupMove_G::*)() const;

    /// Gives each member a random value of its own, from `least` to `least + spread`.
    struct Range {
        f32 Draw() const { return least + spread * Random(); }
        f32 least, spread;
    };
    static constexpr Range Small{0.5f, 0.5f}, Medium{0.75f, 0.5f}, Large{1, 0.5f}; ///< scales for the members' size

    void Start();
    void Begin(Behaviour newBehaviour, SpeedRule newRule, const Range& size);
    /// Changes the state and restarts the timers.
    void SetState(MemberState newState);
    /// Makes the member stand still. Its behaviour continues.
    void DeactivateObject();
    /// The zone, cast to its class. A behaviour runs only while its zone exists, and knows the zone's class.
    template <class Zone>
    Zone& ZoneAs() const {
        return *static_cast<Zone*>(GetZone());
    }
    GroupAgent_G* GetMember() const;
    /// The first player's mover; null when there is none.
    CreaturesMove_G* GetHero() const;
    void PlayAnim(s32 number, s32 then = Anim::None);
    void SetPlaySpeed(f32 factor) const;

    // ---- Steering
    Vec3f DirSpeedUdate() const;
    Vec3f SpaceSpeedUdate() const;
    Vec3f SpaceSpeedUdateSwarm() const;
    Vec3f SpaceSpeedUdateSwarmCollision() const;
    void Stay(const Step& step) { SetPosAndScale(step.to, scale); }
    /// Moves the member, and turns it towards its destination.
    void MovingUpdateLookDest(const Step& step);
    /// Moves the member, and turns it in the direction in which it moves.
    void MovingUpdate(const Step& step);
    void GoAndTurn(const Step& step, Vec3f towards, bool sideways);
    Vec3f PosInVolume() const;
    Vec3f PosInVolumeOnGround() const;
    Vec3f PosNearPlayer() const;
    /// Makes the wings beat faster on the way up.
    void SetAnimSpeed() const;
    f32 DistanceToGo(const Step& step) const { return (destination - step.to).GetNorm(); }

    // ---- Flyers
    void HoveringUpdate(const Step& step);
    void SetWanderingState();
    void SetHoveringState();
    void SetToPerchState();
    void Wander(const Step& step);
    void Hover(const Step& step);
    void FlyToPerch(const Step& step);
    void Flutter(const Step& step);

    // ---- Crawlers
    void BeginCrawling(Behaviour newBehaviour, SpeedRule newRule, f32 turnRate, f32 crawlSpeed);
    void Stroll();
    void Crawl(const Step& step);
    void CrawlOnIfAlone();
    /// The hero's position, or the lowest point of the ball that he rides.
    static Vec3f FeetOf(const CreaturesMove_G& hero);
    static bool MayBite();
    static bool IsHeroUnseen();
    /// Hurts the hero. `side` points from him to the member.
    void Bite(CreaturesMove_G& hero, const Step& step, const Vec3f& side) const;
    /// Makes the member disappear, with its sound 18 and the effect (FX_BreakAnts or FX_BreakClams).
    void Crush(const Name_Z& effect);
    void StayCrushed(const Step& step);
    static constexpr Name_Z CrushedInsect{"FX_BreakAnts"};

    void ClamsUpdate(const Step& step);
    void ClamAttack(const Step& step, CreaturesMove_G& hero);
    void AntsUpdate(const Step& step);
    void AntCrawl(const Step& step, CreaturesMove_G* hero);
    void AntAttack(const Step& step, CreaturesMove_G* hero);
    void SwarmingUpdate(const Step& step);
    void SwarmCrawl(const Step& step, CreaturesMove_G& hero);
    void SwarmAttack(const Step& step, CreaturesMove_G& hero);
    void SwarmFlee(const Step& step);
    void BeginFleeing();

    // ---- Pigeons
    void PigeonUpdate(const Step& step);
    void SetEatingState(bool atRefuge);
    void SetFleeingState(bool toRefuge);
    void PigeonFly(const Step& step);

    Handle_Z<GroupTriggerZone_G> zone;
    s32 memberIndex = -1; ///< in the zone's list
    Behaviour behaviour = nullptr;
    SpeedRule speedRule = nullptr;
    MemberState state = MemberState::Initial;
    f32 stateTime = 0;  ///< seconds since this state began; only for flyers
    f32 courseTime = 0; ///< seconds since the member set out for this destination; only for flyers and pigeons
    f32 duration = 0;   ///< seconds that this state lasts, if it ends by itself

    bool moves = true;
    Vec3f destination = VEC3F_NULL;
    f32 pace = 0;                 ///< units per second
    std::optional<Box_Z> keepBox; ///< once inside this box, the member doesn't leave it

    f32 speedFactor = 1.2f; ///< how quickly the member turns, as a rate of FastSmooth
    bool factorRedraw = false;
    f32 redrawTime = 0, redrawAfter = 0;

    f32 scale = 1;
    s32 anim = Anim::None;
    bool animFollowsTravel = false;
    bool lightPending = false;
    bool carrier = false; ///< an ant with a load
};
