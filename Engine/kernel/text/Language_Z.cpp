#include "Language_Z.h"
#include "ConsoleInterp_Z.h"
#include "Console_Z.h"
#include "DynArray_Z.h"
#include "File_Z.h"
#include "GameHooks.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "SoundManager_Z.h"

#include <algorithm>

namespace {

/// The number of a text and its position in the text buffer, packed into one word.
class TextEntry {
public:
    static constexpr u32 OffsetBits = 18;
    static constexpr u32 MaxOffset = (1u << OffsetBits) - 1;
    static constexpr s32 MaxId = (1 << (32 - OffsetBits)) - 1;

    TextEntry() = default;
    TextEntry(s32 id, u32 offset) : word(u32(id) << OffsetBits | offset) {}
    s32 Id() const { return s32(word >> OffsetBits); }
    u32 Offset() const { return word & MaxOffset; }

private:
    u32 word = 0;
};

constinit s32 LangLoaded = -1;        ///< language of the texts; -1 for none
constinit s32 LangLoadedConsole = -1; ///< the same language, as a LanguageEnum_Z
constinit s32 LangForWav = -1;
constinit s32 LangForMpeg = 0;

constinit DynArray_Z<TextEntry, 64> LangTextPtrs; ///< ascending by id
constexpr u32 TextGrowth = 256;
constinit DynArray_Z<char> LangTextTxt; ///< texts one after the other, each with its final zero
constinit u32 CurChar = 0;              ///< bytes used of LangTextTxt

/// The entry of this text, or the position where it would be inserted.
TextEntry* FindPlace(s32 id) {
    return std::ranges::lower_bound(LangTextPtrs.begin(), LangTextPtrs.end(), id, {}, &TextEntry::Id);
}
bool IsEntered(const TextEntry* place, s32 id) { return place != LangTextPtrs.end() && place->Id() == id; }

enum class Offer : u8 { No, Valid, Preferred };
struct OfferedLanguage {
    LanguageEnum_Z language;
    Offer offer;
};
/// All languages, and whether the game offers them. A replacement for one that isn't offered is looked for in this
/// order.
constinit OfferedLanguage LangValid[] = {
    {LangEnglish, Offer::No}, {LangJapanese, Offer::No}, {LangFrench, Offer::No}, {LangSpanish, Offer::No},
    {LangGerman, Offer::No},  {LangItalian, Offer::No},  {LangDutch, Offer::No},  {LangPortuguese, Offer::No},
};

constexpr Name_Z CharNames[] = {
    Name_Z("EMPTY"),  Name_Z("CROSS"),     Name_Z("CIRCLE"), Name_Z("SQUARE"), Name_Z("TRIANGLE"),
    Name_Z("UPDOWN"), Name_Z("LEFTRIGHT"), Name_Z("DIRPAD"), Name_Z("L1"),     Name_Z("R1"),
    Name_Z("L2"),     Name_Z("R2"),        Name_Z("L3"),     Name_Z("R3"),     Name_Z("UP"),
    Name_Z("DOWN"),   Name_Z("LEFT"),      Name_Z("RIGHT"),  Name_Z("SELECT"), Name_Z("START"),
};

} // namespace

const char* TT(s32 id) {
    if (LangLoaded < 0 || id < 0 || id > TextEntry::MaxId) return "";
    const TextEntry* entry = FindPlace(id);
    return IsEntered(entry, id) ? &LangTextTxt[s32(entry->Offset())] : "";
}

void AddString(s32 id, const char* text) {
    if (LangLoaded < 0 || !text || id < 0 || id > TextEntry::MaxId) return;
    String_Z<2048> replaced;
    if (std::strstr(text, "STR_")) {
        replaced.StrCpy(text);
        LanguageHandleSTR(replaced.Get(), replaced.Capacity());
        text = replaced;
    }

    const size_t length = std::strlen(text) + 1;
    if (length == 1) return;
    if (CurChar + length > TextEntry::MaxOffset)
        return LogLine("Text %d is left out: the texts of a language can have at most %u bytes", id,
                       TextEntry::MaxOffset);
    const u32 used = CurChar + u32(length);
    if (s32(used) > LangTextTxt.GetSize()) {
        const u32 room = std::min((used + TextGrowth - 1) / TextGrowth * TextGrowth, TextEntry::MaxOffset);
        if (!LangTextTxt.SetSize(s32(room))) return;
    }

    // If this text replaces another one, the bytes of the old text stay in use until the language is freed.
    const TextEntry entry(id, CurChar);
    TextEntry* place = FindPlace(id);
    if (IsEntered(place, id))
        *place = entry;
    else if (!LangTextPtrs.Insert(s32(place - LangTextPtrs.begin()), entry))
        return;
    std::memcpy(&LangTextTxt[s32(CurChar)], text, length);
    CurChar = used;
}

