/*
 * Keeps a list of updraft volumes and finds the strength of the draught at a point.
 */
#include "FlyUpVolumeAgent_G.h"
#include "CollisionVol_Z.h"

void FlyUpVolumeAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    constexpr f32 UsualStrength = 2;
    VolumeAgent_Z::RegisterWithGame(newGame);
    const CollisionVol_Z* volume = GetVolume();
    if (!volume || volume->GetVolumeBox(GetNode().Get(), 0, box) <= 0) return;
    strength = GetFloatParam(0) > 0 ? GetFloatParam(0) : UsualStrength;
    instances.Add(this);
}

void FlyUpVolumeAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    VolumeAgent_Z::UnRegisterFromGame(oldGame);
}

f32 FlyUpVolumeAgent_G::GetForceVolumes(const Vec3f& point) {
    for (const FlyUpVolumeAgent_G* draught : instances) {
        if (!draught->InsideVol(point)) continue;
        const f32 half = draught->box.HalfExtents.y;
        // With strength 2 and a box from y 5 to y 15, the result is 2 at y 5, 1 at y 10 and 0 at y
        // 15.
        return draught->strength * (draught->box.Centre.y + half - point.y) / (2 * half);
    }
    return 0;
}
