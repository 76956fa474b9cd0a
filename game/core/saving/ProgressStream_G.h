/// Moves the fields of a save between the game and its bytes, so that one walk over them serves to write, to check and
/// to read. Numbers are big-endian and not aligned. It never leaves its bytes; once it has failed it moves nothing
/// more.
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
    /// A number that is brought into its range when it is read.
    void Clamped(s32& field, s32 lowest, s32 highest);
    /// In so many bytes, which end in a zero only when the text is shorter.
    template <size_t N>
    void Text(String_Z<N>& field, size_t size) {
        Text(field.Get(), N, size);
    }
    void Reserved(size_t size);
    /// Between sections. Nothing else tells a save that was made with other levels or missions.
    void Marker();
    /// The number of entries that follow: the one given while writing, else the stored one. 0 when they can't be there.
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

    /// What stands in the next bytes; while writing, `value` is put there first.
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
