/// Writes the animation of a node. It plays only when the level or sub-level lists it.
///
///     AnimFrameWriter lift{.node = "ATTIC>LIFT", .duration = 2, .translation = {{0, down}, {2, up}}};
///     attic.Add("AnimFrame_Z", "ATTIC>LIFT_ANIMATION", LinkBlock("LIFT"), lift);
#pragma once

#include "TrackWriter.h"

struct AnimFrameWriter {
    struct Follow {
        std::string spline; ///< the node of the spline that it follows
        Vec3f locks = VEC3F_NULL;
        f32 lookAhead = 0; ///< how many seconds ahead it looks along the spline; 0: it doesn't turn
    };
    struct Order {
        std::string animation;
        u32 action; ///< KeyStartStop_Z::Action
    };

    std::string node{};
    f32 duration = 1;
    u16 flags = 0; ///< AnimFrameFlag
    CurveKeys<Vec3f> translation{};
    Keys<Quat> rotation{};
    CurveKeys<Vec3f> scale{};
    CurveKeys<f32> progress{};
    Keys<Vec3f> color{}, ambient{};
    Keys<MessageWriter> notes{};
    std::vector<Follow> follow{};
    Keys<Order> orders{};

    operator ByteWriter() const {
        ByteWriter out;
        out.Link(node).F32(duration).Append(CurveTrack(translation)).Append(RotationTrack(rotation));
        out.Append(PackedCurveTrack(scale)).Append(PackedCurveTrack(progress));
        out.Append(LinearTrack(color)).Append(LinearTrack(ambient)).Append(MessageTrack(notes));
        out.U32(u32(follow.size()));
        for (const Follow& key : follow) out.Link(key.spline).V3(key.locks).F32(key.lookAhead).U32(key.lookAhead > 0);
        out.U32(u32(orders.size()));
        for (const auto& [time, order] : orders) out.U32(1).F32(time).Link(order.animation).U32(order.action);
        return out.Zeros(12).U16(flags);
    }
};
