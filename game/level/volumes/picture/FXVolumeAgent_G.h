/// Plays the particles "FX name" on a player who comes in at MINSPEED (in km/h) or faster, until he slows down or
/// leaves. The player's mover plays them.
#pragma once

#include "VolumeAgent_Z.h"

class PlayerMove_G;
class WordList_G;

class FXVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(FXVolumeAgent_G, VolumeAgent_Z);

public:
    static void TellWords(WordList_G& words);

    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Entering(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;
    bool ConditionOK(const PlayerMove_G& player) const;

    Name_Z particle;

private:
    f32 minSpeed = 0; ///< MINSPEED, converted to units per second
};
