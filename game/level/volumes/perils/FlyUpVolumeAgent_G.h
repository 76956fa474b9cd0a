/// An updraft for who glides: float 0 strong at the bottom of its box, nothing at the top. It stays where it was when
/// it joined the game.
#pragma once

#include "Box_Z.h"
#include "InstanceList.h"
#include "VolumeAgent_Z.h"

class FlyUpVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(FlyUpVolumeAgent_G, VolumeAgent_Z);

public:
    static inline constinit InstanceList<FlyUpVolumeAgent_G> instances;
    /// Of the first that holds the point; 0 outside them all.
    static f32 GetForceVolumes(const Vec3f& point);

    ~FlyUpVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    bool InsideVol(const Vec3f& point) const { return box.Inside(point); }

private:
    Box_Z box;
    f32 strength = 0;
};
