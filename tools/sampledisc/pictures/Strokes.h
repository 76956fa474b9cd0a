/// What is drawn with dots, as a pen would write it: neighbours are joined, bends are round, steps become a slant, and
/// a slant runs into the line that it meets.
#pragma once

#include "Math_Z.h"
#include <span>
#include <string>
#include <vector>

class Strokes {
public:
    /// Rows of . and #, equally long.
    explicit Strokes(std::span<const std::string> rows);

    /// How far a place is from the nearest stroke's middle. The first dot is the place (0, 0), its neighbour (1, 0).
    f32 GetDistance(const Vec2f& place) const;

private:
    struct Line {
        Vec2f from, to;
    };
    void AddBow(const std::vector<Vec2f>& places);

    std::vector<Line> lines;
};
