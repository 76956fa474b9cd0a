/*
 * Keeps a buffer of quads for each emitter, which grows on demand. Reserve must have found room
 * before GetQuads or SetNbQuads is used, and SetNbQuads then writes the head of the draw command
 * for the quads that were filled in.
 */
#include "GCParticlesManager_Z.h"
#include "Numbers_Z.h"
#include "packed_floats.h"

s32 ParticleQuads_Z::Reserve(s32 quads) {
    constexpr s32 MaxQuads = 0xFFFF / 4; // a primitive counts its vertices in 16 bits
    quads = Min(quads, MaxQuads);
    if (quads > capacity) {
        // Freeing first avoids holding two buffers at once, but the old quads are lost, even if
        // the new block can't be had.
        Z_Free(data);
        data = static_cast<u8*>(Z_Alloc(CommandHeadSize + QuadSize * u32(quads), "ParticlesGDL_Z Data"));
        capacity = data ? quads : 0;
    }
    return capacity;
}

void ParticleQuads_Z::SetNbQuads(s32 count) {
    data[0] = u8(GXPrimitive::Quads) | VertexFormat::ColorUV;
    storeU16(data + 1, u16(4 * count));
    used = CommandHeadSize + QuadSize * u32(count);
}

ParticleQuads_Z* GCParticlesManager_Z::GetList(Hdl handle) {
    bool reallocated;
    Entry* entry = UpdateObjectEntry(handle, &reallocated);
    if (!entry) return nullptr;
    if (reallocated) Take(*entry);
    std::unique_ptr<ParticleQuads_Z>& list = items[entry->used.first].list;
    if (!list) list.reset(new ParticleQuads_Z);
    return list.get();
}

void GCParticlesManager_Z::Minimize() {
    for (ParticlesGDL_Z& item : items) item.list.reset();
    DataManager_Z::Minimize();
}
