// Draws display lists. Their decoded vertices go into buffers on the graphics card, for one draw or to be kept.
#include "console_os.h"
#include "event_log.h"
#include "graphics_internal.h"
#include "graphics_vertices.h"
#include "host_settings.h"

#include <algorithm>
#include <cstddef>
#include <cstring>
#include <vector>

namespace {

// The current vertex state. The calls below only fill it in; it is read when a list is decoded, so
// a change affects later calls only.
VertexSetup setup;

// ---- Buffers on the graphics card

/// Buffers are measured in vertices, so that each list starts at a whole one. The indices of a list come after its
/// vertices, in the same buffer.
constexpr u32 Unit = sizeof(PlainVertex);
// The indices start at a multiple of Unit, so this keeps them aligned for 32-bit reads.
static_assert(Unit % sizeof(u32) == 0);
// Rounds the indices up to whole units. With vertices of 36 bytes, 4 vertices and 6 indices (24
// bytes) take 4 + 1 = 5 units. An empty list takes 0.
u32 unitsFor(const DecodedList& list) {
    return u32(list.vertices.size()) + (list.indexCount() * u32(sizeof(u32)) + Unit - 1) / Unit;
}

// Holds only OpenGL names: copies refer to the same buffer, and nothing is freed until
// deleteBuffer is called.
struct VertexBuffer {
    GLuint buffer = 0, layout = 0;
    u32 units = 0;
};

/// The place of a list in a buffer.
struct PlacedList {
    u32 firstUnit = 0, vertexCount = 0, triangleIndices = 0, lineIndices = 0;
};

// Mirrors the vertex array that is bound, to save repeated binds. It stays right only as long as
// every bind goes through bindLayout.
GLuint boundLayout = 0;

void bindLayout(const VertexBuffer& buffer) {
    if (boundLayout == buffer.layout) return;
    boundLayout = buffer.layout;
    glBindVertexArray(buffer.layout);
}

// Overwrites the names in `buffer` without deleting them, so the caller must have deleted or
// copied them before. The new buffer stays bound to GL_ARRAY_BUFFER, which grow relies on.
void createBuffer(VertexBuffer& buffer, u32 units, GLenum usage) {
    buffer.units = units;
    glGenBuffers(1, &buffer.buffer);
    glGenVertexArrays(1, &buffer.layout);
    bindLayout(buffer);
    glBindBuffer(GL_ARRAY_BUFFER, buffer.buffer);
    // The vertex array remembers this binding, so it must be bound first. Later, bindLayout alone
    // brings the indices along with the vertices.
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, buffer.buffer);
    glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(units) * Unit, nullptr, usage);

    const auto attribute = [](GLuint index, GLint size, GLenum type, bool unitRange, size_t offset) {
        glEnableVertexAttribArray(index);
        glVertexAttribPointer(index, size, type, unitRange, Unit, reinterpret_cast<const void*>(offset));
    };
    attribute(0, 3, GL_FLOAT, false, offsetof(PlainVertex, position));
    // Normals arrive as whole numbers from -128 to 127, while the bytes of a colour are scaled to
    // the range from 0 to 1.
    attribute(1, 3, GL_BYTE, false, offsetof(PlainVertex, normal));
    attribute(2, 4, GL_UNSIGNED_BYTE, true, offsetof(PlainVertex, color));
    attribute(3, 2, GL_FLOAT, false, offsetof(PlainVertex, texture0));
    attribute(4, 2, GL_FLOAT, false, offsetof(PlainVertex, texture1));
}

void deleteBuffer(VertexBuffer& buffer) {
    // OpenGL unbinds a vertex array that is deleted and may give its name to a new one. With the
    // old value left here, bindLayout could skip a bind that is needed.
    if (boundLayout == buffer.layout) boundLayout = 0;
    glDeleteBuffers(1, &buffer.buffer);
    glDeleteVertexArrays(1, &buffer.layout);
    buffer = {};
}

PlacedList placeAt(u32 firstUnit, const DecodedList& list) {
    return {firstUnit, u32(list.vertices.size()), u32(list.triangles.size()), u32(list.lines.size())};
}

// The order of vertices, triangles and lines must match the offsets that `draw` computes.
void copyInto(u8* to, const DecodedList& list) {
    const auto append = [&to](const auto& values) {
        const size_t bytes = values.size() * sizeof values[0];
        // An empty vector may have a null pointer, which memcpy must not get even for 0 bytes.
        if (bytes) std::memcpy(to, values.data(), bytes);
        to += bytes;
    };
    append(list.vertices);
    append(list.triangles);
    append(list.lines);
}

