/// The ways on which creatures stroll: splines, and what a walker does at their ends. Their texts say so:
///
///     WANDERING
///     END                  // or START; what follows is about that end
///     ANIM 1
///     WAIT 2
///     WAIT_M_WON MISSION_CHECK1
///     SPLINE LANE
///     SPLINE SHORTCUT 0.25
///
/// Where no way leads on, a walker turns round.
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
        s32 anim = -1; ///< counted from the first of those for this purpose; -1: none
        f32 wait = 0;  ///< seconds
        // The walker stays until these are won, and open.
        const MissionDef_G* wonMission = nullptr;
        const MissionDef_G* openMission = nullptr;
        NextSplineArray next;
    };

    /// Those without a probability share what the others leave.
    static void NormalizeProba(NextSplineArray& choices);
    /// Draws one by their probabilities; the last takes what the others leave. Null when there is none.
    static Handle_Z<Node_Z> GetNextSpline(const NextSplineArray& choices);

    Handle_Z<Node_Z> spline;
    End start, end; ///< at the ratios 0 and 1
};

class WanderingPath_G : public LevelService_G {
public:
    static void TellWords(WordList_G& words);

    /// Parts of the level that are streamed in later aren't searched.
    void SharedDataInit(const Game_ZHdl& game) override;
    void ParseHierarchy(Node_Z& top);
    void Minimize() override { splines.Flush(); }

    DynArray_Z<WanderingSpline_G, 2> splines;
};

/// There is one for the whole run.
WanderingPath_G& WanderingPath();
