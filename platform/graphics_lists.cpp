// Recording display lists, and the one decoder that turns them into plain vertices.
#include "event_log.h"
#include "graphics_internal.h"
#include "host_settings.h"
#include "packed_floats.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <iterator>
#include <vector>

namespace {

// Turns big-endian display lists into plain vertices and indices, puts these into OpenGL buffers
// and draws them. The set-up calls fill one shared `setup`, which `decode` reads while it goes
// through a list, so set-up has to come before the call that draws. Lists without a keeper go
// through `scratch` into a stream buffer. Kept ones get a place in the store and are decoded again
// only when their address, size or set-up differs. The vertex calls write the same format that
// `decode` reads, either into the caller's block or into a buffer that `end` draws at once.
// Buffers exist between `openLists` and `closeLists`.
constexpr u32 AttributeCount = 5;
constexpr u32 CommandHead = 3; // command byte and 16-bit count
constexpr u32 ListAlignment = 32;

// ---- Vertex set-up --------------------------------------------------------------------------------------------------

struct BoundArray {
    const u8* data = nullptr;
    u32 stride = 0, count = 0;
    bool operator==(const BoundArray&) const = default;
};

// Everything besides its bytes that decides what a list turns into.
struct VertexSetup {
    GXVertexFormat formats[VertexFormatCount];
    GXSource sources[AttributeCount] = {};
    BoundArray arrays[AttributeCount];

    // Arrays that no index leads into don't count.
    bool Decodes(const VertexSetup& other) const {
        // Sources are compared first, so the loop below may test `sources[i]` for both set-ups.
        // All formats count, even those that the list doesn't use.
        if (!std::equal(std::begin(sources), std::end(sources), std::begin(other.sources)) ||
            !std::equal(std::begin(formats), std::end(formats), std::begin(other.formats))) {
            return false;
        }
        for (u32 i = 0; i < AttributeCount; i++) {
            // An array is compared by address, stride and count, not by contents: new values
            // written into the same array don't make a kept list decode again. The test relies on
            // both index sources being ordered behind Absent and Direct.
            if (sources[i] >= GXSource::Index8 && arrays[i] != other.arrays[i]) return false;
        }
        return true;
    }
};
// The current set-up. Readers copy what they need from it when they are built, and kept lists
// store a whole copy to compare with later.
VertexSetup setup;

// ---- Decoding -------------------------------------------------------------------------------------------------------

// What every vertex becomes, whatever its format.
struct PlainVertex {
    // The initial values are what a vertex gets for an attribute that its list leaves out: white,
    // for example, when there is no colour.
    f32 position[3] = {0, 0, 0};
    s8 normal[4] = {0, 0, 0, 0};
    u8 color[4] = {255, 255, 255, 255};
    f32 texture0[2] = {0, 0};
    f32 texture1[2] = {0, 0};
};

// Indices count from the start of `vertices`, whatever the place in the buffer, so that a list can
// be put anywhere without changing them.
struct DecodedList {
    std::vector<PlainVertex> vertices;
    std::vector<u32> triangles, lines;

