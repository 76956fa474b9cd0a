#include "WanderingPath_G.h"
#include "Node_Z.h"
#include "Random_Z.h"

Node_ZHdl WanderingSpline_G::GetNextSpline(const NextSplineArray& choices) {
    if (choices.IsEmpty()) return {};
    const f32 drawn = Random();
    const s32 last = choices.GetSize() - 1;
    f32 sum = 0;
    for (s32 i = 0; i < last; ++i) {
        sum += choices[i].probability;
        if (drawn < sum) return choices[i].spline;
    }
    return choices[last].spline;
}
