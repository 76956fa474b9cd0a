/// Texts of the engine live in fixed buffers. Every operation cuts at the capacity and keeps the final zero.
#pragma once

#include "NumberTypes.h"
#include <cstdarg>
#include <cstring>

/// Copies a text, cut to fit; a null source is empty. Answers false when it was cut.
bool CopyText(char* out, size_t capacity, const char* text);
bool AppendText(char* out, size_t capacity, const char* text);
template <size_t N>
bool CopyText(char (&out)[N], const char* text) {
    return CopyText(out, N, text);
}
template <size_t N>
bool AppendText(char (&out)[N], const char* text) {
    return AppendText(out, N, text);
}

/// 0 when the texts are equal but for the case of A to Z, else 1; there is no order.
s32 fstricmp(const char* a, const char* b);
/// Spells two numbers as 16 letters, least significant digit first: the name of an object created without one.
void fsprintfID(char (&out)[17], u32 a, u32 b);
void UpperCase(char* text);

/// The lower-case form of A to Z; every other byte is itself.
constexpr u8 CharToLower(u8 c) { return c >= 'A' && c <= 'Z' ? u8(c + 32) : c; }

/// One argument for a format that comes from a file.
struct FormatArg_Z {
    enum Kind : u8 { Int, Float, Text } kind;
    union {
        s64 number;
        f32 real;
        const char* text;
    };
    FormatArg_Z(s32 value) : kind(Int), number(value) {}
    FormatArg_Z(u32 value) : kind(Int), number(value) {}
    FormatArg_Z(f32 value) : kind(Float), real(value) {}
    FormatArg_Z(const char* value) : kind(Text), text(value) {}
};
/// The one formatter for formats from files: knows %s %d %i %u %c %x %X %f %% with flags, width and precision; an
/// argument that is missing or of another kind prints nothing. Answers the length written.
s32 Vsprintf(char* out, size_t capacity, const char* format, const FormatArg_Z* args, s32 count);
template <class... Args>
s32 FormatText(char* out, size_t capacity, const char* format, Args... args) {
    const FormatArg_Z list[] = {FormatArg_Z(args)..., FormatArg_Z(0)};
    return Vsprintf(out, capacity, format, list, s32(sizeof...(args)));
}

/// A text of at most N - 1 characters inside its owner.
template <size_t N>
class String_Z {
public:
    constexpr String_Z() = default;
    explicit String_Z(const char* text) { StrCpy(text); }

    char* Get() { return text; }
    const char* Get() const { return text; }
    operator const char*() const { return text; }
    static constexpr size_t Capacity() { return N; }
    bool IsEmpty() const { return text[0] == 0; }
    s32 StrLen() const { return s32(std::strlen(text)); }
    s32 StrCmp(const char* other) const { return std::strcmp(text, other); }

    void Empty() { text[0] = 0; }
    /// False when the text was cut.
    bool StrCpy(const char* from) { return CopyText(text, N, from); }
    bool StrCat(const char* more) { return AppendText(text, N, more); }
    __attribute__((format(printf, 2, 3))) void Sprintf(const char* format, ...);
    __attribute__((format(printf, 2, 3))) void SprintfCat(const char* format, ...);

private:
    char text[N] = {};
};

/// vsnprintf that never leaves a text without its end; a text may be one of its own arguments.
__attribute__((format(printf, 3, 0))) void PrintText(char* out, size_t capacity, const char* format, va_list args);

template <size_t N>
void String_Z<N>::Sprintf(const char* format, ...) {
    va_list args;
    va_start(args, format);
    PrintText(text, N, format, args);
    va_end(args);
}
template <size_t N>
void String_Z<N>::SprintfCat(const char* format, ...) {
    size_t length = std::strlen(text);
    va_list args;
    va_start(args, format);
    PrintText(text + length, N - length, format, args);
    va_end(args);
}
