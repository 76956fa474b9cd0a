/// Trigonometry from two small tables, the same on every machine. Call MathInitTables first. Angles are in radians.
#pragma once

#include "Math_Z.h"

void MathInitTables();

f32 O_Cos(f32 angle);
f32 O_Sin(f32 angle);
/// x: sine, y: cosine.
void O_SinCos(Vec2f& out, f32 angle);
f32 O_Tan(f32 angle);
/// In [0, pi]; the argument is clamped to [-1, 1].
f32 O_ACos(f32 c);
/// In [-pi/2, pi/2].
f32 O_ASin(f32 s);
f32 O_ATan(f32 t);
/// The angle of the vector (x, y), in [-pi, pi]; y comes first.
f32 O_Atan2(f32 y, f32 x);
