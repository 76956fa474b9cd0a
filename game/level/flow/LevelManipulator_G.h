/// Watches the game in every frame, even in a pause, so that no fade, movie or failed loading can stop it for ever.
#pragma once

#include "Manipulator_Z.h"
#include <array>

class LevelData_G;

/// What the player has failed at.
enum class Setback : s32 { Fight, Mission, Skill };

class LevelManipulator_G : public Manipulator_Z {
public:
    LevelManipulator_G() : Manipulator_Z(GroupMenu) {}
    /// The instance that the level agent owns.
    static LevelManipulator_G& Get();
    void Reset() override;
    void Update(f32 dt) override;

    /// Called when the command "ChoosePlayMovie" has started a movie. Hides the menus. With `pause`, the game stands
    /// still until the movie is over, and its level isn't drawn.
    void MovieStarted(bool pause);
    /// Called when the console lines that load a level are queued. If they don't lead to a playable level, the player
    /// returns to the menu.
    void AwaitLevel(const LevelData_G& level) { awaited = &level; }
    /// The level that couldn't be loaded; null when there is none. Answers each failure only once.
    const LevelData_G* TakeFailedLevel() { return std::exchange(failed, nullptr); }

    // ---- Setbacks. The game helps a player who has had many of them lately, for example with longer time limits.
    /// Records a setback: it counts as `value` for the next `seconds`. At most 64 setbacks count at a time; further
    /// ones are dropped.
    void AddNewDifficultyEvent(Setback type, f32 value, f32 seconds);
    /// The player's recent setbacks of that type: the sum of their values, smoothed over some seconds.
    f32 GetDifficulty(Setback type) const { return channels[size_t(type)]; }

private:
    static constexpr size_t NbChannels = 4, MaxEvents = 64;
    struct DifficultyEvent {
        f32 timeLeft;
        f32 value; ///< 0 in a free slot
        Setback type;
    };

    void SettleMovie();
    void WatchFade(f32 dt);
    void WatchStrips(f32 dt);
    void WatchLoading();
    void WatchMatrices(f32 dt);
    void UpdateDifficulty(f32 dt);

    std::array<f32, NbChannels> channels = {};
    std::array<DifficultyEvent, MaxEvents> events = {};
    f32 timeSinceCollection = 0;
    bool movieSeen = false, unpauseAfterMovie = false;
    f32 fadeTime = 0;  ///< seconds for which the screen hasn't been clear
    f32 stripTime = 0; ///< seconds for which the black bars have waited for a cutscene
    const LevelData_G *awaited = nullptr, *failed = nullptr;
};
