#include "Math_Z.h"
#include "Trigo_Z.h"

constexpr f32 TooShort = 1e-6f; ///< a length, squared length or sine below this counts as 0

// ---- Vectors

bool Vec3f::operator!=(const Vec3f& v) const {
    constexpr f32 Same = 1e-6f;
    return Abs(x - v.x) >= Same || Abs(y - v.y) >= Same || Abs(z - v.z) >= Same;
}

bool Vec3f::CNormalize() {
    f32 norm2 = GetNorm2();
    if (norm2 <= TooShort) return false;
    *this *= InvSqrt(norm2);
    return true;
}

bool Vec3f::CHNormalize() {
    f32 norm2 = x * x + z * z;
    if (norm2 <= TooShort) return false;
    f32 scale = InvSqrt(norm2);
    Set(x * scale, 0.0f, z * scale);
    return true;
}

void Vec3f::Get2OrthoVector(Vec3f& a, Vec3f& b) const {
    bool vertical = y > 0.99f || y < -0.99f;
    a = vertical ? Vec3f(0.0f, z, -y) : Vec3f(z, 0.0f, -x);
    a.Normalize();
    b = *this ^ a;
    b.Normalize();
}

Vec3f::Vec3f(const Quat& q) {
    f32 w = Clamp(q.w, -1.0f, 1.0f);
    f32 sine = std::sqrt(1.0f - w * w);
    if (sine <= TooShort) {
        Set(0.0f, 0.0f, 0.0f);
        return;
    }
    Vec3f axis = Vec3f(q.x, q.y, q.z) / sine;
    f32 angle = 2.0f * O_ACos(w);
    // More than half a turn is a shorter turn the other way.
    if (angle > 3.1415925f) {
        axis = -axis;
        angle = 6.283184f - angle;
    }
    *this = axis * angle;
}

bool Vec4f::ANormalize() {
    f32 ax = Abs(x), ay = Abs(y), az = Abs(z);
    f32 largest = Max(ax, Max(ay, az));
    if (largest == 0.0f) return false;
    // Divide by the largest component first. Otherwise, a square could be too large or too small for a float.
    Set(x / largest, y / largest, z / largest, w);
    *this *= InvSqrt(x * x + y * y + z * z);
    return true;
}

// ---- Quaternions

Quat::Quat(f32 angle, const Vec3f& axis) {
    Vec2f half;
    O_SinCos(half, angle * 0.5f);
    *this = Quat(axis.x * half.x, axis.y * half.x, axis.z * half.x, half.y);
}

Quat::Quat(const Vec3f& from, const Vec3f& to) : Quat(QUAT_NULL) {
    f32 fromNorm = from.GetNorm(), toNorm = to.GetNorm();
    if (fromNorm < TooShort || toNorm < TooShort) return;
    Vec3f u = from / fromNorm, v = to / toNorm;

    // The cross product of `u` and the direction halfway between `u` and `v` gives the axis times the sine of half the
    // angle.
    bool wide = u * v < 0.0f;
    Vec3f half = wide ? v - u : u + v;
    half.Normalize();
    Vec3f axis = u ^ half;
    f32 norm2 = axis.GetNorm2();
    if (!wide) {
        if (norm2 >= TooShort) *this = Quat(axis.x, axis.y, axis.z, std::sqrt(Clamp(1.0f - norm2, 0.0f, 1.0f)));
    } else if (norm2 < TooShort) {
        // Opposite directions: half a turn around any axis at right angles to them.
        bool flat = Abs(u.y) < Abs(u.x) && Abs(u.y) < Abs(u.z);
        axis = u ^ (flat ? Vec3f(u.z, u.y, u.x) : Vec3f(u.z, u.x, u.y));
        Vec3f side;
        // If `u` and the vector with swapped components are parallel, the axis is null. Then take another one at right
        // angles to `u`.
        if (!axis.CNormalize()) u.Get2OrthoVector(side, axis);
        *this = Quat(axis.x, axis.y, axis.z, 0.0f);
    } else {
        // Above 90 degrees, `half` is made from v - u, not from u + v. So the length of the cross product is the cosine
        // of half the angle, not the sine.
        f32 cosine = std::sqrt(norm2);
        axis *= std::sqrt(Max(1.0f - norm2, 0.0f)) / cosine;
        *this = Quat(axis.x, axis.y, axis.z, cosine);
    }
}

Quat& Quat::operator=(const Vec3f& rotation) {
    f32 angle = rotation.GetNorm();
    return *this = angle < TooShort ? QUAT_NULL : Quat(angle, rotation / angle);
}

