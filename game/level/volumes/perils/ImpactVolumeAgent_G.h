/// A place that hurts a player who is in it: he loses at least NRJLOST points, and with FIRE he also catches fire. The
/// volume does nothing by itself: the player's mover checks all these volumes in each frame in which he can be hurt.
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
    /// Whether the point is in the volume's first box, and the volume isn't hidden.
    bool InsideVol(const Vec3f& point) const;
    /// Called when the volume hurts somebody. Just coming in doesn't start the animations.
    void StartAnimations() { VolumeAgent_Z::StartAnims(); }
    void StartAnims() override {}

    s32 damage = 1;
    bool burns = false;
};
