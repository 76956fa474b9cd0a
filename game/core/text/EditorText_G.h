/// Reads the text that a level has for a thing. Each line is a word and up to four values. The words are listed in
/// tables (Words_G.h).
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

    /// Splits a line into words. Words after the fifth are dropped, and long ones are cut.
    explicit EditorLine(const char* text = "", size_t length = 0);

    /// Whether the line begins with that word, in upper or lower case.
    bool Is(const Word_G& word) const { return !fstricmp(words[0], word.text); }
    bool Has(s32 n) const { return *Word(n) != 0; }
    /// Word 0 is the line's first. For a word that the line doesn't have, the functions answer an empty text, an empty
    /// name or 0.
    const char* Word(s32 n) const { return n >= 0 && n < MaxWords ? words[n].Get() : ""; }
    Name_Z Name(s32 n) const { return Name_Z(Word(n)); }
    /// The number at the beginning of the word.
    f32 Number(s32 n) const;
    s32 Int(s32 n) const;
    /// The same line with only the words before word `n`.
    EditorLine CutAt(s32 n) const;

private:
    String_Z<64> words[MaxWords];
};

/// The lines of a text, for a range-based `for`. Such loops may be nested. A null text has no lines.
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

/// The line that begins with that word. If there are several, `index` says which, from 0.
std::optional<EditorLine> FindLine(const UserDefine_Z* text, const Word_G& word, s32 index = 0);

/// The text of the node's object, which all nodes with this object share. Null when it has none; only objects with
/// levels of detail can have one.
const UserDefine_Z* GetObjectText(const Node_Z* node);

/// The line in the node's own text that begins with that word; if there are several, `index` says which, from 0. If
/// there is none, the line in its object's text, with only its first value.
std::optional<EditorLine> EXT_Getparameter(const Node_Z* node, const Word_G& word, s32 index = 0);
/// Whether the node's own text or its object's has a line that begins with that word.
bool Says(const Node_Z* node, const Word_G& word);