Quat Quat::operator*(const Quat& q) const {
    return {w * q.x + q.w * x + (y * q.z - z * q.y), w * q.y + q.w * y + (z * q.x - x * q.z),
            w * q.z + q.w * z + (x * q.y - y * q.x), w * q.w - (x * q.x + y * q.y + z * q.z)};
}

Quat Quat::operator*(f32 part) const {
    if (w * w >= 0.999999f) return *this;
    f32 sine = std::sqrt(1.0f - w * w);
    Vec2f turn;
    O_SinCos(turn, part * O_ACos(w));
    f32 scale = turn.x / sine;
    return {x * scale, y * scale, z * scale, turn.y};
}

Vec3f Quat::operator*(const Vec3f& v) const {
    Quat turned = *this * Quat(v.x, v.y, v.z, 0.0f) * Conjugate();
    return {turned.x, turned.y, turned.z};
}

void Quat::Normalize() {
    f32 norm = std::sqrt(x * x + y * y + z * z + w * w);
    if (norm < TooShort) {
        *this = QUAT_NULL;
        return;
    }
    f32 scale = 1.0f / norm;
    *this = Quat(x * scale, y * scale, z * scale, w * scale);
}

bool Quat::Maximize(f32 maxAngle) {
    w = Clamp(w, -1.0f, 1.0f);
    f32 sine = std::sqrt(1.0f - w * w);
    if (sine <= TooShort) return false;
    f32 half = O_ACos(w);
    f32 most = maxAngle * 0.5f;
    if (half >= -most && half <= most) return false;
    Vec2f turn;
    O_SinCos(turn, Clamp(half, -most, most));
    f32 scale = turn.x / sine;
    *this = Quat(x * scale, y * scale, z * scale, turn.y);
    return true;
}

void Quat::SetEular(const Vec3f& angles) {
    *this = Quat(angles.z, VEC3F_FRONT) * Quat(angles.y, VEC3F_UP) * Quat(angles.x, VEC3F_RIGHT);
}

template <class Matrix>
static Quat FromMatrix(const Matrix& matrix) {
    const auto& m = matrix.m;
    Quat q;
    f32 trace = m[0][0] + m[1][1] + m[2][2];
    if (trace > 0.0f) {
        f32 s = std::sqrt(trace + 1.0f);
        f32 f = 0.5f / s;
        q = Quat((m[1][2] - m[2][1]) * f, (m[2][0] - m[0][2]) * f, (m[0][1] - m[1][0]) * f, s * 0.5f);
    } else {
        // Begin with the largest component, so that nothing is divided by a small one.
        s32 i = m[1][1] > m[0][0] ? 1 : 0;
        if (m[2][2] > m[i][i]) i = 2;
        s32 j = (i + 1) % 3;
        s32 k = (j + 1) % 3;
        f32 s = std::sqrt(Max(m[i][i] - m[j][j] - m[k][k] + 1.0f, 0.0f));
        f32 f = s == 0.0f ? 0.0f : 0.5f / s;
        f32 axis[3];
        axis[i] = s * 0.5f;
        axis[j] = (m[i][j] + m[j][i]) * f;
        axis[k] = (m[i][k] + m[k][i]) * f;
        q = Quat(axis[0], axis[1], axis[2], (m[j][k] - m[k][j]) * f);
    }
    q.Normalize();
    return q;
}
void Quat::SetMatrix(const Mat3x3& m) { *this = FromMatrix(m); }
void Quat::SetMatrix(const Mat4x4& m) { *this = FromMatrix(m); }

void Quat::GetMatrix(Mat3x3& out) const {
    f32 xx = 2 * x * x, yy = 2 * y * y, zz = 2 * z * z;
    f32 xy = 2 * x * y, xz = 2 * x * z, yz = 2 * y * z;
    f32 wx = 2 * w * x, wy = 2 * w * y, wz = 2 * w * z;
    out = {{
        {1 - yy - zz, xy + wz, xz - wy},
        {xy - wz, 1 - xx - zz, yz + wx},
        {xz + wy, yz - wx, 1 - xx - yy},
    }};
}
void Quat::GetMatrix(Mat4x4& out) const {
    Mat3x3 rotation;
    GetMatrix(rotation);
    out = Mat4x4(rotation);
}

