/// Plays through the game by itself, for tests: every two seconds it makes one step towards a mission that is open, and
/// wins it. Levels that nobody has entered come when those before are done; at the end it goes back to the menu, and
/// the log names what it couldn't win. Menus and texts don't wait for anybody meanwhile. Active or not, it notes how
/// tight memory gets in each level.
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
    /// Logs the worst that was met in each level.
    static void GetMemoryStats();

    s32 onlyLevel = AllLevels;

private:
    static constexpr f32 StepTime = 2;
    enum class Stage { OnTheWay, InLevel, Started };

    /// Of the open missions; null when all are won.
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
    const LevelData_G* level = nullptr; ///< of the mission
    Stage stage = Stage::OnTheWay;
    s32 stepsSinceWin = 0;
};
