/// A table of the words that a class understands in the texts of its nodes (Words_G.h), and of what each word does.
/// Lines with other words are ignored.
///
///     constexpr Keyword<Lamp_G> LampWords[] = {
///         {"LIT", [](Lamp_G& lamp, const EditorLine&) { lamp.lit = true; }},
///         {"WATTS", [](Lamp_G& lamp, const EditorLine& line) { lamp.watts = line.Number(1); }, Takes::Number},
///     };
///     void Lamp_G::TellWords(WordList_G& words) { words.Add(LampWords); }
///     ...
///     ReadAllKeywords(node, LampWords, lamp);
#pragma once

#include "EditorText_G.h"
#include "Log_Z.h"
#include "Node_Z.h"

template <class Target>
struct Keyword : Word_G {
    using Apply = void (*)(Target& target, const EditorLine& line);
    constexpr Keyword(const char* word, Apply newApply, Takes takes = Takes::Nothing)
        : Word_G{word, takes}, apply(newApply) {}

    Apply apply;
};

/// Applies the lines of a text. A line whose value is missing is logged and left out; the answer is then false.
template <class Target, size_t N>
bool ReadKeywords(const Node_Z& node, const UserDefine_Z* text, const Keyword<Target> (&table)[N], Target& target) {
    bool whole = true;
    for (const EditorLine& line : EditorLines(text))
        for (const Keyword<Target>& keyword : table) {
            if (!line.Is(keyword)) continue;
            if (keyword.NeedsValue() && !line.Has(1)) {
                LogLine("Node %s: %s lacks its value", node.GetDebugName(), keyword.text);
                whole = false;
            } else {
                keyword.apply(target, line);
            }
        }
    return whole;
}

/// Applies the text of the node's object, and then the node's own text, which can override it.
template <class Target, size_t N>
void ReadAllKeywords(const Node_Z& node, const Keyword<Target> (&table)[N], Target& target) {
    ReadKeywords(node, GetObjectText(&node), table, target);
    ReadKeywords(node, node.GetUserDefine(), table, target);
}
