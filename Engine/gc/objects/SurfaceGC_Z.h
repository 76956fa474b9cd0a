/// Draws patch surfaces. A patch that comes into view is cut into cells once, and stays in the surface cache as long as
/// it is drawn.
#pragma once

#include "Surface_Z.h"

class SurfaceCacheGCEntry_Z;

class SurfaceGC_Z final : public Surface_Z {
public:
    ~SurfaceGC_Z() override { FreeCacheEntries(); }

    void Load(DataReader_Z& in) override;
    void Clean() override;
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;

private:
    bool IsOccluded(const DrawInfo_Z& info, const Patch& patch) const;
    /// The vertices of a patch as they are now; null when the cache has no room.
    SurfaceCacheGCEntry_Z* Fetch(s32 patch, const Material_Z& material);
    void FillCache(SurfaceCacheGCEntry_Z& entry, const Patch& patch) const;
    static void UpdateCacheWater(SurfaceCacheGCEntry_Z& entry, const Material_Z& material);
    void FreeCacheEntries();

    DynArray_Z<u16> cacheIds; ///< one for each patch
};
