/*
 * Checks File_Z first as a reader of text in memory, then with files on a test disc. The text
 * tests load a string with Init, read words, numbers or lines from it, and look at what is left,
 * because where a read stops decides what the next one sees. The disc tests show when a file still
 * needs the drive, and that written files land in the write folder.
 */
#include "File_Z.h"
#include "TestDisc.h"
#include "TestHeap.h"
#include <gtest/gtest.h>

namespace {

class TextFile : public testing::Test {
protected:
    File_Z& Text(const std::string& text) {
        EXPECT_TRUE(file.Init(s32(text.size()), text.data()));
        return file;
    }
    /// The text that is still unread.
    std::string Rest() {
        std::string rest;
        while (!file.IsEOF()) rest += file.ReadChar();
        return rest;
    }

    // Declared before file, so that it is destroyed after it.
    TestHeap heap;
    File_Z file;
    char word[16] = "";
};

TEST_F(TextFile, WhiteSpaceSeparatesWords) {
    Text("\r\n  lamp\tcrate \n");
    EXPECT_TRUE(file.ReadString(word));
    EXPECT_STREQ(word, "lamp");
    EXPECT_TRUE(file.ReadString(word));
    EXPECT_STREQ(word, "crate");
    EXPECT_FALSE(file.ReadString(word));
    EXPECT_STREQ(word, "");
}

TEST_F(TextFile, ALongWordIsCutAndTheNextOneStaysWhole) {
    Text("incomprehensibilities lamp");
    // Room for four letters and the closing zero. The rest of the long word is dropped, not
    // returned as the next word.
    char little[5];
    EXPECT_TRUE(file.ReadString(little));
    EXPECT_STREQ(little, "inco");
    EXPECT_TRUE(file.ReadString(little));
    EXPECT_STREQ(little, "lamp");
}

TEST_F(TextFile, ANumberEndsAtTheFirstOtherCharacter) {
    // Only a capital E begins an exponent: 12.5E3 is 12500, while 1e5 stops after the 1.
    const struct {
        const char* text;
        f32 value;
        const char* rest;
    } cases[] = {{" 12.5E3,", 12500, ","}, {"-3x", -3, "x"}, {"1e5", 1, "e5"}, {"+.5 ", 0.5f, " "}, {"7", 7, ""}};
    for (const auto& c : cases) {
        Text(c.text);
        f32 value = 0;
        EXPECT_TRUE(file.ReadFloat(value)) << c.text;
        EXPECT_EQ(value, c.value) << c.text;
        EXPECT_EQ(Rest(), c.rest) << c.text;
    }
    s32 whole = 5;
    EXPECT_TRUE(Text("-42").ReadInt(whole));
    EXPECT_EQ(whole, -42);
    // A failed read leaves the variable alone, so whole keeps -42.
    EXPECT_FALSE(Text("  ").ReadInt(whole));
    EXPECT_EQ(whole, -42);
}

TEST_F(TextFile, QuotesKeepBlanks) {
    // A quoted word leaves the blank after its closing quote unread, but a plain word takes the
    // blank with it. A quote that is never closed reaches to the end of the text.
    const struct {
        const char *text, *word, *rest;
    } cases[] = {{" \"a b\" c", "a b", " c"}, {" plain c", "plain", "c"}, {"\"never closed", "never closed", ""}};
    for (const auto& c : cases) {
        Text(c.text);
        EXPECT_TRUE(file.ReadStringUnderQuote(word)) << c.text;
        EXPECT_STREQ(word, c.word);
        EXPECT_EQ(Rest(), c.rest) << c.text;
    }
}

TEST_F(TextFile, ReadingALineSkipsTheBlanksAfterIt) {
    Text("  abc\r\n\r\n  def");
    EXPECT_TRUE(file.ReadLine(word));
    EXPECT_STREQ(word, "  abc");
    // The first read also took the empty line and the blanks before def. Only the blanks at the
    // very start of the text were kept.
    EXPECT_TRUE(file.ReadLine(word));
    EXPECT_STREQ(word, "def");
    EXPECT_FALSE(file.ReadLine(word));
}

TEST_F(TextFile, AReadPastTheEndFailsAndEndsTheFile) {
    Text("0123456789");
    EXPECT_EQ(file.SeekTo(-4, SeekFrom::End), 6);
    // Four bytes are left from position 6. They are delivered although the read fails, and the
    // zeros that word began with end the text.
    EXPECT_FALSE(file.Read(word, 8));
    EXPECT_STREQ(word, "6789");
    EXPECT_TRUE(file.IsEOF());
    file.SetCurPos(400);
    EXPECT_TRUE(file.IsEOF());
    EXPECT_FALSE(file.Read(word, 1));
}

TEST(FileOnDisc, IsReadWholeAndThenNeedsNoDisc) {
    TestHeap heap;
    TestDisc disc({{"NOTE.TSC", "wake the cat"}, {"EMPTY.TSC", ""}});
    File_Z file;
    // An empty file is refused just like a missing one.
    EXPECT_FALSE(file.Open("EMPTY.TSC", FileMode::Read));
    EXPECT_FALSE(file.Open("LOST.TSC", FileMode::Read));
    ASSERT_TRUE(file.Open("Note.tsc", FileMode::Read));

    setDriveFault(DriveStatus::CoverOpen);
    EXPECT_TRUE(file.Open("Note.tsc", FileMode::Read)) << "it is loaded already";
    char line[32];
    EXPECT_TRUE(file.ReadLine(line));
    EXPECT_STREQ(line, "wake the cat");

    File_Z late;
    // This object has nothing loaded, so it needs the drive and fails.
    EXPECT_FALSE(late.Open("Note.tsc", FileMode::Read));
    setDriveFault(DriveStatus::Ready);
    ASSERT_TRUE(late.Open("Note.tsc", FileMode::Read | FileMode::Unbuffered));
    EXPECT_EQ(late.SeekTo(5, SeekFrom::Start), 5);
    EXPECT_TRUE(late.ReadString(line));
    EXPECT_STREQ(line, "the");
    // The word began at 5 and ended before 8, and its blank was taken too. From 9, one step leads
    // to 10.
    EXPECT_EQ(late.SeekTo(1, SeekFrom::Current), 10);
}

TEST(FileOnDisc, IsWrittenIntoTheWriteFolder) {
    TestHeap heap;
    TestDisc disc({{"NOTE.TSC", "..."}});
    File_Z file;
    ASSERT_TRUE(file.Open("SHOT.TGA", FileMode::Write));
    EXPECT_TRUE(file.Write("pixels", 6));
    EXPECT_TRUE(file.Close());
    EXPECT_EQ(disc.ReadWritten("SHOT.TGA"), "pixels");
}

} // namespace
