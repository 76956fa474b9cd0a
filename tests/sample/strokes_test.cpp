/*
 * Checks the lines that Strokes makes from grids of dots, by measuring the distance from one point
 * on a stroke and one away from all of them.
 */
#include "Strokes.h"
#include <gtest/gtest.h>

TEST(Strokes, FollowTheDotsAsAPenWould) {
    const struct {
        const char* what;
        std::vector<std::string> dots;
        Vec2f on, off; ///< `on` is in the middle of a stroke, `off` is outside of all strokes
    } Cases[] = {
        {"neighbours are joined", {"###"}, {1.5f, 0}, {1.5f, 0.7f}},
        {"so are dots that touch only at their corners", {"#.", ".#"}, {0.5f, 0.5f}, {0, 1}},
        {"steps are a slant", {"...#", "...#", "..#.", ".#..", "#...", "#..."}, {2.4f, 1}, {3, 1.2f}},
        {"a slant runs into the upright", {"#...#", "##..#", "#.#.#", "#..##", "#...#"}, {0.5f, 0.5f}, {0.7f, 1.5f}},
        {"a ring is round", {".###.", "#...#", "#...#", "#...#", ".###."}, {0.5f, 0.5f}, {0.1f, 0.1f}},
        {"a corner isn't", {"###", "#..", "#.."}, {0, 0}, {0.7f, 0.7f}},
    };
    // In the points x counts columns and y counts rows, so {0.5, 0.5} lies halfway between two
    // dots that touch at their corners. The gap between 0.15 and 0.5 leaves room for rounding.
    constexpr f32 OnStroke = 0.15f, HalfWidth = 0.5f;
    for (const auto& c : Cases) {
        const Strokes strokes(c.dots);
        EXPECT_LT(strokes.GetDistance(c.on), OnStroke) << c.what;
        EXPECT_GT(strokes.GetDistance(c.off), HalfWidth) << c.what;
    }
}
