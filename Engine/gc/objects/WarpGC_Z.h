/// Draws the sky around a world: the pictures on its box, then the objects in front of them (Warp_Z). The world is
/// drawn over both.
#pragma once

#include "DisplayList_Z.h"
#include "Warp_Z.h"

class WarpGC_Z final : public Warp_Z {
public:
    void EndLoad() override;
    /// Removes the translation from the camera matrix in `info`. The caller has to restore it.
    void Draw(DrawInfo_Z& info) override;

private:
    void BuildDisplayList();
    void DrawFaces(const DrawInfo_Z& info);

    DisplayList_Z lists[NbFaces];
};
