/*
 * These tests cover the texts of the game: loading them from console scripts, storing them,
 * choosing a language, and the tables of button names and disc errors. A script line calls the
 * registered command, which stores its text with AddString, and TT reads it back by id.
 * SetLanguage only queues the script, so its texts appear once the session has run, while
 * SwitchLanguage has them in place when it returns.
 */
#include "ConsoleSession.h"
#include "Language_Z.h"
#include "SoundManager_Z.h"
#include "host_settings.h"
#include <gmock/gmock.h>

namespace {

// In "TransText 9 Katze", parameter 1 is the id 9 and parameter 2 the text.
bool TransText() {
    AddString(gData.Cons->GetParamInt(1), gData.Cons->GetParamStr(2));
    return true;
}

struct DialogueListener : SoundManager_Z {
    void OpenStreamBF(const char* folder) override { CopyText(opened, folder); }
    char opened[64] = "";
};

/// The texts belong to the whole program, so each test loads a language of its own.
class Language : public testing::Test {
protected:
    // The members are built before this body runs, so the session is there when gData.Cons is
    // used.
    Language() {
        gData.Cons->AddCommand("TransText", TransText);
        gData.SoundMgr = &sounds;
    }
    // This body runs before the members are destroyed, so gData.SoundMgr is cleared while the
    // listener still exists.
    ~Language() override {
        FreeLanguage();
        gData.SoundMgr = nullptr;
    }

    ConsoleSession session;
    DialogueListener sounds;
};

TEST_F(Language, LoadsItsTextsFromAScript) {
    // Id 5 comes twice, and the later text replaces the earlier one.
    session.WriteScript("TRTEXT/TT04.GC", "TransText 9 \"Guten Morgen\"\nTransText 5 Katze\nTransText 5 Kater\n");
    EXPECT_EQ(SetLanguage(LangGerman, -1, 0, 1), LangGerman);
    EXPECT_STREQ(TT(9), "");
    session.Run(20);
    EXPECT_STREQ(TT(9), "Guten Morgen");
    EXPECT_STREQ(TT(5), "Kater");
    // An id below the range, one that was never set and one far too high all read as an empty
    // text, not as null.
    for (s32 id : {-1, 6, 20'000}) EXPECT_STREQ(TT(id), "") << id;
    EXPECT_STREQ(sounds.opened, "\\MUSIC\\DIALOG\\04");

    EXPECT_EQ(SetLanguage(LangGerman, LangEnglish, 0, 1), LangGerman);
    EXPECT_EQ(gData.Cons->NbPushedCommand(), 0) << "it is loaded already";
    EXPECT_EQ(GetLanguageForWAVE(), LangEnglish);
}

TEST_F(Language, CanChangeInsideAConditionOfAScript) {
    session.WriteScript("TRTEXT/TT03.GC", "#IFDEF FIESTA\n#ELSE\nTransText 9 \"Buenos dias\"\n#ENDIF\n");
    // NIGHT is not defined, so after #ELSE the console is skipping lines. The language script must
    // run by its own conditions in spite of that.
    for (const char* line : {"#IFNDEF NIGHT", "#ELSE"}) gData.Cons->InterpCommand(line);
    SwitchLanguage(LangSpanish, -1, 0, 1);
    EXPECT_STREQ(TT(9), "Buenos dias");
    for (const char* line : {"TransText 9 Nada", "#ENDIF"}) gData.Cons->InterpCommand(line);
    EXPECT_STREQ(TT(9), "Buenos dias") << "the script's condition still holds";
}

TEST_F(Language, ATextThatDoesNotFitLeavesTheOthersAlone) {
    SetLanguage(LangItalian, -1, 0, 1);
    // With its terminator a page takes 1024 bytes, so 255 of them take 261,120. One more page is
    // refused, but the five bytes of "ciao" still fit.
    const std::string page(1023, 'p');
    for (s32 id = 0; id < 255; ++id) AddString(id, page.c_str());
    testing::internal::CaptureStderr();
    AddString(300, page.c_str());
    EXPECT_THAT(testing::internal::GetCapturedStderr(), testing::HasSubstr("Text 300 is left out"));
    EXPECT_STREQ(TT(300), "");
    AddString(301, "ciao");
    EXPECT_STREQ(TT(301), "ciao");
    for (s32 id = 0; id < 255; ++id) ASSERT_EQ(TT(id), page) << id;
}

TEST(LanguageChoice, OnlyALaterLanguageReplacesAMissingOne) {
    // Dutch is wanted throughout. French does not stand in for it, so English is chosen, but
    // Portuguese does, until Dutch itself is declared.
    hostSettings().language = ConsoleLanguage::Dutch;
    ValidLanguage(LangFrench, true);
    EXPECT_EQ(ChooseLanguage(), LangEnglish);
    ValidLanguage(LangPortuguese, true);
    EXPECT_EQ(ChooseLanguage(), LangPortuguese);
    ValidLanguage(LangDutch, false);
    EXPECT_EQ(ChooseLanguage(), LangDutch);
    hostSettings().language = ConsoleLanguage::English;
}

TEST(Buttons, AreFoundByName) {
    EXPECT_EQ(GetCharIdFromText("r2"), 11);
    EXPECT_EQ(GetCharIdFromText("ANY"), 255);
    EXPECT_EQ(GetCharIdFromText(nullptr), 255);
}

TEST(ErrorTexts, AreThereForEveryDiscStateWithoutADisc) {
    EXPECT_STREQ(GetStringTabError(LangEnglish, 3), "Please insert~the %s Game Disc.");
    EXPECT_STREQ(GetStringTabError(LangJapanese, 5), "");
    const char* fallback = "Add an Error message in ErrorLangugage_Z";
    // The range goes one past both ends of the enumeration, so values that are no language must
    // give the fallback too.
    for (s32 lang = -1; lang <= LANG_COUNT; ++lang) EXPECT_STREQ(GetStringTabError(LanguageEnum_Z(lang), 8), fallback);
    EXPECT_STREQ(GetStringTabError(LangPortuguese, 5), fallback);
    for (s32 lang = LangEnglish; lang <= LangDutch; ++lang)
        for (SystemHdlError kind = 2; kind <= 6; ++kind)
            EXPECT_STRNE(GetStringTabError(LanguageEnum_Z(lang), kind), fallback) << lang << ", " << kind;
}

} // namespace
