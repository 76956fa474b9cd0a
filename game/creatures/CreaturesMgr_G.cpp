/*
 * Counts down to the next ranking and passes each frame on to the movers. Both jobs walk the
 * shared list Creatures_G::instances, which sleeping creatures have left. The ranking leaves its
 * result in the movers as CloseEnemyNb; a creature that it skips keeps its earlier number.
 */
#include "CreaturesMgr_G.h"
#include "CameraAgent_Z.h"
#include "CreaturesMove_G.h"
#include "Game_Z.h"
#include "Player_G.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include <algorithm>

namespace {

constexpr f32 SortPeriod = 0.1f;
constexpr s32 MaxRanked = 1024;
/// Added to the distance of a creature that the camera doesn't see.
constexpr f32 UnseenPenalty = 25;

// Tests a sphere of radius 1 in camera space, so a creature at the very edge of the picture still
// counts as seen.
bool Sees(const Camera_Z& camera, const Vec3f& position) {
    constexpr f32 Radius = 1;
    u32 clipFlags;
    return SphereVsFrustrum(camera.GetFrustrum(), {camera.GetViewMatrix() * position, Radius}, clipFlags);
}

} // namespace

void CreaturesMgr_G::Update(f32 dt) {
    if (!ScriptMgr().GetLogicAgent(GetGame()) || RtcScriptAgent_G::IsPlayingRtc) return;
    SortTimer -= dt;
    // Reset sets the timer to 0, so the next frame that takes any time ranks at once. A long frame
    // causes one ranking, not several.
    if (SortTimer < 0) {
        SortTimer = SortPeriod;
        SortCreatureDist();
    }
    // By index, so that an update may add or remove creatures.
    for (s32 i = 0; i < Creatures_G::instances.GetSize(); ++i)
        if (CreaturesMove_G* mover = Creatures_G::instances[i]->GetMover()) mover->PermanentUpdate(dt);
}

void CreaturesMgr_G::SortCreatureDist() const {
    const Game_Z* played = GetGame().Get();
    const Player_G* hero = Player_G::GetIndAgent(0);
    if (!played || !hero || !hero->GetNode().IsValid()) return;
    const CameraAgent_Z* cameraAgent = played->GetCameraAgent(hero->GetPlayerId()).Get();
    if (!cameraAgent || !cameraAgent->GetCameraManipulator().IsValid()) return;
    // The camera may be null. Then no creature gets the penalty, and distance alone decides.
    const Camera_Z* camera = Camera_Z::Of(played->GetCameraNode(hero->GetPlayerId()).Get());
    const Vec3f heroPosition = hero->GetNode().Get()->GetWorldTranslation();

    struct Ranked {
        f32 DistToPlayer;
        s32 number; // its place in the unsorted list; at the same distance, the lower one ranks first
        CreaturesMove_G* mover;
    };
    StaticArray_Z<Ranked, MaxRanked> ranked;
    for (const Creatures_G* creature : Creatures_G::instances) {
        CreaturesMove_G* mover = creature->GetMover();
        const Node_Z* node = mover && !creature->IsPlayer() ? mover->GetNode().Get() : nullptr;
        if (!node || node->HasFlag(NodeFlag::Hidden) || mover->CurrentState == State::INACTIVE) continue;
        const Vec3f position = node->GetWorldTranslation();
        const f32 penalty = camera && !Sees(*camera, position) ? UnseenPenalty : 0;
        // An unseen creature at distance 10 counts as 35, and so ranks behind a visible one at 30.
        ranked.Add({(position - heroPosition).GetNorm() + penalty, ranked.GetSize(), mover});
    }
    std::ranges::sort(ranked, {}, [](const Ranked& r) { return std::pair(r.DistToPlayer, r.number); });
    for (s32 i = 0; i < ranked.GetSize(); ++i) ranked[i].mover->CloseEnemyNb = i + 1;
}