    void Clear() {
        vertices.clear();
        triangles.clear();
        lines.clear();
    }
    u32 IndexCount() const { return u32(triangles.size() + lines.size()); }
};

// One attribute of the vertices of a primitive. Figures are converted anew in every frame, so each way of storing it
// has a loop of its own.
struct Attribute {
    // Answers how many vertices it could read before an index led beyond the array.
    using Reader = u32(const Attribute& attribute, const u8* from, u32 step, std::span<PlainVertex> vertices);
    Reader* read;
    // Offsets in bytes: from the start of a vertex in the list, and from the start of a
    // PlainVertex.
    u32 placeInList, placeInVertex;
    f32 scale;
    BoundArray array;
};

// Lists are big-endian, arrays in the machine's order.
template <class Stored, bool InList>
Stored readComponent(const u8* from) {
    // Only numbers inside the list need their bytes turned. Single bytes and array values fall
    // through to the plain copy, which also works at addresses that aren't aligned for the type.
    if constexpr (InList && sizeof(Stored) == 4) return loadFloat(from);
    if constexpr (InList && sizeof(Stored) == 2) return s16(loadU16(from));
    Stored value;
    std::memcpy(&value, from, sizeof value);
    return value;
}

// Normals and colours stay bytes; all else becomes floats.
template <GXSource Source, class Stored, u32 Components>
u32 readAttribute(const Attribute& attribute, const u8* from, u32 step, std::span<PlainVertex> vertices) {
    const auto [read, placeInList, placeInVertex, scale, array] = attribute;
    // Computed as size_t, so that a large count times a large stride doesn't wrap around at 32
    // bits and let a wrong index pass.
    const size_t arraySize = size_t(array.count) * array.stride;
    for (u32 i = 0; i < vertices.size(); i++, from += step) {
        const u8* data = from + placeInList;
        if constexpr (Source != GXSource::Direct) {
            const size_t place = size_t(Source == GXSource::Index8 ? *data : loadU16(data)) * array.stride;
            // The whole element must fit, not just its start. With stride 12, count 10 and three
            // floats, index 9 ends at 120 and is read; index 10 would end at 132 and stops the
            // loop. An array with count 0 refuses every index.
            if (place + Components * sizeof(Stored) > arraySize) return i;
            data = array.data + place;
        }
        u8* to = reinterpret_cast<u8*>(&vertices[i]) + placeInVertex;
        // Bytes are copied as they are and `scale` is not used. A normal fills three of its four
        // bytes; the last keeps its 0.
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

// Knows where the attributes of one format lie in a vertex. It holds the arrays that were bound
// when it was built, so a reader must not outlive a change of the set-up.
class VertexReader {
public:
    explicit VertexReader(const GXVertexFormat& format) {
        // The order of these calls is the order of the attributes in the list, because each one
        // starts where the one before it ended.
        AddNumbers<3>(GXAttribute::Position, format.position, offsetof(PlainVertex, position));
        Add<u8, 3>(GXAttribute::Normal, 1, offsetof(PlainVertex, normal));
        Add<u8, 4>(GXAttribute::Color, 1, offsetof(PlainVertex, color));
        AddNumbers<2>(GXAttribute::Texture0, format.texture0, offsetof(PlainVertex, texture0));
        AddNumbers<2>(GXAttribute::Texture1, format.texture1, offsetof(PlainVertex, texture1));
    }

    // How many were read: it stops where an index leads beyond its array.
    u32 Read(const u8* from, std::span<PlainVertex> vertices) const {
        // Goes attribute by attribute over the whole primitive. After each one, the span shrinks
        // to what could be read, so the result is the first vertex that failed in any attribute,
        // and later attributes don't go past it.
        for (const Attribute& attribute : std::span(attributes, count))
            vertices = vertices.first(attribute.read(attribute, from, vertexSize, vertices));
        return u32(vertices.size());
    }

    u32 vertexSize = 0; // in the list

private:
    template <u32 Components>
    void AddNumbers(GXAttribute which, const GXAttributeFormat& format, u32 placeInVertex) {
        if (format.type == GXAttributeType::F32) return Add<f32, Components>(which, 1, placeInVertex);
        // Fixed-point numbers: with 8 fraction bits the scale is 1/256, and a stored 384 becomes
        // 1.5.
        const f32 scale = 1.f / f32(1u << format.fractionBits);
        if (format.type == GXAttributeType::S16) return Add<s16, Components>(which, scale, placeInVertex);
        // Types other than F32 and S16 are read as signed bytes.
        Add<s8, Components>(which, scale, placeInVertex);
    }

    template <class Stored, u32 Components>
    void Add(GXAttribute which, f32 scale, u32 placeInVertex) {
        const auto add = [&](Attribute::Reader* read, u32 sizeInList) {
            // The place is the size so far, so it has to be stored before the size grows. Direct
            // float positions, 8-bit normal indices and 16-bit colour indices give the places 0,
            // 12 and 13 and a vertex size of 15.
            attributes[count++] = {read, vertexSize, placeInVertex, scale, setup.arrays[u8(which)]};
            vertexSize += sizeInList;
        };
        // An absent attribute adds no reader and no bytes. An index takes 1 or 2 bytes in the
        // list, however large the element is that it leads to.
        switch (setup.sources[u8(which)]) {
        case GXSource::Absent: return;
        case GXSource::Direct:
            return add(readAttribute<GXSource::Direct, Stored, Components>, Components * sizeof(Stored));
        case GXSource::Index8: return add(readAttribute<GXSource::Index8, Stored, Components>, 1);
        case GXSource::Index16: return add(readAttribute<GXSource::Index16, Stored, Components>, 2);
        }
    }

    Attribute attributes[AttributeCount] = {};
    u32 count = 0;
};

// Splits a primitive into triangles or lines; all of them keep the direction its corners run in.
void addPrimitive(GXPrimitive primitive, u32 first, u32 count, DecodedList& out) {
    const auto triangle = [&](u32 a, u32 b, u32 c) {
        out.triangles.push_back(first + a);
        out.triangles.push_back(first + b);
        out.triangles.push_back(first + c);
    };
    switch (primitive) {
    case GXPrimitive::Quads:
        // The sum is on the left because `count - 4` would wrap around for short primitives.
        // Corners left over are ignored: 7 corners make one quad. The other loops do the same.
        for (u32 i = 0; i + 4 <= count; i += 4) {
            triangle(i, i + 1, i + 2);
            triangle(i, i + 2, i + 3);
        }
        break;
    case GXPrimitive::Triangles:
        for (u32 i = 0; i + 3 <= count; i += 3) triangle(i, i + 1, i + 2);
        break;
    case GXPrimitive::TriangleStrip:
        // Odd triangles swap their first two corners, since a strip turns round with each step: i
        // = 0 gives (0, 1, 2), i = 1 gives (2, 1, 3).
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

// Expects the command without its format bits; `decode` masks them off first.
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

// Adds what the list draws. A primitive with an index beyond its array is left out; a command that can't be read ends
// the list.
void decode(std::span<const u8> commands, DecodedList& out) {
    const u8* const start = commands.data();
    u8 format = 0;
    VertexReader reader(setup.formats[format]);
    for (size_t at = 0; at < commands.size();) {
        const u8 command = commands[at];
        // Zero bytes do nothing. `endList` fills the rest of a recorded block with them.
        if (command == 0) {
            at++;
            continue;
        }
        // The upper five bits name the primitive, the lower three the number of the vertex format.
        const u8 code = command & 0xF8;
        if (!isPrimitive(code)) {
            reportOnce(start, u32(at), "display list: unknown command 0x%02X at byte %zu of %zu", command, at,
                       commands.size());
            return;
        }
        // Building a reader costs more than keeping it, so it is replaced only when a primitive
        // uses another format than the one before.
        if ((command & 7) != format) reader = VertexReader(setup.formats[format = command & 7]);
        // With all attributes absent, a vertex takes no bytes, and the check of the length below
        // would accept any count.
        if (reader.vertexSize == 0) {
            reportOnce(start, u32(at), "display list: drawn before its vertices were described");
            return;
        }
        const size_t left = commands.size() - at;
        const u32 count = left >= CommandHead ? loadU16(start + at + 1) : 0;
        // The first condition guards the subtraction in the second, which would wrap around when
        // fewer than three bytes are left.
        if (left < CommandHead || (left - CommandHead) < size_t(count) * reader.vertexSize) {
            reportOnce(start, u32(at), "display list: %u vertices at byte %zu reach beyond its end (%zu bytes)", count,
                       at, commands.size());
            return;
        }

        const u8* from = start + at + CommandHead;
        const u32 first = u32(out.vertices.size());
        // New vertices start with the initial values of PlainVertex, so the reader only has to
        // write the attributes that are present.
        out.vertices.resize(first + count);
        if (const u32 read = reader.Read(from, std::span(out.vertices).subspan(first)); read == count) {
            addPrimitive(GXPrimitive(code), first, count, out);
        } else {
            const size_t wrong = size_t(from - start) + size_t(read) * reader.vertexSize;
            reportOnce(start, u32(wrong), "display list: vertex %u at byte %zu lies beyond its array", read, wrong);
            // Takes back the vertices of this primitive alone. Its length is known all the same,
            // so decoding goes on with the next command.
            out.vertices.resize(first);
        }
        at += CommandHead + size_t(count) * reader.vertexSize;
    }
    counts().convertedVertices += out.vertices.size();
}

// ---- Buffers on the graphics card -----------------------------------------------------------------------------------

// A buffer is counted in vertices, so that a list's vertices start at a whole one. Its indices lie behind them in the
// same buffer.
constexpr u32 Unit = sizeof(PlainVertex);
// Indices start at a multiple of Unit, so this also keeps them aligned to their own size.
static_assert(Unit % sizeof(u32) == 0);
u32 unitsFor(const DecodedList& list) {
    // Rounds the indices up to whole units. A quad has 4 vertices and 6 indices: 24 bytes of
    // indices take one unit of 36, which makes 5 in all.
    return u32(list.vertices.size()) + (list.IndexCount() * u32(sizeof(u32)) + Unit - 1) / Unit;
}

// The same buffer serves for vertices and indices; `layout` is the vertex array object that
// remembers both bindings.
struct VertexBuffer {
    GLuint buffer = 0, layout = 0;
    u32 units = 0;
};

// Where a list lies in a buffer.
struct PlacedList {
    u32 firstUnit = 0, vertexCount = 0, triangleIndices = 0, lineIndices = 0;
};

// What OpenGL has bound now, to save repeated calls. Vertex arrays must be bound through
// `bindLayout`, or this goes out of date.
GLuint boundLayout = 0;

void bindLayout(const VertexBuffer& buffer) {
    if (boundLayout == buffer.layout) return;
    boundLayout = buffer.layout;
    glBindVertexArray(buffer.layout);
}

// Leaves the new buffer bound to GL_ARRAY_BUFFER and its layout current; `Store::Grow` copies into
// it through that binding.
void createBuffer(VertexBuffer& buffer, u32 units, GLenum usage) {
    buffer.units = units;
    glGenBuffers(1, &buffer.buffer);
    glGenVertexArrays(1, &buffer.layout);
    // The layout must come first: the index buffer and the attribute pointers are recorded in the
    // vertex array that is bound at the time.
    bindLayout(buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer.buffer);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffer.buffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(units) * Unit, nullptr, usage);

    const auto attribute = [](GLuint index, GLint size, GLenum type, bool unitRange, size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, type, unitRange, Unit, reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, false, offsetof(PlainVertex, position));
    // Normals reach the shader as whole numbers, so 64 arrives as 64.0, whereas the colours below
    // are scaled and 255 arrives as 1.0.
    attribute(1, 3, GL_BYTE, false, offsetof(PlainVertex, normal));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(PlainVertex, color));
    attribute(3, 2, GL_FLOAT, false, offsetof(PlainVertex, texture0));
    attribute(4, 2, GL_FLOAT, false, offsetof(PlainVertex, texture1));
}

void deleteBuffer(VertexBuffer& buffer) {
    // OpenGL unbinds a deleted vertex array and may give its name to the next one. With the old
    // value still here, `bindLayout` would take the new layout for bound and skip it.
    if (boundLayout == buffer.layout) boundLayout = 0;
    glDeleteBuffers(1, &buffer.buffer);
    glDeleteVertexArrays(1, &buffer.layout);
    buffer = {};
}

PlacedList placeAt(u32 firstUnit, const DecodedList& list) {
    return {firstUnit, u32(list.vertices.size()), u32(list.triangles.size()), u32(list.lines.size())};
}

// The order is a contract with `draw`, which computes the place of the indices from the counts
// alone: vertices, triangles, lines.
void copyInto(u8* to, const DecodedList& list) {
    const auto append = [&to](const auto& values) {
        const size_t bytes = values.size() * sizeof values[0];
        // An empty vector may answer a null address, which memcpy doesn't accept even for 0 bytes.
        if (bytes) std::memcpy(to, values.data(), bytes);
        to += bytes;
    };
    append(list.vertices);
    append(list.triangles);
    append(list.lines);
}

// The list must not be empty, because OpenGL refuses to map a range of length 0. Both callers
// check this beforehand.
void upload(const VertexBuffer& buffer, u32 firstUnit, const DecodedList& list, GLbitfield access) {
    glBindBuffer(GL_ARRAY_BUFFER, buffer.buffer);
    void* memory = glMapBufferRange(GL_ARRAY_BUFFER, GLintptr(firstUnit) * Unit, GLsizeiptr(unitsFor(list)) * Unit,
                                    GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT | access);
    if (!memory) return;
    copyInto(static_cast<u8*>(memory), list);
    glUnmapBuffer(GL_ARRAY_BUFFER);
}

// Lists that are drawn once: written one behind the other, and over from the start in fresh memory when the end is
// reached.
struct Stream {
    VertexBuffer buffer;
    u32 next = 0;

    static constexpr u32 StartUnits = 128 * 1024; // 4.5 MB, some frames' worth

    PlacedList Place(const DecodedList& list) {
        const u32 needed = unitsFor(list);
        if (needed > buffer.units) {
            deleteBuffer(buffer);
            // Twice the need, so that slightly larger lists don't each force a new buffer.
            createBuffer(buffer, needed * 2, GL_STREAM_DRAW);
            next = 0;
        } else if (next + needed > buffer.units) {
            glBindBuffer(GL_ARRAY_BUFFER, buffer.buffer);
            // Gives the buffer new storage of the same size. Draws that are still pending keep
            // reading the old one, so writing can start again at 0.
            glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(buffer.units) * Unit, nullptr, GL_STREAM_DRAW);
            next = 0;
        }
        // Without synchronisation the driver doesn't wait for earlier draws. This requires that
        // none of them reads the range, which holds because `next` only moves forward until the
        // storage is replaced.
        upload(buffer, next, list, GL_MAP_UNSYNCHRONIZED_BIT);
        const PlacedList placed = placeAt(next, list);
        next += needed;
        return placed;
    }
};

// Lists that are kept: one buffer for all of them, which doubles when it is full, and the gaps in it by their place.
struct Store {
    struct Gap {
        u32 first, units;
    };
    struct Entry {
        bool used = false;
        bool converted = false;
        // Not owned, and compared only by address and size. After rewriting a list in place,
        // release its KeptVertices to have it decoded again.
        std::span<const u8> commands;
        VertexSetup setup;
        PlacedList placed;
        // The space it holds in the buffer; 0 for a list that decoded to nothing.
        u32 units = 0;
    };
    VertexBuffer buffer;
    // Sorted by `first`, with no empty gaps and no two that touch. `Free` relies on this to find
    // neighbours.
    std::vector<Gap> gaps;
    // May move when it grows, so KeptVertices hold an index, and a reference to an entry lasts
    // only until the next `NewEntry`.
    std::vector<Entry> entries;
    std::vector<s32> freeEntries;

    static constexpr u32 StartUnits = 256 * 1024; // 9 MB

    s32 NewEntry() {
        if (freeEntries.empty()) {
            entries.emplace_back();
            return s32(entries.size()) - 1;
        }
        const s32 entry = freeEntries.back();
        freeEntries.pop_back();
        return entry;
    }

    // Takes the first gap that is large enough and cuts from its front: 5 units from the gap {10,
    // 8} answer 10 and leave {15, 3}.
    u32 Allocate(u32 units) {
        for (auto gap = gaps.begin(); gap != gaps.end(); ++gap) {
            if (gap->units < units) continue;
            const u32 first = gap->first;
            gap->first += units;
            gap->units -= units;
            if (gap->units == 0) gaps.erase(gap);
            return first;
        }
        // At least doubles the buffer. The new gap at the end holds `units` or more, so the call
        // below finds room and doesn't grow again.
        Grow(std::max(buffer.units, units));
        return Allocate(units);
    }

    // Joins the freed range with its neighbours. With the gaps {0, 10} and {20, 5}, freeing 10
    // units at 10 first extends the later gap to {10, 15}, then merges it into {0, 25}.
    void Free(u32 first, u32 units) {
        if (units == 0) return;
        auto next = std::ranges::lower_bound(gaps, first, {}, &Gap::first);
        if (next != gaps.end() && first + units == next->first) {
            next->first = first;
            next->units += units;
        } else {
            next = gaps.insert(next, {first, units});
        }
        if (next == gaps.begin()) return;
        const auto before = std::prev(next);
        if (before->first + before->units == next->first) {
            before->units += next->units;
            gaps.erase(next);
        }
    }

    // Contents keep their offsets, so the places of all entries stay valid. The buffer itself is
    // another one afterwards, so read `buffer` only after allocating.
    void Grow(u32 units) {
        const VertexBuffer old = buffer;
        createBuffer(buffer, old.units + units, GL_STATIC_DRAW);
        glBindBuffer(GL_COPY_READ_BUFFER, old.buffer);
        glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_ARRAY_BUFFER, 0, 0, GLsizeiptr(old.units) * Unit);
        VertexBuffer unused = old;
        deleteBuffer(unused);
        // The added space is a gap like others, and merges with one that reached the old end.
        Free(old.units, units);
    }

    // Can be called repeatedly: `converted` makes sure that the space is given back once.
    void Forget(Entry& entry) {
        if (entry.converted) Free(entry.placed.firstUnit, entry.units);
        entry.converted = false;
        entry.units = 0;
    }
};

struct Lists {
    Stream stream;
    Store store;
    // Shared by all decoding, so that its memory is used again. What it holds lasts until the next
    // list is decoded.
    DecodedList scratch;
    GLuint query = 0;
    std::vector<DrawRecord>* log = nullptr;
};
// Never destroyed: kept vertices in static objects are released after the end of main.
Lists& lists() {
    static Lists& lists = *new Lists;
    return lists;
}

const PlacedList& placeKept(Store::Entry& entry, std::span<const u8> commands) {
    const bool same = entry.commands.data() == commands.data() && entry.commands.size() == commands.size();
    if (entry.converted && same && entry.setup.Decodes(setup)) return entry.placed;

    Store& store = lists().store;
    DecodedList& decoded = lists().scratch;
    // Comes before the allocation, so that a list that changed can take its own old space again.
    store.Forget(entry);
    decoded.Clear();
    decode(commands, decoded);
    entry.commands = commands;
    entry.setup = setup;
    entry.units = unitsFor(decoded);
    // A list that draws nothing gets no space, but still counts as converted, so it isn't decoded
    // again at each call.
    entry.placed = placeAt(entry.units ? store.Allocate(entry.units) : 0, decoded);
    entry.converted = true;
    if (entry.units) upload(store.buffer, entry.placed.firstUnit, decoded, 0);
    return entry.placed;
}

void logDraw(const PlacedList& placed) {
    DrawRecord record = {};
    describeState(record);
    describeShading(record);
    record.vertices = placed.vertexCount;
    record.texels[0] = loadedTexels(0);
    record.texels[1] = loadedTexels(1);
    lists().log->push_back(record);
}

void draw(const VertexBuffer& buffer, const PlacedList& placed) {
    // Also leaves out lists whose primitives had too few corners: they have vertices but no
    // indices.
    if (placed.triangleIndices + placed.lineIndices == 0) return;
    // When pixels aren't filled, OpenGL gets no draw calls, but the counts and the logs below go
    // on as usual.
    const bool fill = hostSettings().fillPixels;
    if (fill) {
        applyState();
        bindLayout(buffer);
    }
    // In bytes. A list of 4 vertices at unit 100 has its indices at 104 * 36 = 3744. OpenGL adds
    // `firstUnit` to each index, so index 2 reads vertex 102.
    const size_t indices = size_t(placed.firstUnit + placed.vertexCount) * Unit;
    const auto drawPart = [&](GLenum mode, u32 count, size_t offset) {
        if (count == 0) return;
        if (fill)
            glDrawElementsBaseVertex(mode, GLsizei(count), GL_UNSIGNED_INT, reinterpret_cast<const void*>(offset),
                                     GLint(placed.firstUnit));
        counts().drawCalls++;
    };
    drawPart(GL_TRIANGLES, placed.triangleIndices, indices);
    // Line indices follow those of the triangles directly: after 6 of them, 24 bytes further.
    drawPart(GL_LINES, placed.lineIndices, indices + placed.triangleIndices * sizeof(u32));
    counts().triangles += placed.triangleIndices / 3;
    logEvent(LogKind::Draws, "%u vertices, %u triangles, %u lines", placed.vertexCount, placed.triangleIndices / 3,
             placed.lineIndices / 2);
    if (lists().log) logDraw(placed);
}

// ---- Recording ------------------------------------------------------------------------------------------------------

// Where begin and the vertex calls write: the caller's block while a list is recorded, else a buffer of our own that is
// drawn at the end of the primitive.
struct Recorder {
    std::span<u8> block;
    size_t used = 0;
    // Once set, `overflow` stays until the next `beginList`.
    bool toBlock = false, overflow = false;
    std::vector<u8> immediate;

