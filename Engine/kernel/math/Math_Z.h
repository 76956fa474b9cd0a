/// Vectors, quaternions, matrices and colours: plain values in single precision.
///
/// Conventions that every file relies on:
/// - Y points up and Z to the front. X points to the left of somebody who looks to the front, although +X is called
///   VEC3F_RIGHT. Angles are in radians.
/// - Rows 0 to 2 of a matrix are the transformed axes, row 3 is the translation.
/// - `M * v` transforms v, and `A * B` applies B first. So parent * local gives the world transform of a child.
/// - Quaternions are (x, y, z, w) with the Hamilton product; `a * b` rotates by b first.
/// - Default constructors leave the components uninitialised.
/// - In COLOR_WHITE, red, green and blue are 0.5, not 1: the colour that a texture is multiplied with counts double.
#pragma once

#include "Numbers_Z.h"

struct Vec3f;
struct Vec4f;
struct Quat;
struct Mat3x3;
struct Mat4x4;
struct Color;

inline constexpr f32 Pi = 3.1415927f;

/// 1 / sqrt(x); 0 for 0, so that a null vector stays null when it is normalised.
inline f32 InvSqrt(f32 x) { return x > 0.0f ? 1.0f / std::sqrt(x) : 0.0f; }

struct Vec2f {
    f32 x, y;

    Vec2f() = default;
    constexpr Vec2f(f32 x, f32 y) : x(x), y(y) {}
    constexpr void Set(f32 newX, f32 newY) { x = newX, y = newY; }
    constexpr Vec2f operator+(const Vec2f& v) const { return {x + v.x, y + v.y}; }
    constexpr Vec2f operator-(const Vec2f& v) const { return {x - v.x, y - v.y}; }
    constexpr Vec2f operator*(f32 f) const { return {x * f, y * f}; }
    constexpr Vec2f& operator+=(const Vec2f& v) { return *this = *this + v; }
    constexpr Vec2f& operator*=(f32 f) { return *this = *this * f; }
};
constexpr f32 Dot(const Vec2f& a, const Vec2f& b) { return a.x * b.x + a.y * b.y; }
/// Positive when `b` points to the left of `a`, if x is drawn to the right and y up.
constexpr f32 Cross(const Vec2f& a, const Vec2f& b) { return a.x * b.y - a.y * b.x; }
inline f32 Length(const Vec2f& v) { return std::sqrt(Dot(v, v)); }

struct Vec3f {
    f32 x, y, z;

    Vec3f() = default;
    constexpr Vec3f(f32 x, f32 y, f32 z) : x(x), y(y), z(z) {}
    constexpr explicit Vec3f(const Vec4f& v);
    constexpr explicit Vec3f(const Color& c);
    /// The rotation vector: axis times angle.
    explicit Vec3f(const Quat& q);
    constexpr void Set(f32 newX, f32 newY, f32 newZ) { x = newX, y = newY, z = newZ; }

    constexpr Vec3f operator+() const { return *this; }
    constexpr Vec3f operator-() const { return {-x, -y, -z}; }
    constexpr Vec3f operator+(const Vec3f& v) const { return {x + v.x, y + v.y, z + v.z}; }
    constexpr Vec3f operator-(const Vec3f& v) const { return {x - v.x, y - v.y, z - v.z}; }
    constexpr Vec3f operator*(f32 f) const { return {x * f, y * f, z * f}; }
    constexpr Vec3f operator/(f32 f) const { return *this * (1.0f / f); }
    constexpr Vec3f& operator+=(const Vec3f& v) { return *this = *this + v; }
    constexpr Vec3f& operator-=(const Vec3f& v) { return *this = *this - v; }
    constexpr Vec3f& operator*=(f32 f) { return *this = *this * f; }
    /// Dot product.
    constexpr f32 operator*(const Vec3f& v) const { return x * v.x + y * v.y + z * v.z; }
    /// Cross product. Its operator has a lower precedence than + and ==: put it in brackets.
    constexpr Vec3f operator^(const Vec3f& v) const {
        return {y * v.z - z * v.y, z * v.x - x * v.z, x * v.y - y * v.x};
    }
    /// True when any component differs by 1e-6 or more.
    bool operator!=(const Vec3f& v) const;
    bool operator==(const Vec3f& v) const { return !(*this != v); }

