/// Something that is drawn over a viewport while it is active. It is only on the viewport's list during that time.
#pragma once

#include "Manipulator_Z.h"

class Overlay_Z : public ManipulatorDraw_Z {
public:
    ~Overlay_Z() override;

    /// Shows the overlay on a viewport. An active overlay stays where it is, unless a subclass moves it.
    virtual void ActivateDatas(s32 viewport);
    virtual void DeactivateDatas();
    s32 GetViewportIndex() const { return viewportIndex; }

protected:
    /// Places what the overlay draws. Called whenever the overlay gets a viewport.
    virtual void RecalcPositions() {}
};
