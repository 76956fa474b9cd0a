/// Draws lens flares: a chain of quads, linked to a query that asks how much of the source can be seen.
#pragma once

#include "DisplayList_Z.h"
#include "Flare_Z.h"

class FlareDataGC_Z final : public ObjectDatas_Z {
public:
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;
    void UpdatePointers(Object_Z* object) override;

private:
    friend class FlareGC_Z;
    DynArray_Z<DisplayList_Z> lists; ///< one for each element, recorded again for every draw
    DisplayList_Z mask;              ///< for ObjectFlag::MaskedFlare: clears the frame's alpha before the flare's mask
                                     ///< is drawn there
};

class FlareGC_Z final : public Flare_Z {
public:
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;
};
