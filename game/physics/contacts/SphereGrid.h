/// Finds overlapping spheres, among many of similar size, without testing all pairs. The grid is small, because cells
/// that are far apart share an entry. It keeps its storage for the next use.
#pragma once

#include "DynArray_Z.h"
#include "OverlapTests.h"
#include <algorithm>
#include <span>

class SphereGrid {
public:
    /// Calls `meet(i, j)` for each pair that overlaps, with i < j, in the order of j.
    template <class Meet>
    void ForEachOverlap(std::span<const Sphere_Z> spheres, Meet meet) {
        if (spheres.size() < 2 || !next.SetSize(s32(spheres.size()), true)) return;
        std::ranges::fill(heads, None);
        const f32 largest = std::ranges::max(spheres, {}, &Sphere_Z::Radius).Radius, cellsPerUnit = 0.5f / largest;
        const auto cellOf = [&](const Vec3f& place) {
            const auto cut = [&](f32 value) {
                return s32(std::clamp(value * cellsPerUnit + Middle, 0.0f, 2 * Middle));
            };
            return Vec3i{cut(place.x), cut(place.y), cut(place.z)};
        };

        for (s32 j = 0; j < next.GetSize(); ++j) {
            const Sphere_Z& sphere = spheres[size_t(j)];
            if (!std::isfinite(sphere.Centre.GetNorm2())) continue;
            const Vec3f reach = VEC3F_ONE * (sphere.Radius + largest);
            const Vec3i low = cellOf(sphere.Centre - reach), high = cellOf(sphere.Centre + reach);
            for (s32 x = low.x; x <= high.x; ++x)
                for (s32 y = low.y; y <= high.y; ++y)
                    for (s32 z = low.z; z <= high.z; ++z)
                        for (s32 i = Head({x, y, z}); i != None; i = next[i])
                            if (SphereVsSphere(spheres[size_t(i)], sphere)) meet(i, j);
            next[j] = std::exchange(Head(cellOf(sphere.Centre)), j);
        }
    }

private:
    static constexpr s32 Side = 16, Layers = 8, None = -1;
    /// The number of the origin's cell on each axis. Anything farther than that many cells away is put into the
    /// outermost cell.
    static constexpr f32 Middle = 65536;

    s32& Head(const Vec3i& cell) {
        return heads[(u32(cell.y) % Layers * Side + u32(cell.x) % Side) * Side + u32(cell.z) % Side];
    }

    s32 heads[Layers * Side * Side] = {}; ///< the last sphere that was put into each cell
    DynArray_Z<s32> next;                 ///< for each sphere, the one before it in its cell
};
