/// Reads what the level says about a thing: the lines of its text, each a word and up to four values. Which words there
/// are stands in tables (Words_G.h).
///
///     for (const EditorLine& line : EditorLines(node.GetUserDefine()))
///         if (line.Is(LiftWords["SPEED"])) speed = line.Number(1);
///     if (const auto line = EXT_Getparameter(node, LiftWords["DESTINATION"])) Go(line->Word(1));
#pragma once

#include "Name_Z.h"
#include "Words_G.h"
#include <optional>

class Node_Z;
class UserDefine_Z;

class EditorLine {
public:
    static constexpr s32 MaxWords = 5;

    /// The words up to the end of the line; further ones are dropped, and long ones cut.
    explicit EditorLine(const char* text = "", size_t length = 0);

    /// Whether it begins with that word, in whichever case.
    bool Is(const Word_G& word) const { return !fstricmp(words[0], word.text); }
    bool Has(s32 n) const { return *Word(n) != 0; }
    /// Word 0 is the line's first. Beyond the last: "", no name, 0.
    const char* Word(s32 n) const { return n >= 0 && n < MaxWords ? words[n].Get() : ""; }
    Name_Z Name(s32 n) const { return Name_Z(Word(n)); }
    /// As much of the word as is a finite number.
    f32 Number(s32 n) const;
    s32 Int(s32 n) const;
    /// The same line without its words from that one on.
    EditorLine CutAt(s32 n) const;

private:
    String_Z<64> words[MaxWords];
};

/// Each walk has its own place in the text, so they may be nested. A null text has no lines.
class EditorLines {
public:
    explicit EditorLines(const UserDefine_Z* newText) : text(newText) {}

    struct End {};
    EditorLines begin() const { return ++EditorLines(text); }
    End end() const { return {}; }
    bool operator!=(End) const { return text != nullptr; }
    EditorLines& operator++();
    const EditorLine& operator*() const { return line; }

private:
    const UserDefine_Z* text;
    s32 position = 0;
    EditorLine line;
};

/// The line with that word, or the one that `index` such lines come before.
std::optional<EditorLine> FindLine(const UserDefine_Z* text, const Word_G& word, s32 index = 0);

/// The text that all nodes of its kind share; null unless the node shows an object with levels of detail that has one.
const UserDefine_Z* GetObjectText(const Node_Z* node);

/// The line with that word in the node's own text, or the one that `index` such lines come before. Failing that, the
/// one in its object's text, of which only the first value counts.
std::optional<EditorLine> EXT_Getparameter(const Node_Z* node, const Word_G& word, s32 index = 0);
/// Whether there is such a line.
bool Says(const Node_Z* node, const Word_G& word);
