#include "AnimFrame_Z.h"

// To build: tracks, clock and poses.
void AnimFrame_Z::Load(DataReader_Z& in) {}
void AnimFrame_Z::EndLoad() {}
bool AnimFrame_Z::MarkHandles() { return ResourceObject_Z::MarkHandles(); }
void AnimFrame_Z::UpdateMessage(f32 dt) {}
void AnimFrame_Z::Update() {}
void AnimFrame_Z::Start(f32 dt) {}
void AnimFrame_Z::DoStart(f32 newDelay, f32 start, f32 previous) {}
void AnimFrame_Z::Stop(f32 dt) {}
void AnimFrame_Z::SetAnimOnTime(f32 at) {}
void AnimFrame_Z::ResetAnim() {}
