/// An animated thing that takes its light from the light volume in which it stands.
#pragma once

#include "AnimatedAgent_Z.h"

class LightVolAnimatedAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(LightVolAnimatedAgent_Z, AnimatedAgent_Z);

public:
    void RegisterWithGame(const Game_ZHdl& newGame) override;
};

/// At once, from the smallest light volume around it; outside them all it keeps its own.
void TakeVolumeLight(Node_Z& node);
/// The farther from the first player's camera, the more rarely its animation steps.
void SetAnimPeriodByCamera(const AnimatedAgent_Z& agent);