Quat Slerp(const Quat& a, const Quat& b, f32 t) {
    if (t == 0.0f) return a;
    if (t == 1.0f) return b;
    f32 cosine = Clamp(a.x * b.x + a.y * b.y + a.z * b.z + a.w * b.w, -1.0f, 1.0f);
    // Both b and -b are the same rotation: take the one on a's side.
    f32 side = cosine < 0.0f ? -1.0f : 1.0f;
    cosine *= side;

    f32 fromA = 1.0f - t, fromB = t;
    if (cosine < 1.0f) {
        f32 angle = O_ACos(cosine);
        f32 scale = 1.0f / O_Sin(angle);
        fromA = O_Sin(fromA * angle) * scale;
        fromB = O_Sin(fromB * angle) * scale;
    }
    fromB *= side;
    Quat out(a.x * fromA + b.x * fromB, a.y * fromA + b.y * fromB, a.z * fromA + b.z * fromB,
             a.w * fromA + b.w * fromB);
    if (cosine == 1.0f) out.Normalize();
    return out;
}

// ---- Matrices

Mat3x3 Mat3x3::operator*(const Mat3x3& b) const {
    Mat3x3 out;
    for (s32 i = 0; i < 3; ++i)
        for (s32 j = 0; j < 3; ++j) out.m[i][j] = b.m[i][0] * m[0][j] + b.m[i][1] * m[1][j] + b.m[i][2] * m[2][j];
    return out;
}

Mat4x4::Mat4x4(const Mat3x3& rotation) : Mat4x4(Identity()) {
    for (s32 i = 0; i < 3; ++i) SetRow(i, rotation.Row(i));
}

Mat4x4 Mat4x4::operator*(const Mat4x4& b) const {
    Mat4x4 out;
    for (s32 i = 0; i < 4; ++i)
        for (s32 j = 0; j < 4; ++j) {
            f32 value = b.m[i][0] * m[0][j] + b.m[i][1] * m[1][j] + b.m[i][2] * m[2][j];
            out.m[i][j] = i == 3 ? value + m[3][j] : value;
        }
    return out;
}

void Mat4x4::Transp(Mat4x4& out) const {
    const Mat4x4 in = *this;
    for (s32 i = 0; i < 4; ++i)
        for (s32 j = 0; j < 4; ++j) out.m[i][j] = in.m[j][i];
}

void Mat4x4::SetTRS(const Vec3f& translation, const Quat& rotation, const Vec3f& scale) {
    rotation.GetMatrix(*this);
    SetRow(0, Row(0) * scale.x);
    SetRow(1, Row(1) * scale.y);
    SetRow(2, Row(2) * scale.z);
    SetRow(3, translation);
}

void ConcatMat4x4(const Mat4x4& a, const Mat4x4& b, Mat4x4& out) { out = a * b; }

void Inverse2(const Mat4x4& in, Mat4x4& out) {
    const Vec3f x = in.Row(0), y = in.Row(1), z = in.Row(2), translation = in.GetTranslation();
    // The columns of the inverse are the cross products of the rows, divided by the determinant.
    const Vec3f columns[3] = {y ^ z, z ^ x, x ^ y};
    f32 scale = 1.0f / (x * columns[0]);
    out = Mat4x4::Identity();
    for (s32 j = 0; j < 3; ++j) {
        out.m[0][j] = columns[j].x * scale;
        out.m[1][j] = columns[j].y * scale;
        out.m[2][j] = columns[j].z * scale;
    }
    out.SetRow(3, -out.MulWithoutTrans(translation));
}

void BuildLookAtMatrix(const Vec3f& dir, const Vec3f& up, Mat4x4& out) {
    Vec3f side = dir ^ up;
    if (side == VEC3F_NULL)
        side = VEC3F_RIGHT; // looking straight up or down
    else
        side.Normalize();
    out = Mat4x4::Identity();
    out.SetRow(0, side);
    out.SetRow(1, side ^ dir);
    out.SetRow(2, dir);
}

void BuildLookAtRotation(const Vec3f& dir, const Vec3f& up, Quat& out) {
    Vec3f level = dir;
    if (!level.CHNormalize()) {
        out = QUAT_NULL;
        return;
    }
    // Turn around `up` first, then tilt.
    f32 yaw = O_ACos(level.z);
    if (up * (VEC3F_FRONT ^ level) < 0.0f) yaw = -yaw;

    f32 pitch = O_ACos(level * dir);
    Vec3f axis = level ^ up;
    if (axis.GetNorm2() == 0.0f) {
        axis = up;
    } else {
        axis.Normalize();
        if (axis * (level ^ dir) < 0.0f) pitch = -pitch;
    }
    out = Quat(pitch, axis) * Quat(yaw, up);
}
