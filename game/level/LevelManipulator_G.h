/// Watches over the play, frame by frame and also in a pause: nothing that holds the game may hold it for ever.
#pragma once

#include "Manipulator_Z.h"

class LevelData_G;

/// What the player has failed at.
enum class Setback : s32 { Fight, Mission, Skill };

class LevelManipulator_G : public Manipulator_Z {
public:
    LevelManipulator_G() : Manipulator_Z(GroupMenu) {}
    void Update(f32 dt) override;

    /// The menus make way. `pause`: the game stands still until the movie is over, and its level isn't drawn.
    void MovieStarted(bool pause);
    /// The lines that load it are queued. If they bring no game, the player is taken back to the menu.
    void AwaitLevel(const LevelData_G& level) { awaited = &level; }
    /// The level that couldn't be loaded, once; else null.
    const LevelData_G* TakeFailedLevel() { return std::exchange(failed, nullptr); }

    /// It counts so much, and less and less for that many seconds.
    static void AddNewDifficultyEvent(Setback type, f32 value, f32 seconds) {}
    static f32 GetDifficulty() { return 0; }
    // To build: help for who keeps failing; the collection when matrices run low.

private:
    void SettleMovie();
    void WatchFade(f32 dt);
    void WatchLoading();

    bool movieSeen = false, unpauseAfterMovie = false;
    f32 fadeTime = 0; ///< seconds for which the screen hasn't been clear
    const LevelData_G *awaited = nullptr, *failed = nullptr;
};
