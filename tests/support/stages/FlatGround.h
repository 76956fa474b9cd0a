/// Flat ground or water at the height of its node. Its collision test is only right for lines that go straight down.
#pragma once

#include "Node_Z.h"
#include "Object_Z.h"

struct FlatGround : Object_Z {
    explicit FlatGround(u32 kind, f32 radius = 4) : kind(kind) {
        sphere = {VEC3F_NULL, radius};
        flags = ObjectFlag::NoDrawGrid;
        geometryType = ROTSHAPE_Z;
    }
    bool GetCollisionLines(Node_Z* node, ObjectDatas_Z*, const Segment_Z& line, ColLineResult_Z& hit,
                           ColMasks masks) override {
        const f32 distance = line.Origin.y - node->GetWorldTranslation().y;
        if (!masks.Selects(kind) || distance < 0 || distance > line.Length || !hit.IsNearer(distance)) return false;
        hit.Point = Vec4f(line.At(distance));
        hit.Dist = distance, hit.Flags = kind, hit.Node = node, hit.Hit = true;
        return true;
    }
    u32 kind; ///< PrimitiveFlag
};
