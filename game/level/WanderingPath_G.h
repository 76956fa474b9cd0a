/// The splines along which creatures stroll, and what a walker does at their ends. The text of each spline's node
/// defines this:
///
///     WANDERING
///     END                  // or START: the lines below it are about that end
///     ANIM 1
///     WAIT 2
///     WAIT_M_WON MISSION_CHECK1
///     SPLINE LANE
///     SPLINE SHORTCUT 0.25
///
/// At an end that leads to no other spline, the walker turns round.
#pragma once

#include "LevelService_G.h"

class MissionDef_G;
class WordList_G;

struct WanderingNextSpline_G {
    f32 probability = -1;
    Handle_Z<Node_Z> spline{};
};
using NextSplineArray = DynArray_Z<WanderingNextSpline_G, 2>;

struct WanderingSpline_G {
    using Relocatable_Z = void;

    struct End {
        s32 anim = -1; ///< index among the animations for ends; -1 counts as 0
        f32 wait = 0;  ///< seconds for which the walker waits there
        // The walker waits until the first mission is won and the second is open.
        const MissionDef_G* wonMission = nullptr;
        const MissionDef_G* openMission = nullptr;
        NextSplineArray next;
    };

    /// Divides what the other probabilities leave over (1 minus their sum) equally among the choices without a
    /// probability. Choices with the probability 0 are counted in this division, but get nothing.
    static void NormalizeProba(NextSplineArray& choices);
    /// Chooses a spline at random, according to the probabilities. If they add up to less than 1, the last choice gets
    /// the rest. Null when there is no choice, or when the chosen name was wrong.
    static Handle_Z<Node_Z> GetNextSpline(const NextSplineArray& choices);

    Handle_Z<Node_Z> spline;
    End start, end; ///< where the ratio along the spline is 0 and 1
};

class WanderingPath_G : public LevelService_G {
public:
    static void TellWords(WordList_G& words);

    /// Finds the level's splines, except those in parts that are streamed in later.
    void SharedDataInit(const Game_ZHdl& game) override;
    void ParseHierarchy(Node_Z& top);
    void Minimize() override { splines.Flush(); }

    DynArray_Z<WanderingSpline_G, 2> splines;
};

/// The only instance, which exists for the whole run.
WanderingPath_G& WanderingPath();
