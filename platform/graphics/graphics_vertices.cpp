#include "graphics_vertices.h"
#include "graphics_internal.h"
#include "packed_floats.h"
#include <array>
#include <cstddef>
#include <cstring>

namespace {

constexpr u8 FormatBits = VertexFormatCount - 1; ///< the part of a command byte that names the format

/// One attribute of a primitive's vertices, such as their positions. Each storage format has a function of its own to
/// read it, for speed: the positions of animated characters are decoded again for each draw.
struct Attribute {
    /// Answers how many vertices it could read before an index was beyond the array.
    using Reader = u32(const Attribute& attribute, const u8* from, u32 step, std::span<PlainVertex> vertices);
    Reader* read;
    u32 placeInList, placeInVertex;
    f32 scale;
    BoundArray array;
};

/// Reads a number. In a list it is big-endian, in an array it is in the machine's order.
template <class Stored, bool InList>
Stored readComponent(const u8* from) {
    if constexpr (InList && sizeof(Stored) == 4) return loadFloat(from);
    if constexpr (InList && sizeof(Stored) == 2) return s16(loadU16(from));
    Stored value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

/// Reads one attribute of all `vertices`. Normals and colours stay bytes; everything else becomes floats.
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
        bentCount = count;
        add<u8, 4>(GXAttribute::Color, 1, offsetof(PlainVertex, color));
        addNumbers<2>(GXAttribute::Texture0, format.texture0, offsetof(PlainVertex, texture0));
        addNumbers<2>(GXAttribute::Texture1, format.texture1, offsetof(PlainVertex, texture1));
    }

    /// Answers how many vertices were read: it stops at an index beyond its array. `onlyBent`: reads only positions and
    /// normals, which change when an animation bends a character.
    u32 read(const u8* from, std::span<PlainVertex> vertices, bool onlyBent = false) const {
        for (const Attribute& attribute : std::span(attributes, onlyBent ? bentCount : count))
            vertices = vertices.first(attribute.read(attribute, from, vertexSize, vertices));
        return u32(vertices.size());
    }

    u32 vertexSize = 0; // bytes in the list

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
    u32 count = 0, bentCount = 0;
};

/// Splits a primitive into triangles or lines, and adds them to `out`. The corners of all triangles run in the same
/// direction as those of the primitive. For each corner of the primitive, `vertexAt` answers the vertex's index in
/// `out`.
template <class VertexAt>
void addPrimitive(GXPrimitive primitive, u32 count, VertexAt vertexAt, DecodedList& out) {
    const auto addTriangles = [&](u32 number, auto cornersOf) {
        out.triangles.resize(out.triangles.size() + 3 * number);
        u32* to = out.triangles.data() + out.triangles.size() - 3 * number;
        for (u32 i = 0; i < number; i++) {
            const auto [a, b, c] = cornersOf(i);
            *to++ = vertexAt(a), *to++ = vertexAt(b), *to++ = vertexAt(c);
        }
    };
    using Corners = std::array<u32, 3>;
    const u32 inARow = std::max(count, 2u) - 2;
    switch (primitive) {
    case GXPrimitive::Quads:
        return addTriangles(count / 4 * 2, [](u32 i) {
            const u32 first = i / 2 * 4;
            return Corners{first, first + 1 + i % 2, first + 2 + i % 2};
        });
    case GXPrimitive::Triangles:
        return addTriangles(count / 3, [](u32 i) { return Corners{3 * i, 3 * i + 1, 3 * i + 2}; });
    case GXPrimitive::TriangleStrip:
        return addTriangles(inARow, [](u32 i) { return Corners{i + i % 2, i + 1 - i % 2, i + 2}; });
    case GXPrimitive::TriangleFan: return addTriangles(inARow, [](u32 i) { return Corners{0, i + 1, i + 2}; });
    case GXPrimitive::Lines:
        for (u32 i = 0; i < count / 2 * 2; i++) out.lines.push_back(vertexAt(i));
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

/// One primitive of a list.
struct Command {
    GXPrimitive primitive;
    u8 format;
    const u8* vertices;
    u32 count;
};

/// Calls `visit(command, reader)` for each command, until the end or a command that can't be read.
template <class Visit>
void forEachCommand(std::span<const u8> commands, const VertexSetup& setup, Visit visit) {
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
        visit(Command{GXPrimitive(code), format, start + at + CommandHeadSize, count}, reader);
        at += CommandHeadSize + size_t(count) * reader.vertexSize;
    }
}

} // namespace

void decodeList(std::span<const u8> commands, const VertexSetup& setup, DecodedList& out) {
    forEachCommand(commands, setup, [&](const Command& command, const VertexReader& reader) {
        const u32 first = u32(out.vertices.size());
        out.vertices.resize(first + command.count);
        const u32 read = reader.read(command.vertices, std::span(out.vertices).subspan(first));
        const auto inOrder = [first](u32 i) { return first + i; };
        if (read == command.count) return addPrimitive(command.primitive, read, inOrder, out);

        const size_t wrong = size_t(command.vertices - commands.data()) + size_t(read) * reader.vertexSize;
        reportOnce(commands.data(), u32(wrong), "display list: vertex %u at byte %zu lies beyond its array", read,
                   wrong);
        out.vertices.resize(first);
    });
    counts().convertedVertices += out.vertices.size();
}

void JoinedList::takeApart(std::span<const u8> commands, const VertexSetup& setup) {
    stored.clear();
    decoded.clear();
    mixesFormats = isRead = false;

    // For each hash, the last vertex that had it. An earlier vertex with the same hash isn't found any more: if it
    // occurs again, it is stored again, which does no harm.
    std::array<u32, 1024> known = {};
    u32 count = 0;
    forEachCommand(commands, setup, [&](const Command& command, const VertexReader& reader) {
        mixesFormats |= count > 0 && command.format != format;
        if (mixesFormats) return;
        format = command.format;
        const size_t size = reader.vertexSize;
        const auto findOrAdd = [&](u32 i) {
            const u8* vertex = command.vertices + i * size;
            u32 hash = 0;
            for (u8 byte : std::span(vertex, size)) hash = hash * 31 + byte;
            u32& number = known[hash % known.size()];
            if (number < count && std::equal(vertex, vertex + size, &stored[number * size])) return number;
            stored.insert(stored.end(), vertex, vertex + size);
            return number = count++;
        };
        addPrimitive(command.primitive, command.count, findOrAdd, decoded);
    });
    decoded.vertices.resize(count);
}

const DecodedList* JoinedList::decode(const VertexSetup& setup) {
    if (mixesFormats) return nullptr;
    // Attributes other than positions and normals are still there from the last call, unless they come from other
    // arrays now.
    const bool onlyBent = isRead && setup.readsFrom(arrays, GXAttribute::Color);
    std::ranges::copy(setup.arrays, arrays);
    isRead = VertexReader(setup, format).read(stored.data(), decoded.vertices, onlyBent) == decoded.vertices.size();
    if (!isRead) return nullptr;
    counts().convertedVertices += decoded.vertices.size();
    return &decoded;
}
