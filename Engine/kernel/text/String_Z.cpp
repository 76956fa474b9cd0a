/*
 * Copies, joins, compares and formats texts in buffers of a given capacity. CopyText does the
 * cutting and sets the closing zero, and AppendText and PrintText end in it. Vsprintf walks a
 * format, reads each conversion into a Conversion and has WriteArgument build a new format for
 * snprintf from it, after checking the kind of the argument.
 */
#include "String_Z.h"
#include <algorithm>
#include <cstdio>
#include <cstdlib>

bool CopyText(char* out, size_t capacity, const char* text) {
    if (!text) text = "";
    size_t length = std::strlen(text);
    // With a capacity of 4, "abcd" is cut to "abc" and the answer is false. The capacity must be
    // at least 1, since 0 - 1 wraps round to the largest size_t.
    size_t copied = std::min(length, capacity - 1);
    std::memmove(out, text, copied);
    out[copied] = 0;
    return copied == length;
}

bool AppendText(char* out, size_t capacity, const char* text) {
    size_t length = std::strlen(out);
    return CopyText(out + length, capacity - length, text);
}

s32 fstricmp(const char* a, const char* b) {
    for (; CharToLower(u8(*a)) == CharToLower(u8(*b)); ++a, ++b)
        if (*a == 0) return 0;
    return 1;
}

void fsprintfID(char (&out)[17], u32 a, u32 b) {
    for (s32 i = 0; i < 8; ++i) {
        // The digits 0 to 15 become A to P: 0x1F gives "PB" and then "A" six times.
        out[i] = char('A' + (a >> 4 * i & 15));
        out[8 + i] = char('A' + (b >> 4 * i & 15));
    }
    out[16] = 0;
}

void UpperCase(char* text) {
    for (; *text; ++text)
        if (*text >= 'a' && *text <= 'z') *text = char(*text - 32);
}

void PrintText(char* out, size_t capacity, const char* format, va_list args) {
    char text[4096]; // not written straight to `out`, which may be an argument
    std::vsnprintf(text, sizeof text, format, args);
    CopyText(out, capacity, text);
}

/// A conversion in a format: "%-08.3f" has the flags "-0", width 8, precision 3 and kind 'f'.
struct Conversion {
    char flags[6] = "";
    s32 width = 0;
    s32 precision = -1; ///< -1 for none
    char kind = 0;
};

/// Reads the conversion that follows a percent sign. Answers the text after it.
static const char* ReadConversion(const char* at, Conversion& conversion) {
    auto number = [&at] {
        constexpr s32 Widest = 999;
        s32 value = 0;
        // The limit keeps a long row of digits from overflowing: "12345" goes 1, 12, 123, 999,
        // 999.
        for (; *at >= '0' && *at <= '9'; ++at) value = std::min(value * 10 + (*at - '0'), Widest);
        return value;
    };
    // strchr also finds the closing zero, so the end of the format is tested first. A repeated
    // flag is kept once, so five flags and a zero fill the 6 characters at most.
    for (; *at && std::strchr("-+ 0#", *at); ++at)
        if (char flag[2] = {*at, 0}; !std::strchr(conversion.flags, *at)) AppendText(conversion.flags, flag);
    conversion.width = number();
    if (*at == '.') {
        ++at;
        conversion.precision = number();
    }
    while (*at == 'l' || *at == 'h') ++at;
    conversion.kind = *at;
    // At the end of the format the position stays on the zero, so that Vsprintf stops there.
    return *at ? at + 1 : at;
}

/// Writes an argument. If it isn't of the kind that the conversion needs, writes nothing.
static void WriteArgument(char* out, size_t capacity, const Conversion& conversion, const FormatArg_Z& arg) {
    FormatArg_Z::Kind wanted = conversion.kind == 's'   ? FormatArg_Z::Text
                               : conversion.kind == 'f' ? FormatArg_Z::Float
                                                        : FormatArg_Z::Int;
    if (arg.kind != wanted) return;
    char format[16];
    // "%-08.3f" becomes "%-0*.*f", with 8 and 3 passed as arguments. A precision of -1 counts as
    // none.
    std::snprintf(format, sizeof format, "%%%s*.*%c", conversion.flags, conversion.kind);
#pragma GCC diagnostic push
#pragma GCC diagnostic ignored "-Wformat-nonliteral"
    if (wanted == FormatArg_Z::Text)
        std::snprintf(out, capacity, format, conversion.width, conversion.precision, arg.text ? arg.text : "");
    else if (wanted == FormatArg_Z::Float)
        std::snprintf(out, capacity, format, conversion.width, conversion.precision, double(arg.real));
    else
        std::snprintf(out, capacity, format, conversion.width, conversion.precision, u32(arg.number));
#pragma GCC diagnostic pop
}

s32 Vsprintf(char* out, size_t capacity, const char* format, const FormatArg_Z* args, s32 count) {
    size_t length = 0;
    out[0] = 0;
    while (*format && length + 1 < capacity) {
        if (*format != '%') {
            out[length++] = *format++;
            out[length] = 0;
            continue;
        }
        Conversion conversion;
        format = ReadConversion(format + 1, conversion);
        if (conversion.kind == '%') {
            AppendText(out, capacity, "%");
        } else if (conversion.kind && std::strchr("sdiucxXf", conversion.kind) && count > 0) {
            WriteArgument(out + length, capacity - length, conversion, *args);
            // An argument of the wrong kind is used up too, so the later ones stay with their
            // conversions.
            ++args;
            --count;
        }
        // Counts what is really in the buffer, even when snprintf had to cut the result.
        length += std::strlen(out + length);
    }
    return s32(length);
}
