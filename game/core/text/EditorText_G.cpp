/*
 * Turns the text of a node into lines of words and finds lines by their first word. EditorLines
 * fetches one line after another, and EditorLine splits it. EXT_Getparameter asks FindLine for the
 * node's own text first, then for the object's.
 */
#include "EditorText_G.h"
#include "Lod_Z.h"
#include "Node_Z.h"
#include "TextNumbers_G.h"
#include "UserDefine_Z.h"

EditorLine::EditorLine(const char* text, size_t length) {
    const char* const end = text + length;
    const auto isBlank = [](char c) { return c == ' ' || c == '\t'; };
    for (String_Z<64>& word : words) {
        text = std::find_if_not(text, end, isBlank);
        const char* const behind = std::find_if(text, end, isBlank);
        // Leaves room for the closing zero. The rest of a long word is skipped, and doesn't become
        // the next word.
        std::copy_n(text, std::min(size_t(behind - text), word.Capacity() - 1), word.Get());
        text = behind;
    }
}

f32 EditorLine::Number(s32 n) const { return RealIn(Word(n)); }

s32 EditorLine::Int(s32 n) const { return IntIn(Word(n)); }

EditorLine EditorLine::CutAt(s32 n) const {
    EditorLine shorter;
    // `n` is a count here and must be from 0 to MaxWords.
    std::copy_n(words, n, shorter.words);
    return shorter;
}

EditorLines& EditorLines::operator++() {
    u32 length = 0;
    const char* next = text ? text->GetCommand(position, length) : nullptr;
    if (next)
        line = EditorLine(next, length);
    else
        text = nullptr;
    return *this;
}

const UserDefine_Z* GetObjectText(const Node_Z* node) {
    const Lod_Z* object = Lod_Z::Of(node);
    return object ? object->GetUserDefine() : nullptr;
}

std::optional<EditorLine> FindLine(const UserDefine_Z* text, const Word_G& word, s32 index) {
    // `index` goes down only at lines that match: with 1, the first match is passed over and the
    // second is the answer.
    for (const EditorLine& line : EditorLines(text))
        if (line.Is(word) && index-- <= 0) return line;
    return std::nullopt;
}

std::optional<EditorLine> EXT_Getparameter(const Node_Z* node, const Word_G& word, s32 index) {
    if (!node) return std::nullopt;
    if (const auto own = FindLine(node->GetUserDefine(), word, index)) return own;
    // Counts from the start again: matches in the node's own text aren't deducted from `index`.
    const auto shared = FindLine(GetObjectText(node), word, index);
    return shared ? std::optional(shared->CutAt(2)) : std::nullopt;
}

bool Says(const Node_Z* node, const Word_G& word) { return EXT_Getparameter(node, word).has_value(); }
