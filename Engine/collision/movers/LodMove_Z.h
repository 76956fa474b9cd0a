/// Moves a character: the player's, and every creature. The camera that follows it asks it what to look at.
#pragma once

#include "ObjectThrow_Z.h"

class Agent_Z;
class World_Z;
struct ColLineResult_Z;
using Agent_ZHdl = Handle_Z<Agent_Z>;
using World_ZHdl = Handle_Z<World_Z>;

class LodMove_Z : public ObjectThrow_Z {
public:
    LodMove_Z() { EnableFlag(MoverFlag::Character); }

    /// Puts the character on the ground below: the search begins `up` above the position and goes `length` down.
    /// Without ground it stands at the position itself. Answers the flags of the ground, 0 for none.
    u64 SetAtGroundAndRot(const World_ZHdl& world, const Vec3f& position, const Quat& rotation, f32 up, f32 length);
    /// What a character could stand on, below a point and no farther down than `depth`.
    static bool FindGround(const World_Z& world, const Vec3f& from, f32 depth, ColLineResult_Z& ground);

    // ---- For the camera that follows it
    /// The camera zone that films it wherever it is; -1: the one that it is in.
    virtual s32 GetCameraId() const { return -1; }
    virtual void SetCameraAgent(const Agent_ZHdl& agent) {}
    /// Where the camera now looks, and where it stands.
    virtual void SetCameraDirFromZone(const Vec3f& direction) {}
    virtual void SetCameraPos(const Vec3f& position) {}
    /// Where the zones are whose triggers it switches off.
    virtual const Node_ZHdl& GetCameraNodeDisable() const { return cameraNode; }
    virtual void SetCameraNodeDisable(const Node_ZHdl& newNode) { cameraNode = newNode; }

    Vec3f cameraLook = VEC3F_NULL;     ///< beside it, where the camera looks; turns with it
    Vec3f cameraPosition = VEC3F_NULL; ///< added to the camera's place
    Vec3f seat = VEC3F_NULL;           ///< of the vehicle that it rides
    Vec3f climb = VEC3F_NULL;          ///< what it has just climbed; the camera lets it fade
    // Cleared to have a trigger of the zones switched off.
    bool oppositeTriggerKept = true;
    bool pointTriggerKept = true;
    // To build: walking, falling, clinging, carrying and riding; light and shadow of the ground.

private:
    Node_ZHdl cameraNode;
};
using LodMove_ZHdl = Handle_Z<LodMove_Z>;
