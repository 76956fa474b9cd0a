/// The decoder of display lists. It turns lists of all formats into plain vertices with indices.
#pragma once

#include "graphics.h"
#include <algorithm>

inline constexpr u32 AttributeCount = 5;

struct BoundArray {
    const u8* data = nullptr;
    u32 stride = 0, count = 0;
    bool operator==(const BoundArray&) const = default;
};

/// Everything that decides how a list is decoded, besides the list itself.
struct VertexSetup {
    GXVertexFormat formats[VertexFormatCount];
    GXSource sources[AttributeCount] = {};
    BoundArray arrays[AttributeCount];

    bool hasLayoutOf(const VertexSetup& other) const {
        return std::ranges::equal(sources, other.sources) && std::ranges::equal(formats, other.formats);
    }
    bool decodesLike(const VertexSetup& other) const {
        return hasLayoutOf(other) && readsFrom(other.arrays, GXAttribute::Position);
    }
    /// Whether `arrays` and `others` are the same from the attribute `first` on. Skips attributes without an index,
    /// because they don't use their array.
    bool readsFrom(const BoundArray (&others)[AttributeCount], GXAttribute first) const {
        for (u32 i = u32(first); i < AttributeCount; i++) {
            if (sources[i] >= GXSource::Index8 && arrays[i] != others[i]) return false;
        }
        return true;
    }
};
/// A decoded vertex, the same for all formats.
struct PlainVertex {
    f32 position[3] = {0, 0, 0};
    s8 normal[4] = {0, 0, 0, 0};
    u8 color[4] = {255, 255, 255, 255};
    f32 texture0[2] = {0, 0};
    f32 texture1[2] = {0, 0};
};

struct DecodedList {
    std::vector<PlainVertex> vertices;
    std::vector<u32> triangles, lines;

    void clear() {
        vertices.clear();
        triangles.clear();
        lines.clear();
    }
    u32 indexCount() const { return u32(triangles.size() + lines.size()); }
};

/// Decodes a list and adds the result to `out`. Leaves out a primitive with an index beyond its array, and stops at a
/// command that can't be read.
void decodeList(std::span<const u8> commands, const VertexSetup& setup, DecodedList& out);

/// A list that is analysed once and then decoded often, while its positions and normals change. The strips of a list
/// contain most vertices twice; here nearly all are stored once.
class JoinedList {
public:
    void takeApart(std::span<const u8> commands, const VertexSetup& setup);
    /// Null when only decodeList can decode the list: it mixes formats, or an index is beyond its array.
    const DecodedList* decode(const VertexSetup& setup);

private:
    std::vector<u8> stored; ///< the vertices as they are in the list
    DecodedList decoded;
    BoundArray arrays[AttributeCount]; ///< from which `decoded` was read
    u8 format = 0;
    bool mixesFormats = false, isRead = false;
};
