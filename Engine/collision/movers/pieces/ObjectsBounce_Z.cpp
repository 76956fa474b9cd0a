/*
 * Stops or reflects an object at each contact of the sweep that ObjectsMove_Z runs.
 */
#include "ObjectsBounce_Z.h"
#include "ObjectMoveSphereColl_Z.h"

using Sweep = ObjectMoveSphereColl_Z;

void ObjectsBounce_Z::Init() {
    ObjectsMove_Z::Init();
    DisableFlag(MoverFlag::HitsThings);
}

bool ObjectsBounce_Z::UpdateCollision(const ColLineResult_Z& hit, Sweep& sweep, s32 index) {
    objects[index].flags |= Sweep::GetContactFlags(hit);
    sweep.StopAt(hit);
    UpdateCollisionMsg(hit, index);

    ObjectMove& object = objects[index];
    const bool isFloor = Sweep::IsFloor(hit), isSlow = object.speed.GetNorm() < object.stopSpeed;
    const f32 factor = isFloor ? object.floorFactor : object.wallFactor;
    if (factor == 0 || (isFloor && isSlow)) {
        if (Sweep::CanHold(hit)) ChangeLink(object.node, hit.Node, false);
        // Without HitsWorld, the inherited step no longer looks for scenery.
        object.flags = (object.flags & ~MoverFlag::HitsWorld) | MoverFlag::AtRest;
        object.speed = object.acceleration = VEC3F_NULL;
        return true;
    }
    sweep.Reflect(object.speed, hit);
    // With a stopSpeed of 2 and a wallFactor of 0.5, a wall halves the reflected speed of an
    // object that came at 1, but not at 3.
    if (isFloor || isSlow) object.speed *= factor; // a fast object keeps its speed at a wall
    LimitSpeed(object.speed);
    return false;
}
