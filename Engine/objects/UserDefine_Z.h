/// The text that a level attaches to a node, a bone or an object: lines of keywords that the game understands.
///
///     u32 length;
///     for (const char* line = text.GetFirstCommand(length); line; line = text.GetNextCommand(length)) ...
#pragma once

#include "ResourceObject_Z.h"

/// Splits a text into lines. They point into the text and don't end in a zero: compare `length` characters at most.
class UserDefineCmd_Z {
public:
    /// Takes a text as it is stored: ";" ends a line, "[" and "]" are ignored.
    void MakeCommandList(const char* stored, u32 length);

    /// Answers null, and sets `length` to 0, when there is no line left.
    const char* GetFirstCommand(u32& length);
    const char* GetNextCommand(u32& length) { return GetCommand(position, length); }
    /// The next line, for callers that keep their own position in the text, which starts at 0.
    const char* GetCommand(s32& place, u32& length) const;

private:
    DynArray_Z<char> text;
    s32 position = 0; ///< of the next line
};

class UserDefine_Z : public ResourceObject_Z {
public:
    void Load(DataReader_Z& in) override;
    const char* GetFirstCommand(u32& length) { return commands.GetFirstCommand(length); }
    const char* GetNextCommand(u32& length) { return commands.GetNextCommand(length); }
    const char* GetCommand(s32& place, u32& length) const { return commands.GetCommand(place, length); }

private:
    UserDefineCmd_Z commands;
};
