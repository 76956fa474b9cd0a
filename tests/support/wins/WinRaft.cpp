/*
 * Steers the raft from buoy to buoy down the canal while tapping X, then waits for the mission's
 * record to show the win.
 */
#include "WinRaft.h"
#include "LevelAgent_G.h"
#include "MenuPlayer.h"
#include "MissionDef_G.h"
#include "ScriptManager_G.h"

bool PaddleDownTo(Play& play, Hero& rider, f32 z) {
    constexpr Vec3f Buoys[] = {{0, 0, 0},      {0, 0, 3},      {0.9f, 0, 6.5f}, {0.9f, 0, 9.5f},
                               {-0.6f, 0, 13}, {-0.9f, 0, 16}, {0, 0, 19.5f},   {0, 0, 23}};
    constexpr f32 TurnsBefore = 0.6f;
    for (s32 frame = 0; frame < Play::FramesIn(60) && rider.Position().z < z; ++frame) {
        // Takes the first buoy that isn't yet within 0.6 ahead: at z = 2.5 the one at 3 is dropped
        // and he heads for 6.5. The last buoy stays the target.
        const Vec3f* next = Buoys;
        while (next + 1 != std::end(Buoys) && next->z - TurnsBefore < rider.Position().z) ++next;
        rider.SteerTo(*next);
        // X is down for four frames, then up for four.
        frame % 8 < 4 ? rider.Hold(Pad::X) : rider.Release(Pad::X);
        if (!play.Frame() || LevelAgent().PlayerInteractionsFreezed()) break;
    }
    rider.LetGo();
    return rider.Position().z >= z;
}

bool WinRaft(LevelPlay& play, Hero& nib) {
    const MissionDef_G& record = *ScriptMgr().GetMission("DRAIN", "MISSION_RAFT1");
    MenuPlayer menu(play);
    nib.SteerTo("MISSION_RAFT1");
    if (!menu.UntilOpen()) return false;
    nib.LetGo();
    if (!menu.Choose("More") || !menu.Choose("Continue")) return false;
    if (!play.Until([] { return !LevelAgent().PlayerInteractionsFreezed(); })) return false;
    // The result isn't needed: only the record decides.
    PaddleDownTo(play, nib, 22);
    return play.Until([&] { return record.IsWon(); });
}
