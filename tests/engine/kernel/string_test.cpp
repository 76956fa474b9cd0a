/*
 * These tests check strings of fixed capacity, comparison without case, the spelling of ids and
 * the program's own formatting. Output that does not fit is cut and always ends with a terminator.
 */
#include "String_Z.h"
#include <gtest/gtest.h>

TEST(Strings, AreCutAtTheirCapacity) {
    // The capacity includes the terminator, so seven characters fit.
    String_Z<8> text("abc");
    EXPECT_TRUE(text.StrCat("defg"));
    EXPECT_FALSE(text.StrCat("h"));
    EXPECT_STREQ(text, "abcdefg");
    // The argument is "efg" inside the text itself. The full result "efg!1234567" is cut after
    // seven characters.
    text.Sprintf("%s!%d", text.Get() + 4, 1'234'567);
    EXPECT_STREQ(text, "efg!123") << "a text may be its own argument";
    text.StrCpy(text.Get() + 4);
    text.SprintfCat("-%s", text.Get());
    EXPECT_STREQ(text, "123-123");
    EXPECT_TRUE(text.StrCpy(nullptr));
    EXPECT_TRUE(text.IsEmpty());
}

TEST(Strings, CompareWithoutCase) {
    EXPECT_EQ(fstricmp("Source", "SOURCE"), 0);
    EXPECT_EQ(fstricmp("", ""), 0);
    // The result only tells equal from different. It gives no order, so it cannot be used for
    // sorting.
    EXPECT_EQ(fstricmp("abc", "abd"), 1);
    EXPECT_EQ(fstricmp("abd", "abc"), 1);
    EXPECT_EQ(fstricmp("abc", "abcd"), 1);
}

TEST(Strings, SpellNumbersAsNames) {
    char name[17];
    // Each hexadecimal digit becomes a letter counted from 'A', lowest digit first: 8 gives 'I'
    // and 1 gives 'B'. The second number follows in the same way, 0xF as 'P'.
    fsprintfID(name, 0x12345678, 0xF);
    EXPECT_STREQ(name, "IHGFEDCBPAAAAAAA");
}

TEST(Strings, FormatsFromFilesAreHarmless) {
    const FormatArg_Z args[] = {s32(-42), 1.5f, "text"};
    struct {
        const char* format;
        const char* expected; ///< null when only the length counts
    } cases[] = {
        {"%d|%.2f|%s", "-42|1.50|text"},
        {"%05d|%8.3f|%-6s|", "-0042|   1.500|text  |"},
        {"%x", "ffffffd6"},
        {"%u%%", "4294967254%"},
        {"%ld", "-42"},
        {"%s|%s|%s|%s|%d", "||text||"}, // wrong types, and more placeholders than arguments
        {"%n%p%q%", ""},                // unknown, and unfinished
        {"%99999999999d", nullptr},
        {"%.3s%2$s", nullptr},
    };
    for (auto& [format, expected] : cases) {
        char out[32];
        s32 length = Vsprintf(out, sizeof out, format, args, 3);
        EXPECT_EQ(length, s32(std::strlen(out))) << format;
        EXPECT_STREQ(out, expected ? expected : out) << format;
    }
    char small[4];
    // The result is the length written, not the 6 characters that the whole text would need.
    EXPECT_EQ(FormatText(small, sizeof small, "%s%s", "ab", "cdef"), 3);
    EXPECT_STREQ(small, "abc");
}
