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
/// Seconds between two poses of a figure there: the farther from the camera, the longer. There may be no camera.
f32 GetAnimPeriod(const Node_Z* camera, const Vec3f& place);
/// Gives it that period, by the camera of its game's first viewport.
void SetAnimPeriodByCamera(const AnimatedAgent_Z& agent);
