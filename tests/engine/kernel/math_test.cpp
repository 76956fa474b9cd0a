/*
 * These tests compare the table-based trigonometry with the standard library and check vectors,
 * quaternions, matrices and smoothing by what they do to known directions. Turns are mostly
 * compared through the vectors they rotate, because a quaternion and its negative describe the
 * same turn. Exact comparisons mark results that must be hit to the last bit, the others allow for
 * rounding.
 */
#include "Math_Z.h"
#include "Trigo_Z.h"
#include "VectorMatchers.h"
#include <gtest/gtest.h>

namespace {

// Half the square root of two, which is both the sine and the cosine of 45 degrees.
constexpr f32 Half = 0.70710677f;
constexpr f32 Near = 6e-3f; ///< the largest error of the arc functions

TEST(TableTrigonometry, MatchesSineAndCosineAtEveryAngle) {
    // The range covers more than a full turn in both directions, so angles outside one period are
    // looked up too.
    for (f32 a = -7.0f; a < 7.0f; a += 0.0137f) {
        EXPECT_NEAR(O_Cos(a), std::cos(a), 4e-4f) << a;
        EXPECT_NEAR(O_Sin(a), std::sin(a), 4e-4f) << a;
        // This is compared exactly: the sign of the angle must not change the cosine at all.
        EXPECT_EQ(O_Cos(-a), O_Cos(a));
    }
    EXPECT_EQ(O_Cos(0.0f), 1.0f);
    EXPECT_EQ(O_Sin(Pi / 2), 1.0f);
}

TEST(TableTrigonometry, FindsEveryAngleFromItsSineAndCosine) {
    for (f32 a = 0.0f; a < Pi; a += 0.0009f) {
        EXPECT_NEAR(O_ACos(std::cos(a)), a, Near);
        EXPECT_NEAR(O_Atan2(std::sin(a), std::cos(a)), a, Near);
        // A factor of 3 must not matter, since only the direction counts, and the negated sine
        // gives the angles below zero.
        EXPECT_NEAR(O_Atan2(-3 * std::sin(a), 3 * std::cos(a)), -a, Near);
    }
    for (f32 t = -8.0f; t < 8.0f; t += 0.03f) EXPECT_NEAR(O_ATan(t), std::atan(t), Near);
    for (f32 s = -1.0f; s < 1.0f; s += 0.01f) EXPECT_NEAR(O_ASin(s), std::asin(s), Near);

    // A cosine beyond 1, as rounding can produce, counts as 1 and does not give a NaN.
    EXPECT_EQ(O_ACos(1.5f), 0.0f);
    EXPECT_EQ(O_ACos(-1.0f), Pi);
    // A vector without a direction gets a fixed angle, the one whose cosine is zero.
    EXPECT_EQ(O_Atan2(0.0f, 0.0f), O_ACos(0.0f));
}

TEST(TableTrigonometry, IsPreciseForSmallAngles) {
    // The ratio is checked here because the usual tolerance of 0.006 is larger than some of these
    // angles and would let a result of zero pass.
    for (f32 a : {0.001f, 0.004f, 0.0075f, 0.0079f, 0.02f}) EXPECT_NEAR(O_Atan2(a, 1.0f) / a, 1.0f, 0.05f) << a;
}

TEST(Vectors, AreNormalisedOnlyWhenTheyHaveADirection) {
    // The vector is too short to be normalised, so the call reports failure and leaves it
    // unchanged.
    Vec3f v(0.0005f, 0, 0);
    EXPECT_FALSE(v.CNormalize());
    EXPECT_EQ(v.x, 0.0005f);
    v.Set(3, 7, 4);
    // This variant drops the height first: (3, 7, 4) becomes (3, 0, 4), whose length is 5.
    EXPECT_TRUE(v.CHNormalize());
    EXPECT_THAT(v, IsAt(0.6f, 0.0f, 0.8f));
    v.Set(0, 0, 0);
    v.Normalize();
    EXPECT_EQ(v.x, 0.0f);

    // The squares of the smallest and largest sizes do not fit into a float: they become zero or
    // infinite. The length can only be found after the vector has been scaled.
    for (f32 size : {1e-30f, 1.0f, 1e30f})
        for (Vec3f dir : {Vec3f(3, 0, -4), Vec3f(0, -4, 3), Vec3f(-4, 3, 0)}) {
            Vec4f wide(dir * size, 10.0f);
            EXPECT_TRUE(wide.ANormalize());
            EXPECT_THAT(wide, IsAt(dir.x / 5, dir.y / 5, dir.z / 5));
            // For (3, 0, -4), dividing by the largest component gives (0.75, 0, -1) with length
            // 1.25. The last factor is 1 / 1.25 = 0.8, which takes w from 10 to 8, whatever the
            // size.
            EXPECT_NEAR(wide.w, 8.0f, 1e-5f) << "only the last factor changes w";
        }
}

TEST(Vectors, CompleteABasis) {
    for (Vec3f v : {VEC3F_UP, VEC3F_DOWN, VEC3F_LEFT, VEC3F_FRONT, Vec3f(0.6f, 0.8f, 0)}) {
        Vec3f a, b;
        v.Get2OrthoVector(a, b);
        EXPECT_NEAR(a.GetNorm2() + b.GetNorm2(), 2.0f, 1e-5f);
        // `*` is the dot product here. The absolute values keep errors of opposite sign from
        // cancelling out.
        EXPECT_NEAR(Abs(v * a) + Abs(v * b) + Abs(a * b), 0.0f, 1e-5f);
    }
}

TEST(Quaternions, TurnTheWayTheirMatrixDoes) {
    // The components are x, y, z and w, so this is a turn of 90 degrees about y: w is the cosine
    // of half the angle.
    const Quat quarter(0, Half, 0, Half);
    Mat4x4 m;
    quarter.GetMatrix(m);
    EXPECT_THAT(m * VEC3F_RIGHT, IsAt(0, 0, -1));
    EXPECT_THAT(quarter * VEC3F_RIGHT, IsAt(0, 0, -1));

    // x, y and z are each the largest component of one of these quaternions: the conversion from a matrix has a branch
    // for each.
    for (Quat q : {Quat(0.5f, -0.5f, 0.5f, 0.5f), Quat(0.9f, 0.3f, 0.3f, 0.1f), Quat(0.3f, 0.9f, 0.3f, 0.1f),
                   Quat(0.3f, 0.3f, 0.9f, 0.1f)}) {
        q.Normalize();
        q.GetMatrix(m);
        const Vec3f v(1, 2, 3);
        EXPECT_THAT(Quat(m) * v - q * v, IsAt(0, 0, 0));
        EXPECT_THAT(m * v - q * v, IsAt(0, 0, 0));
    }
}

TEST(Quaternions, TheRightFactorActsFirst) {
    const Quat aboutX(Pi / 2, VEC3F_RIGHT), aboutY(Pi / 2, VEC3F_UP);
    EXPECT_THAT(aboutY * aboutX * VEC3F_UP, IsAt(1, 0, 0)); // up turns to the front, the front to the right
    Quat euler;
    // The angles about x and y act in that order, as in the product above.
    euler.SetEular(Vec3f(Pi / 2, Pi / 2, 0));
    EXPECT_THAT(euler * VEC3F_UP, IsAt(1, 0, 0));

    Mat4x4 x, y;
    aboutX.GetMatrix(x);
    aboutY.GetMatrix(y);
    EXPECT_THAT(y * x * VEC3F_UP, IsAt(1, 0, 0));
}

TEST(Quaternions, ShortestArcReachesItsTarget) {
    // The list holds equal, opposite and unnormalised directions. For opposite ones the cross
    // product is zero, so it cannot supply an axis.
    const Vec3f directions[] = {
        VEC3F_FRONT,      VEC3F_BACK,     VEC3F_UP,        VEC3F_DOWN,        VEC3F_RIGHT,
        VEC3F_FRONTRIGHT, VEC3F_BACKLEFT, VEC3F_BACKRIGHT, Vec3f(-2, -2, -2), Vec3f(0.5f, 0.5f, 0.5f)};
    for (const Vec3f& from : directions)
        for (const Vec3f& to : directions) {
            const Quat turn(from, to);
            const Vec3f there = turn * (from / from.GetNorm()), want = to / to.GetNorm();
            EXPECT_THAT(there, IsAt(want.x, want.y, want.z));
        }
    EXPECT_EQ(Quat(VEC3F_FRONT, VEC3F_BACK).w, 0.0f);
}

TEST(Quaternions, ConvertToRotationVectorsAndPartsOfATurn) {
    Quat q;
    // A vector stands for a turn about its direction by its length in radians, here 2 about y.
    q = Vec3f(0, 2.0f, 0);
    EXPECT_THAT(Vec3f(q), IsAt(0, 2.0f, 0));
    EXPECT_THAT(Vec3f(q * 0.5f), IsAt(0, 1.0f, 0));
    EXPECT_THAT(Vec3f(Slerp(QUAT_NULL, q, 0.25f)), IsAt(0, 0.5f, 0));
    // The negated quaternion is the same turn, so the interpolation must still take the short way
    // and reach a quarter of 2.
    EXPECT_THAT(Vec3f(Slerp(QUAT_NULL, Quat(-q.x, -q.y, -q.z, -q.w), 0.25f)), IsAt(0, 0.5f, 0));
    // The turn is cut from 2 to 0.5 radians and the call returns true. A limit of 0.6 then changes
    // nothing and returns false.
    EXPECT_TRUE(q.Maximize(0.5f));
    EXPECT_THAT(Vec3f(q), IsAt(0, 0.5f, 0));
    EXPECT_FALSE(q.Maximize(0.6f));

    q = Vec3f(0, 4.0f, 0);
    EXPECT_THAT(Vec3f(q), IsAt(0, 4.0f - 2 * Pi, 0)); // the short way round
}

TEST(Matrices, InverseUndoesScaleShearAndPlace) {
    Mat4x4 m, inverse;
    m.SetTRS(Vec3f(4, -1, 2), Quat(0.7f, VEC3F_UP), Vec3f(2, 1, 0.5f));
    // The shear makes the axes oblique, so transposing and rescaling would not be enough to invert
    // the matrix.
    m.m[0][1] += 0.3f;
    Inverse2(m, inverse);
    EXPECT_THAT(inverse * Vec3f(4, -1, 2), IsAt(0, 0, 0));
    EXPECT_THAT(inverse * (m * Vec3f(1, 2, 3)), IsAt(1, 2, 3));

    Mat4x4 product = m * inverse;
    // The result overwrites one of the factors, so no element may be written while it is still
    // needed.
    ConcatMat4x4(m, inverse, m); // in place
    EXPECT_THAT(m * Vec3f(5, 6, 7), IsAt(5, 6, 7));
    EXPECT_THAT(product * Vec3f(5, 6, 7), IsAt(5, 6, 7));
}

TEST(LookAt, TheThirdAxisIsTheDirection) {
    Mat4x4 m;
    BuildLookAtMatrix(VEC3F_FRONT, VEC3F_UP, m);
    EXPECT_THAT(m * VEC3F_FRONT, IsAt(0, 0, 1));
    EXPECT_THAT(m * VEC3F_RIGHT, IsAt(-1, 0, 0)); // looking along +z, +x lies to the left
    // Looking straight up leaves no side direction to derive from the up vector, so the first row
    // falls back to +x.
    BuildLookAtMatrix(VEC3F_UP, VEC3F_UP, m);
    EXPECT_THAT(m.Row(0), IsAt(1, 0, 0));

    for (Vec3f dir : {Vec3f(0.36f, 0.48f, 0.8f), Vec3f(-0.36f, -0.48f, -0.8f), VEC3F_LEFT, VEC3F_BACK}) {
        Quat q;
        BuildLookAtRotation(dir, VEC3F_UP, q);
        EXPECT_THAT(q * VEC3F_FRONT, IsAt(dir.x, dir.y, dir.z));
    }
}

TEST(Smoothing, ReachesTheTargetInOneLongStepAndRestsAtRateOne) {
    EXPECT_NEAR(FastSmooth(0.0f, 1.0f, 2.0f, 1.0f / 60), 0.378f, 1e-3f);
    // A step of a whole second lands exactly on the target without overshooting, while at rate 1
    // the value stays where it is.
    EXPECT_EQ(FastSmooth(0.0f, 8.0f, 2.0f, 1.0f), 8.0f);
    EXPECT_EQ(FastSmooth(3.0f, 8.0f, 1.0f, 1.0f), 3.0f);
    EXPECT_EQ(FastSmooth(VEC4F_NULL, VEC4F_UP, 2.0f, 1.0f).w, 1.0f);
    // A frame that is a little shorter than usual hardly changes a quick movement.
    EXPECT_EQ(FastSmooth(0.0f, 1.0f, 3.0f, 1.0f / 30), 1.0f);
    EXPECT_GT(FastSmooth(0.0f, 1.0f, 3.0f, 1.0f / 31), 0.9f);
}

} // namespace
