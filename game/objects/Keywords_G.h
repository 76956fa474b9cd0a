/// A class says in a table which lines of a node's texts it understands; all other lines are somebody else's.
///
///     constexpr Keyword<Lamp> Words[] = {
///         {"LIT", [](Lamp& lamp, const EditorLine&) { lamp.lit = true; }},
///         {"WATTS", [](Lamp& lamp, const EditorLine& line) { lamp.watts = line.Number(1); }, NeedsValue},
///     };
///     ReadAllKeywords(node, Words, lamp);
#pragma once

#include "EditorText_G.h"
#include "Log_Z.h"
#include "Node_Z.h"

constexpr bool NeedsValue = true;

template <class Target>
struct Keyword {
    const char* word;
    void (*apply)(Target& target, const EditorLine& line);
    bool needsValue = false; ///< without one the line is left out, and the log names the node
};

/// False when a line was left out.
template <class Target, size_t N>
bool ReadKeywords(const Node_Z& node, const UserDefine_Z* text, const Keyword<Target> (&table)[N], Target& target) {
    bool whole = true;
    for (const EditorLine& line : EditorLines(text))
        for (const Keyword<Target>& keyword : table) {
            if (!line.Is(keyword.word)) continue;
            if (keyword.needsValue && !line.Has(1)) {
                LogLine("Node %s: %s lacks its value", node.GetDebugName(), keyword.word);
                whole = false;
            } else {
                keyword.apply(target, line);
            }
        }
    return whole;
}

/// The text of its object, then its own, which so has the last word.
template <class Target, size_t N>
void ReadAllKeywords(const Node_Z& node, const Keyword<Target> (&table)[N], Target& target) {
    ReadKeywords(node, GetObjectText(&node), table, target);
    ReadKeywords(node, node.GetUserDefine(), table, target);
}
