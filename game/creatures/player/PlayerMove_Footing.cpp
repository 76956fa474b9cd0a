// Where a player can be put down, and what happens to him where there is no ground below.
#include "Carry_G.h"
#include "DVXGameMgr_G.h"
#include "Flags_G.h"
#include "LevelAgent_G.h"
#include "Lod_Z.h"
#include "MissionManager_G.h"
#include "ParkedCollision.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "QueryMasks.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "Steering.h"
#include "World_Z.h"
#include <algorithm>

// ---- Firm ground

/// Whether nothing moves the ground, and no agent could break it or take it away.
static bool IsFixed(const World_Z& world, const Node_Z* ground) {
    for (const Node_Z* node = ground; node; node = node->GetParent())
        if (world.IsMoved(*node) || (Lod_Z::Of(node) && node->GetAgent().IsValid())) return false;
    return true;
}

bool PlayerMove_G::IsFirm(const Vec3f& feet) const {
    constexpr f32 Above = 0.1f, Below = 0.05f;
    const World_Z* world = GetWorld();
    if (!world || IsHurtAt(feet)) return false;
    const ParkedCollision_Z himself(GetNode().Get()), load(NodeOf(GetCarried()));
    const auto meets = [&](f32 from, f32 to, ColMasks masks, ColLineResult_Z& hit) {
        return world->GetCollisionLines(Segment_Z(feet + VEC3F_UP * from, feet + VEC3F_UP * to), hit, masks);
    };
    const auto isFirm = [](const ColLineResult_Z& hit) { return ::IsFirm(GroundKindOf(hit.Flags)); };
    ColLineResult_Z ground, water;
    return meets(Above, -Below, GroundQuery, ground) && isFirm(ground) && IsFixed(*world, ground.Node) &&
           (!meets(GetDepthAdd(), 0, LiquidQuery, water) || isFirm(water));
}

/// In a game for one player, remembers where the hero stands firmly; but not right after a mission is won, because he
/// may then be put somewhere else. If the mission does this, the place isn't remembered while the player tries to win
/// it again, either: if he stops meanwhile, he continues where the first win leads.
void PlayerMove_G::NoteFirmPlace() const {
    const bool isAsked = GetPlayer() == MainPlayer() && ScriptMgr().GetNbPlayer() < 2;
    if (!isAsked || !IsOnGround() || IsInState(SP_NOCONTROL) || Missions().AreInteractionsFrozen()) return;
    const auto leadsElsewhere = [](const MissionTemplate_G* won) {
        return won->WinCounted && (won->TakenAway || won->MovesHeroAtEnd());
    };
    if (std::ranges::any_of(Missions().GetMissions(), leadsElsewhere)) return;
    if (IsFirm(GetPos())) Profile().NoteFirmPlace(GetPos(), GetRot());
}

/// Whether he would be inside something there. Just touching it doesn't count.
bool PlayerMove_G::IsInside(const Vec3f& feet) const {
    constexpr f32 Touching = 0.9f; // the fraction of his body's radius that must be free
    const World_Z* world = GetWorld();
    Sphere_Z body;
    if (!world || !GetSphere(body, BodySphere)) return false;
    const ParkedCollision_Z himself(GetNode().Get());
    ColSphereResults contacts;
    return world->GetCollisionSphere({body.Centre + feet - GetPos(), body.Radius * Touching}, contacts, BodyQuery);
}

std::optional<Vec3f> PlayerMove_G::FindFirmPlace(const Vec3f& feet) const {
    constexpr f32 Step = 0.2f;
    constexpr Vec3f Brow = {0, 0.18f, 0};
    constexpr s32 Steps = 3, Ways = 8;
    const World_Z* world = GetWorld();
    const auto isFree = [&](const Vec3f& place) { return IsFirm(place) && !IsInside(place); };
    // Things don't count as walls, nor does anything lower than `Brow`.
    const auto isBehindWall = [&](const Vec3f& place) {
        ColLineResult_Z wall;
        return world->GetCollisionLines(Segment_Z(place + Brow, feet + Brow), wall, BodyQuery.Without(ColKind::Lod));
    };
    if (!world) return std::nullopt;
    if (isFree(feet)) return feet;
    for (s32 step = 1; step <= Steps; ++step)
        for (s32 way = 0; way < Ways; ++way) {
            const Vec3f aside = feet + YawRotation(2 * Pi * f32(way) / Ways) * VEC3F_FRONT * (Step * f32(step));
            if (isFree(aside) && !isBehindWall(aside)) return aside;
        }
    return std::nullopt;
}

// ---- No ground

void PlayerMove_G::FallIntoAbyss(f32 speed) {
    const Difficulty difficulty = Profile().GetDifficulty();
    Player_G* player = GetPlayer();
    if (player && difficulty >= Difficulty::Baby && difficulty <= Difficulty::Nightmare)
        player->SetImpact(s32(difficulty));
    SetTotalSpeed({0, speed, 0});
    SendLoadHome(this); // otherwise, ForceCurrentState would throw what he carries
    ForceCurrentState(State::TELEPORTFALL);
    SetEffectiveSpeed(VEC3F_NULL);
    SetVerySmoothEffectiveSpeed(VEC3F_NULL);
    ResetEffectiveSpeed = true; // otherwise he would go on at the speed that is measured in the next frame
    SetRunForce(VEC3F_NULL);
}

/// Sends a hero back to his checkpoint when he hangs in the air with no ground below, and nothing carries him. If the
/// checkpoint is in the air, too, or inside something, he returns to where he last stood firmly, or to the level's
/// start.
void PlayerMove_G::RescueFromNothing() {
    constexpr f32 Patience = 2, Reach = 50; // seconds until the rescue; how many units down it looks for ground
    Player_G* player = GetPlayer();
    const World_Z* world = GetWorld();
    const Vec3f way = GetPos() - FallStartPos;
    const bool isCarried = way != VEC3F_NULL && way.y >= 0; // something that falls with him doesn't count
    if (isCarried || IsInState(SP_NOGROUNDNEEDED)) TimeOverNothing = 0;
    if (TimeOverNothing < Patience || !player || !world) return;

    const Node_Z* plot = world->GetNodeByName(Name_Z("Plot1")).Get();
    const HeroPlace_G checkpoint = {player->CheckPointPos, player->CheckPointRot},
                      start = {plot ? plot->GetWorldTranslation() : VEC3F_NULL, player->CheckPointRot};
    for (const HeroPlace_G& place : {checkpoint, Profile().GetFirmPlace(), start}) {
        const Vec3f breast = place.position + VEC3F_UP * (player->GetPersoHeight() / 2);
        if (IsInside(place.position) || !GetCollisionLinesGround(Segment_Z::Along(breast, VEC3F_DOWN, Reach))) continue;
        player->SetLastCheckPointPosAndRot(place.position, place.rotation);
        break;
    }
    DeathCause = ::DeathCause::LongFall;
    FallIntoAbyss(0);
}
