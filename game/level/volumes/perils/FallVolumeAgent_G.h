/// An abyss: the player pays by the difficulty and goes back to his checkpoint. "RTC word" says how he dies if he does;
/// with PIPE he falls from rest. It sends balls back, knocks charging enemies over, and blinds who stays in it.
#pragma once

#include "VolumeAgent_Z.h"

class Player_G;
class PlayerMove_G;
class WordList_G;

class FallVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(FallVolumeAgent_G, VolumeAgent_Z);

public:
    static void TellWords(WordList_G& words);

    void Entering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override;
    void Staying(const Agent_ZHdl& agent) override;

private:
    void Swallow(Player_G& player, PlayerMove_G& mover);
};
