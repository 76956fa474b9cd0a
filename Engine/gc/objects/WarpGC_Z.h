/// Draws what surrounds a world: the faces of its box at once, then its scene. The world is drawn over both.
#pragma once

#include "DisplayList_Z.h"
#include "Warp_Z.h"

class WarpGC_Z final : public Warp_Z {
public:
    void EndLoad() override;
    /// Leaves the draw's camera matrix without its translation.
    void Draw(DrawInfo_Z& info) override;

private:
    void BuildDisplayList();
    void DrawFaces(const DrawInfo_Z& info);

    DisplayList_Z lists[NbFaces];
};
