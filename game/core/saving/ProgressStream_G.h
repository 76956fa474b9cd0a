/// Moves the fields of a save between the game and the save's bytes. The same code can write, check and read a save
/// with it. Numbers are big-endian and not aligned. The stream never goes beyond the end of the bytes, and once it has
/// failed it moves nothing more.
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"
#include <span>

class ProgressStream_G {
public:
    enum class Mode : u8 {
        Write,
        Check, ///< goes through the bytes and leaves the fields alone
        Read
    };

    explicit ProgressStream_G(std::span<u8> target) : bytes(target), out(target.data()), mode(Mode::Write) {}
    ProgressStream_G(std::span<const u8> source, Mode how) : bytes(source), mode(how) {}

    bool IsWriting() const { return mode == Mode::Write; }
    bool IsReading() const { return mode == Mode::Read; }
    bool IsFailed() const { return failed; }
    s32 Offset() const { return s32(offset); }

    template <class... T>
    void Fields(T&... fields) {
        (Field(fields), ...);
    }
    /// A number that is limited to this range when it is read.
    void Clamped(s32& field, s32 lowest, s32 highest);
    /// A text in `size` bytes. They end in a zero only when the text is shorter.
    template <size_t N>
    void Text(String_Z<N>& field, size_t size) {
        Text(field.Get(), N, size);
    }
    void Reserved(size_t size);
    /// Marks the border between two sections. Unless the stream is writing, it fails when the mark is missing: the save
    /// is damaged, or was made with other levels or missions.
    void Marker();
    /// The number of entries that follow: `count` while writing, otherwise the stored number. 0 when there isn't room
    /// for them.
    s32 Count(s32 count, size_t bytesEach);

private:
    void Field(u8& field);
    void Field(bool& field);
    void Field(u16& field);
    void Field(u32& field);
    void Field(s32& field);
    void Field(f32& field);
    void Field(Name_Z& field);
    void Field(Vec3f& field) { Fields(field.x, field.y, field.z); }
    void Field(Quat& field);
    template <class T, size_t N>
    void Field(T (&fields)[N]) {
        for (T& field : fields) Field(field);
    }
    void Text(char* field, size_t capacity, size_t size);

    /// Reads a number from the next bytes. While writing, it puts `value` there first.
    u32 Pass(u32 value, size_t size);
    template <class T>
    void Set(T& field, T stored) const {
        if (IsReading() && !failed) field = stored;
    }

    std::span<const u8> bytes;
    u8* out = nullptr;
    Mode mode;
    size_t offset = 0;
    bool failed = false;
};