    constexpr f32 GetNorm2() const { return *this * *this; }
    f32 GetNorm() const { return std::sqrt(GetNorm2()); }
    /// The horizontal length.
    f32 HGetNorm() const { return std::sqrt(x * x + z * z); }
    /// The null vector stays null.
    void Normalize() { *this *= InvSqrt(GetNorm2()); }
    /// Gives the vector the length 1. False, and unchanged, when it is too short to have a direction.
    bool CNormalize();
    /// Makes the vector horizontal, with the length 1. False, and unchanged, when it has no horizontal direction.
    bool CHNormalize();
    /// For a unit vector: gives two more unit vectors, so that all three are at right angles to each other.
    void Get2OrthoVector(Vec3f& a, Vec3f& b) const;
};

// Component by component. They give the corners of a box around points.
constexpr Vec2f Min(const Vec2f& a, const Vec2f& b) { return {Min(a.x, b.x), Min(a.y, b.y)}; }
constexpr Vec2f Max(const Vec2f& a, const Vec2f& b) { return {Max(a.x, b.x), Max(a.y, b.y)}; }
constexpr Vec3f Min(const Vec3f& a, const Vec3f& b) { return {Min(a.x, b.x), Min(a.y, b.y), Min(a.z, b.z)}; }
constexpr Vec3f Max(const Vec3f& a, const Vec3f& b) { return {Max(a.x, b.x), Max(a.y, b.y), Max(a.z, b.z)}; }

struct Vec4f {
    f32 x, y, z, w;

    Vec4f() = default;
    constexpr Vec4f(f32 x, f32 y, f32 z, f32 w) : x(x), y(y), z(z), w(w) {}
    constexpr explicit Vec4f(const Vec3f& v, f32 w = 1.0f) : x(v.x), y(v.y), z(v.z), w(w) {}
    constexpr void Set(f32 newX, f32 newY, f32 newZ, f32 newW) { x = newX, y = newY, z = newZ, w = newW; }
    constexpr Vec4f operator*(f32 f) const { return {x * f, y * f, z * f, w * f}; }
    constexpr Vec4f& operator*=(f32 f) { return *this = *this * f; }
    /// The difference of two points; w is 1.
    constexpr Vec4f operator-(const Vec4f& v) const { return {x - v.x, y - v.y, z - v.z, 1.0f}; }
    /// Normalises x, y and z, even when they are tiny or huge. w changes, too, and means nothing afterwards. False when
    /// x, y and z are all 0.
    bool ANormalize();
};

struct Vec3i {
    s32 x, y, z;
};
struct Quat {
    f32 x, y, z, w;

    Quat() = default;
    constexpr Quat(f32 x, f32 y, f32 z, f32 w) : x(x), y(y), z(z), w(w) {}
    explicit Quat(const Mat3x3& m) { SetMatrix(m); }
    explicit Quat(const Mat4x4& m) { SetMatrix(m); }
    /// The rotation by an angle around an axis. The axis is used as it is, not normalised.
    Quat(f32 angle, const Vec3f& axis);
    /// The shortest rotation that turns one direction into the other.
    Quat(const Vec3f& from, const Vec3f& to);
    /// From a rotation vector: axis times angle.
    Quat& operator=(const Vec3f& rotation);

    Quat operator*(const Quat& q) const;
    Quat& operator*=(const Quat& q) { return *this = *this * q; }
    /// The rotation with its angle multiplied by `part`: 0.5 turns half as far. A rotation of less than 0.1 degrees is
    /// returned unchanged.
    Quat operator*(f32 part) const;
    Quat& operator*=(f32 part) { return *this = *this * part; }
    /// Rotates the vector.
    Vec3f operator*(const Vec3f& v) const;
    constexpr Quat Conjugate() const { return {-x, -y, -z, w}; }

    /// A quaternion shorter than 1e-6 becomes the identity.
    void Normalize();
    /// Limits the rotation to `maxAngle`. True when it was larger.
    bool Maximize(f32 maxAngle);
    /// Sets the rotation that turns around the X axis first, then Y, then Z.
    void SetEular(const Vec3f& angles);
    void SetMatrix(const Mat3x3& m);
    void SetMatrix(const Mat4x4& m);
    void GetMatrix(Mat3x3& m) const;
    void GetMatrix(Mat4x4& m) const;
};
Quat Slerp(const Quat& a, const Quat& b, f32 t);

