/// The texts on the disc that the player reads. Each has a number: `TT(300)` gives the text in the current language. A
/// language's texts come from the script TRTEXT\TTnn.GC. The messages for when the disc can't be read are built in.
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

/// The text with this number, or an empty one.
const char* TT(s32 id);
void AddString(s32 id, const char* text);
/// Frees the texts. The language still counts as loaded: GetLanguage answers it, and SetLanguage doesn't load its texts
/// again.
void FreeLanguage();
/// Frees the texts, and forgets which language was loaded and which ones the game offers.
void ShutLanguage();

/// Switches to a language: loads its texts over the next frames, and opens the file with its speech. If the language is
/// loaded already, only stores `wavLang` and `mpegLang`. Answers the number of the text script.
/// - `lang`: the number of its text script. Below 0: the loaded language, or ChooseLanguage's when none is loaded.
/// - `wavLang`: the number of its speech; 0 or less: the same as `lang`.
/// - `mpegLang`: the number of its sound track in movies.
/// - `consoleLang`: the language as a LanguageEnum_Z, for GetLanguage.
s32 SetLanguage(s32 lang, s32 wavLang, s32 mpegLang, s32 consoleLang);
/// Like SetLanguage, but loads the texts before it returns. Menus call this, because the script that SetLanguage queues
/// may have to wait until the menu closes. `lang` must not be below 0.
void SwitchLanguage(s32 lang, s32 wavLang, s32 mpegLang, s32 consoleLang);
/// The loaded language, or ChooseLanguage's when none is loaded. With `console`, answers a LanguageEnum_Z; otherwise
/// the number of the language's text script.
s32 GetLanguage(bool console);
/// The language that the console is set to, if the game offers it; otherwise a preferred one, or English.
s32 ChooseLanguage();
/// Marks a language as offered by the game. `preferred`: ChooseLanguage may answer it when the game doesn't offer the
/// console's language.
void ValidLanguage(LanguageEnum_Z lang, bool preferred);
s32 GetLanguageForMPEG();
s32 GetLanguageForWAVE();
constexpr u8 NoCharId = 255;
/// The code of the character that shows a button in texts. `name`: the button, such as "CROSS" or "L1". NoCharId when
/// there is none of that name.
u8 GetCharIdFromText(const char* name);

/// The settings of the console.
struct ConsoleConfiguration {
    static s32 GetLanguage();
    /// Whether the language was set for this run only. It then takes precedence over the one that the game has saved.
    static bool IsLanguageNamed();
    static s32 GetAspectRatio() { return 0; }
};

/// An error of the disc: a FileError_Z from DiscNone to DiscFatal.
using SystemHdlError = u32;
/// The message for an error. '~' separates its lines, and "%s" stands for the game's title.
const char* GetStringTabError(LanguageEnum_Z lang, SystemHdlError kind);
