#include "Polynomials.h"
#include <algorithm>
#include <numbers>

static bool IsZero(double value) { return std::abs(value) < 1e-9; }

/// Solves x^2 + p x + q = 0.
static s32 SolveQuadric(double p, double q, double* roots) {
    const double middle = -p / 2, spread2 = middle * middle - q;
    if (IsZero(spread2)) return roots[0] = middle, 1;
    if (spread2 < 0) return 0;
    roots[0] = middle + std::sqrt(spread2), roots[1] = middle - std::sqrt(spread2);
    return 2;
}

s32 SolveCubic(const double (&c)[4], double (&roots)[3]) {
    // With x = y - shift, the polynomial becomes y^3 + 3 p y + 2 q.
    const double shift = c[2] / c[3] / 3, linear = c[1] / c[3];
    const double p = linear / 3 - shift * shift, q = shift * shift * shift + (c[0] / c[3] - shift * linear) / 2;
    const double discriminant = q * q + p * p * p;
    if (discriminant > 0 || p == 0) {
        const double root = std::sqrt(discriminant);
        roots[0] = std::cbrt(root - q) - std::cbrt(root + q) - shift;
        return 1;
    }
    const double size = std::sqrt(-p), angle = std::acos(std::clamp(q / (p * size), -1.0, 1.0));
    for (s32 i = 0; i < 3; ++i) roots[i] = 2 * size * std::cos((angle - 2 * std::numbers::pi * i) / 3) - shift;
    return 3;
}

s32 SolveQuartic(const double (&c)[5], double (&roots)[4]) {
    // With x = y - shift, the polynomial becomes y^4 + p y^2 + q y + r.
    const double shift = c[3] / c[4] / 4, shift2 = shift * shift, square = c[2] / c[4], linear = c[1] / c[4];
    const double p = square - 6 * shift2;
    const double q = linear + shift * (8 * shift2 - 2 * square);
    const double r = c[0] / c[4] - shift * linear + shift2 * (square - 3 * shift2);

    // For a root z of the resolvent, the polynomial is (y^2 + z)^2 - (v y - u)^2. With the largest root, u and v are
    // real.
    double resolvent[3];
    SolveCubic({r * p / 2 - q * q / 8, -r, -p / 2, 1}, resolvent);
    const double z = resolvent[0];
    const double u = std::sqrt(std::max(z * z - r, 0.0));
    const double v = std::sqrt(std::max(2 * z - p, 0.0)) * (q < 0 ? -1 : 1);
    s32 count = SolveQuadric(v, z - u, roots);
    count += SolveQuadric(-v, z + u, roots + count);
    for (s32 i = 0; i < count; ++i) roots[i] -= shift;
    return count;
}

f32 FirstHitOfTorus(const Vec3f& origin, const Vec3f& direction, f32 radius, f32 tubeRadius) {
    // Use the size of the torus as the unit, and start from the point of the line nearest to its middle. This keeps all
    // numbers near 1.
    const f32 size = radius + tubeRadius, nearest = -origin * direction;
    const Vec3f from = (origin + direction * nearest) / size;
    if (!(from.GetNorm2() <= 1)) return -1;
    const double ring = double(radius) / size, tube = double(tubeRadius) / size;
    const double x = from.x, y = from.y, z = from.z, dx = direction.x, dz = direction.z;

    // A point p is on the torus if (|p|^2 + ring^2 - tube^2)^2 = 4 ring^2 (p.x^2 + p.z^2). For the points of the line,
    // this is an equation of the fourth degree.
    const double k = x * x + y * y + z * z + ring * ring - tube * tube, a = 4 * ring * ring;
    double roots[4];
    const s32 count = SolveQuartic(
        {k * k - a * (x * x + z * z), -2 * a * (x * dx + z * dz), 2 * k - a * (dx * dx + dz * dz), 0, 1}, roots);
    return count > 0 ? nearest + f32(*std::min_element(roots, roots + count)) * size : -1;
}
