/// Every text that the player reads is looked up by a number: `TT(300)`. The texts of the current language come from
/// the script TRTEXT\TTnn.GC; the messages for when nothing can be read are built in.
#pragma once

#include "NumberTypes.h"

enum LanguageEnum_Z : s32 {
    LangJapanese = 0,
    LangEnglish = 1,
    LangFrench = 2,
    LangSpanish = 3,
    LangGerman = 4,
    LangItalian = 5,
    LangDutch = 6,
    LangPortuguese = 7,
    LANG_COUNT = 8
};

/// The text, or an empty one.
const char* TT(s32 id);
void AddString(s32 id, const char* text);
/// The language still counts as loaded.
void FreeLanguage();
/// As if none had ever been offered or loaded.
void ShutLanguage();

/// Loads the texts of a language over the next frames; below 0 chooses by the console's settings. Answers the language.
s32 SetLanguage(s32 lang, s32 wavLang, s32 mpegLang, s32 consoleLang);
/// The same before it returns, for a player who looks at the texts while scripts wait.
void SwitchLanguage(s32 lang, s32 wavLang, s32 mpegLang, s32 consoleLang);
/// The loaded language; before that, the one to load.
s32 GetLanguage(bool console);
/// By the console's settings, among those that the game offers.
s32 ChooseLanguage();
/// The game offers this language.
void ValidLanguage(LanguageEnum_Z lang, bool preferred);
s32 GetLanguageForMPEG();
s32 GetLanguageForWAVE();
constexpr u8 NoCharId = 255;
/// The index of a button name ("CROSS", "L1"), or NoCharId.
u8 GetCharIdFromText(const char* name);

/// What the console is set to.
struct ConsoleConfiguration {
    static s32 GetLanguage();
    /// Somebody has named it for this run: it counts more than what was kept of an earlier one.
    static bool IsLanguageNamed();
    static s32 GetAspectRatio() { return 0; }
};

/// Kinds 2 to 6 are the disc states of DiscState_Z; the others have no text.
using SystemHdlError = u32;
/// '~' parts the lines; "%s" stands for the game's title.
const char* GetStringTabError(LanguageEnum_Z lang, SystemHdlError kind);
