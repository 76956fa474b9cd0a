/// Writes a move of a skeleton. The messages of the move can name resources, which its link block must list, too:
///
///     const ByteWriter nod = AnimationWriter{.bones = {{.name = "HEAD", .rotation = {{0, up}, {1, down}}}}};
///     archive.Add("Animation_Z", "NIB>NOD", LinkBlock("NOD", nod.GetLinks()), nod);
#pragma once

#include "TrackWriter.h"

struct AnimationWriter {
    struct Bone {
        std::string name;
        /// The values that come from the skeleton's rest pose when they have no keys: translation (1), rotation (2),
        /// scale (4).
        u16 defaults = 7;
        CurveKeys<Vec3f> translation{};
        Keys<Quat> rotation{};
        CurveKeys<Vec3f> angles{}; ///< used when there is no rotation
        CurveKeys<Vec3f> scale{};
        Keys<MessageWriter> messages{};
    };
    struct Material {
        std::string name;
        CurveKeys<f32> u{}, v{}, rotation{};
        CurveKeys<Vec3f> diffuse{}, emissive{};
    };
    struct Channel {
        std::string name;
        CurveKeys<f32> keys{};
    };

    f32 duration = 1;
    f32 blendFactor = 1;
    u16 flags = 0; ///< AnimationFlag
    std::vector<Bone> bones{};
    std::vector<Material> materials{};
    std::vector<Channel> parts{}; ///< a key with 0 hides the part until the next key
    std::vector<Channel> morphs{};

    operator ByteWriter() const;
};
