// Writes primitives vertex by vertex into a display list: the caller's, or one of our own that is drawn at once.
#include "graphics.h"
#include "packed_floats.h"
#include <algorithm>
#include <cstring>
#include <vector>

namespace {

/// Where `begin` and the vertex calls write: into the caller's block while a list is recorded, otherwise into a buffer
/// of our own, which `end` draws.
struct Recorder {
    std::span<u8> block;
    size_t used = 0;
    bool toBlock = false, overflow = false;
    std::vector<u8> immediate;

    void put(const u8* bytes, size_t count) {
        if (!toBlock) {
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

template <typename... Floats>
void putFloats(Floats... values) {
    u8 bytes[4 * sizeof...(values)];
    u8* to = bytes;
    ((to = storeFloat(to, values)), ...);
    recorder.put(bytes, sizeof bytes);
}

} // namespace

void beginList(std::span<u8> block) {
    recorder.block = block;
    recorder.used = 0;
    recorder.toBlock = true;
    recorder.overflow = false;
}

u32 endList() {
    recorder.toBlock = false;
    const size_t whole = (recorder.used + ListAlignment - 1) / ListAlignment * ListAlignment;
    if (recorder.overflow || whole > recorder.block.size()) return 0;
    std::fill(recorder.block.begin() + recorder.used, recorder.block.begin() + whole, u8(0));
    return u32(whole);
}

void begin(GXPrimitive primitive, u32 format, u16 count) {
    if (!recorder.toBlock) recorder.immediate.clear();
    const u8 head[] = {u8(u8(primitive) | (format & 7)), u8(count >> 8), u8(count)};
    recorder.put(head, sizeof head);
}

void vertexF32(f32 a, f32 b) { putFloats(a, b); }
void vertexF32(f32 a, f32 b, f32 c) { putFloats(a, b, c); }
void vertexColor(const GXColor& color) {
    const u8 bytes[] = {color.r, color.g, color.b, color.a};
    recorder.put(bytes, sizeof bytes);
}
void vertexIndex8(u8 index) { recorder.put(&index, 1); }
void vertexIndex16(u16 index) {
    u8 bytes[2];
    storeU16(bytes, index);
    recorder.put(bytes, sizeof bytes);
}

void end() {
    if (!recorder.toBlock) callList(recorder.immediate);
}
