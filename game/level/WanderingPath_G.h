/// The ways on which creatures stroll: splines, and what a walker does at their ends.
#pragma once

#include "LevelService_G.h"

class MissionDef_G;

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

    /// Draws one by their probabilities; the last takes what the others leave. Null when there is none.
    static Handle_Z<Node_Z> GetNextSpline(const NextSplineArray& choices);

    Handle_Z<Node_Z> spline;
    End start, end; ///< at the ratios 0 and 1
};

class WanderingPath_G : public LevelService_G {
public:
    void Minimize() override { splines.Flush(); }
    // To build: gathering them from the level.

    DynArray_Z<WanderingSpline_G, 2> splines;
};
