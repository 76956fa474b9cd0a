/// Plays through the game by itself.
#pragma once

#include "NumberTypes.h"

class BaseInGameDatas_G;
class Viewport_Z;

class AutoCompletion_G {
public:
    void Init() {}
    void Update(f32 dt) {}
    void Draw(const Viewport_Z* viewport, BaseInGameDatas_G* hud) {}
    static void GetMemoryStats() {}
    // To build: the play and what it measures.
};
