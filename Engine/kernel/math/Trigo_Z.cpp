#include "Trigo_Z.h"
#include <bit>

constexpr double HalfPi = 1.5707963705062866; // rounded to single precision

/// One quarter turn in 32 steps of pi / 64.
constexpr u32 StepsPerQuarter = 32;
constexpr f32 StepsPerRadian = 20.371832f;
constexpr f32 RadiansPerStep = 0.049087387f;
static f32 gTableCos[StepsPerQuarter + 1];

/// The table of acos(1 - x) has four points between each power of two and the next, from 2^-15 to 1: the points are
/// closer together where the curve is steeper. A point is a float with only two bits after its exponent.
constexpr u32 FirstPointBits = 0x38000000; // 2^-15
constexpr u32 PointShift = 21;
constexpr u32 NbPoints = 64;
static f32 gTableAcos[NbPoints];

void MathInitTables() {
    for (u32 i = 0; i <= StepsPerQuarter; ++i) gTableCos[i] = f32(std::cos(double(i) * double(RadiansPerStep)));
    for (u32 i = 0; i < NbPoints; ++i) {
        f32 x = std::bit_cast<f32>(FirstPointBits + (i << PointShift));
        gTableAcos[i] = f32(std::acos(1.0 - double(x)));
    }
}

f32 O_Cos(f32 angle) {
    f32 steps = Abs(angle * StepsPerRadian);
    u32 whole = TruncToU32(steps);
    f32 part = steps - f32(whole);
    u32 i = whole % StepsPerQuarter;
    u32 quarter = whole / StepsPerQuarter % 4;

    // In the second and fourth quarter turn, the cosine runs backwards through the table. In the second and third, it
    // is negative.
    bool backwards = quarter & 1;
    f32 from = backwards ? gTableCos[StepsPerQuarter - i] : gTableCos[i];
    f32 to = backwards ? gTableCos[StepsPerQuarter - 1 - i] : gTableCos[i + 1];
    f32 cosine = from * (1.0f - part) + to * part;
    return quarter == 1 || quarter == 2 ? -cosine : cosine;
}

f32 O_Sin(f32 angle) { return O_Cos(f32(double(angle) - HalfPi)); }

void O_SinCos(Vec2f& out, f32 angle) { out.Set(O_Sin(angle), O_Cos(angle)); }

f32 O_Tan(f32 angle) { return O_Sin(angle) / O_Cos(angle); }

f32 O_ACos(f32 c) {
    c = Clamp(c, -1.0f, 1.0f);
    f32 x = 1.0f - Abs(c);
    f32 sine2 = x * (2.0f - x); // 1 - c * c, but exact for a c near 1
    f32 angle;
    u32 bits = std::bit_cast<u32>(x);
    if (bits < FirstPointBits) {
        angle = std::sqrt(sine2); // this close to 0, the angle equals its sine
    } else {
        u32 point = (bits - FirstPointBits) >> PointShift;
        f32 pointX = std::bit_cast<f32>(FirstPointBits + (point << PointShift));
        angle = gTableAcos[point % NbPoints] + InvSqrt(sine2) * (x - pointX);
    }
    return c < 0.0f ? Pi - angle : angle;
}

f32 O_ASin(f32 s) { return f32(double(O_ACos(-s)) - HalfPi); }

f32 O_ATan(f32 t) {
    f32 angle = O_ACos(InvSqrt(t * t + 1.0f));
    return t < 0.0f ? -angle : angle;
}

f32 O_Atan2(f32 y, f32 x) {
    f32 angle = O_ACos(x * InvSqrt(x * x + y * y));
    return y < 0.0f ? -angle : angle;
}
