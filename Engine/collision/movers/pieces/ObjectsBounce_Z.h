/// Moves many small objects that bounce off the scenery and stay where they come to rest. How much speed a bounce
/// leaves is set for each object (ObjectMove).
#pragma once

#include "ObjectsMove_Z.h"

class ObjectsBounce_Z : public ObjectsMove_Z {
public:
    void Init() override;

    using ObjectsMove_Z::UpdateCollision;

protected:
    /// True when the object has come to rest.
    bool UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, s32 index) override;
};
