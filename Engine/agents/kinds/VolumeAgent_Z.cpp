/*
 * Passes the agent's requests on to the collision volume of its node, which is looked up on each
 * call rather than stored. Without a volume, starting and resetting do nothing, and the getters
 * answer 0 or an empty handle.
 */
#include "VolumeAgent_Z.h"
#include "CollisionVol_Z.h"

CollisionVol_Z* VolumeAgent_Z::GetVolume() const { return CollisionVol_Z::Of(GetNode().Get()); }

void VolumeAgent_Z::VolumeAnimReset() {
    if (Message(msg_reset_volume)) ResetAnims();
}

void VolumeAgent_Z::StartAnims() {
    CollisionVol_Z* volume = GetVolume();
    if (!volume) return;
    volume->StartNodeAnims();
    volume->StartMatAnims();
}

void VolumeAgent_Z::ResetAnims() {
    if (CollisionVol_Z* volume = GetVolume()) volume->ResetNodeAnims(); // doesn't reset material animations
}

// An answer of 0 can mean a missing volume or a parameter that is 0; GetVolume tells them apart.
f32 VolumeAgent_Z::GetFloatParam(s32 index) const {
    const CollisionVol_Z* volume = GetVolume();
    return volume ? volume->GetFloatParam(index) : 0.0f;
}

Node_ZHdl VolumeAgent_Z::GetNodeParam(s32 index) const {
    const CollisionVol_Z* volume = GetVolume();
    return volume ? volume->GetNodeParam(index) : Node_ZHdl();
}

s32 VolumeAgent_Z::GetNbNodeAnim() const {
    const CollisionVol_Z* volume = GetVolume();
    return volume ? volume->GetNbNodeAnim() : 0;
}

AnimFrame_ZHdl VolumeAgent_Z::GetNodeAnim(s32 index) const {
    const CollisionVol_Z* volume = GetVolume();
    return volume ? volume->GetNodeAnim(index) : AnimFrame_ZHdl();
}
