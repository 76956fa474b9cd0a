/// The picture that stands while a level is loaded.
#pragma once

#include "Manipulator_Z.h"

class LoadingDraw_C : public ManipulatorDraw_Z {
public:
    void StartDrawLoadingBitmap() {}
    void EndDrawLoadingBitmap() {}
    // To build: picture, icon and caption.
};
