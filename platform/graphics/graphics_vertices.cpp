#include "graphics_vertices.h"
#include "graphics_internal.h"
#include "packed_floats.h"
#include <cstddef>
#include <cstring>

namespace {

constexpr u8 FormatBits = VertexFormatCount - 1; ///< of a command byte

/// One attribute of the vertices of a primitive. Figures are converted anew in every frame, so each way of storing it
// has a loop of its own.
struct Attribute {
    /// Answers how many vertices it could read before an index led beyond the array.
    using Reader = u32(const Attribute& attribute, const u8* from, u32 step, std::span<PlainVertex> vertices);
    Reader* read;
    u32 placeInList, placeInVertex;
    f32 scale;
    BoundArray array;
};

/// Lists are big-endian, arrays in the machine's order.
template <class Stored, bool InList>
Stored readComponent(const u8* from) {
    if constexpr (InList && sizeof(Stored) == 4) return loadFloat(from);
    if constexpr (InList && sizeof(Stored) == 2) return s16(loadU16(from));
    Stored value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

/// Normals and colours stay bytes; all else becomes floats.
template <GXSource Source, class Stored, u32 Components>
u32 readAttribute(const Attribute& attribute, const u8* from, u32 step, std::span<PlainVertex> vertices) {
    const auto [read, placeInList, placeInVertex, scale, array] = attribute;
    const size_t arraySize = size_t(array.count) * array.stride;
    for (u32 i = 0; i < vertices.size(); i++, from += step) {
        const u8* data = from + placeInList;
        if constexpr (Source != GXSource::Direct) {
            const size_t place = size_t(Source == GXSource::Index8 ? *data : loadU16(data)) * array.stride;
            if (place + Components * sizeof(Stored) > arraySize) return i;
            data = array.data + place;
        }
        u8* to = reinterpret_cast<u8*>(&vertices[i]) + placeInVertex;
        if constexpr (std::is_same_v<Stored, u8>) {
            std::memcpy(to, data, Components);
        } else {
#pragma GCC unroll 3
            for (u32 k = 0; k < Components; k++) {
                const f32 value =
                    f32(readComponent<Stored, Source == GXSource::Direct>(data + k * sizeof(Stored))) * scale;
                std::memcpy(to + k * sizeof value, &value, sizeof value);
            }
        }
    }
    return u32(vertices.size());
}

class VertexReader {
public:
    VertexReader(const VertexSetup& newSetup, u32 formatNumber) : setup(&newSetup) {
        const GXVertexFormat& format = setup->formats[formatNumber];
        addNumbers<3>(GXAttribute::Position, format.position, offsetof(PlainVertex, position));
        add<u8, 3>(GXAttribute::Normal, 1, offsetof(PlainVertex, normal));
        add<u8, 4>(GXAttribute::Color, 1, offsetof(PlainVertex, color));
        addNumbers<2>(GXAttribute::Texture0, format.texture0, offsetof(PlainVertex, texture0));
        addNumbers<2>(GXAttribute::Texture1, format.texture1, offsetof(PlainVertex, texture1));
    }

    /// How many were read: it stops where an index leads beyond its array.
    u32 read(const u8* from, std::span<PlainVertex> vertices) const {
        for (const Attribute& attribute : std::span(attributes, count))
            vertices = vertices.first(attribute.read(attribute, from, vertexSize, vertices));
        return u32(vertices.size());
    }

    u32 vertexSize = 0; // in the list

private:
    template <u32 Components>
    void addNumbers(GXAttribute which, const GXAttributeFormat& format, u32 placeInVertex) {
        if (format.type == GXAttributeType::F32) return add<f32, Components>(which, 1, placeInVertex);
        const f32 scale = 1.f / f32(1u << format.fractionBits);
        if (format.type == GXAttributeType::S16) return add<s16, Components>(which, scale, placeInVertex);
        add<s8, Components>(which, scale, placeInVertex);
    }

    template <class Stored, u32 Components>
    void add(GXAttribute which, f32 scale, u32 placeInVertex) {
        const auto enter = [&](Attribute::Reader* read, u32 sizeInList) {
            attributes[count++] = {read, vertexSize, placeInVertex, scale, setup->arrays[u8(which)]};
            vertexSize += sizeInList;
        };
        switch (setup->sources[u8(which)]) {
        case GXSource::Absent: return;
        case GXSource::Direct:
            return enter(readAttribute<GXSource::Direct, Stored, Components>, Components * sizeof(Stored));
        case GXSource::Index8: return enter(readAttribute<GXSource::Index8, Stored, Components>, 1);
        case GXSource::Index16: return enter(readAttribute<GXSource::Index16, Stored, Components>, 2);
        }
    }

    const VertexSetup* setup;
    Attribute attributes[AttributeCount] = {};
    u32 count = 0;
};

/// Splits a primitive into triangles or lines; all of them keep the direction its corners run in.
void addPrimitive(GXPrimitive primitive, u32 first, u32 count, DecodedList& out) {
    const auto triangle = [&](u32 a, u32 b, u32 c) {
        out.triangles.push_back(first + a);
        out.triangles.push_back(first + b);
        out.triangles.push_back(first + c);
    };
    switch (primitive) {
    case GXPrimitive::Quads:
        for (u32 i = 0; i + 4 <= count; i += 4) {
            triangle(i, i + 1, i + 2);
            triangle(i, i + 2, i + 3);
        }
        break;
    case GXPrimitive::Triangles:
        for (u32 i = 0; i + 3 <= count; i += 3) triangle(i, i + 1, i + 2);
        break;
    case GXPrimitive::TriangleStrip:
        for (u32 i = 0; i + 3 <= count; i++) triangle(i + (i & 1), i + 1 - (i & 1), i + 2);
        break;
    case GXPrimitive::TriangleFan:
        for (u32 i = 1; i + 2 <= count; i++) triangle(0, i, i + 1);
        break;
    case GXPrimitive::Lines:
        for (u32 i = 0; i + 2 <= count; i += 2) out.lines.insert(out.lines.end(), {first + i, first + i + 1});
        break;
    }
}

bool isPrimitive(u8 code) {
    switch (GXPrimitive(code)) {
    case GXPrimitive::Quads:
    case GXPrimitive::Triangles:
    case GXPrimitive::TriangleStrip:
    case GXPrimitive::TriangleFan:
    case GXPrimitive::Lines: return true;
    }
    return false;
}

} // namespace

void decodeList(std::span<const u8> commands, const VertexSetup& setup, DecodedList& out) {
    const u8* const start = commands.data();
    u8 format = 0;
    VertexReader reader(setup, format);
    for (size_t at = 0; at < commands.size();) {
        const u8 command = commands[at];
        if (command == 0) {
            at++;
            continue;
        }
        const u8 code = u8(command & ~FormatBits);
        if (!isPrimitive(code)) {
            reportOnce(start, u32(at), "display list: unknown command 0x%02X at byte %zu of %zu", command, at,
                       commands.size());
            return;
        }
        if ((command & FormatBits) != format) reader = VertexReader(setup, format = command & FormatBits);
        if (reader.vertexSize == 0) {
            reportOnce(start, u32(at), "display list: drawn before its vertices were described");
            return;
        }
        const size_t left = commands.size() - at;
        const u32 count = left >= CommandHeadSize ? loadU16(start + at + 1) : 0;
        if (left < CommandHeadSize || (left - CommandHeadSize) < size_t(count) * reader.vertexSize) {
            reportOnce(start, u32(at), "display list: %u vertices at byte %zu reach beyond its end (%zu bytes)", count,
                       at, commands.size());
            return;
        }

        const u8* from = start + at + CommandHeadSize;
        const u32 first = u32(out.vertices.size());
        out.vertices.resize(first + count);
        if (const u32 read = reader.read(from, std::span(out.vertices).subspan(first)); read == count) {
            addPrimitive(GXPrimitive(code), first, count, out);
        } else {
            const size_t wrong = size_t(from - start) + size_t(read) * reader.vertexSize;
            reportOnce(start, u32(wrong), "display list: vertex %u at byte %zu lies beyond its array", read, wrong);
            out.vertices.resize(first);
        }
        at += CommandHeadSize + size_t(count) * reader.vertexSize;
    }
    counts().convertedVertices += out.vertices.size();
}
