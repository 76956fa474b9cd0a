/// An animated agent that takes its light from the light volume around it when it joins a game.
#pragma once

#include "AnimatedAgent_Z.h"

class LightVolAnimatedAgent_Z : public AnimatedAgent_Z {
    AGENT_Z(LightVolAnimatedAgent_Z, AnimatedAgent_Z);

public:
    void RegisterWithGame(const Game_ZHdl& newGame) override;
};

/// Gives the node the light of the smallest light volume around it at once, without blending. Outside of all volumes,
/// the node keeps the light that it has.
void TakeVolumeLight(Node_Z& node);
/// How many seconds a figure at `place` keeps each pose: the farther from the camera, the longer, up to a limit.
/// `camera` can be null.
f32 GetAnimPeriod(const Node_Z* camera, const Vec3f& place);
/// Sets the agent's animation to the period of GetAnimPeriod, for the camera of its game's first viewport.
void SetAnimPeriodByCamera(const AnimatedAgent_Z& agent);
