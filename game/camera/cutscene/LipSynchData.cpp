#include "LipSynchData.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "PlayAnim_Z.h"
#include "Skel_Z.h"
#include "Smooth_Z.h"
#include "SoundManager_Z.h"
#include "Trigo_Z.h"

void LipSynchData::GetLipParam() {
    bone = gData.AnimMgr->GetNodeByName(Name_Z("JawDown"));
    gData.AnimMgr->GetNodeByName(Name_Z("JawUp")); // nothing uses "JawUp"; the call only gives the name a number
}

void LipSynchData::DoLip(const PlayAnim_Z& figure, f32 dt) {
    constexpr f32 Amplitude = 0.5f, Wobble = 0.25f * Amplitude; // radians, when the voice is loudest
    constexpr f32 ChatterPace = 20, WobblePace = 6;             // radians a second
    constexpr f32 Briskness = 2;                                // the rate for Smooth
    Skel_Z* skeleton = figure.GetSkel().Get();
    BoneNode_Z* moved = skeleton ? skeleton->GetBoneNode(bone) : nullptr;
    const BoneNode_Z* atRest = moved ? skeleton->GetOrgBoneNode(bone) : nullptr;
    if (!atRest) return;

    const f32 loudness = Max(gData.SoundMgr->GetLipSyncFromStream(figure.GetNode()), 0.0f);
    const f32 chatter = Max(0.5f + 0.5f * O_Sin(ChatterPace * time), 0.0f);
    jaw = Smooth(jaw, loudness * Amplitude * std::sqrt(chatter), Briskness, dt);
    const f32 aside = Wobble * loudness * O_Sin(WobblePace * time);
    moved->SetRotation(Quat(jaw, VEC3F_DOWN) * Quat(aside, VEC3F_FRONT) * atRest->GetRotation());
    skeleton->Update(moved, true);
    time += dt;
}
