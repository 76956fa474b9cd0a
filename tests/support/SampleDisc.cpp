/*
 * Makes a copy of the sample disc out of links, with a start-up script of its own, and plays it up
 * to a chosen level. LevelPlay puts the PlayLevel line at the end of that script and then runs
 * frames until UntilIn sees the level ready.
 */
#include "SampleDisc.h"
#include "ConsoleInterp_Z.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelData_G.h"
#include "LogicAgent_G.h"
#include "ScriptManager_G.h"
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

namespace fs = std::filesystem;

const std::string SampleDisc::EngineOnly = R"(#SET SAMPLE_DISC
PrintMemStatus
EnableBF Read
OpenBF DATAS\SHARED
LoadFOnt BIG_FONT
LoadMaterialLib LIBS\HUD
CloseBF
OpenBF DATAS\NIB
LoadObjectLib GAMEOBJ\NIB
CloseBF
CloneClass DOLL SkinAgent_Z
CloneClass BALL Throwable_Z
CloneClass JUG Breakable_Z
SetLanguage 1
OpenBF WORLD\ATTIC
CloseBF
SetGame ATTIC 1 CameraAgent_Z
AddGamePlayer ATTIC 1 NIB
ActivateGame ATTIC
FitOnObject BOX
PlayMUsic \MUSIC\ATTIC
SwitchCameraUser 0
)";

// Cuts the script at its last line that begins with PlayLevel. Without such a line rfind answers
// npos, and the whole script stays.
std::string SampleDisc::EndingIn(const std::string& lines) {
    std::stringstream own;
    own << std::ifstream(fs::path(SAMPLE_DISC) / "USER.TSC").rdbuf();
    return own.str().substr(0, own.str().rfind("\nPlayLevel")) + "\n" + lines + "\n";
}

SampleDisc::SampleDisc(const std::string& script) {
    // The iterator answers a folder before its contents, so each link finds its folder already
    // made. The top USER.TSC gets no link, because writing through one would change the sample
    // itself.
    for (const fs::directory_entry& entry : fs::recursive_directory_iterator(SAMPLE_DISC)) {
        const fs::path name = entry.path().lexically_relative(SAMPLE_DISC);
        if (entry.is_directory())
            fs::create_directory(path / name);
        else if (name != "USER.TSC")
            fs::create_symlink(entry.path(), path / name);
    }
    Write("USER.TSC", script);
}

LevelPlay::LevelPlay(const std::string& level, const std::string& first)
    : SampleDisc(EndingIn(first + "\nPlayLevel " + level)), Play(path) {
    // Joins before the wait, so that the frames of loading and fading in are watched too.
    watchers.push_back(&watchman);
    EXPECT_TRUE(UntilIn(level)) << level << " didn't start\n" << complaints;
}

// Runs while the program is still open; the destructor of Play closes it afterwards, and the
// disc's folder goes last.
LevelPlay::~LevelPlay() { EXPECT_EQ(complaints, ""); }

bool LevelPlay::Run(const std::string& line) { return gData.Cons->InterpCommandLine(line.c_str()); }

bool LevelPlay::UntilIn(const std::string& level) {
    // The order matters: CurrentLevel is asked only once the game has an active logic agent.
    return Until([&] {
        const Game_Z* game = gData.GameMgr->GetGame(0);
        const LogicAgent_G* logic = game ? ScriptMgr().GetLogicAgent(Game_ZHdl(game->GetHandle())) : nullptr;
        const GlobalInGameDatas_G* hud = Hud();
        return logic && logic->IsActivated() && level == CurrentLevel()->LevelName.Get() &&
               gData.Cons->NbPushedCommand() == 0 && !gData.Cons->IsFlagEnable(ConsoleFlag::Wait) && hud &&
               hud->GetFadeState() == FADE::None;
    });
}

std::string LevelPlay::TakeComplaints() { return std::exchange(complaints, ""); }
