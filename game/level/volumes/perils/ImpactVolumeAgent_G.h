/// A place that hurts a player who is in it: by NRJLOST points, and with FIRE it sets him alight. It does nothing by
/// itself; his mover asks them all in every frame.
#pragma once

#include "InstanceList.h"
#include "VolumeAgent_Z.h"

class WordList_G;

class ImpactVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(ImpactVolumeAgent_G, VolumeAgent_Z);

public:
    static void TellWords(WordList_G& words);

    static inline constinit InstanceList<ImpactVolumeAgent_G> instances;

    ~ImpactVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    /// In its first box; never while it is hidden.
    bool InsideVol(const Vec3f& point) const;
    /// A hit starts them, a visit doesn't.
    void StartAnimations() { VolumeAgent_Z::StartAnims(); }
    void StartAnims() override {}

    s32 damage = 1;
    bool burns = false;
};
