/// An animated agent that takes its light from the light volume around it when it joins a game.
#pragma once

#include "AnimatedAgent_Z.h"

class LightVolAnimatedAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(LightVolAnimatedAgent_Z, AnimatedAgent_Z);

public:
    void RegisterWithGame(const Game_ZHdl& newGame) override;
};

/// Gives the node the light of the smallest light volume around it, without a blend. Outside of all volumes, the node
/// keeps the light that it has.
void TakeVolumeLight(Node_Z& node);
/// The seconds between two poses of a figure at `place`: the farther from the camera, the longer. `camera` can be null.
f32 GetAnimPeriod(const Node_Z* camera, const Vec3f& place);
/// Applies GetAnimPeriod to the agent's animation, for the camera of its game's first viewport.
void SetAnimPeriodByCamera(const AnimatedAgent_Z& agent);