    void Put(const u8* bytes, size_t count) {
        if (!toBlock) {
            // After the first piece that doesn't fit, smaller ones are refused too; otherwise they
            // would land in the place of the missing one. `used` never exceeds the size of the
            // block, so the subtraction can't wrap around.
            immediate.insert(immediate.end(), bytes, bytes + count);
        } else if (overflow || count > block.size() - used) {
            overflow = true;
        } else {
            std::memcpy(&block[used], bytes, count);
            used += count;
        }
    }
};
Recorder recorder;

// The fold over the comma runs from left to right, so the values are stored in the order of the
// arguments.
template <typename... Floats>
void putFloats(Floats... values) {
    u8 bytes[4 * sizeof...(values)];
    u8* to = bytes;
    ((to = storeFloat(to, values)), ...);
    recorder.Put(bytes, sizeof bytes);
}

// Negative values keep their bits as u16, -2 as FF FE, and `readComponent` turns them back into
// s16.
template <typename... Shorts>
void putShorts(Shorts... values) {
    u8 bytes[2 * sizeof...(values)];
    u8* to = bytes;
    ((to = storeU16(to, u16(values))), ...);
    recorder.Put(bytes, sizeof bytes);
}

} // namespace

// Needs a current OpenGL context, and must run before the first list is drawn.
void openLists() {
    createBuffer(lists().stream.buffer, Stream::StartUnits, GL_STREAM_DRAW);
    createBuffer(lists().store.buffer, Store::StartUnits, GL_STATIC_DRAW);
    // The whole buffer is one gap. This also replaces gaps that are left from an earlier
    // `closeLists`.
    lists().store.gaps = {{0, Store::StartUnits}};
    glGenQueries(1, &lists().query);
}

