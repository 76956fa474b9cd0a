/// Turns the dots of letters into strokes, as a pen would draw them. Neighbouring dots are joined, bends are rounded,
/// and a steep stroke with small steps becomes a straight line.
#pragma once

#include "Math_Z.h"
#include <span>
#include <string>
#include <vector>

class Strokes {
public:
    /// `rows`: equally long rows of . and #.
    explicit Strokes(std::span<const std::string> rows);

    /// The distance between a place and the middle of the nearest stroke. The first dot is at (0, 0), and the one to
    /// its right at (1, 0).
    f32 GetDistance(const Vec2f& place) const;

private:
    struct Line {
        Vec2f from, to;
    };
    void AddCurve(const std::vector<Vec2f>& places);

    std::vector<Line> lines;
};
