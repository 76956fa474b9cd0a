/*
 * Classifies the sign at the start of a text and measures its bytes, so that a reader can go on at
 * `at + bytes`. The getters decode an escape later from the same text, which must therefore still
 * exist.
 */
#include "TextSign.h"
#include "Fonts_Z.h"
#include <algorithm>
#include <string_view>

namespace {

constexpr std::string_view SizeMark = "§", HardSpace = "²";
constexpr s32 EscapeDigits = 3;

bool StartsWith(const char* text, std::string_view mark) { return std::strncmp(text, mark.data(), mark.size()) == 0; }

/// What follows the mark of an escape; empty when the text ends too early.
std::string_view ValueOf(const TextSign& sign, size_t markBytes) {
    return size_t(sign.bytes) == markBytes + EscapeDigits ? std::string_view(sign.at + markBytes, EscapeDigits) : "";
}

bool IsNumber(std::string_view value) {
    return !value.empty() && std::ranges::all_of(value, [](char c) { return c >= '0' && c <= '9'; });
}

} // namespace

TextSign::TextSign(const char* text) : at(text) {
    size_t length = Fonts_Z::GetUTF8CharBytes(text);
    if (!*text) {
        kind = End;
    } else if (*text == '~') {
        kind = LineBreak;
    } else if (*text == '^' || StartsWith(text, SizeMark)) {
        kind = *text == '^' ? ColorChange : SizeChange;
        length += EscapeDigits;
    }
    // strnlen stops at the final zero: `^900` has 1 + 3 = 4 bytes, but a text that ends after `^9`
    // gives 2, which ValueOf recognises as cut off.
    bytes = s32(strnlen(text, length));
}

f32 TextSign::Width(const Fonts_Z& font) const {
    return kind == Character ? f32(Max(font.GetSizeChar(StartsWith(at, HardSpace) ? " " : at), 0)) : 0;
}

bool TextSign::MayBreakLine() const { return *at == '|' || (*at == ' ' && at[1] != '!' && at[1] != '?'); }

Vec3f TextSign::GetColor() const {
    const std::string_view value = ValueOf(*this, 1);
    if (value.empty()) return VEC3F_NULL;
    // One character that isn't a digit makes all three count as letters. `^900` gives red 0.5 * 9
    // / 9 = 0.5, as much as COLOR_WHITE has.
    const auto channel = [digits = IsNumber(value)](char c) {
        return digits ? 0.5f * f32(c - '0') / 9 : 0.5f * f32(c - 'A') / 26;
    };
    return {channel(value[0]), channel(value[1]), channel(value[2])};
}

f32 TextSign::GetSizeFactor(f32 current) const {
    const std::string_view value = ValueOf(*this, SizeMark.size());
    // `150` gives (100 + 50 + 0) / 100 = 1.5.
    return IsNumber(value) ? f32((value[0] - '0') * 100 + (value[1] - '0') * 10 + value[2] - '0') / 100 : current;
}
