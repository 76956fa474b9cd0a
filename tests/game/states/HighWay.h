/// Gets Nib onto the ropes, bars and ledges of the attic.
#pragma once

#include "ActionHelper_G.h"
#include "NibPlay.h"
#include "Ropes_G.h"

inline constexpr Vec3f AlongLine = VEC3F_LEFT, OverLine(0.7f, 1, -3.45f), OverCane(-0.8f, 1, -2.5f);
inline constexpr Vec3f OnTray(-0.65f, 0.8f, -1.3f), BeforeLedge(2.55f, 0, -0.5f);

struct HighWay : NibPlay {
    using enum MOVE_STATES;
    using NibPlay::NibPlay;

    /// Drops him from `from`, with X pressed until he has caught something.
    bool DropOnto(State landing, const Vec3f& from, const Vec3f& front) {
        nib.Hold(Pad::X);
        play.Frames(3);
        nib.PutAt(from, front);
        Mover()->ForceCurrentState(FALL);
        const bool caught = Reaches(landing, 20);
        nib.LetGo();
        return caught;
    }
    bool GetOnLine() { return DropOnto(LANDROPE, OverLine, AlongLine) && Reaches(WAITROPE); }
    bool GetOnCane() { return DropOnto(LANDBEAMRUN, OverCane, VEC3F_FRONT) && Reaches(WAITBEAMRUN); }

    /// Jumps, and presses X `after` seconds later, when he is away from what he held before.
    bool JumpAndCatch(State caught, const Vec3f& direction, f32 after = 0.2f) {
        nib.Steer(direction);
        nib.Press(Pad::A);
        if (!play.Until([&] { return Mover()->IsInState(SP_JUMP) && Mover()->TimeInState > after; }, 60)) return false;
        nib.Hold(Pad::X);
        const bool reached = Reaches(caught, 30);
        nib.LetGo();
        return reached;
    }
    bool GetOnTrapeze() {
        Begin(OnTray, VEC3F_RIGHT);
        return JumpAndCatch(POLEGRAB, VEC3F_RIGHT) && Reaches(POLELOOP);
    }
    bool GetOnJack() {
        Begin(Place("JACK") + VEC3F_BACK * 0.45f);
        return JumpAndCatch(LANDPOINTJUMPJUMP, VEC3F_FRONT, 0) && Reaches(WAITPOINTJUMP);
    }
    bool HangAtLedge() {
        Begin(BeforeLedge, VEC3F_RIGHT);
        nib.Steer(VEC3F_RIGHT);
        nib.Press(Pad::A);
        const bool hangs = Reaches(GRAB, Play::FramesIn(1.2f));
        nib.LetGo();
        return hangs;
    }

    /// Keeps walking, and steers against his lean, until `done` answers true.
    bool BalanceUntil(const std::function<bool()>& done) {
        return play.Until([&] {
            nib.Steer(nib.Front() - (VEC3F_UP ^ nib.Front()) * (2 * Mover()->LeanAngle));
            return done();
        });
    }
    static bool SignsHidden(const char* node) {
        const ActionHelperInfos* sign = ActionHelper().GetActionHelper(FindNode(node));
        return sign && sign->hidden;
    }
    static f32 HeightOfLine() {
        Vec3f point = VEC3F_NULL;
        Ropes().GetNearestRopeFromPos(OverLine, nullptr, 1, ROPE_TYPE::Balance, &point, true);
        return point.y;
    }
};
