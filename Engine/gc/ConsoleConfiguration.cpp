/*
 * Chooses the language from the console's settings. The font encoding decides first, then the
 * television format: Shift-JIS means Japanese even with NTSC, and the language setting counts only
 * if neither applies.
 */
#include "Language_Z.h"
#include "console_os.h"
#include "host_settings.h"
#include "video_output.h"

bool ConsoleConfiguration::IsLanguageNamed() { return hostSettings().isLanguageNamed; }

s32 ConsoleConfiguration::GetLanguage() {
    if (OSGetFontEncode() == u32(FontEncoding::ShiftJis)) return LangJapanese;
    if (VIGetTvFormat() == u32(TvFormat::Ntsc)) return LangEnglish;
    switch (ConsoleLanguage(OSGetLanguage())) {
    case ConsoleLanguage::German: return LangGerman;
    case ConsoleLanguage::French: return LangFrench;
    case ConsoleLanguage::Spanish: return LangSpanish;
    case ConsoleLanguage::Italian: return LangItalian;
    case ConsoleLanguage::Dutch: return LangDutch;
    default: return LangEnglish;
    }
}
