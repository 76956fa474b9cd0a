// Curves that things follow, and routes through a graph.
#include "AStar_Z.h"
#include "GraphWriter.h"
#include "Graph_Z.h"
#include "Records.h"
#include "SplineWriter.h"
#include "Spline_Z.h"
#include "VectorMatchers.h"
#include "World.h"
#include <random>

using testing::ElementsAre;
using testing::IsEmpty;

namespace {

// Holds one spline, which a test either builds from points with Build or loads from a record.
// Build may be called again on the same spline, and the new points then replace the old curve. The
// world is declared first, so it is set up before the spline and outlives it.
struct Splines : testing::Test {
    void Build(std::initializer_list<Vec3f> through) {
        DynArray_Z<Vec3f> points;
        for (const Vec3f& point : through) points.Add(point);
        spline.BuildSpline(points);
    }
    Vec3f At(f32 ratio) const {
        Vec3f point;
        spline.GetValueOnTrack(ratio, point);
        return point;
    }

    World world;
    Spline_Z spline;
};

TEST_F(Splines, ALoadedRingIsFollowedAtEvenSpeedInTheSpaceOfItsNode) {
    constexpr f32 Turn = 2 * Pi;
    const auto onCircle = [&](f32 ratio) { return Vec3f(std::cos(ratio * Turn), 0, std::sin(ratio * Turn)); };
    // The eleven points are spaced unevenly: a gap of 0.05 at the start, nine of 0.1, and 0.05
    // again from the last point back to the first. The segments therefore differ in length, and a
    // ratio shared out equally among them would miss the circle.
    SplineWriter ring{.closed = true};
    for (f32 ratio : {0.0f, 0.05f, 0.15f, 0.25f, 0.35f, 0.45f, 0.55f, 0.65f, 0.75f, 0.85f, 0.95f})
        ring.through.push_back(onCircle(ratio));
    LoadRecord(spline, ring);
    // The node gets a parent, an offset and a scale, so lengths and places have to pass through
    // its world transform.
    Node_Z& lamp = world.AddNode("LAMP", &world.AddNode("ROOM"), {0, 3, 0});
    lamp.SetScale(2);
    world.Run();
    const Node_ZHdl node(lamp.GetHandle());

    // The circle has radius 1 and so the length Turn; the node's scale of 2 doubles it to about
    // 12.57.
    EXPECT_NEAR(spline.GetBestLength(node), 2 * Turn, 0.03f);
    for (f32 ratio = 0; ratio <= 1; ratio += 0.03f) {
        Vec3f point;
        spline.GetValueOnTrack(node, ratio, point);
        EXPECT_LT((point - (onCircle(ratio) * 2 + VEC3F_UP * 3)).GetNorm(), 0.04f) << ratio;
    }
    Vec3f first, last;
    ASSERT_TRUE(spline.GetSplineExtremity(node, first, last));
    // A closed spline ends where it begins: (1, 0, 0), scaled by 2 and raised by 3.
    EXPECT_THAT(last, IsAt(2, 3, 0));
}

TEST_F(Splines, ABuiltSplineBendsMoreBeforeAPointThanAfterIt) {
    Build({{0, 0, 0}, {1, 0, 0}, {4, 0, 0}});
    // The three given points come first, then two control points for each segment. The neighbours
    // of the middle point are 4 apart: the control point before it lies 4/6 back, at 1/3, but the
    // one after it only 2/6 ahead, at 4/3. At both ends the control point is a sixth of its
    // segment away.
    EXPECT_THAT(spline.GetPoints(), ElementsAre(IsAt(0, 0, 0), IsAt(1, 0, 0), IsAt(4, 0, 0), IsAt(1 / 6.0, 0, 0),
                                                IsAt(1 / 3.0, 0, 0), IsAt(4 / 3.0, 0, 0), IsAt(3.5, 0, 0)));
    Vec3f point;
    // The spline is 1 + 3 = 4 long, so 0.75 means 3 along it. The second segment starts at 1,
    // which leaves 2 as the answer.
    EXPECT_NEAR(spline.GetValueOnTrack(0.75f, point), 2, 1e-4f) << "from the start of its segment";
    EXPECT_NEAR(point.x, 3, 0.02f);
    EXPECT_THAT(At(2), IsAt(4, 0, 0));

    // The joint is at 1/4, and a ratio exactly there belongs to the segment that starts, not to
    // the one that ends. Below 0 there is no segment (-1), while beyond 1 the last one still
    // counts.
    const f32 joint = spline.GetSegments()[0].Length / spline.GetLength();
    for (const auto& [ratio, segment] : {std::pair(-0.1f, -1), {0, 0}, {0.2f, 0}, {joint, 1}, {3, 1}})
        EXPECT_EQ(spline.GetSplineId(ratio), segment) << ratio;

    Vec3f a, b, c, d;
    spline.GetParam(1, a, b, c, d);
    EXPECT_NEAR(Spline_Z::CalcSplineLen(a, b, c, d, 1), 3, 1e-4f);
    // The segment runs straight along X without turning back, so its length up to 0.55 is the X it
    // has gained. That is the cubic without d, its starting point.
    EXPECT_NEAR(Spline_Z::CalcSplineLen(a, b, c, d, 0.55f), (((a * 0.55f + b) * 0.55f + c) * 0.55f).x, 0.01f);
}

TEST_F(Splines, BeyondItsEndsASplineGoesOnAlongItsTangent) {
    Build({{0, 0, 0}, {6, 0, 0}});
    // The spline is 6 long, so 1.1 is 0.6 past its end. At 1.5 the answer is the full 3, but the
    // point itself goes no further than 1 past the end, to 7.
    for (const auto& [ratio, distance, x] : {std::tuple(1.1f, 0.6f, 6.6f), {1.5f, 3, 7}, {-0.1f, 0.6f, -0.6f}}) {
        Vec3f point;
        EXPECT_NEAR(spline.GetValueOutTrack(ratio, point), distance, 1e-4f);
        EXPECT_THAT(point, IsAt(x, 0, 0));
    }
    // The control points are at 0, 1, 5 and 6, and the ratio is used directly as the curve's
    // parameter: 0.421875 + 0.703125 + 0.09375 = 1.21875. Even speed would give 1.5.
    EXPECT_THAT(At(0.25f), IsAt(1.21875, 0, 0)) << "a single segment isn't walked at even speed";
}

TEST_F(Splines, TheNearestPointStaysWithinTheGivenRatios) {
    Build({{0, 0, 0}, {5, 0, 0}, {10, 0, 0}});
    const auto nearest = [&](f32 from, f32 to) {
        return spline.GetTrackRatioFromNearestPoint({7, 2, 0}, -1, -1, 32, from, to);
    };
    const Spline_Z::NearestPoint best = nearest(0, 1);
    // The point is 2 off the line, opposite X = 7 of 10.
    EXPECT_NEAR(best.ratio, 0.7f, 1e-4f);
    EXPECT_NEAR(best.distance, 2, 1e-4f);
    EXPECT_EQ(best.segment, 1);
    EXPECT_GT(best.chord.x, 0);
    // The nearest place, 0.7, is outside both of these ranges, so the answer has to be close to
    // the limit on that side. The tolerance leaves room for an answer up to about 0.02 inside the
    // range.
    EXPECT_NEAR(nearest(0.8f, 1).ratio, 0.81f, 0.012f);
    EXPECT_NEAR(nearest(0, 0.6f).ratio, 0.59f, 0.012f);
}

TEST_F(Splines, OddAndDamagedSplinesStillGivePlaces) {
    Build({{0, 0, 0}, {1, 0, 0}, {0, 0, 0}});
    EXPECT_THAT(At(0.5f), IsAt(1, 0, 0)) << "the spline turns straight back";

    // All points coincide, so the spline has no length to divide by and no direction, but it must
    // still answer with its one place.
    Build({{1, 2, 3}, {1, 2, 3}, {1, 2, 3}});
    Vec3f first, last;
    EXPECT_THAT(At(0.5f), IsAt(1, 2, 3));
    EXPECT_FALSE(spline.GetSplineExtremity({}, first, last));

    ByteWriter record = SplineWriter{.through = {{1, 0, 0}, {2, 0, 0}}};
    record.SetU32(4 + 4 * 12 + 4, 4); // the segment ends in a fifth point, but there are only four
    DataReader_Z in = ReadFrom(record);
    // Loaded directly, since the test needs the reader to see that it failed. The curve built
    // before must be gone as well: the answer is the origin and no longer (1, 2, 3).
    spline.Load(in);
    EXPECT_TRUE(in.IsFailed());
    EXPECT_THAT(At(0.5f), IsAt(0, 0, 0));
    EXPECT_EQ(spline.GetSplineId(0.5f), -1);
}

// Loads a graph and searches it on level 0. Each Load fetches the level again and makes room for
// its user weights, which must exist before a test sets one or searches by them. Each call of
// Route makes a search of its own, but distances and closed marks are kept in the vertices and
// last from one search to the next.
struct Graphs : testing::Test {
    void Load(const GraphWriter& record) {
        LoadRecord(graph, record);
        ways = graph.GetIndLevel(0);
        ways->AllocUserWeights();
    }
    // The vertices lie in one array, so the distance from the first one is the index. The vertex
    // must belong to this level; null gives no usable number.
    s32 IndexOf(const GraphVertex_Z* vertex) { return s32(vertex - ways->GetIndNode(0)); }
    /// The vertices of the route, from the start on.
    std::vector<s32> Route(u32 from, u32 to, f32 percent = 0, bool userWeights = false, u32 pool = 512) {
        AStar_Z search(pool);
        search.Init(ways->GetIndNode(from));
        search.GetPathFromNode(ways, ways->GetIndNode(from), ways->GetIndNode(to), percent, userWeights);
        std::vector<s32> route;
        // The result is the last step of the route and its parents lead back to the start, so each
        // vertex goes in at the front. Without a result the route is empty.
        for (const SearchNode_Z* step = search.GetResult(); step; step = step->GetParent())
            route.insert(route.begin(), IndexOf(step->GetVertex()));
        return route;
    }

