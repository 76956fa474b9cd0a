/// Draws the level of detail that was chosen. A separate object casts the shadow (Lod_Z::GetShadowObject).
#pragma once

#include "Lod_Z.h"

class LodGC_Z final : public Lod_Z {
public:
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;
};

class LodGCData_Z final : public LodData_Z {
public:
    void Draw(DrawInfo_Z& info) override;
};
