/// Texts in buffers of a fixed size. All functions cut a text that doesn't fit, and always end it with a zero.
#pragma once

#include "NumberTypes.h"
#include <cstdarg>
#include <cstring>

/// Copies a text. Null counts as an empty text. False when it didn't fit and was cut.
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

/// 0 when the texts are equal, else 1; it gives no order. The case of the letters A to Z makes no difference.
s32 fstricmp(const char* a, const char* b);
/// Writes two numbers as 16 letters, the lowest digit of each first. An object that is created without a name gets such
/// a text as its name.
void fsprintfID(char (&out)[17], u32 a, u32 b);
void UpperCase(char* text);

/// Turns A to Z into lower case; other bytes stay as they are.
constexpr u8 CharToLower(u8 c) { return c >= 'A' && c <= 'Z' ? u8(c + 32) : c; }

/// An argument for Vsprintf.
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
/// Formats a text. The format may come from a file, and so may be wrong. It knows %s %d %i %u %c %x %X %f %% with
/// flags, width and precision. An argument that is missing or of the wrong kind prints nothing. Answers the length
/// written.
s32 Vsprintf(char* out, size_t capacity, const char* format, const FormatArg_Z* args, s32 count);
template <class... Args>
s32 FormatText(char* out, size_t capacity, const char* format, Args... args) {
    const FormatArg_Z list[] = {FormatArg_Z(args)..., FormatArg_Z(0)};
    return Vsprintf(out, capacity, format, list, s32(sizeof...(args)));
}

/// A text of at most N - 1 characters, stored in the object itself.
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

/// Like vsnprintf, but `out` itself may be one of the arguments.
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
