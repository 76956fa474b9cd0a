/*
 * Marks creatures whose light volume may have changed, and finds the smallest light volume around
 * a sphere. Mark only sets a flag on the creature; the search is a separate call.
 */
#include "LightVolumeAgent_G.h"
#include "CollisionVol_Z.h"
#include "QueryMasks.h"
#include "Visitors_G.h"
#include "World_Z.h"

void LightVolumeAgent_G::Mark(const Agent_ZHdl& agent, bool) {
    if (CreaturesMove_G* creature = CreatureMoveOf(agent)) creature->LightVolumeDirty = true;
}

f32 LightVolumeAgent_G::GetCapacity() const {
    const CollisionVol_Z* volume = GetVolume();
    if (!volume) return 0;
    Box_Z box;
    f32 capacity = 0;
    // A size of 0 ends the loop, so boxes of sizes 8, 3, 0 give 3. Without boxes the result is 0.
    for (s32 i = 0; const f32 next = volume->GetVolumeBox(GetNode().Get(), i, box); ++i) capacity = next;
    return capacity;
}

Agent_ZHdl LightVolumeAgent_G::GetSmallestLightVolume(const World_Z& world, SeadZone_Z& zone, const Sphere_Z& sphere) {
    constexpr s32 MaxHits = 32;
    ColLineResult_Z hits[MaxHits];
    const s32 count = world.GetCollisions(zone, sphere, VEC3F_DOWN, 0, hits, MaxHits, VolumeQuery);

    const LightVolumeAgent_G* smallest = nullptr;
    for (const ColLineResult_Z& hit : std::span(hits, size_t(count))) {
        const auto* volume = AgentOf<LightVolumeAgent_G>(hit.Node);
        // Hits that aren't light volumes give null and are skipped. Of two equal volumes, the
        // first hit stays.
        if (volume && (!smallest || volume->GetCapacity() < smallest->GetCapacity())) smallest = volume;
    }
    return smallest ? Agent_ZHdl(smallest->GetHandle()) : Agent_ZHdl();
}

Agent_ZHdl LightVolumeAgent_G::GetSmallestLightVolume(const World_Z& world, const Sphere_Z& sphere) {
    WorldZone_Z zone(world);
    return GetSmallestLightVolume(world, zone, sphere);
}
