/// A creature that somebody plays.
#pragma once

#include "Friends_G.h"

class Player_G : public Friends_G {
    AGENT_Z(Player_G, Friends_G);

public:
    void ActivateGame() {}
    void ShowPlayerInterface() {}
    void HidePlayerInterface() {}
    void UpdateNeedToBeDrawn() {}
    /// What is held now, or in the next few frames, counts as no new press.
    void LatchButtons() {}
    // To build: the player.
};
