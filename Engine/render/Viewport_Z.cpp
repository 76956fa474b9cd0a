#include "Viewport_Z.h"
#include "DrawInfo_Z.h"
#include "Renderer_Z.h"

void Viewport_Z::SetPosAndSize(s32 newX, s32 newY, s32 newWidth, s32 newHeight) {
    x = newX, y = newY, width = newWidth, height = newHeight;
    HCenter = f32(x) + 0.5f * f32(width);
    VCenter = f32(y) + 0.5f * f32(height);
}

void Viewport_Z::GetPosAndSize(s32& outX, s32& outY, s32& outWidth, s32& outHeight) const {
    outX = x, outY = y, outWidth = width, outHeight = height;
}

void Viewport_Z::SetCamera(const Node_ZHdl& node) { camera = node; }

void Viewport_Z::UpdateFrustrum() {}

void Viewport_Z::FitOnObject(const Name_Z& name) {}
// To build: camera, projection, frustum and the world's draw.

void Viewport_Z::Draw(DrawInfo_Z& info) {
    info.viewport = this;
    info.x = f32(x), info.y = f32(y), info.width = f32(width), info.height = f32(height);
    renderer->DrawTransparent(info);
    DrawManipulators(info);
}

/// A manipulator may unregister itself or others while it draws.
void Viewport_Z::DrawManipulators(DrawInfo_Z& info) {
    const s32 count = manipulators.GetSize();
    for (s32 i = 0; i < count && manipulators.GetSize() >= count; ++i) {
        ManipulatorDraw_Z* manipulator = manipulators[i].Get();
        if (!manipulator) continue;
        manipulator->Draw(info);
        renderer->DrawTransparent(info);
    }
}

void Viewport_Z::RegisterManip(const ManipulatorDraw_ZHdl& manipulator) {
    ManipulatorDraw_Z* entered = manipulator.Get();
    if (!entered) return;
    for (s32 i = manipulators.GetSize() - 1; i >= 0; --i) {
        if (manipulators[i] == manipulator) return;
        if (!manipulators[i].IsValid()) manipulators.Remove(i);
    }
    s32 place = 0;
    while (place < manipulators.GetSize() && manipulators[place].Get()->GetGroup() < entered->GetGroup()) ++place;
    if (manipulators.IsFull()) {
        if (place == MaxManipulators) manipulators[place - 1] = manipulator;
        return;
    }
    manipulators.Insert(place, manipulator);
}

void Viewport_Z::UnregisterManip(const ManipulatorDraw_ZHdl& manipulator) {
    for (s32 i = 0; i < manipulators.GetSize(); ++i) {
        if (manipulators[i] == manipulator) {
            manipulators.Remove(i);
            return;
        }
    }
}
