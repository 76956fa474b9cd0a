/*
 * Does two separate jobs. Update goes over the mission volumes each time and decides whether each
 * marker is shown, how it is turned and which colour it has. CollectedObject takes the class name
 * of a collected item and offers it to three helpers, for health, raft and ball, each of which
 * ignores names that it doesn't know.
 */
#include "Mission_Global.h"
#include "ClassManager_Z.h"
#include "IT_BallWalkMove_G.h"
#include "IT_COLLECT_G.h"
#include "LevelAgent_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "Trigo_Z.h"

namespace {

// Without a player every marker passes. Otherwise the flag for the opposite case rules a marker
// out: with Fennimar it is onlyWithPelo, without him onlyWithFennimar.
bool IsMeantFor(const MissionVolumeAgent_G::Marker& marker, const Player_G* player) {
    return !player || !(player->HasFennimar() ? marker.onlyWithPelo : marker.onlyWithFennimar);
}

/// IT_LIFEFULL restores all health; IT_LIFE and IT_LIFE_PIPE restore one point.
void Heal(const Name_Z& item, const Player_G& player) {
    const bool isFull = item == Name_Z("IT_LIFEFULL");
    if (!isFull && item != Name_Z("IT_LIFE") && item != Name_Z("IT_LIFE_PIPE")) return;
    if (PlayerMove_G* mover = player.GetPlayerMove()) mover->WantGroupDialog(Name_Z("COLLECT_CHEESE"));
    ScriptMgr().PlayerSave.IncreaseHealth(isFull ? PlayerSaveStruct_G::MostHealth : 1);
}

/// IT_MAGNETRAFT is only shown on the HUD, and has no other effect.
void PowerRaft(const Name_Z& item, Player_G& player) {
    constexpr f32 Seconds = 3;
    // The timers are set, not added to: a second bonus taken with 1 second left gives 3 seconds,
    // not 4.
    if (item == Name_Z("IT_SPEEDRAFT")) player.PowerUpTimers[PowerUp::Speed] = Seconds;
    if (item == Name_Z("IT_MAGNETRAFT")) player.PowerUpTimers[PowerUp::Magnet] = Seconds;
    if (item == Name_Z("IT_INVERTRAFT")) player.PowerUpTimers[PowerUp::Inversion] = Seconds;
}

/// If the item is a bonus for the ball that the player rides (brake, glide or boost), starts it. So far, these bonuses
/// don't change how the ball rolls.
void PowerBall(const Name_Z& item, const Player_G& player) {
    const PlayerMove_G* rider = player.GetPlayerMove();
    // The cast relies on IsOnBall, so that check has to come first. Off the ball, these items do
    // nothing here.
    auto* ball = rider && rider->IsOnBall() ? static_cast<IT_BallWalkMove_G*>(rider->RiddenBall.Get()) : nullptr;
    if (!ball) return;
    if (item == Name_Z("BALL_FREINE")) ball->BrakeTime = rider->GetPlayerPP(Slot::BallBrakeTime);
    if (item == Name_Z("BALL_GLISSE")) ball->GlideTime = rider->GetPlayerPP(Slot::BallGlideTime);
    if (item == Name_Z("BALL_BOOST")) ball->BoostTime = rider->GetPlayerPP(Slot::BallBoostTime);
}

} // namespace

void Mission_Global::Update(f32, bool) {
    constexpr f32 TurnSpeed = 0.5f; // radians a second
    constexpr Color Waiting{0.2f, 0.2f, 0.8f, 1}, Prevented{0.4f, 0.4f, 0.4f, 1};
    // A quaternion takes half the angle: after 2 seconds the marker has turned by 1 radian, and
    // half is 0.5. As the angle comes from the level's time and isn't summed up, all markers turn
    // in step and no error builds up.
    const f32 half = TurnSpeed / 2 * LevelAgent().GetTimeInLevel();
    const Quat turned(0, O_Sin(half), 0, O_Cos(half));

    for (const MissionVolumeAgent_G* volume : MissionVolumeAgent_G::instances) {
        Node_Z* marker = volume->GetMarker().node.Get();
        const MissionDef_G* record = volume->GetMissionDef();
        // These volumes are skipped altogether, so a marker keeps whatever visibility it had.
        if (!marker || !record || !record->IsMissionOnCurrentPlateform()) continue;
        if (!IsMeantFor(volume->GetMarker(), Hero()) || !volume->IsToBeWon() || record->IsRunning()) {
            marker->Hide(false);
            continue;
        }
        marker->UnHide(false);
        marker->SetFromWorldRot(turned);
        marker->Changed();
        marker->Update();
        if (ObjectDatas_Z* looks = marker->GetObjectDatas())
            looks->SetDfltColorNoAlpha(volume->IsPrevented() ? Prevented : Waiting);
    }
}

void Mission_Global::CollectedObject(IT_COLLECT_G& item, Player_G* player) {
    if (!player) return;
    const Name_Z cls = gData.ClassMgr->GetClassName(item.GetHandle());
    Heal(cls, *player);
    PowerRaft(cls, *player);
    PowerBall(cls, *player);
}
