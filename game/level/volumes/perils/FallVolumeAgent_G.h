/// An abyss. A player who falls in loses health, depending on the difficulty, and returns to his checkpoint. If he
/// plays the apprentice (CreatureCan::Fennimar), he is only pushed back. The line "RTC word" sets the cause of death,
/// in case he dies. With the line PIPE, his fall starts at speed 0. The abyss also sends balls back to their last
/// checkpoint, knocks over enemies with CHARGE_ATTACK, and blinds the creatures inside.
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
