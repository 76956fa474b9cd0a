/// Reads the texts that describe overlays and menus: keywords, each followed by words, numbers or a block in braces.
///
///     ITEM { NAME { Press ITEM_CROSS } KEYWORD { GO } ALIGN LEFT }
///
/// Unknown words are skipped. When the text ends within a block, the log says so.
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"
#include "StaticArray_Z.h"
#include <span>

class File_Z;

/// A word that stands for a button, and the character that replaces it.
struct ButtonWord_Z {
    enum Character : u8 { Cross = 0x80, Circle, Square, Triangle, UpDown, LeftRight, DirPad, L1, R1, L2, R2 };

    const char* word;
    Character character;
};

class DescReader_Z;
/// A keyword, and the function that reads what follows it into a record.
template <class Record>
struct DescKeyword_Z {
    const char* word;
    void (*read)(DescReader_Z& in, Record& record);
};

class DescReader_Z {
public:
    using Word = String_Z<128>;
    static constexpr u8 NoFont = 255;

    /// Opens the text resource with this path and starts at its beginning.
    explicit DescReader_Z(const char* path);
    bool IsOpen() const { return file != nullptr; }

    /// Goes to the next word; false at the end.
    bool Next();
    bool Is(const char* keyword) const { return word.StrCmp(keyword) == 0; }
    /// Skips everything up to and including the next "{".
    void OpenBlock();
    /// Goes to the next word of the block; false at its end.
    bool NextInBlock();

    /// Reads what follows the current word, if it is one of these keywords; otherwise answers false.
    template <class Record, size_t N>
    bool Interpret(const DescKeyword_Z<Record> (&keywords)[N], Record& record) {
        for (const DescKeyword_Z<Record>& keyword : keywords) {
            if (!Is(keyword.word)) continue;
            keyword.read(*this, record);
            return true;
        }
        return false;
    }

    // These functions read what follows a keyword.
    /// Sets the bit if the next word is TRUE.
    void ReadFlag(u8& flags, u8 bit) {
        if (Next() && Is("TRUE")) flags |= bit;
    }
    u32 ReadNumber();
    f32 ReadFloat();
    /// Three numbers up to 255.
    Vec3f ReadColor();
    Word ReadQuoted();
    /// The first word of a block.
    Word ReadBraced();
    /// Reads a block with the name of a font. Answers its index in the system's fonts, or NoFont.
    u8 ReadFont();
    /// The words of a block, with single spaces between them. Words for buttons are replaced with their characters.
    /// `moreButtons`: words for buttons that only this kind of text knows.
    Word ReadText(std::span<const ButtonWord_Z> moreButtons);
    /// Appends the words of a block to `names`. Skips those for which there is no room.
    template <s32 Capacity>
    void ReadNames(StaticArray_Z<Name_Z, Capacity>& names) {
        for (OpenBlock(); NextInBlock();)
            if (!names.IsFull()) names.Add(Name_Z(word));
    }

private:
    const ButtonWord_Z* FindButton(std::span<const ButtonWord_Z> buttons) const;

    const char* path;
    File_Z* file = nullptr;
    Word word;
    bool complained = false;
};
