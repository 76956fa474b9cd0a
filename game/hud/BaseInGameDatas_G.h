/// The base of everything that the game draws over the picture.
#pragma once

#include "InGameDatas_Z.h"
#include "Sound_G.h"

class Agent_Z;
class Sound_Z;

enum class FADE : u32 { None, FromBlack, ToBlack, Black, FromWhite = 5, ToWhite, White };

struct FadeOptions {
    Handle_Z<Agent_Z> agent{}; ///< gets the message when the fade is over
    s32 message = 0;
    u32 value = 0;
    bool restart = false, white = false, betweenStrips = false;
};

class BaseInGameDatas_G : public InGameDatas_Z {
public:
    static constexpr s32 FullScreen = 6; ///< the viewport over all others
    static constexpr f32 HoldForEver = 1e12f;
    virtual void InitAfterSharedLoad() {}
    void StartFadeFromBlack(f32 seconds, const FadeOptions& options = {}) {}
    void StartFadeToBlack(f32 seconds, const FadeOptions& options = {}) {}
    FADE GetFadeState() const { return FADE::None; }
    /// Seconds for which the fade still waits.
    f32 GetFadeHold() const { return 0; }
    void SetFadeHold(f32 seconds) {}
    void SetBlockFader(bool blocked) {}
    void StopSepiaFilter(f32 level, f32 target) {}
    Handle_Z<Sound_Z> GetSound(HudSound sound) const { return {}; }
    // To build: fades, strips, pages, boxes and texts.
};