void FreeLanguage() {
    LangTextPtrs.Flush();
    LangTextTxt.Flush();
    CurChar = 0;
}

void ShutLanguage() {
    FreeLanguage();
    LangLoaded = LangLoadedConsole = -1;
    for (OfferedLanguage& offered : LangValid) offered.offer = Offer::No;
}

/// Stores the numbers of the languages. False when `lang` is already the loaded language.
static bool Note(s32 lang, s32 wavLang, s32 mpegLang, s32 consoleLang) {
    LangForWav = wavLang > 0 ? wavLang : lang;
    LangForMpeg = mpegLang;
    if (lang == LangLoaded) return false;
    LangLoaded = lang;
    LangLoadedConsole = consoleLang;
    return true;
}

static String_Z<64> GetTextScript() {
    String_Z<64> path;
    path.Sprintf("TRTEXT\\TT%02d.%s", LangLoaded, "GC");
    return path;
}

static void OpenSpeech() {
    if (!gData.SoundMgr) return;
    String_Z<64> path;
    path.Sprintf("\\MUSIC\\DIALOG\\%02d", LangForWav);
    gData.SoundMgr->CloseStreamBF();
    gData.SoundMgr->OpenStreamBF(path);
}

s32 SetLanguage(s32 lang, s32 wavLang, s32 mpegLang, s32 consoleLang) {
    if (lang < 0) lang = GetLanguage(false);
    if (!Note(lang, wavLang, mpegLang, consoleLang)) return lang;
    String_Z<80> line("BSource ");
    line.StrCat(GetTextScript());
    gData.Cons->PushCommand("DisableConsole ON");
    gData.Cons->PushCommand(line);
    gData.Cons->PushCommand("DisableConsole OFF");
    OpenSpeech();
    return lang;
}

void SwitchLanguage(s32 lang, s32 wavLang, s32 mpegLang, s32 consoleLang) {
    if (!Note(lang, wavLang, mpegLang, consoleLang)) return;
    if (File_Z texts; texts.Open(GetTextScript(), FileMode::Read)) {
        FreeLanguage();
        ConsoleInterp_Z::RunNow(texts);
    }
    OpenSpeech();
}

s32 GetLanguage(bool console) {
    if (LangLoaded < 0) return ChooseLanguage();
    return console ? LangLoadedConsole : LangLoaded;
}

s32 ChooseLanguage() {
    const s32 wanted = ConsoleConfiguration::GetLanguage();
    OfferedLanguage* found = std::ranges::find(LangValid, wanted, &OfferedLanguage::language);
    if (found != std::end(LangValid) && found->offer != Offer::No) return wanted;
    // The console's language isn't offered: take the first preferred one that comes after it in the list.
    found = std::find_if(found, std::end(LangValid), [](const auto& l) { return l.offer == Offer::Preferred; });
    return found != std::end(LangValid) ? found->language : LangEnglish;
}

void ValidLanguage(LanguageEnum_Z lang, bool preferred) {
    for (OfferedLanguage& offered : LangValid)
        if (offered.language == lang) offered.offer = preferred ? Offer::Preferred : Offer::Valid;
}

s32 GetLanguageForMPEG() { return LangForMpeg; }
s32 GetLanguageForWAVE() { return LangForWav; }

u8 GetCharIdFromText(const char* name) {
    const auto found = std::ranges::find(CharNames, Name_Z(name));
    return found != std::end(CharNames) ? u8(found - std::begin(CharNames)) : NoCharId;
}
