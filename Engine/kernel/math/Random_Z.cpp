#include "Random_Z.h"
#include <cstdlib>

// The "minimal standard" generator of Park and Miller: x = 16807 x mod (2^31 - 1). Its outputs go through a small
// table, which changes their order (Bays and Durham). Everything is computed in whole 32-bit numbers; only the result
// is a float.
static constexpr s32 Multiplier = 16'807;
static constexpr s32 Modulus = 2'147'483'647;
static constexpr s32 Quotient = Modulus / Multiplier, Rest = Modulus % Multiplier;
static constexpr s32 TableSize = 32;
static constexpr s32 Divisor = 1 + (Modulus - 1) / TableSize;
static constexpr s32 WarmUp = 8;

static constinit s32 SEED = 0;
static constinit s32 table[TableSize] = {};
static constinit s32 lastOutput = 0;

/// The generator's next number. Schrage's method computes it without a product of more than 32 bits.
static s32 Step(s32 x) {
    s32 k = x / Quotient;
    x = Multiplier * (x - k * Quotient) - Rest * k;
    return x < 0 ? x + Modulus : x;
}

f32 ran1(s32* state) {
    s32 x = *state;
    if (x <= 0 || lastOutput == 0) {
        x = x < 0 ? -x : 1;
        for (s32 j = TableSize + WarmUp - 1; j >= 0; --j) {
            x = Step(x);
            if (j < TableSize) table[j] = x;
        }
        lastOutput = table[0];
    }
    x = Step(x);
    s32& drawn = table[lastOutput / Divisor];
    lastOutput = drawn;
    drawn = x;
    *state = x;

    constexpr f32 BelowOne = 0x1.fffffcp-1f;
    f32 value = f32(lastOutput) * 0x1p-31f;
    return value > BelowOne ? BelowOne : value;
}

void InitRandom(s32 seed) {
    // A negative seed makes ran1 start the sequence again. The generator only works with numbers below Modulus.
    SEED = seed > 0 ? -seed : seed;
    if (SEED <= -Modulus) SEED = 1 - Modulus;
    ran1(&SEED);
}

f32 Random() { return ran1(&SEED); }

s32 Alea(s32 min, s32 max) {
    // Almost one more than `max - min`, so that `max` can be the result, too.
    f32 span = 0.9999f + f32(max - min);
    return min + s32(span * Random());
}
