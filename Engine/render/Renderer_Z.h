/// Draws every viewport once per frame. This one draws nothing; the console's own derives from it.
#pragma once

#include "Flags_Z.h"
#include "Math_Z.h"
#include "Memory_Z.h"
#include "Viewport_Z.h"

class Renderer_Z : public HeapObject_Z {
public:
    static constexpr s32 NbViewports = 7; ///< 0 to 3 the players', 6 the full screen
    static constexpr s32 FullScreen = 6;

    virtual ~Renderer_Z() = default;
    virtual bool Init(s32 width, s32 height) { return true; }
    virtual void Shut() {}
    virtual void BeginRender() {}
    virtual void Draw(f32 dt) {}
    virtual void EndRender(f32 dt) {}
    virtual void WaitForRetrace(f32 dt) {}
    virtual void InitViewport(u32 count) { nbViewports = s32(count); }
    Viewport_Z& GetViewport(s32 index) { return viewports[index]; }
    s32 GetNbViewport() const { return nbViewports; }

    virtual void SetBlankMaterial() {}
    virtual void DrawQuad(const Vec2f& min, const Vec2f& max, const Color& color, f32 depth) {}
    virtual void DrawString(const Vec2f& position, const char* text, const Color& color, f32 depth, f32 scale) {}

    // The console's picture can't be adjusted and takes no screenshots.
    virtual void SetGammaRamp(f32 low, f32 high, f32 gamma) {}
    virtual void SetBrightness(f32 brightness) {}
    virtual void SetContrast(f32 contrast) {}
    virtual void SetGamma(f32 gamma) {}
    virtual void MakeScreenShot(const char* name) {}

    /// Before the first deletion of a collection.
    virtual void CleanAllDatas() {}
    virtual void MarkHandles() {}
    virtual void Minimize() {}

    void EnableEffectFlag(u32 bits) { effectFlags |= bits; }
    void DisableEffectFlag(u32 bits) { effectFlags &= ~bits; }
    u32 IsEffectFlag(u32 bits) const { return effectFlags & bits; }
    u32 lightingType = 0;
    static inline constinit f32 ScreenRatio = 4.0f / 3.0f;
    // To build: viewports, materials, lights, fog, effects and text.

protected:
    Viewport_Z viewports[NbViewports];
    s32 nbViewports = 0;
    u32 effectFlags = EffectFlag::Bloom | EffectFlag::VSync | EffectFlag::ImagesOff;
};
