/*
 * Gives missions shared helpers for text lines, the played character, the first player's camera
 * and the visibility of nodes. The camera functions look the hero up again at each call and do
 * nothing when he or his camera is missing. ForceHeroCamera and ReleaseHeroCamera form a pair,
 * which MissionTemplate_G uses for its fixed camera. HideBelow and ShowBelow aren't exact
 * opposites: showing leaves some things hidden, depending on their state at that moment.
 */
#include "MissionTools_G.h"
#include "CameraAgent_Z.h"
#include "CameraMove_G.h"
#include "CharsData_G.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Counting_G.h"
#include "EnemyGenerator_G.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "Log_Z.h"
#include "MissionTemplate_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "ThingTools_G.h"

bool PlaysByItself() {
    const GlobalInGameDatas_G* hud = Hud();
    return hud && hud->autoCompletion.IsActive();
}

void PushTextInfos(s32 text) {
    constexpr s32 CompanionPicture = 165;
    // The line always carries two numbers; -1 takes the picture's place when the companion isn't
    // available.
    PushLine("AddTextInfos %d %d", ScriptMgr().IsMavironAvailable() ? CompanionPicture : -1, text);
}

const CharsData_G* GetPlayedCharacter() {
    const Player_G* player = MainPlayer();
    return player
               ? ScriptMgr().GetCharacter(ScriptMgr().GetIdCharacter(gData.ClassMgr->GetClassName(player->GetHandle())))
               : nullptr;
}

// An empty name is returned as it is, without a log line. An unknown one is replaced by the played
// character's, or by an empty name if there is none. The result may be the argument itself, so it
// lives no longer than that.
const char* WhoGoesOn(const char* character) {
    if (!*character || ScriptMgr().GetIdCharacter(Name_Z(character)) >= 0) return character;
    LogLine("A mission leads on, but there is no character %s", character);
    const CharsData_G* played = GetPlayedCharacter();
    return played ? played->CharName.Get() : "";
}

// ---- The first player's camera

void ResetHeroCamera() {
    const Player_G* hero = MissionTemplate_G::Hero();
    const Game_Z* game = hero ? hero->GetGame().Get() : nullptr;
    if (CameraAgent_Z* camera = game ? game->GetCameraAgent(hero->GetPlayerId()).Get() : nullptr) camera->Reset();
}

bool ForceHeroCamera(const Node_ZHdl& eye, const Node_ZHdl& target, f32 fovInDegrees, f32 positionSmooth,
                     f32 targetSmooth) {
    CameraMove_G* camera = MissionTemplate_G::HeroCamera();
    if (!camera || !eye.IsValid() || !target.IsValid()) return false;
    // The angle is converted to radians: 90 degrees become about 1.57.
    CAM_COMMUNICATION shot{.Focus = target, .TalkingTo = eye, .Fov = fovInDegrees * Pi / 180};
    // One smoothing other than 0 is enough to send both, ahead of the forced shot. With both at 0,
    // only Forced is sent.
    if (positionSmooth != 0 || targetSmooth != 0) {
        shot.PosSmooth = positionSmooth;
        shot.TargetSmooth = targetSmooth;
        camera->SendCAMCommand(CameraCommand::Smooth, &shot);
    }
    camera->SendCAMCommand(CameraCommand::Forced, &shot);
    return true;
}

void ReleaseHeroCamera() {
    const CAM_COMMUNICATION noShot;
    if (CameraMove_G* camera = MissionTemplate_G::HeroCamera())
        camera->SendCAMCommand(CameraCommand::BackToGame, &noShot);
}

String_Z<32> CameraSonName(const char* stem, s32 index) {
    String_Z<32> name(stem);
    if (index != 0) name.SprintfCat("%d", index);
    return name;
}

// ---- Nodes

void HideBelow(Node_Z* node) {
    if (!node) return;
    // The order matters: first the node is hidden with all below it, then the node alone is shown
    // again. The other way round, it would stay hidden too.
    node->Hide(true);
    node->UnHide(false);
}

/// Whether ShowBelow must leave the node hidden: it is in a thing that isn't broken, or it is an item that was taken,
/// or one that an enemy is to drop.
static bool IsInside(const Node_Z& node) {
    // Looking at the direct parent is enough, because ShowBelow doesn't go below a node that it
    // leaves hidden.
    const Node_Z* parent = node.GetParent();
    const IT_Break* around = AgentOf<IT_Break>(parent);
    if (around && !around->IsBroken()) return true;
    const IT_COLLECT_G* item = AgentOf<IT_COLLECT_G>(&node);
    // This answers false for a node that is no item, and true for an item that was collected.
    if (!item || item->IsCollected()) return item != nullptr;
    const EnemyGenerator_G* generator = EnemyGenerator();
    const EnemyDummyGen* enemy =
        generator && parent ? generator->GetDummyForNode(Node_ZHdl(parent->GetHandle())) : nullptr;
    return enemy && enemy->Keeps(*item);
}

void ShowBelow(Node_Z* top) {
    if (IsTaken(top)) return;
    for (Node_Z* node = top; node;) {
        // `top` itself is exempt, so a call for a node inside an unbroken thing still shows it.
        const bool isInside = node != top && IsInside(*node);
        if (isInside)
            node->Hide(true);
        else if (!IsGone(*node))
            node->UnHide(false);
        // Below a node that stays hidden, Hide(true) has settled everything, so the walk must pass
        // over its sons or it would show them again. A node that is gone is left as it is, but the
        // walk still goes below it.
        node = isInside ? node->GetFollowingSons(top) : node->GetFollowing(top);
    }
}

bool GetPositionOf(const Node_Z* node, Vec3f& out) {
    // `out` is written even without a node. The zero vector can also be a real position, so test
    // the result instead.
    out = node ? node->GetWorldTranslation() : VEC3F_NULL;
    return node != nullptr;
}

bool IsGate(const Node_Z* end) { return end && end->GetName() == Name_Z("INTER"); }
