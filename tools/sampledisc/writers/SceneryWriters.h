/// Writes things that are visible, but not solid: shapes that turn to the camera, flares and the sky. Also emitters and
/// trees, which the game stores but doesn't use.
#pragma once

#include "ObjectDataWriter.h"
#include <array>

struct RotShapeWriter {
    struct Shape {
        Vec3f place;
        f32 halfWidth, top, bottom; ///< `top` and `bottom` are heights relative to its place
        u32 material = 0;
    };
    std::vector<Shape> shapes{};
    std::vector<std::string> animations{};
    bool upright = true;
    f32 fadeIn = 0;

    operator ByteWriter() const {
        std::vector<Vec3f> places, corners;
        std::vector<Vec2f> coordinates;
        ByteWriter materialIds;
        // The sign of x at the left edge. In an upright shape, the x axis points left; in all others, it points right.
        const f32 left = upright ? 1 : -1;
        for (const Shape& s : shapes) {
            places.push_back(s.place);
            materialIds.U32(s.material);
            corners.insert(corners.end(), {{left * s.halfWidth, s.top, 0}, {-left * s.halfWidth, s.bottom, 0}});
            coordinates.insert(coordinates.end(), {{1, 0}, {0, 0}, {0, 1}, {1, 1}});
        }
        ByteWriter out;
        out.V3s(places).Zeros(12).U32(u32(shapes.size())).Append(materialIds).V3s(corners).V2s(coordinates);
        return out.Links(animations).F32(fadeIn).U16(upright ? 0 : 1);
    }
    /// The data of a node that shows all shapes.
    ByteWriter GetData() const {
        return ByteWriter(ObjectDataWriter()).U32(u32(shapes.size())).Zeros(30 * shapes.size());
    }
};

struct FlareWriter {
    struct Element {
        std::string animation;
        f32 place = 1, size = 0.1f;
        Color color = {1, 1, 1, 1};
    };
    std::vector<Element> elements{};
    bool enabled = true;

    operator ByteWriter() const {
        ByteWriter out;
        out.U8(enabled).U32(u32(elements.size()));
        for (const Element& e : elements)
            out.Color4(e.color).F32(e.size).F32(e.place).V2({1, 0}).V2({0, 0}).V2({1, 1}).V2({0, 1}).Link(e.animation);
        return out;
    }
};

struct WarpWriter {
    /// The faces of the box are at +Z, -Z, -Y, +X, -X and +Y.
    static constexpr Vec3f Corners[] = {{50, 50, 50},  {50, -50, 50},  {-50, -50, 50},  {-50, 50, 50},
                                        {50, 50, -50}, {50, -50, -50}, {-50, -50, -50}, {-50, 50, -50}};
    u32 flags = 0;
    std::array<std::string, 6> faces{}; ///< material animations
    std::string root{};                 ///< the top node of what is inside the box

    operator ByteWriter() const {
        ByteWriter out;
        out.U32(flags);
        for (const Vec3f& corner : Corners) out.V3(corner);
        out.Zeros(12);
        for (const std::string& face : faces) out.Link(face);
        return out.Link(root).U32(0);
    }
};

/// The region that an emitter reaches: a slice of an upright cylinder.
struct EmiterWriter {
    f32 baseWidth = 0, height = 1, radius = 1;
    f32 angle = 1; ///< of the slice, in radians

    operator ByteWriter() const { return ByteWriter().F32(baseWidth).F32(height).F32(radius).F32(angle); }
};

struct TreeWriter {
    /// What a branch shows: the six values of Tree_LodInfo, each 0 or 1. They are the same for all levels of detail.
    using Branch = std::array<u8, 6>;
    std::vector<std::string> objects{};
    std::vector<Branch> branches{};

    operator ByteWriter() const {
        ByteWriter out;
        out.Links(objects).Zeros(24).U32(u32(branches.size()));
        for (const Branch& shown : branches) {
            out.Zeros(16).Text("Branch", 16);
            for (s32 level = 0; level < 5; ++level) out.Zeros(12).Bytes(shown.data(), shown.size()).Zeros(2);
            out.Zeros(664);
        }
        return out;
    }
};
