/// A file on the disc or in memory, which can be read by bytes, words or lines. It is loaded as a whole, unless it is
/// opened with FileMode::Unbuffered.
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

    /// Makes a file in memory from a copy of `data`. When `data` is null, the caller fills the file through GetBuffer.
    bool Init(s32 size, const void* data);
    /// False when there is no such file, the disc can't be read, or a file that must be loaded is empty or too large
    /// for the heap. Does nothing when a file is loaded already.
    bool Open(const char* name, u32 mode);
    /// False when the written data couldn't be saved.
    bool Close();
    void Flush() {}

    /// False when the file has fewer bytes left. The file is then at its end, and the rest of `out` is as it was.
    bool Read(void* out, u32 count);
    bool Write(const void* data, u32 count);
    u8* GetBuffer() { return buffer; }
    s32 GetSize();
    s32 GetCurPos() const { return s32(cursor); }
    void SetCurPos(u32 position);
    s32 SeekTo(s32 offset, SeekFrom origin);
    /// Whether the position is at the end of the file or beyond.
    bool IsEOF() const { return cursor >= size; }
    const char* GetName() const { return name; }

    // Words are separated by white space. One that is too long for its buffer is cut. At the end of the file, ReadChar
    // answers 0, and the other functions answer false.
    char ReadChar();
    bool GotoNextString();
    bool ReadString(char* out, u32 capacity);
    /// Reads a number as text: digits, plus and minus signs, decimal points and capital Es.
    bool ReadStringNumber(char* out, u32 capacity);
    /// A quoted text, or a plain word.
    bool ReadStringUnderQuote(char* out, u32 capacity);
    /// Also skips the white space after the line, including any empty lines.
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

    FileHdl_Z handle; ///< open only during loading, or if the file is unbuffered or written to
    u8* buffer = nullptr;
    u32 size = 0;
    u32 cursor = 0;
    String_Z<512> name;
};
