// How a mover follows a curve or a spline by itself.
#include "ABC_Message_Engine.h"
#include "Agent_Z.h"
#include "ObjectMove_Z.h"
#include "Spline_Z.h"
#include "Trigo_Z.h"

// Interpolates along the arc between the two rotations: `t` 0 gives `from` and 1 gives `to`.
// Halfway through an angle of 60 degrees both weights are 0.5 / 0.866, about 0.577. A sine of 0
// would divide by zero, so `from` is answered.
Quat ObjectMove_Z::Goto::GetRotation(f32 t) const {
    const f32 sine = angle != 0 ? O_Sin(angle) : 0;
    if (sine == 0) return from;
    const f32 p = O_Sin((1 - t) * angle) / sine, q = O_Sin(t * angle) / sine;
    return {from.x * p + to.x * q, from.y * p + to.y * q, from.z * p + to.z * q, from.w * p + to.w * q};
}

f32 ObjectMove_Z::ComputeGotoPos(MoveStep_Z& step, f32 dt) {
    Vec3f &wanted = step.wanted, &facing = step.facing;
    // `t`, the part of the way that is done, begins at `First` and ends at `Last`. The mover reports its arrival one
    // step after it has reached the end.
    constexpr f32 First = 0.001f, Last = 0.999999f;
    const bool arrived = way.time < 0;
    // A duration of 0 counts as the end at once, so the division below is never by zero.
    const bool atEnd = arrived || way.time >= way.duration;
    const f32 elapsed = atEnd ? way.duration : way.time;
    const f32 t = atEnd ? Last : Max(way.time / way.duration, First);
    // A negative time marks the arrival. With a duration of 1 and steps of 0.4, the time runs 0,
    // 0.4, 0.8, 1.2. The step at 1.2 places the mover at the end and sets -1, and the next one
    // calls Abort.
    way.time = atEnd ? -1 : way.time + dt;

    f32 length;
    if (const Spline_Z* track = Spline_Z::Of(way.track.Get())) {
        length = track->GetValueOnTrack(way.track, t, wanted);
        // The offset fades out over the first unit of time: at 0.25 three quarters of it are left,
        // and from 1 on the mover is on the track itself.
        if (HasFlag(MoverFlag::GoesOntoTrack))
            wanted -= way.offset * (1 - Min(elapsed, 1.0f));
        else if (HasFlag(MoverFlag::GoesBesideTrack))
            wanted -= way.offset;
        // The flag keeps the message from being sent again in later steps.
        if (!HasFlag(MoverFlag::PassedCorner) && track->GetSplineId(t) != 0) {
            EnableFlag(MoverFlag::PassedCorner);
            Send(msg_goto_corner, agent.Get());
        }
    } else {
        // The cubic a·t³ + b·t² + c·t + d, so `d` is where the curve begins.
        wanted = ((way.a * t + way.b) * t + way.c) * t + way.d;
        length = Spline_Z::CalcSplineLen(way.a, way.b, way.c, way.d, t);
    }

    if (HasFlag(MoverFlag::GoesFacingWay)) {
        facing = wanted - step.previous;
        facing.Normalize();
    } else {
        facing = way.GetRotation(t) * VEC3F_FRONT;
    }

    if (arrived)
        Abort();
    else
        Send(msg_goto_step, agent.Get(), length);
    return length;
}

void ObjectMove_Z::Abort() {
    Agent_Z* driver = agent.Get();
    // The messages are sent before the flags, the track and the target are cleared, because the
    // target is needed to find whom to tell.
    if (HasFlag(MoverFlag::Goes)) {
        Send(msg_goto_ended, driver);
        if (const Node_Z* target = way.target.Get(); target && driver)
            driver->Send(msg_goto_ended, target->GetAgent().Get());
    }
    if (HasFlag(MoverFlag::Thrown)) Send(msg_throw_ended, driver);
    DisableFlag(MoverFlag::Goes | MoverFlag::Thrown);
    speed = acceleration = VEC3F_NULL;
    way.track = way.target = {};
}
