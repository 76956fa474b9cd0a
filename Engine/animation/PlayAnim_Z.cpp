#include "PlayAnim_Z.h"

// To build: layers, blending and the skeleton.
void PlayAnim_Z::Init() { Manipulator_Z::Init(); }
void PlayAnim_Z::Reset() {}
void PlayAnim_Z::ActionOnActivate() {}
void PlayAnim_Z::ActionOnDeactivate() {}
bool PlayAnim_Z::MarkHandles() { return Manipulator_Z::MarkHandles(); }
bool PlayAnim_Z::SetNode(const Handle_Z<Node_Z>& newNode) { return node = newNode, false; }
void PlayAnim_Z::SetAnim(const SeqAnim_Z& played, s32 layer) {}
void PlayAnim_Z::Update(f32 dt) {}
f32 PlayAnim_Z::GetCurTime(s32 layer) const { return 0; }
void PlayAnim_Z::SetCurTime(f32 time) {}
void PlayAnim_Z::AddConicForce(const Vec3f&, const Vec3f&, f32, f32, f32, f32, f32) {}
void PlayAnim_Z::AddSphericForce(const Sphere_Z&, f32, f32) {}
void PlayAnim_Z::SetVColGroundNormal(const Vec3f&) {}
void PlayAnim_Z::ResetDynamic() {}
