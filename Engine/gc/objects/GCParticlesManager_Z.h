/// The display lists that particles are drawn with. When an emitter is no longer drawn, another emitter can get its
/// list.
#pragma once

#include "DataManager_Z.h"
#include "DisplayList_Z.h"
#include "StreamList_Z.h"
#include <memory>

/// Quads in camera space, written again for each viewport.
class ParticleQuads_Z final : public BaseDisplayList_Z, public HeapObject_Z {
public:
    ~ParticleQuads_Z() override { Z_Free(data); }

    /// Makes room for that many quads, if it can; answers how many fit.
    s32 Reserve(s32 quads);
    /// Where the first quad goes.
    u8* GetQuads() { return data + CommandHeadSize; }
    void SetNbQuads(s32 count);

    u32 GetCurSize() const override { return used; }
    const u8* GetData() const override { return data; }

private:
    static constexpr u32 QuadSize = 4 * DirectStreamList_Z::VertexSize;

    u8* data = nullptr;
    s32 capacity = 0;
    u32 used = 0;
};

/// An item of the pool: the display list of one emitter. The list is a block of its own, as deferred draws point to it
/// and the pool may move when it grows.
struct ParticlesGDL_Z {
    using Relocatable_Z = void;
    std::unique_ptr<ParticleQuads_Z> list; ///< null until it is needed
};

class GCParticlesManager_Z : public DataManager_Z<ParticlesGDL_Z> {
public:
    GCParticlesManager_Z() : DataManager_Z("GCParticlesManager_Z") {}
    /// The display list of an emitter; null when there is no room. `handle`: the emitter's entry in this pool. It must
    /// have been registered for a single item, with RegisterObject(1).
    ParticleQuads_Z* GetList(Hdl handle);
    /// Also frees all display lists.
    void Minimize() override;
};
