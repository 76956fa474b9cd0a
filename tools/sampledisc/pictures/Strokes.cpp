#include "Strokes.h"
#include "Numbers_Z.h"
#include <algorithm>
#include <array>
#include <cstdlib>
#include <utility>

namespace {

Vec2f Middle(const Vec2f& a, const Vec2f& b) { return (a + b) * 0.5f; }

f32 GetDistanceToLine(const Vec2f& place, const Vec2f& from, const Vec2f& to) {
    const Vec2f way = to - from, there = place - from;
    return Length(there - way * Clamp(Dot(there, way) / Max(Dot(way, way), 1e-6f), 0.0f, 1.0f));
}

/// The directions from a dot to its neighbours, clockwise. The odd ones are diagonal ("slants").
constexpr s32 Ways = 8, Back = Ways / 2;
constexpr std::array<s32, Ways> Right = {1, 1, 0, -1, -1, -1, 0, 1}, Down = {0, 1, 1, 1, 0, -1, -1, -1};
constexpr s32 Turned(s32 way, s32 by) { return (way + by) & (Ways - 1); }
constexpr bool IsSlant(s32 way) { return way & 1; }

/// A dot on the pen's path.
struct Step {
    Vec2f place;
    s32 turn = 0; ///< in eighths of a circle
};
using Path = std::vector<Step>;

class Dots {
public:
    explicit Dots(std::span<const std::string> newRows)
        : rows(newRows), width(s32(rows[0].size())), joined(rows.size() * rows[0].size()) {
        JoinNeighbours();
        RunIntoLines();
    }

    /// Answers the paths from one end, corner or fork to the next, then the rings. Afterwards no dots are joined any
    /// more.
    std::vector<Path> TakePaths() {
        std::vector<Path> paths;
        const std::vector<u8> all = joined;
        for (const bool isRing : {false, true})
            for (s32 dot = 0; dot < s32(all.size()); ++dot) {
                if (!isRing && IsSet(dot) && all[size_t(dot)] == 0) paths.push_back({{GetPlace(dot)}});
                for (s32 way = 0; way < Ways; ++way)
                    if (IsJoined(dot, way) && (isRing || GetWayOn(all[size_t(dot)], way) < 0))
                        paths.push_back(TakePath(dot, way, all));
            }
        return paths;
    }

private:
    Vec2f GetPlace(s32 dot) const { return {f32(dot % width), f32(dot / width)}; }
    bool IsSet(s32 dot) const { return rows[size_t(dot / width)][size_t(dot % width)] == '#'; }
    s32 GetNext(s32 dot, s32 way) const { return dot + Down[size_t(way)] * width + Right[size_t(way)]; }
    bool HasNext(s32 dot, s32 way) const {
        const s32 x = dot % width + Right[size_t(way)], y = dot / width + Down[size_t(way)];
        return x >= 0 && x < width && y >= 0 && y < s32(rows.size()) && IsSet(y * width + x);
    }
    bool IsJoined(s32 dot, s32 way) const { return joined[size_t(dot)] >> way & 1; }
    void SetJoined(s32 dot, s32 way, bool isJoined) {
        const auto set = [isJoined](u8& ways, s32 which) {
            ways = u8(isJoined ? ways | 1 << which : ways & ~(1 << which));
        };
        set(joined[size_t(dot)], way);
        set(joined[size_t(GetNext(dot, way))], Turned(way, Back));
    }

    /// Joins dots that are next to each other. Dots that only touch at a corner are joined if no dot beside them joins
    /// them already.
    void JoinNeighbours() {
        for (s32 dot = 0; dot < s32(joined.size()); ++dot)
            for (s32 way = 0; way < Back && IsSet(dot); ++way)
                if (HasNext(dot, way) && !(IsSlant(way) && (HasNext(dot, way - 1) || HasNext(dot, way + 1))))
                    SetJoined(dot, way, true);
    }

    /// Extends slants that end beside a line, as in an N or an R, so that they meet it.
    void RunIntoLines() {
        for (s32 dot = 0; dot < s32(joined.size()); ++dot)
            for (s32 slant = 1; slant < Ways; slant += 2)
                for (const s32 aside : {-1, 1}) {
                    const s32 on = Turned(slant, Back), side = Turned(on, aside), along = Turned(on, -aside);
                    if (joined[size_t(dot)] != (1 << slant | 1 << side) || !HasNext(dot, on)) continue;
                    const s32 beside = GetNext(dot, side);
                    const bool isLine = IsJoined(beside, along) && IsJoined(beside, Turned(along, Back));
                    if (!isLine || IsJoined(beside, side)) continue;
                    SetJoined(dot, side, false);
                    SetJoined(dot, on, true);
                }
    }