// Callers must not pass an empty list, because mapping 0 bytes is an error. `access` adds flags:
// the stream maps without waiting for the card, while the store passes 0, as earlier draws may
// still be reading a range that was freed and reused.
void upload(const VertexBuffer& buffer, u32 firstUnit, const DecodedList& list, GLbitfield access) {
    glBindBuffer(GL_ARRAY_BUFFER, buffer.buffer);
    void* memory = glMapBufferRange(GL_ARRAY_BUFFER, GLintptr(firstUnit) * Unit, GLsizeiptr(unitsFor(list)) * Unit,
                                    GL_MAP_WRITE_BIT | GL_MAP_INVALIDATE_RANGE_BIT | access);
    if (!memory) giveUp("The graphics card has no memory left for what the game draws.");
    copyInto(static_cast<u8*>(memory), list);
    glUnmapBuffer(GL_ARRAY_BUFFER);
}

/// The buffer for lists whose vertices are used for one draw only. They are written one after the other. When the
/// buffer is full, it starts again with new memory.
struct Stream {
    VertexBuffer buffer;
    u32 next = 0;

    static constexpr u32 StartUnits = 128 * 1024; // 4.5 MB, enough for a few frames

    PlacedList place(const DecodedList& list) {
        if (!hostSettings().draws) return placeAt(0, list); // if nothing is drawn, the driver needs no vertices
        const u32 needed = unitsFor(list);
        // The list wouldn't fit even into an empty buffer. Twice its size leaves room for more: a
        // list of 200,000 units gets a buffer of 400,000.
        if (needed > buffer.units) {
            deleteBuffer(buffer);
            createBuffer(buffer, needed * 2, GL_STREAM_DRAW);
            next = 0;
        } else if (next + needed > buffer.units) {
            glBindBuffer(GL_ARRAY_BUFFER, buffer.buffer);
            // This gives the same buffer name new memory, while draws already sent go on reading
            // the old. That is why the unsynchronized upload below can start again at 0 without
            // overwriting vertices still in use.
            glBufferData(GL_ARRAY_BUFFER, GLsizeiptr(buffer.units) * Unit, nullptr, GL_STREAM_DRAW);
            next = 0;
        }
        upload(buffer, next, list, GL_MAP_UNSYNCHRONIZED_BIT);
        const PlacedList placed = placeAt(next, list);
        next += needed;
        return placed;
    }
};

/// The buffer for lists that are kept. When it is full, it grows to at least twice its size. Its gaps are sorted by
/// position.
struct Store {
    // No gap is empty and no two gaps touch: allocate erases used-up ones, and free joins
    // neighbours.
    struct Gap {
        u32 first, units;
    };
    struct Entry {
        bool used = false;
        bool converted = false;
        std::span<const u8> commands;
        VertexSetup setup;
        PlacedList placed;
        // The whole size including the indices, which forget gives back; 0 for an empty or joined
        // list.
        u32 units = 0;
        /// Whether the list is in `joined`, not in the buffer. Lists whose positions and normals change are kept there:
        /// see callBentList.
        bool isJoined = false;
        JoinedList joined;

        // Compares address and length, not the bytes, so a list rewritten in place still counts as
        // the same one.
        bool isOf(std::span<const u8> list) const {
            return commands.data() == list.data() && commands.size() == list.size();
        }
    };
    VertexBuffer buffer;
    std::vector<Gap> gaps;
    // KeptVertices holds an index into this vector, because a reference is lost when the vector
    // grows. Call newEntry before taking a reference to an entry.
    std::vector<Entry> entries;
    std::vector<s32> freeEntries;

    static constexpr u32 StartUnits = 256 * 1024; // 9 MB

    // A reused entry still has its old commands and setup, but Release has cleared both of its
    // flags, so they match nothing.
    s32 newEntry() {
        if (freeEntries.empty()) {
            entries.emplace_back();
            return s32(entries.size()) - 1;
        }
        const s32 entry = freeEntries.back();
        freeEntries.pop_back();
        return entry;
    }

    // Takes the first gap that is large enough. With gaps of 10 units at 0 and 100 at 50, a
    // request for 20 answers 50 and leaves 80 at 70.
    u32 allocate(u32 units) {
        for (auto gap = gaps.begin(); gap != gaps.end(); ++gap) {
            if (gap->units < units) continue;
            const u32 first = gap->first;
            gap->first += units;
            gap->units -= units;
            if (gap->units == 0) gaps.erase(gap);
            return first;
        }
        // The added part alone has at least `units`, so the second try succeeds.
        grow(std::max(buffer.units, units));
        return allocate(units);
    }

