/// An updraft for a gliding hero. The volume's float 0 is the strength at the bottom of its box. Towards the top, the
/// strength falls to nothing. The box doesn't move after the volume has joined the game.
#pragma once

#include "Box_Z.h"
#include "InstanceList.h"
#include "VolumeAgent_Z.h"

class FlyUpVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(FlyUpVolumeAgent_G, VolumeAgent_Z);

public:
    static inline constinit InstanceList<FlyUpVolumeAgent_G> instances;
    /// The strength at a point, from the first volume that contains it; 0 outside of them all.
    static f32 GetForceVolumes(const Vec3f& point);

    ~FlyUpVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    bool InsideVol(const Vec3f& point) const { return box.Inside(point); }

private:
    Box_Z box;
    f32 strength = 0;
};
