// The way that a mover goes by itself.
#include "ABC_Message_Engine.h"
#include "Agent_Z.h"
#include "ObjectMove_Z.h"

f32 ObjectMove_Z::ComputeGotoPos(const Vec3f& previous, Vec3f& wanted, Vec3f& facing, f32 dt) {
    wanted = previous, facing = VEC3F_FRONT;
    return 0; // To build: the curve and the track.
}

void ObjectMove_Z::Abort() {
    Agent_Z* driver = agent.Get();
    if (HasFlag(MoverFlag::Goes)) {
        Send(msg_goto_aborted, driver);
        if (const Node_Z* target = way.target.Get(); target && driver)
            driver->Send(msg_goto_aborted, target->GetAgent().Get());
    }
    if (HasFlag(MoverFlag::Thrown)) Send(msg_throw_ended, driver);
    DisableFlag(MoverFlag::Goes | MoverFlag::Thrown);
    speed = acceleration = VEC3F_NULL;
    way.track = way.target = {};
}
