/*
 * Reads bytes, words, lines and numbers from a buffer that holds the whole file, or from the open
 * handle. Read prefers the handle while it is open, so Open closes it once the buffer is filled.
 * `cursor` follows the position in both cases, and IsEOF compares it with `size`. The text
 * functions build on ReadChar and use SetCurPos to put a character back.
 */
#include "File_Z.h"

#include <algorithm>
#include <cstdlib>

namespace {

/// The size and the alignment of a buffer are multiples of this.
constexpr u32 BufferUnit = 32;

constexpr bool IsSpace(char c) { return c == ' ' || c == '\t' || c == '\n' || c == '\r'; }
constexpr bool IsLineEnd(char c) { return c == '\n' || c == '\r'; }
constexpr bool IsNumberPart(char c) { return (c >= '0' && c <= '9') || c == '-' || c == '.' || c == '+' || c == 'E'; }

/// A text to which characters are added; those that don't fit are dropped.
class Word {
public:
    Word(char* text, u32 capacity) : end(text), left(capacity) { Terminate(); }
    void Add(char c) {
        // The last place is kept for the 0: with a capacity of 4, "hello" becomes "hel".
        if (left <= 1) return;
        *end++ = c;
        --left;
        Terminate();
    }

private:
    void Terminate() {
        if (left > 0) *end = 0;
    }
    char* end;
    u32 left;
};

} // namespace

bool File_Z::Allocate(u32 newSize) {
    // Rounds up to whole units: 33 bytes take 64. An empty file still takes 32; `size` keeps the
    // exact length.
    const u32 room = std::max((newSize + BufferUnit - 1) / BufferUnit * BufferUnit, BufferUnit);
    buffer = static_cast<u8*>(Z_Alloc(room, "File_Z", BufferUnit));
    size = buffer ? newSize : 0;
    cursor = 0;
    return buffer != nullptr;
}

bool File_Z::Init(s32 newSize, const void* data) {
    // Frees the old buffer first, so `data` must not point into it.
    Close();
    if (newSize < 0 || !Allocate(u32(newSize))) return false;
    if (data) std::memcpy(buffer, data, size);
    return true;
}

bool File_Z::Open(const char* newName, u32 mode) {
    if (buffer) return true;
    if (!handle.Open(newName, mode)) return false;
    name.StrCpy(newName);
    cursor = size = 0;
    if (!(mode & FileMode::Read)) return true;

    const s32 length = handle.GetSize();
    if (mode & FileMode::Unbuffered) {
        size = u32(length);
        return true;
    }
    const bool loaded = length > 0 && Allocate(u32(length)) && handle.Read(buffer, length) == length;
    handle.Close();
    // After a short read, the buffer is only partly filled. Close frees it, so that a later Open
    // doesn't take the file for loaded.
    if (!loaded) Close();
    return loaded;
}

bool File_Z::Close() {
    const bool kept = handle.Close();
    Z_Free(buffer);
    buffer = nullptr;
    size = cursor = 0;
    return kept;
}

bool File_Z::Read(void* out, u32 count) {
    if (count == 0) return true;
    u32 done = 0;
    if (handle.IsOpened()) {
        done = u32(std::max(handle.Read(out, s32(count)), 0));
    } else if (cursor < size) {
        // SetCurPos may have put `cursor` beyond the end; without the test above, the subtraction
        // would wrap. With 2 of 4 bytes left, 2 are copied and the answer is false.
        done = std::min(count, size - cursor);
        std::memcpy(out, buffer + cursor, done);
    }
    // After a failed read, the position is the end of the file. Otherwise, a loop that waits for the end would never
    // stop.
    cursor = done == count ? cursor + count : std::max(cursor, size);
    return done == count;
}

bool File_Z::Write(const void* data, u32 count) {
    if (count == 0) return true;
    const s32 done = handle.Write(data, s32(count));
    cursor += u32(std::max(done, 0));
    return u32(done) == count;
}

s32 File_Z::GetSize() { return handle.IsOpened() ? handle.GetSize() : s32(size); }

void File_Z::SetCurPos(u32 position) {
    cursor = position;
    if (handle.IsOpened()) handle.Seek(s32(position), SeekFrom::Start);
}

s32 File_Z::SeekTo(s32 offset, SeekFrom origin) {
    const s32 from = origin == SeekFrom::Start ? 0 : origin == SeekFrom::Current ? GetCurPos() : GetSize();
    // In unsigned numbers, a negative offset wraps to the right sum: 10 and -3 give 7. The result
    // isn't checked against the ends of the file.
    SetCurPos(u32(from) + u32(offset));
    return GetCurPos();
}

char File_Z::ReadChar() {
    char c = 0;
    Read(&c, 1);
    return c;
}

bool File_Z::GotoNextString() {
    while (!IsEOF()) {
        if (IsSpace(ReadChar())) continue;
        SetCurPos(cursor - 1);
        return true;
    }
    return false;
}

bool File_Z::ReadString(char* out, u32 capacity) {
    Word word(out, capacity);
    if (!GotoNextString()) return false;
    for (char c = ReadChar(); !IsSpace(c); c = ReadChar()) {
        word.Add(c);
        // Tested after adding, so that the last character of the file is kept.
        if (IsEOF()) break;
    }
    return true;
}

bool File_Z::ReadStringNumber(char* out, u32 capacity) {
    Word word(out, capacity);
    if (!GotoNextString()) return false;
    while (!IsEOF()) {
        const char c = ReadChar();
        if (!IsNumberPart(c)) {
            // The character that ends the number stays unread: of "12,5", 12 is taken and the
            // comma comes next.
            SetCurPos(cursor - 1);
            break;
        }
        word.Add(c);
    }
    return true;
}

bool File_Z::ReadStringUnderQuote(char* out, u32 capacity) {
    Word word(out, capacity);
    if (!GotoNextString()) return false;
    const u32 start = cursor;
    if (ReadChar() != '"') {
        SetCurPos(start);
        return ReadString(out, capacity);
    }
    // Spaces and line ends belong to the text here. Without a closing quote, it runs to the end of
    // the file.
    while (!IsEOF()) {
        const char c = ReadChar();
        if (c == '"') break;
        word.Add(c);
    }
    return true;
}

bool File_Z::ReadLine(char* out, u32 capacity) {
    Word word(out, capacity);
    if (IsEOF()) return false;
    while (!IsEOF()) {
        const char c = ReadChar();
        if (IsLineEnd(c)) {
            // Also takes the \n of a \r\n, which would otherwise count as an empty line.
            GotoNextString();
            break;
        }
        word.Add(c);
    }
    return true;
}

bool File_Z::ReadFloat(f32& value) {
    char text[256];
    if (!ReadStringNumber(text, sizeof text)) return false;
    value = std::strtof(text, nullptr);
    return true;
}

bool File_Z::ReadInt(s32& value) {
    char text[256];
    if (!ReadStringNumber(text, sizeof text)) return false;
    // The conversion stops at a decimal point: "1.5" gives 1, though the position is already after
    // the whole text.
    value = s32(std::strtol(text, nullptr, 10));
    return true;
}

bool File_Z::ReadInt(u32& value) {
    s32 number = 0;
    if (!ReadInt(number)) return false;
    value = u32(number);
    return true;
}