struct Mat3x3 {
    f32 m[3][3];

    Mat3x3 operator*(const Mat3x3& b) const;
    Vec3f operator*(const Vec3f& v) const {
        return {v.x * m[0][0] + v.y * m[1][0] + v.z * m[2][0], v.x * m[0][1] + v.y * m[1][1] + v.z * m[2][1],
                v.x * m[0][2] + v.y * m[1][2] + v.z * m[2][2]};
    }
    constexpr Vec3f Row(s32 i) const { return {m[i][0], m[i][1], m[i][2]}; }
};

struct Mat4x4 {
    f32 m[4][4];

    Mat4x4() = default;
    explicit Mat4x4(const Mat3x3& rotation);
    static constexpr Mat4x4 Identity();

    constexpr Vec3f Row(s32 i) const { return {m[i][0], m[i][1], m[i][2]}; }
    constexpr void SetRow(s32 i, const Vec3f& v) { m[i][0] = v.x, m[i][1] = v.y, m[i][2] = v.z; }
    constexpr Vec3f GetTranslation() const { return Row(3); }

    /// Transforms a point.
    Vec3f operator*(const Vec3f& v) const { return MulWithoutTrans(v) + Row(3); }
    /// Transforms a point. Ignores its w, and answers 1 for it.
    Vec4f operator*(const Vec4f& v) const { return Vec4f(*this * Vec3f(v.x, v.y, v.z)); }
    /// Transforms a direction: rotation and scale only.
    Vec3f MulWithoutTrans(const Vec3f& v) const {
        return {v.x * m[0][0] + v.y * m[1][0] + v.z * m[2][0], v.x * m[0][1] + v.y * m[1][1] + v.z * m[2][1],
                v.x * m[0][2] + v.y * m[1][2] + v.z * m[2][2]};
    }
    Mat4x4 operator*(const Mat4x4& b) const;
    Mat4x4& operator*=(const Mat4x4& b) { return *this = *this * b; }
    void Transp(Mat4x4& out) const;
    /// Sets the transform that scales, then rotates, then translates.
    void SetTRS(const Vec3f& translation, const Quat& rotation, const Vec3f& scale);
};

/// Computes a * b. `out` may be `a` or `b`.
void ConcatMat4x4(const Mat4x4& a, const Mat4x4& b, Mat4x4& out);
/// Inverse of an affine matrix, scale and shear included.
void Inverse2(const Mat4x4& in, Mat4x4& out);
void BuildLookAtMatrix(const Vec3f& dir, const Vec3f& up, Mat4x4& out);
void BuildLookAtRotation(const Vec3f& dir, const Vec3f& up, Quat& out);

struct Color {
    f32 r, g, b, a;

    Color() = default;
    constexpr Color(f32 r, f32 g, f32 b, f32 a) : r(r), g(g), b(b), a(a) {}
    constexpr explicit Color(const Vec3f& v) : r(v.x), g(v.y), b(v.z), a(1.0f) {}
    static constexpr Color FromBytes(u8 r, u8 g, u8 b, u8 a) {
        return {f32(r) / 255.0f, f32(g) / 255.0f, f32(b) / 255.0f, f32(a) / 255.0f};
    }
    constexpr void Set(f32 newR, f32 newG, f32 newB, f32 newA) { r = newR, g = newG, b = newB, a = newA; }
    constexpr Color operator+(const Color& c) const { return {r + c.r, g + c.g, b + c.b, a + c.a}; }
    constexpr Color operator-(const Color& c) const { return {r - c.r, g - c.g, b - c.b, a - c.a}; }
    /// Alpha stays as it is.
    constexpr Color& operator*=(f32 f) { return *this = {r * f, g * f, b * f, a}; }
};

