/// The camera of a level.
#pragma once

#include "Camera_G.h"

class Game_Z;

class CameraMove_G {
public:
    /// The first player's; null when the game has another kind of camera, or there is no game.
    static CameraMove_G* Of(const Game_Z* game) { return nullptr; }
    void SendCAMCommand(CameraCommand command, const CAM_COMMUNICATION* with = nullptr) {}
    // To build: the camera.
};
