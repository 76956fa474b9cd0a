/// A race of rafts.
#pragma once

#include "Mission_WithoutRules.h"

/// The course, which the machine's racers follow.
struct SplineInfo_G {
    Handle_Z<Node_Z> node; ///< shows its spline
};

class Mission_Multi_Race : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::MULTI_RACE;
    const SplineInfo_G& GetSplineInfo() const { return course; }

    SplineInfo_G course;
    // To build: finding that course, and its rules, as a Mission_MultiTemplate_G.
};
