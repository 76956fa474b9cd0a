/// The picture that stands while a level is loaded.
#pragma once

#include "Manipulator_Z.h"

inline constinit bool DrawLoadingText = false;

class LoadingDraw_C : public ManipulatorDraw_Z {
public:
    void StartDrawLoadingBitmap() {}
    void EndDrawLoadingBitmap() {}
    void StopAnimLoading(bool stop) {}
    // To build: picture, icon and caption.
};