    /// Leads from 0 to 4 by way of 1 and 2, or by way of 3. No arc leads to 5.
    const GraphWriter Loop{.places = {{0, 0, 0}, {0, 0, 1}, {4, 0, 1}, {4, 0, 0}, {4, 0, 4}, {0, 0, 4}},
                           .arcs = {{0, 1}, {1, 2}, {2, 4}, {0, 3}, {3, 4}},
                           .gridSize = 2};
    World world;
    Graph_Z graph;
    GraphLevel_Z* ways = nullptr;
};

TEST_F(Graphs, TheNearestVertexIsSearchedInTheCellFirst) {
    Load(Loop);
    EXPECT_EQ(IndexOf(ways->GetNearestNode({0, 9, 0.8f})), 1);
    EXPECT_EQ(IndexOf(ways->GetNearestNode({0, 0, 2.1f})), 5) << "the nearest in its cell, though 1 is nearer";
    EXPECT_EQ(IndexOf(ways->GetNearestNode({9, 0, -9})), 3) << "outside the grid";
    for (u32 closed : {0, 1, 5}) ways->GetIndNode(closed)->SetClosed(true);
    EXPECT_EQ(IndexOf(ways->GetNearestNode({0, 0, 4})), 5) << "closed, but alone in its cell";
    // Vertices 0 and 1 of this cell are both closed, so the search moves on to open vertices
    // elsewhere. Vertex 2 lies 0.2 off in Z, vertex 3 0.8, and both lie 4 off in X.
    EXPECT_EQ(IndexOf(ways->GetNearestNode({0, 0, 0.8f})), 2);
    for (u32 closed : {2, 3, 4}) ways->GetIndNode(closed)->SetClosed(true);
    // With no open vertex left the answer is vertex 0, not null, even though vertex 2 is exactly
    // here.
    EXPECT_EQ(IndexOf(ways->GetNearestNode({4, 0, 1})), 0);
}

TEST_F(Graphs, ARouteUsesTheWantedWeightsAndAvoidsClosedVertices) {
    Load(Loop);
    // Neighbour 1 of vertex 0 is vertex 3. Only the user weight in this direction is raised, which
    // makes the way by 3 dearer than the one by 1 and 2.
    ways->GetIndNode(0)->SetWeight(1, true, 5);
    EXPECT_THAT(Route(0, 4, 0, true), ElementsAre(0, 1, 2, 4));
    EXPECT_THAT(Route(0, 4), ElementsAre(0, 3, 4));
    EXPECT_EQ(ways->GetIndNode(4)->GetDistance(), 2) << "not the distances of the other weights";
    EXPECT_THAT(Route(4, 0, 0, true), ElementsAre(4, 3, 0)) << "the way back has its own weight";
    // The shortest route has length 2, and 50 percent more allows 3, exactly the length of the way
    // by 1 and 2.
    EXPECT_THAT(Route(0, 4, 50), ElementsAre(0, 1, 2, 4)) << "the route may be half as long again";

    ways->GetIndNode(3)->SetClosed(true);
    // Resetting the level leaves vertex 3 closed; only the reset of the whole graph opens it
    // again.
    ways->Reset();
    EXPECT_THAT(Route(0, 4), ElementsAre(0, 1, 2, 4));
    graph.Reset();
    EXPECT_THAT(Route(0, 4), ElementsAre(0, 3, 4));
}

TEST_F(Graphs, WithoutARouteTheAnswerIsOnlyItsEnds) {
    Load(Loop);
    EXPECT_THAT(Route(0, 5), ElementsAre(0, 5));
    EXPECT_EQ(ways->GetIndNode(5)->GetDistance(), GraphVertex_Z::Unreachable);
    // A start that is also the goal gives the same two entries as a goal that can't be reached, so
    // the route alone doesn't tell these cases apart.
    EXPECT_THAT(Route(0, 0), ElementsAre(0, 0));
    // A pool too small for the search gives no result at all, not even the two ends.
    for (u32 pool : {0, 1, 3}) EXPECT_THAT(Route(0, 4, 0, false, pool), IsEmpty());

    // A chain in which each vertex leads to the next. A route of 256 arcs is found whole, but one
    // of 299 gives only its ends, although the vertices are connected and the pool of 512 is
    // larger than the chain.
    GraphWriter line{.places = std::vector<Vec3f>(300, VEC3F_NULL)};
    for (u32 i = 1; i < 300; ++i) line.arcs.emplace_back(i - 1, i);
    Load(line);
    EXPECT_EQ(Route(0, 256).size(), 257u);
    EXPECT_THAT(Route(0, 299), ElementsAre(0, 299));
}

TEST_F(Graphs, RoutesAreAsShortAsTheBestOfAllWays) {
    constexpr u32 N = 40;
    std::mt19937 random(7);
    GraphWriter maze{.places = std::vector<Vec3f>(N, VEC3F_NULL)};
    // Each vertex is tied to an earlier one, so all of them can be reached. The second loop adds
    // 40 arcs as shortcuts; its offset of 1 to 39 never leads a vertex to itself.
    for (u32 i = 1; i < N; ++i) maze.arcs.emplace_back(i, random() % i);
    for (u32 i = 0; i < N; ++i) maze.arcs.emplace_back(i, (i + 1 + random() % (N - 1)) % N);
    Load(maze);

    // 1e9 stands for "no arc" and is far above any real route, which costs at most 39 * 9 = 351.
    std::vector step(N, std::vector(N, 1e9f));
    for (u32 i = 0; GraphVertex_Z* vertex = ways->GetIndNode(i); ++i)
        for (s32 j = 0; j < vertex->GetNeighborsCount(); ++j) {
            vertex->SetWeight(j, false, f32(1 + random() % 9));
            f32& cheapest = step[i][vertex->GetNeighbor(j)];
            // Two arcs may join the same pair of vertices, and only the cheaper one matters for
            // the best route.
            cheapest = Min(cheapest, vertex->GetWeight(j, false));
        }
    auto best = step;
    // Floyd-Warshall: after each round, best holds the cheapest ways that pass only through the
    // vertices up to via. This needs via as the outermost loop.
    for (u32 via = 0; via < N; ++via)
        for (u32 a = 0; a < N; ++a)
            for (u32 b = 0; b < N; ++b) best[a][b] = Min(best[a][b], best[a][via] + best[via][b]);

    for (u32 to = 1; to < N; ++to) {
        const std::vector<s32> route = Route(0, to);
        f32 cost = 0;
        // Summing from step also tests the route itself: a jump without an arc would add 1e9. The
        // weights are small whole numbers, so the sums are exact and can be compared for equality.
        for (size_t i = 1; i < route.size(); ++i) cost += step[size_t(route[i - 1])][size_t(route[i])];
        EXPECT_EQ(cost, best[0][to]) << to;
    }
}

TEST_F(Graphs, AGraphThatNamesAMissingVertexIsEmpty) {
    // The arc leads to vertex 2, but there are only 0 and 1. Level 0 can still be asked after the
    // failed load and has no vertex to give.
    const ByteWriter record = GraphWriter{.places = {{0, 0, 0}, {1, 0, 0}}, .arcs = {{0, 2}}};
    DataReader_Z in = ReadFrom(record);
    graph.Load(in);
    EXPECT_TRUE(in.IsFailed());
    EXPECT_EQ(graph.GetIndLevel(0)->GetNearestNode(VEC3F_NULL), nullptr);
}

} // namespace