    // Inserts the range in order and joins it with the gaps on both sides. With gaps of 10 units
    // at 0 and 5 at 30, freeing 20 at 10 first makes 25 at 10, then a single gap of 35 at 0.
    void free(u32 first, u32 units) {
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

    // Every list keeps its position in the larger buffer, so the PlacedLists of other entries stay
    // valid.
    void grow(u32 units) {
        const VertexBuffer old = buffer;
        createBuffer(buffer, old.units + units, GL_STATIC_DRAW);
        glBindBuffer(GL_COPY_READ_BUFFER, old.buffer);
        glCopyBufferSubData(GL_COPY_READ_BUFFER, GL_ARRAY_BUFFER, 0, 0, GLsizeiptr(old.units) * Unit);
        VertexBuffer unused = old;
        deleteBuffer(unused);
        // Joins the new part with a gap at the old end, if there is one.
        free(old.units, units);
    }

    void forget(Entry& entry) {
        if (entry.converted) free(entry.placed.firstUnit, entry.units);
        entry.converted = entry.isJoined = false;
        entry.units = 0;
    }
};

struct Lists {
    Stream stream;
    Store store;
    // Shared by callList and placeKept, so its content lasts only until the next list is decoded.
    DecodedList scratch;
    // One query is enough, since countVisiblePixels waits for its result before it returns.
    GLuint query = 0;
    std::vector<DrawRecord>* log = nullptr;
};
/// Never destroyed: kept vertices in static objects are released after the end of main.
Lists& lists() {
    static Lists& lists = *new Lists;
    return lists;
}

const PlacedList& placeKept(Store::Entry& entry, std::span<const u8> commands) {
    if (entry.converted && entry.isOf(commands) && entry.setup.decodesLike(setup)) return entry.placed;

    Store& store = lists().store;
    DecodedList& decoded = lists().scratch;
    // Freed before allocating, so that the new version can take the same place again.
    store.forget(entry);
    decoded.clear();
    decodeList(commands, setup, decoded);
    entry.commands = commands;
    entry.setup = setup;
    entry.units = unitsFor(decoded);
    // This may replace the store's buffer, so the buffer must be looked up after it, as the upload
    // does.
    entry.placed = placeAt(entry.units ? store.allocate(entry.units) : 0, decoded);
    // Set for an empty list too, which is then not decoded again at each call.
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

// When drawing is switched off, only the OpenGL calls are skipped; totals, events and records are
// still kept for tests.
void draw(const VertexBuffer& buffer, const PlacedList& placed) {
    if (placed.triangleIndices + placed.lineIndices == 0) return;
    const bool draws = hostSettings().draws;
    if (draws) {
        applyState();
        bindLayout(buffer);
    }
    // The indices count from the list's own first vertex, and the draw call adds firstUnit to
    // each. Their byte offset includes it already: with 36 bytes for each unit, firstUnit 10 and 4
    // vertices, they start at 14 * 36 = 504.
    const size_t indices = size_t(placed.firstUnit + placed.vertexCount) * Unit;
    const auto drawPart = [&](GLenum mode, u32 count, size_t offset) {
        if (count == 0) return;
        if (draws)
            glDrawElementsBaseVertex(mode, GLsizei(count), GL_UNSIGNED_INT, reinterpret_cast<const void*>(offset),
                                     GLint(placed.firstUnit));
        counts().drawCalls++;
    };
    drawPart(GL_TRIANGLES, placed.triangleIndices, indices);
    drawPart(GL_LINES, placed.lineIndices, indices + placed.triangleIndices * sizeof(u32));
    counts().triangles += placed.triangleIndices / 3;
    logEvent(LogKind::Draws, "%u vertices, %u triangles, %u lines", placed.vertexCount, placed.triangleIndices / 3,
             placed.lineIndices / 2);
    if (lists().log) logDraw(placed);
}

} // namespace

void openLists() {
    createBuffer(lists().stream.buffer, Stream::StartUnits, GL_STREAM_DRAW);
    createBuffer(lists().store.buffer, Store::StartUnits, GL_STATIC_DRAW);
    // At first, the whole buffer is one gap.
    lists().store.gaps = {{0, Store::StartUnits}};
    glGenQueries(1, &lists().query);
}

KeptVertices& KeptVertices::operator=(KeptVertices&& other) noexcept {
    // The old entry moves to `other` and is released when that object is destroyed or released.
    std::swap(entry, other.entry);
    return *this;
}

void KeptVertices::Release() {
    if (entry < 0) return;
    Store& store = lists().store;
    store.forget(store.entries[u32(entry)]);
    store.freeEntries.push_back(entry);
    entry = -1;
}

// ---- Calls

void defineVertexFormat(u32 number, const GXVertexFormat& format) {
    if (number < VertexFormatCount) setup.formats[number] = format;
}

void describeVertex(const GXVertexDescription& description) {
    setup.sources[u8(GXAttribute::Position)] = description.position;
    setup.sources[u8(GXAttribute::Normal)] = description.normal;
    setup.sources[u8(GXAttribute::Color)] = description.color;
    setup.sources[u8(GXAttribute::Texture0)] = description.texture0;
    setup.sources[u8(GXAttribute::Texture1)] = description.texture1;
}

void bindArray(GXAttribute attribute, const void* data, u32 stride, u32 count) {
    // A null array counts as empty, whatever `count` says.
    setup.arrays[u8(attribute)] = {static_cast<const u8*>(data), stride, data ? count : 0};
}

void callList(std::span<const u8> commands, KeptVertices* kept) {
    Lists& all = lists();
    if (kept) {
        if (kept->entry < 0) kept->entry = all.store.newEntry();
        const PlacedList& placed = placeKept(all.store.entries[u32(kept->entry)], commands);
        draw(all.store.buffer, placed);
        return;
    }
    all.scratch.clear();
    decodeList(commands, setup, all.scratch);
    // Leaves before the upload, which can't map an empty range.
    if (all.scratch.indexCount() == 0) return;
    draw(all.stream.buffer, all.stream.place(all.scratch));
}

// Takes the list apart once, then decodes it at each call with the arrays bound at that time. The
// result serves a single draw, so it goes into the stream and not the store.
void callBentList(std::span<const u8> commands, KeptVertices& kept) {
    Lists& all = lists();
    if (kept.entry < 0) kept.entry = all.store.newEntry();
    Store::Entry& entry = all.store.entries[u32(kept.entry)];
    // An entry holds either form, not both: when callList converts the same entry, isJoined is
    // cleared and the list is taken apart again here.
    if (!entry.isJoined || !entry.isOf(commands) || !entry.setup.hasLayoutOf(setup)) {
        all.store.forget(entry);
        entry.joined.takeApart(commands, setup);
        entry.commands = commands;
        entry.setup = setup;
        entry.isJoined = true;
    }
    const DecodedList* decoded = entry.joined.decode(setup);
    // Falls back to decoding the whole list for one draw. The entry stays joined, so the next call
    // tries again.
    if (!decoded) return callList(commands);
    if (decoded->indexCount() > 0) draw(all.stream.buffer, all.stream.place(*decoded));
}

u32 countVisiblePixels(std::span<const u8> commands) {
    if (!hostSettings().draws) return 0; // nothing is drawn, so there is nothing to wait for
    const GXPixelState before = pixelState();
    // callList sends this state with its draw, and the next draw after the count sends the
    // restored one.
    pixelState().depthWrite = pixelState().colorWrite = pixelState().alphaWrite = false;
    pixelState().alphaTest = false;
    glBeginQuery(GL_SAMPLES_PASSED, lists().query);
    callList(commands);
    glEndQuery(GL_SAMPLES_PASSED);
    pixelState() = before;
    GLuint pixels = 0;
    glGetQueryObjectuiv(lists().query, GL_QUERY_RESULT, &pixels);
    GLint samples = 0; // for each pixel; drivers may give more than were asked for
    glGetIntegerv(GL_SAMPLES, &samples);
    // The query counts samples on the card, which are scaled to 640 x 480 and rounded. At 1280 x
    // 960 with 4 samples, 16 samples make one pixel: 1600 give 100, 8 give 1 and 7 give 0. The
    // products can exceed 32 bits.
    const u64 onCard = u64(frameSize().width) * u64(frameSize().height) * u64(std::max(samples, 1));
    return u32((pixels * u64(FrameWidth * FrameHeight) + onCard / 2) / onCard);
}

// Only the pointer is kept, so the vector must stay alive until another call replaces it.
void recordDraws(std::vector<DrawRecord>* draws) { lists().log = draws; }