void closeLists() {
    // The entries stay, for those who still hold them; they convert again if graphics are opened once more.
    for (Store::Entry& entry : lists().store.entries) lists().store.Forget(entry);
    // By now no entry counts as converted, so none refers to a place in the buffers deleted here.
    deleteBuffer(lists().stream.buffer);
    deleteBuffer(lists().store.buffer);
    glDeleteQueries(1, &lists().query);
    setup = {};
}

KeptVertices& KeptVertices::operator=(KeptVertices&& other) noexcept {
    // A swap, so the entry held here before isn't lost: `other` has it now.
    std::swap(entry, other.entry);
    return *this;
}

void KeptVertices::Release() {
    // A negative number means that there is no entry, so a second release does nothing.
    if (entry < 0) return;
    Store& store = lists().store;
    store.Forget(store.entries[u32(entry)]);
    store.freeEntries.push_back(entry);
    entry = -1;
}

// ---- Calls ----------------------------------------------------------------------------------------------------------

void defineVertexFormat(u32 number, const GXVertexFormat& format) {
    // Numbers out of range are ignored. A changed format makes kept lists decode again at their
    // next call.
    if (number < VertexFormatCount) setup.formats[number] = format;
}

// Sets all five sources at once; none is carried over from the previous description.
void describeVertex(const GXVertexDescription& description) {
    setup.sources[u8(GXAttribute::Position)] = description.position;
    setup.sources[u8(GXAttribute::Normal)] = description.normal;
    setup.sources[u8(GXAttribute::Color)] = description.color;
    setup.sources[u8(GXAttribute::Texture0)] = description.texture0;
    setup.sources[u8(GXAttribute::Texture1)] = description.texture1;
}

