/*
 * Stores characters with their places on the pages, then links to the pages. AddRow cuts a UTF-8
 * text into characters by their first bytes.
 */
#include "FontWriter.h"

/// How many bytes a character has, by its first byte.
static size_t Length(char first) {
    const u8 byte = u8(first);
    return byte < 0xC0 ? 1 : byte < 0xE0 ? 2 : byte < 0xF0 ? 3 : 4;
}

FontWriter& FontWriter::AddRow(const std::string& text, u32 page, Vec2f corner, Vec2f size, f32 gap) {
    for (size_t at = 0; at < text.size(); at += Length(text[at])) {
        characters.push_back(
            {.text = text.substr(at, Length(text[at])), .page = page, .corner0 = corner, .corner1 = corner + size});
        // With a width of 14 and a gap of 2, a character at x = 1 is followed by one at 17.
        corner.x += size.x + gap;
    }
    return *this;
}

FontWriter::operator ByteWriter() const {
    ByteWriter out;
    out.U32(u32(characters.size()));
    for (const Character& character : characters) {
        u32 code = 0;
        // The code is the UTF-8 bytes themselves, not the code point: C3 A9 becomes 0xC3A9.
        for (char byte : character.text) code = code << 8 | u8(byte);
        out.U32(code).U32(character.page).F32(character.offset).V2(character.corner0).V2(character.corner1);
    }
    return out.Links(pages);
}
