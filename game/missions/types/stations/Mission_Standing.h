/// A game that the hero plays on the spot, under a fixed camera. A death or a reset of the level takes him from his
/// place, so the game then starts again, unless he has already won it. Some types end after a death instead.
#pragma once

#include "MissionTemplate_G.h"

enum class MOVE_STATES : s32;

class Mission_Standing : public MissionTemplate_G {
public:
    /// The number of buttons that such a game may ask for, and the text that shows the first of them.
    static constexpr s32 NbButtons = 4, FirstButtonText = 16024;

    void GameReseted() override;
    AfterDeath PlayerDied(Creatures_G& player) override;
    bool HoldsHero() const override { return Started && !IsSuccessUnderWay(); }

protected:
    /// The class of the agent that plays the sounds of these games: see CreateSoundAgent.
    static constexpr const char* SoundClass = "SOUND_SOUP";

    static const InputAction_Z& HeroButton(s32 button);
    /// Makes the hero drop what he carries, and puts him into that state, unless he is dying. Stops the rumble of his
    /// controller.
    static void HoldHero(MOVE_STATES state);
    /// Makes the hero play that animation once, unless he is dying.
    static void Act(s32 anim);
    /// Unless the hero is dying, puts him into his idle state, in which he obeys the player again.
    static void ReleaseHero();
};