void bindArray(GXAttribute attribute, const void* data, u32 stride, u32 count) {
    // Keeps the address without copying, so the array must exist as long as lists are decoded from
    // it. A null array gets count 0, and an index into it then leaves out its primitive.
    setup.arrays[u8(attribute)] = {static_cast<const u8*>(data), stride, data ? count : 0};
}

void callList(std::span<const u8> commands, KeptVertices* kept) {
    Lists& all = lists();
    if (kept) {
        // The entry is created at the first call, before the reference to it is taken below.
        if (kept->entry < 0) kept->entry = all.store.NewEntry();
        const PlacedList& placed = placeKept(all.store.entries[u32(kept->entry)], commands);
        draw(all.store.buffer, placed);
        return;
    }
    all.scratch.Clear();
    decode(commands, all.scratch);
    // Must return here, as an empty list can't be uploaded.
    if (all.scratch.IndexCount() == 0) return;
    draw(all.stream.buffer, all.stream.Place(all.scratch));
}

u32 countVisiblePixels(std::span<const u8> commands) {
    const GXPixelState before = pixelState();
    // The list is drawn only to be counted: nothing is written, and with the alpha test off,
    // transparent places count too. The depth test stays as it was set.
    pixelState().depthWrite = pixelState().colorWrite = pixelState().alphaWrite = false;
    pixelState().alphaTest = false;
    glBeginQuery(GL_SAMPLES_PASSED, lists().query);
    callList(commands);
    glEndQuery(GL_SAMPLES_PASSED);
    pixelState() = before;
    GLuint pixels = 0;
    // Waits until the graphics card has finished the query.
    glGetQueryObjectuiv(lists().query, GL_QUERY_RESULT, &pixels);
    return pixels;
}