    /// The direction in which the pen leaves a dot that it reached from `from`; -1 if it stops there, at an end, a
    /// corner or a fork.
    static s32 GetWayOn(u8 ways, s32 from) {
        const s32 others = ways & ~(1 << from);
        for (s32 way = 0; way < Ways; ++way) {
            const s32 turn = std::abs(GetTurn(Turned(from, Back), way));
            if (others == 1 << way && (turn <= 1 || (turn == 2 && IsSlant(way)))) return way;
        }
        return -1;
    }
    static s32 GetTurn(s32 from, s32 to) { return Turned(to - from, Back) - Back; }

    Path TakePath(s32 dot, s32 way, const std::vector<u8>& all) {
        Path path = {{GetPlace(dot)}};
        while (true) {
            const s32 next = GetNext(dot, way);
            SetJoined(dot, way, false);
            const s32 on = GetWayOn(all[size_t(next)], Turned(way, Back));
            path.push_back({GetPlace(next), on < 0 ? 0 : GetTurn(way, on)});
            if (on < 0) return path;
            if (!IsJoined(next, on)) break;
            dot = next, way = on;
        }
        // A ring begins between two dots.
        path[0].place = Middle(path[0].place, path[1].place);
        path.push_back({path[0].place});
        return path;
    }

    std::span<const std::string> rows;
    s32 width;
    std::vector<u8> joined; ///< for each dot, a bit for each direction in which it is joined
};

/// Whether the turn is a tip, as in a V, and not part of a curve.
bool IsTip(const Path& path, size_t at) {
    const s32 turn = path[at].turn;
    if (std::abs(turn) < 2) return false;
    const auto isStraight = [&](s32 by) {
        const auto getTurn = [&](s32 steps) {
            const s32 step = s32(at) + by * steps;
            return step < 0 || step >= s32(path.size()) ? 0 : path[size_t(step)].turn;
        };
        return getTurn(1) == 0 || getTurn(2) * turn < 0;
    };
    return isStraight(1) && isStraight(-1);
}

} // namespace

Strokes::Strokes(std::span<const std::string> rows) {
    for (const Path& path : Dots(rows).TakePaths()) {
        // The pen draws a path as a row of curves that each turn only one way. A curve ends at a tip, or where the pen
        // begins to turn the other way.
        std::vector<Vec2f> curve = {path[0].place};
        s32 before = 0;
        const auto endCurve = [&](const Vec2f& place) {
            curve.push_back(place);
            AddCurve(curve);
            curve = {place};
            before = 0;
        };
        for (size_t i = 1; i + 1 < path.size(); ++i) {
            const auto& [place, turn] = path[i];
            if (turn == 0) continue;
            if (turn * before < 0) endCurve(Middle(curve.back(), place));
            if (IsTip(path, i)) {
                endCurve(place);
            } else {
                curve.push_back(place);
                before = turn;
            }
        }
        endCurve(path.back().place);
    }
}

/// Draws from the first place to the last, with rounded corners at the places between them.
void Strokes::AddCurve(const std::vector<Vec2f>& places) {
    constexpr f32 NearlyStraight = 0.61f, Roundness = 1;
    constexpr s32 Pieces = 6;
    const Vec2f &start = places.front(), &end = places.back();
    // A steep stroke with slight bends becomes a straight line. A flatter one keeps its bends, because in letters, such
    // strokes are curved.
    const bool isSteep = Abs(end.y - start.y) > Abs(end.x - start.x);
    const auto isNearLine = [&](const Vec2f& place) { return GetDistanceToLine(place, start, end) < NearlyStraight; };
    if (isSteep && std::ranges::all_of(places, isNearLine)) return lines.push_back({start, end});

    Vec2f pen = start;
    const auto drawTo = [&](const Vec2f& place) { lines.push_back({std::exchange(pen, place), place}); };
    for (size_t i = 1; i + 1 < places.size(); ++i) {
        const Vec2f& turn = places[i];
        // Where the rounded corner begins or ends, on the way to the place `other`. If that is a corner, too, each gets
        // at most half of the distance between them.
        const auto getRim = [&](size_t other) {
            const Vec2f way = places[other] - turn;
            const f32 length = Length(way), free = other == 0 || other + 1 == places.size() ? length : length / 2;
            return turn + way * (Min(free, Roundness) / length);
        };
        const Vec2f from = getRim(i - 1), to = getRim(i + 1);
        drawTo(from);
        for (s32 piece = 1; piece <= Pieces; ++piece) {
            const f32 part = f32(piece) / Pieces;
            const Vec2f a = from + (turn - from) * part, b = turn + (to - turn) * part;
            drawTo(a + (b - a) * part);
        }
    }
    drawTo(end);
}

f32 Strokes::GetDistance(const Vec2f& place) const {
    f32 nearest = 1e6f;
    for (const Line& line : lines) nearest = Min(nearest, GetDistanceToLine(place, line.from, line.to));
    return nearest;
}
