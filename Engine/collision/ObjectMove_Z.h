/// Moves a node of a game and places it in its world. Every mover derives from it; some move several nodes, by number.
#pragma once

#include "Manipulator_Z.h"
#include "Node_Z.h"

class ObjectMove_Z : public Manipulator_Z {
public:
    ObjectMove_Z() : Manipulator_Z(GroupMove) {}
    void Update(f32 dt) override {}

    virtual void SetNodeObject(const Node_ZHdl& moved, s32 index = 0) { node = moved; }
    virtual const Node_ZHdl& GetNode(s32 index = 0) const { return node; }
    // In the world; the origin while there is no node.
    virtual Vec3f GetPos(s32 index = 0) const;
    virtual Quat GetRot(s32 index = 0) const;
    virtual void SetPosAndRot(const Vec3f& position, const Quat& rotation, s32 index = 0);
    /// Puts the node there at once, wherever it was.
    virtual void ResetPosAndRot(const Vec3f& position, const Quat& rotation);
    // To build: speed and collision, ways that it goes by itself, the ground it stands on, volumes and shadows.

private:
    Node_ZHdl node;
};
using ObjectMove_ZHdl = Handle_Z<ObjectMove_Z>;
