/// Something that is drawn over a viewport while it is active, and is known to the viewport just so long.
#pragma once

#include "Manipulator_Z.h"

class Overlay_Z : public ManipulatorDraw_Z {
public:
    ~Overlay_Z() override;

    /// Nothing changes for one that is active.
    virtual void ActivateDatas(s32 viewport);
    virtual void DeactivateDatas();
    s32 GetViewportIndex() const { return viewportIndex; }

protected:
    /// Its viewport is another one now.
    virtual void RecalcPositions() {}
};
