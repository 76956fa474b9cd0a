/// Draws a node's particles as textured quads, one display list for each emitter.
#pragma once

#include "Particles_Z.h"

class ParticlesGCData_Z final : public ParticlesData_Z {
public:
    ~ParticlesGCData_Z() override { SetNbLists(0); }
    void EndLoad() override;
    void Draw(DrawInfo_Z& info) override;

private:
    void CloneEle(const ParticlesEleArray& descriptions, const Sphere_Z& bounds) override;
    void SetNbLists(s32 count);
    void DrawEmitter(DrawInfo_Z& info, const ParticlesEle_Z& emitter, s32 index);

    DynArray_Z<DataManagerBase_Z::Hdl, 1> lists; ///< in GCParticlesManager_Z, one for each emitter
};
