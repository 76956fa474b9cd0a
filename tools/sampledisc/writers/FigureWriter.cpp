/*
 * Lays out skeletons, skins and objects with levels of detail as records. A skeleton's bones give
 * only their parents; the world matrices and the links between sons of one parent are worked out
 * here. Skins and objects share WriteTable for their numbered resources, which come out in
 * ascending order because the table is a map.
 */
#include "FigureWriter.h"

static void WriteTable(ByteWriter& out, const NameTableWriter& table) {
    out.U32(u32(table.size()));
    for (const auto& [number, resource] : table) out.S32(number).Link(resource);
}

Mat4x4 SkeletonWriter::WorldMatrix(s32 index) const {
    const Bone& bone = bones[size_t(index)];
    Mat4x4 local;
    local.SetTRS(bone.translation, bone.rotation, bone.scale);
    // A parent counts only if its index is lower, which also makes the recursion end. Any other
    // bone is placed as a root.
    return bone.parent >= 0 && bone.parent < index ? WorldMatrix(bone.parent) * local : local;
}

SkeletonWriter::operator ByteWriter() const {
    ByteWriter out(object);
    out.V3(sphere.Centre).F32(sphere.Radius);

    const s32 count = s32(bones.size());
    // Finds the nearest bone with that parent, going from `from` in steps of `step`, or -1. With
    // the parents -1, 0, 0, bone 0 gets 1 as its first son, bone 1 gets 2 as its next sibling, and
    // bone 2 gets 1 as its previous one.
    const auto findSon = [&](s32 parent, s32 from, s32 step) {
        for (s32 i = from; i >= 0 && i < count; i += step)
            if (bones[size_t(i)].parent == parent) return i;
        return -1;
    };
    out.S32(count);
    for (s32 i = 0; i < count; ++i) {
        const Bone& bone = bones[size_t(i)];
        out.Link(bone.text).Q(bone.rotation).V3(bone.scale).U32(0).V3(bone.translation).Zeros(116).M44(WorldMatrix(i));
        out.S32(findSon(i, 0, 1)).S32(bone.parent).S32(findSon(bone.parent, i + 1, 1));
        out.S32(findSon(bone.parent, i - 1, -1)).Name(bone.name);
    }

    const auto writeNames = [&](const std::vector<std::string>& names) {
        out.U32(u32(names.size()));
        for (const std::string& name : names) out.Name(name);
    };
    out.Links(materials).U32(u32(datas.size()));
    for (const Data& data : datas) out.Link(data.resource);
    // The same count again: the bone names form a second list, parallel to the links above.
    out.U32(u32(datas.size()));
    for (const Data& data : datas) writeNames(data.bones);
    writeNames(morphs);

    const auto writeShapes = [&](const auto& shapes) {
        out.U32(u32(shapes.size()));
        for (const auto& [shape, bone] : shapes) out.Append(shape).Name(bone);
    };
    writeShapes(spheres);
    writeShapes(namedSpheres);
    writeShapes(boxes);
    return out;
}

SkinWriter::operator ByteWriter() const {
    ByteWriter out;
    out.Links(meshes).U32(0).U32(u32(bones.size()));
    for (const Bone& bone : bones) {
        out.Name(bone.name).U32(u32(bone.blends.size()));
        for (const Blend& blend : bone.blends) {
            out.S16(blend.mesh);
            for (const std::vector<Weight>* weights : {&blend.vertices, &blend.normals}) {
                out.U32(u32(weights->size()));
                for (const auto& [index, weight] : *weights) out.U32(index).F32(weight);
            }
        }
    }
    // One byte tells whether tables follow. If either has entries, both are written, the empty one
    // as a count of 0.
    if (animations.empty() && sounds.empty()) return out.U8(0);
    WriteTable(out.U8(1), animations);
    WriteTable(out, sounds);
    return out;
}

LodWriter::operator ByteWriter() const {
    ByteWriter out;
    out.U32(shadowSphere ? 1 : 0);
    if (shadowSphere) out.S32(shadowBone).Append(*shadowSphere);
    out.List(spheres).List(boxes).List(cylinders);
    out.F32(fadeIn).F32(cut).F32(factor).Links(levels).Link(shadowObject);
    // Unlike in a skin, no byte here tells whether the table is present. A table that is set but
    // empty still writes its count.
    if (animations) WriteTable(out, *animations);
    WriteTable(out, sounds);
    return out.Link(text);
}
