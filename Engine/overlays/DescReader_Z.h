/// Reads the texts that describe overlays and menus: keywords, each followed by words, numbers or a block in braces.
///
///     ITEM { NAME { Press ITEM_CROSS } KEYWORD { GO } ALIGN LEFT }
///
/// Words that nobody knows are passed over. A brace that is left open ends the text, with a line in the log.
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"
#include "StaticArray_Z.h"
#include <span>

class File_Z;

/// A word that stands for the picture of a button, which is a character of the font.
struct ButtonWord_Z {
    enum Character : u8 { Cross = 0x80, Circle, Square, Triangle, UpDown, LeftRight, DirPad, L1, R1, L2, R2 };

    const char* word;
    Character character;
};

class DescReader_Z;
/// Reads what follows a keyword into a record.
template <class Record>
struct DescKeyword_Z {
    const char* word;
    void (*read)(DescReader_Z& in, Record& record);
};

class DescReader_Z {
public:
    using Word = String_Z<128>;
    static constexpr u8 NoFont = 255;

    /// From the start of the text resource of that path.
    explicit DescReader_Z(const char* path);
    bool IsOpen() const { return file != nullptr; }

    /// Goes to the next word; false at the end.
    bool Next();
    bool Is(const char* keyword) const { return word.StrCmp(keyword) == 0; }
    /// Goes behind the next "{".
    void OpenBlock();
    /// Goes to the next word of the block; false at its end.
    bool NextInBlock();

    /// False when the word is none of these.
    template <class Record, size_t N>
    bool Interpret(const DescKeyword_Z<Record> (&keywords)[N], Record& record) {
        for (const DescKeyword_Z<Record>& keyword : keywords) {
            if (!Is(keyword.word)) continue;
            keyword.read(*this, record);
            return true;
        }
        return false;
    }

    // What follows a keyword.
    /// TRUE sets the bit.
    void ReadFlag(u8& flags, u8 bit) {
        if (Next() && Is("TRUE")) flags |= bit;
    }
    u32 ReadNumber();
    f32 ReadFloat();
    /// Three numbers up to 255.
    Vec3f ReadColor();
    Word ReadQuoted();
    /// The one word in a block.
    Word ReadBraced();
    /// The place among the system's fonts of the one that a block names.
    u8 ReadFont();
    /// The words of a block, parted by single spaces. Those for buttons become their characters: the ones that every
    /// text knows, and `moreButtons`.
    Word ReadText(std::span<const ButtonWord_Z> moreButtons);
    /// Adds the words of a block, as far as there is room.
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
