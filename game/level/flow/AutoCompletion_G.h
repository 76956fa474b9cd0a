/// Plays through the game by itself, for tests: every two seconds it takes one step towards an open mission, and
/// finally wins it. Levels that aren't open yet come last. At the end it returns to the menu, and the log names the
/// missions that it couldn't win. Meanwhile, menus and texts don't wait for the player. Even when it isn't active, it
/// records how little memory each level leaves free.
#pragma once

#include "NumberTypes.h"

class LevelData_G;
class MissionDef_G;

class AutoCompletion_G {
public:
    static constexpr s32 AllLevels = -1;

    void Init() { *this = {}; }
    void Activate();
    bool IsActive() const { return active; }
    void Update(f32 dt);
    void Draw() const;
    /// Logs the least free memory and the most matrices that each level has had.
    static void GetMemoryStats();

    s32 onlyLevel = AllLevels;

private:
    static constexpr f32 StepTime = 2;
    enum class Stage { OnTheWay, InLevel, Started };

    /// Chooses at random an open mission that isn't won yet. With `ofClosedLevels`, it may also be in a level that
    /// isn't open yet. Null when there is none.
    MissionDef_G* DrawCandidate(bool ofClosedLevels) const;
    void ChoseNewMission();
    void Choose(MissionDef_G* chosen, const LevelData_G* where, Stage reached);
    void GoToLevel();
    void StartMission();
    void WinMission();
    void Finish();

    bool active = false;
    f32 timer = StepTime;
    MissionDef_G* mission = nullptr;
    const LevelData_G* level = nullptr; ///< the mission's level
    Stage stage = Stage::OnTheWay;
    s32 stepsSinceWin = 0;
};
