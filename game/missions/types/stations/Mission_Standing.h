/// A game that the hero plays on the spot, under a fixed camera. A death or a reset of the level takes him from his
/// place, so it begins anew then, unless its win is under way.
#pragma once

#include "MissionTemplate_G.h"

enum class MOVE_STATES : s32;

class Mission_Standing : public MissionTemplate_G {
public:
    /// The four buttons that such a game may ask for, and the text that shows the first.
    static constexpr s32 NbButtons = 4, FirstButtonText = 16024;

    void GameReseted() override;
    AfterDeath PlayerDied(Creatures_G& player) override;
    bool HoldsHero() const override { return Started && !IsSuccessUnderWay(); }

protected:
    /// The class of the libraries that has their sounds.
    static constexpr const char* SoundClass = "SOUND_SOUP";

    static const InputAction_Z& HeroButton(s32 button);
    /// He goes into that state, unless he is dying, and his controller stops rumbling.
    static void HoldHero(MOVE_STATES state);
    /// He plays that animation once, unless he is dying.
    static void Act(s32 anim);
    /// He waits and obeys again.
    static void ReleaseHero();
};
