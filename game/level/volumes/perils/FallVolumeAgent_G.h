/// An abyss. A player who falls in loses health, depending on the difficulty, and returns to his checkpoint. If he
/// plays the apprentice (CreatureCan::Fennimar), he is only thrown back. The volume's text can say:
/// - RTC word: the cause of death, if he dies: DROWN, HUMAN, DOG, FALL or HEALTH. The cutscene of his death depends on
///   it.
/// - PIPE: his speed drops to 0 when he falls in. Otherwise he keeps falling as fast as before.
///
/// The abyss also sends balls back to their last checkpoint, and carried things back to their start. Enemies whose text
/// has CHARGE_ATTACK die in it; others that fall in begin at their place again. Enemies that keep watch can't see the
/// hero while they are inside.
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
