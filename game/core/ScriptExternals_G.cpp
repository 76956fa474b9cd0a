/*
 * Answers small questions about worlds, splines, nodes and animations, and keeps no state between
 * calls. A lookup that finds nothing gives null, false or -1. The two animation functions form a
 * chain: progress after an action starts from that action's time.
 */
#include "ScriptExternals_G.h"
#include "AnimatedAgent_Z.h"
#include "Animation_Z.h"
#include "ClassManager_Z.h"
#include "GameManager_Z.h"
#include "Globals_Z.h"
#include "LodData_Z.h"
#include "Lod_Z.h"
#include "Spline_Z.h"
#include "TrackMessage_Z.h"
#include <algorithm>

Game_Z* FindGameOnWorld(const char* world) {
    const World_ZHdl found(gData.ClassMgr->GetObjectByName(Name_Z("World_Z"), Name_Z(world)));
    return found.IsValid() ? gData.GameMgr->GetGame(gData.GameMgr->GetGameIdByWorld(found)) : nullptr;
}

// Only game 0 is examined; without a game or a world the answer is false.
bool IsStreamActive() {
    const Game_Z* game = gData.GameMgr->GetGame(0);
    World_Z* world = game ? game->GetWorld().Get() : nullptr;
    return world && std::ranges::any_of(world->GetSubLevels(), [](const SubWorldData_Z& part) {
               return (part.state & SubWorldData_Z::Coming) != 0;
           });
}

Vec3f EXT_GetTangentFromSpline(const Spline_Z& spline, f32 ratio, const Node_ZHdl& node) {
    constexpr f32 Step = 0.01f;
    Vec3f behind, ahead;
    // Both samples are clamped to the range 0 to 1: ratio 0.995 compares the points at 0.985 and
    // 1.
    spline.GetValueOnTrack(node, Max(ratio - Step, 0.0f), behind);
    spline.GetValueOnTrack(node, Min(ratio + Step, 1.0f), ahead);
    const Vec3f way = ahead - behind;
    return way.GetNorm2() > 1e-6f ? way * (1 / way.GetNorm()) : way;
}

bool GetHUDSpheresFromLod(const Lod_Z& sign, Vec3f& topLeft, Vec3f& topRight, Vec3f& bottomLeft) {
    const auto take = [&](const char* name, Vec3f& corner) {
        s32 index = 0;
        const SphereCol_Z* sphere = sign.ItSphere(index, Name_Z(name));
        // Each corner is written once its sphere is found, so a false result can still leave
        // earlier corners changed.
        if (sphere) corner = sphere->Shape.Centre;
        return sphere != nullptr;
    };
    return take("HUD_TL", topLeft) && take("HUD_TR", topRight) && take("HUD_BL", bottomLeft);
}

bool IsCloned(const Node_Z* node, const Name_Z& base) {
    Name_Z source;
    // IsCloneClass fills `source`, so the comparison with `base` has to come last.
    return node && node->GetObject() && gData.ClassMgr->IsCloneClass(node->GetObject()->GetName(), source) &&
           source == base;
}

bool EXT_SetVolumeLight(Node_Z& node, const Agent_Z& volume, f32 dt) {
    LodData_Z* data = LodData_Z::Of(&node);
    return data && data->SetLightingData(&node, volume.GetNode().Get(), dt);
}

f32 GetAnimationActionTime(const AnimatedAgent_Z& agent, s32 animation, s32 bone) {
    const PlayAnim_Z* player = agent.GetPlayer().Get();
    const Animation_Z* played = agent.GetAnimation(animation).Get();
    // Speed is the divisor below, so 0 must leave here. At speed 2, a message at 3 seconds gives
    // 1.5.
    if (!player || !played || player->GetLayer(0).speed == 0) return -1;
    return played->GetTimeFromMessage(TrackMessage::Action, bone, 0) / player->GetLayer(0).speed;
}

f32 GetPercentAfterAction(const AnimatedAgent_Z& agent, s32 animation, s32 bone) {
    const f32 action = GetAnimationActionTime(agent, animation, bone);
    // A positive time also proves that the player and animation exist, which the next line relies
    // on.
    if (action <= 0) return -1;
    const f32 now = agent.GetPlayer().Get()->GetCurTime(0), end = agent.GetAnimation(animation).Get()->GetDuration();
    return now >= action && end > action ? (now - action) / (end - action) : -1;
}