constexpr Vec3f::Vec3f(const Vec4f& v) : x(v.x), y(v.y), z(v.z) {}
constexpr Vec3f::Vec3f(const Color& c) : x(c.r), y(c.g), z(c.b) {}
constexpr Mat4x4 Mat4x4::Identity() {
    Mat4x4 one{};
    one.m[0][0] = one.m[1][1] = one.m[2][2] = one.m[3][3] = 1.0f;
    return one;
}

// Constants for any code; some aren't used yet.
inline constexpr Vec2f VEC2F_NULL(0, 0), VEC2F_ONE(1, 1);
inline constexpr Vec3f VEC3F_NULL(0, 0, 0), VEC3F_ONE(1, 1, 1), VEC3F_HALF(0.5f, 0.5f, 0.5f);
inline constexpr Vec3f VEC3F_UP(0, 1, 0), VEC3F_DOWN(0, -1, 0), VEC3F_RIGHT(1, 0, 0), VEC3F_LEFT(-1, 0, 0);
inline constexpr Vec3f VEC3F_FRONT(0, 0, 1), VEC3F_BACK(0, 0, -1);
inline constexpr Vec3f VEC3F_FRONTLEFT(-0.70710677f, 0, 0.70710677f), VEC3F_FRONTRIGHT(0.70710677f, 0, 0.70710677f);
inline constexpr Vec3f VEC3F_BACKLEFT(-0.70710677f, 0, -0.70710677f), VEC3F_BACKRIGHT(0.70710677f, 0, -0.70710677f);
inline constexpr Vec4f VEC4F_NULL(0, 0, 0, 0), VEC4F_UP(0, 1, 0, 0), VEC4F_DOWN(0, -1, 0, 0), VEC4F_RIGHT(1, 0, 0, 0);
inline constexpr Vec4f VEC4F_LEFT(-1, 0, 0, 0), VEC4F_FRONT(0, 0, 1, 0), VEC4F_BACK(0, 0, -1, 0);
inline constexpr Quat QUAT_NULL(0, 0, 0, 1);
inline constexpr Color COLOR_WHITE(0.5f, 0.5f, 0.5f, 1), COLOR_BLACK(0, 0, 0, 1), COLOR_GREY(0.25f, 0.25f, 0.25f, 1);
inline constexpr Color COLOR_LIGHTGREY(0.33f, 0.33f, 0.33f, 1), COLOR_DARKGREY(0.16f, 0.16f, 0.16f, 1);
inline constexpr Color COLOR_RED(0.5f, 0, 0, 1), COLOR_GREEN(0, 0.5f, 0, 1), COLOR_BLUE(0, 0, 0.5f, 1);
inline constexpr Color COLOR_YELLOW(0.5f, 0.5f, 0, 1), COLOR_CYAN(0, 0.5f, 0.5f, 1), COLOR_MAGENTA(0.5f, 0, 0.5f, 1);
inline constexpr Color COLOR_ORANGE(0.5f, 0.25f, 0, 1), COLOR_BROWN(0.25f, 0, 0, 1);
inline constexpr Color COLOR_LIGHTBLUE(0.25f, 0.25f, 0.5f, 1), COLOR_LIGHTGREEN(0.25f, 0.5f, 0.25f, 1);
inline constexpr Color COLOR_LIGHTRED(0.5f, 0.25f, 0.25f, 1);

/// The fraction of the distance to a target that `FastSmooth` covers in `dt` seconds. It is meant for rates a little
/// above 1: a `rate` of 1.1 covers about a tenth in 33 ms. With 1, nothing moves; the rate must not be lower.
constexpr f32 FastSmoothPart(f32 rate, f32 dt) {
    const f32 u = (rate - 1.0f) * dt / 0.033f;
    return Min(Max(u * (1.0f - u * 0.5f), u - 1.0f), 1.0f); // without `u - 1`, the result for u = 2 would be 0
}
/// Moves a value smoothly towards a target. It's a fast approximation of Smooth (Smooth_Z.h).
template <class T>
constexpr T FastSmooth(const T& from, const T& to, f32 rate, f32 dt) {
    return from + (to - from) * FastSmoothPart(rate, dt);
}
inline Vec4f FastSmooth(const Vec4f& from, const Vec4f& to, f32 rate, f32 dt) {
    return Vec4f(FastSmooth(Vec3f(from), Vec3f(to), rate, dt));
}
