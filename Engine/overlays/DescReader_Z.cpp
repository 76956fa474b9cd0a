/*
 * Splits a text resource into words and turns what follows a keyword into numbers, colours, names
 * or button characters. All functions move the same file position forward, and the current word is
 * kept in a member that Is compares, so each reader must consume exactly what belongs to its
 * keyword. Callers check IsOpen first, because the other functions use the file without a test.
 */
#include "DescReader_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "SystemDatas_Z.h"
#include "Txt_Z.h"

DescReader_Z::DescReader_Z(const char* newPath) : path(newPath) {
    const BaseObject_ZHdl text = gData.ClassMgr->GetResourceObject(path);
    if (gData.ClassMgr->GetClassName(text) != Name_Z("Txt_Z")) return;
    file = &Handle_Z<Txt_Z>(text).Get()->GetFile();
    file->SetCurPos(0);
}

// The old word is cleared first, so after a failed read Is can't match it again. An empty word
// also counts as the end.
bool DescReader_Z::Next() {
    word.Empty();
    return file->ReadString(word.Get(), word.Capacity()) && !word.IsEmpty();
}

void DescReader_Z::OpenBlock() {
    while (!file->IsEOF() && file->ReadChar() != '{') {
    }
}

bool DescReader_Z::NextInBlock() {
    if (Next()) return !Is("}");
    // Nested loops all meet the same end of the text, so only the first of them writes to the log.
    if (!std::exchange(complained, true)) LogLine("%s: a brace is not closed", path);
    return false;
}

u32 DescReader_Z::ReadNumber() {
    u32 number = 0;
    file->ReadInt(number);
    return number;
}

f32 DescReader_Z::ReadFloat() {
    f32 number = 0;
    file->ReadFloat(number);
    return number;
}

Vec3f DescReader_Z::ReadColor() {
    const f32 red = f32(ReadNumber()), green = f32(ReadNumber()), blue = f32(ReadNumber());
    return {red / 255, green / 255, blue / 255};
}

DescReader_Z::Word DescReader_Z::ReadQuoted() {
    Word quoted;
    file->ReadStringUnderQuote(quoted.Get(), quoted.Capacity());
    return quoted;
}

DescReader_Z::Word DescReader_Z::ReadBraced() {
    Word first;
    for (OpenBlock(); NextInBlock();) {
        char* brace = std::strchr(word.Get(), '}'); // there may be no space in front of it
        if (brace) *brace = 0;
        if (first.IsEmpty()) first = word;
        // In "{ GO}" the brace comes with the word and is already consumed. Another NextInBlock
        // would read past the block.
        if (brace) break;
    }
    return first;
}

u8 DescReader_Z::ReadFont() {
    const s32 font = gData.SystemDatas->GetFontId(Name_Z(ReadBraced()));
    return font < 0 ? NoFont : u8(font);
}

constexpr ButtonWord_Z CommonButtons[] = {
    {"ITEM_CROSS", ButtonWord_Z::Cross},   {"ITEM_CIRCLE", ButtonWord_Z::Circle},
    {"ITEM_SQUARE", ButtonWord_Z::Square}, {"ITEM_TRIANGLE", ButtonWord_Z::Triangle},
    {"ITEM_UPDOWN", ButtonWord_Z::UpDown}, {"ITEM_LEFTRIGHT", ButtonWord_Z::LeftRight},
    {"ITEM_DIRPAD", ButtonWord_Z::DirPad}, {"ITEM_L1", ButtonWord_Z::L1},
    {"ITEM_R1", ButtonWord_Z::R1},
};

/// The button that the current word stands for; null when there is none.
const ButtonWord_Z* DescReader_Z::FindButton(std::span<const ButtonWord_Z> buttons) const {
    for (const ButtonWord_Z& button : buttons)
        if (Is(button.word)) return &button;
    return nullptr;
}

// "{ Press ITEM_CROSS }" becomes "Press", a space and the character 0x80. Only a whole word is
// replaced, and the common buttons are searched before the additional ones.
DescReader_Z::Word DescReader_Z::ReadText(std::span<const ButtonWord_Z> moreButtons) {
    Word text;
    for (OpenBlock(); NextInBlock();) {
        if (!text.IsEmpty()) text.StrCat(" ");
        const ButtonWord_Z* button = FindButton(CommonButtons);
        if (!button) button = FindButton(moreButtons);
        if (button)
            text.SprintfCat("%c", button->character);
        else
            text.StrCat(word);
    }
    return text;
}
