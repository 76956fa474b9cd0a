/// A file read as a whole: from the disc, or filled from memory; then read, searched and cut into words.
#pragma once

#include "FileHdl_Z.h"
#include "Memory_Z.h"
#include "String_Z.h"

class File_Z {
public:
    File_Z() = default;
    ~File_Z() { Close(); }
    File_Z(const File_Z&) = delete;
    File_Z& operator=(const File_Z&) = delete;

    /// Makes a file in memory; null data leaves it to be filled through GetBuffer.
    bool Init(s32 size, const void* data);
    /// False when there is no such file, it is empty, the disc can't be read or the heap is full. A file that is
    /// loaded already stays.
    bool Open(const char* name, u32 mode);
    /// False when what was written could not be kept.
    bool Close();
    void Flush() {}

    /// False when not all of it is there; what is missing leaves `out` untouched, and the file is at its end.
    bool Read(void* out, u32 count);
    bool Write(const void* data, u32 count);
    u8* GetBuffer() { return buffer; }
    s32 GetSize();
    s32 GetCurPos() const { return s32(cursor); }
    void SetCurPos(u32 position);
    s32 SeekTo(s32 offset, SeekFrom origin);
    /// True from the end on.
    bool IsEOF() const { return cursor >= size; }
    const char* GetName() const { return name; }

    // Words are separated by white space; each is cut to the buffer it goes to. False at the end.
    char ReadChar();
    bool GotoNextString();
    bool ReadString(char* out, u32 capacity);
    /// Digits, signs, points and a capital E.
    bool ReadStringNumber(char* out, u32 capacity);
    /// A quoted text, or a plain word.
    bool ReadStringUnderQuote(char* out, u32 capacity);
    /// Also skips what white space follows the line.
    bool ReadLine(char* out, u32 capacity);
    bool ReadFloat(f32& value);
    bool ReadInt(s32& value);
    bool ReadInt(u32& value);
    template <size_t N>
    bool ReadString(char (&out)[N]) {
        return ReadString(out, N);
    }
    template <size_t N>
    bool ReadStringUnderQuote(char (&out)[N]) {
        return ReadStringUnderQuote(out, N);
    }
    template <size_t N>
    bool ReadLine(char (&out)[N]) {
        return ReadLine(out, N);
    }

private:
    bool Allocate(u32 newSize);

    FileHdl_Z handle; ///< open only while loading, and for files unbuffered or written
    u8* buffer = nullptr;
    u32 size = 0;
    u32 cursor = 0;
    String_Z<512> name;
};
