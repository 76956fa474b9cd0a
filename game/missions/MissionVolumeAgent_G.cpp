#include "MissionVolumeAgent_G.h"
#include "CollisionVol_Z.h"

void MissionVolumeAgent_G::VolumeHide(const CollisionVol_Z& volume, bool hide) {
    for (s32 i = 0; Node_Z* linked = volume.GetNodeParam(i).Get(); ++i)
        hide ? linked->Hide(false) : linked->UnHide(false);
}
