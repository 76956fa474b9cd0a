/*
 * Runs the chase as a chain of short sections, each steered by the positions of named obstacles.
 * Dodge and Leap both build on RunTo, and the first section that fails ends the chain.
 */
#include "WinChase.h"
#include "MissionDef_G.h"
#include "ScriptManager_G.h"

namespace {

// Aims 0.4 beyond the line, so that he crosses it instead of stopping short.
bool RunTo(Play& play, Hero& nib, f32 x, f32 z) {
    nib.SteerTo({x, 0, z + 0.4f});
    return play.Until([&] { return nib.Position().z >= z; });
}

// Holds A until he is 0.1 past the obstacle, for 1.2 seconds at most.
bool Leap(Play& play, Hero& nib, const char* obstacle, f32 takeOff) {
    const f32 z = Place(obstacle).Where().z;
    if (!RunTo(play, nib, 0, z - takeOff)) return false;
    nib.Steer(VEC3F_FRONT);
    nib.Hold(Pad::A);
    const bool isOver = play.Until([&] { return nib.Position().z > z + 0.1f; }, Play::FramesIn(1.2f));
    nib.Release(Pad::A);
    return isOver;
}

// Passes on the mirrored side: a vent at x = 0.5 is passed at x = -0.5.
bool Dodge(Play& play, Hero& nib, const char* obstacle) {
    const Vec3f place = Place(obstacle).Where();
    return RunTo(play, nib, -place.x, place.z + 0.2f);
}

constexpr f32 BeforePipe = 0.55f, BeforeBrink = 0.25f;

} // namespace

bool RunToGate(LevelPlay& play, Hero& nib) {
    return Dodge(play, nib, "VENT1") && Dodge(play, nib, "VENT2") && Dodge(play, nib, "VENT3") &&
           Leap(play, nib, "PIPE1", BeforePipe) && RunTo(play, nib, 0, Place("INTER").Where().z - 0.3f);
}

bool RunHome(LevelPlay& play, Hero& nib) {
    if (!Leap(play, nib, "BRINK1", BeforeBrink) || !Leap(play, nib, "BRINK2", BeforeBrink) ||
        !Leap(play, nib, "PIPE2", BeforePipe))
        return false;
    nib.SteerTo(Place("HOME").Where());
    const bool isWon = play.Until([] { return ScriptMgr().GetMission("RIDGE", "MISSION_CHASE1")->IsWon(); });
    nib.LetGo();
    return isWon;
}
