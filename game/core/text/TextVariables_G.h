/// The variables in texts, such as "Go to {level}?" Their names ignore upper and lower case.
#pragma once

#include "DynArray_Z.h"
#include "Name_Z.h"
#include "String_Z.h"
#include <span>

class TextVariables_G {
public:
    void AddTextVariable(const Name_Z& name, const char* value);
    /// Null when there is no such variable.
    const char* GetTextVariable(const Name_Z& name) const;
    void RemoveTextVariable(const Name_Z& name);
    /// Copies a text and replaces its variables by their values, which may contain variables, too. It stops replacing
    /// at the first unknown name in the text. False when nothing was replaced.
    bool UpdateVariableInBuffer(const char* text, std::span<char> out) const;

private:
    struct Variable {
        Name_Z name;
        String_Z<64> value;
    };

    s32 Find(const Name_Z& name) const;
    bool AppendWithValues(const char* text, std::span<char> out, s32 depth) const;

    DynArray_Z<Variable> variables;
};

TextVariables_G& TextVariables();