// The block must stay valid until `endList`. Until then, `begin` and the vertex calls write into
// it and `end` draws nothing.
void beginList(std::span<u8> block) {
    recorder.block = block;
    recorder.used = 0;
    recorder.toBlock = true;
    recorder.overflow = false;
}

u32 endList() {
    recorder.toBlock = false;
    // Rounds up to a multiple of 32: 45 bytes become 64. The rounded size must fit as well, so 45
    // bytes in a block of 60 answer 0.
    const size_t whole = (recorder.used + ListAlignment - 1) / ListAlignment * ListAlignment;
    if (recorder.overflow || whole > recorder.block.size()) return 0;
    std::fill(recorder.block.begin() + recorder.used, recorder.block.begin() + whole, u8(0));
    return u32(whole);
}

// `count` must match the vertices that follow. It goes into the head before they are written, and
// `decode` uses it to find the next command.
void begin(GXPrimitive primitive, u32 format, u16 count) {
    if (!recorder.toBlock) recorder.immediate.clear();
    const u8 head[] = {u8(u8(primitive) | (format & 7)), u8(count >> 8), u8(count)};
    recorder.Put(head, sizeof head);
}

void vertexF32(f32 a, f32 b) { putFloats(a, b); }
void vertexF32(f32 a, f32 b, f32 c) { putFloats(a, b, c); }
void vertexS16(s16 a, s16 b) { putShorts(a, b); }
void vertexS16(s16 a, s16 b, s16 c) { putShorts(a, b, c); }
void vertexColor(const GXColor& color) {
    const u8 bytes[] = {color.r, color.g, color.b, color.a};
    recorder.Put(bytes, sizeof bytes);
}
void vertexIndex8(u8 index) { recorder.Put(&index, 1); }
void vertexIndex16(u16 index) { putShorts(index); }

void end() {
    // Outside a recording, the primitive is decoded at once with the set-up as it is now.
    if (!recorder.toBlock) callList(recorder.immediate);
}

// Draws are appended to the vector, which must exist until another call replaces it; null ends the
// record.
void recordDraws(std::vector<DrawRecord>* draws) { lists().log = draws; }
