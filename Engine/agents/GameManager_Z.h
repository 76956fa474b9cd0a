/// The games being played, each on a world of its own.
#pragma once

#include "Memory_Z.h"

class GameManager_Z : public HeapObject_Z {
public:
    void Update(f32 dt) {}
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    void MarkHandles() {}
    /// Per player's viewport: a free camera was given to the controller.
    bool cameraUser[4] = {};
    // To build: games.

private:
    bool paused = false;
};

/// To build: the game manager's console commands.
inline void RegisterGameMgrCommand() {}
