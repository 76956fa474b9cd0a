/// Writes a trigger volume: boxes that tell an agent who is inside.
///
///     attic.Add("CollisionVol_Z", "ATTIC>HATCH", header, VolumeWriter{.agent = "Trapdoor_G"});
#pragma once

#include "ByteWriter.h"

struct VolumeWriter {
    static constexpr size_t NbParams = 12;

    /// Each matrix places a cube of size 1.
    std::vector<Mat4x4> boxes = {Mat4x4::Identity()};
    s32 inMessage = 0, outMessage = 0; ///< 0 for the default messages
    std::vector<std::string> nodes{};  ///< the nodes that it links to, by slot: up to twelve, as with `numbers`
    std::vector<f32> numbers{};
    std::vector<std::string> nodeAnims{}, materialAnims{};
    std::string agent{}; ///< its class
    f32 startDelay = 0;

    static Mat4x4 Box(const Vec3f& centre, const Vec3f& size) {
        Mat4x4 box;
        box.SetTRS(centre, QUAT_NULL, size);
        return box;
    }

    operator ByteWriter() const {
        ByteWriter out;
        out.U32(u32(boxes.size()));
        for (const Mat4x4& box : boxes) out.M44(box).Zeros(64);
        out.S32(inMessage).S32(outMessage);
        for (size_t i = 0; i < NbParams; ++i) out.Link(i < nodes.size() ? nodes[i] : "");
        for (size_t i = 0; i < NbParams; ++i) out.F32(i < numbers.size() ? numbers[i] : 0);
        return out.Links(nodeAnims).Links(materialAnims).Name(agent).F32(startDelay);
    }
};
