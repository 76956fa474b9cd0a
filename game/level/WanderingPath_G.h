/// The splines along which creatures stroll, and what a walker does at their ends. The text of each spline's node
/// defines this:
///
///     WANDERING
///     END                         // or START: the end of the spline that the next lines are about
///     ANIM 1                      // the animation that the walker plays there
///     WAIT 2                      // how many seconds it waits there
///     WAIT_M_WON MISSION_CHECK1   // it also waits until this mission is won
///     SPLINE LANE                 // where it goes on
///     SPLINE SHORTCUT 0.25        // another way, which it takes with a probability of 0.25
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

    /// Gives a probability to the choices that have none. For example, if one of three choices has 0.5, the two others
    /// get 0.25 each.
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
