/*
 * Turns a stored text into lines and hands them out one by one, as pointers into the list's own
 * copy.
 */
#include "UserDefine_Z.h"

void UserDefineCmd_Z::MakeCommandList(const char* stored, u32 length) {
    text.Flush();
    position = 0;
    text.SetReserve(s32(length));
    // "a;[b]" becomes "a", a line feed, a carriage return and "b".
    for (const char* c = stored; c < stored + length && *c; ++c) {
        if (*c == '[' || *c == ']') continue;
        if (*c == ';') {
            text.Add('\n');
            text.Add('\r');
        } else {
            text.Add(*c);
        }
    }
    text.Minimize();
}

const char* UserDefineCmd_Z::GetFirstCommand(u32& length) {
    position = 0;
    return GetNextCommand(length);
}

// Moves `place` past the line and the line ends and spaces behind it, so empty lines between two
// others are never handed out.
const char* UserDefineCmd_Z::GetCommand(s32& place, u32& length) const {
    length = 0;
    const s32 size = text.GetSize();
    if (place >= size) return nullptr;
    const char* line = text.GetArrayPtr() + place;
    while (place < size && text[place] != '\n') ++place, ++length;
    while (place < size && (text[place] == '\n' || text[place] == '\r' || text[place] == ' ')) ++place;
    return line;
}

/// The record has the text's length and then the text. A length of -1 means that the text ends in a zero.
void UserDefine_Z::Load(DataReader_Z& in) {
    u32 length = in.U32();
    const char* text = reinterpret_cast<const char*>(in.View(0));
    const bool endsInZero = length == 0xFFFFFFFF;
    // The search for the zero stops at the end of the data. The skip below then includes that
    // zero.
    if (endsInZero && text) length = u32(strnlen(text, in.Left()));
    in.Skip(length + (endsInZero ? 1 : 0));
    // After a failed read the length can't be used, so the list stays empty.
    commands.MakeCommandList(text, in.IsFailed() ? 0 : length);
}
