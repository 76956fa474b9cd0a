/// Adds ropes to the current level.
#pragma once

#include "GameLevel.h"
#include "Hero.h"
#include "NodeWriter.h"
#include "Ropes_G.h"
#include "Scenery.h"
#include "SplineWriter.h"
#include "Spline_Z.h"
#include "TextWriter.h"
#include "UserDefine_Z.h"

/// Adds a rope. The points of the curve are relative to `place`. Answers the parent of the rope's node.
inline Node_Z& AddRope(const std::string& name, const Vec3f& place, const SplineWriter& curve,
                       const std::string& text) {
    NodeWriter record;
    record.object = name + "_CURVE";
    record.text = name + "_TEXT";
    record.translation = place;
    LoadObject<Spline_Z>("Spline_Z", curve.Header(record.object), curve);
    LoadResource("UserDefine_Z", record.text, TextWriter{text});
    Node_Z& rope = LoadResource<Node_Z>("Node_Z", name, record);

    Node_Z& holder = NewNode(name, "HOLDER");
    FindNode("SUB_ROOT")->AddSon(Node_ZHdl(holder.GetHandle()), false);
    holder.AddSon(Node_ZHdl(rope.GetHandle()), false);
    holder.InitNode();
    Ropes().ParseHierarchy(holder, false);
    return holder;
}
