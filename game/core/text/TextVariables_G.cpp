#include "TextVariables_G.h"
#include "ScriptManager_G.h"
#include <algorithm>
#include <cstring>

TextVariables_G& TextVariables() { return ScriptMgr().TextVariables; }

s32 TextVariables_G::Find(const Name_Z& name) const {
    const Variable* found = std::ranges::find(variables, name, &Variable::name);
    return found == variables.end() ? -1 : s32(found - variables.begin());
}

void TextVariables_G::AddTextVariable(const Name_Z& name, const char* value) {
    s32 index = Find(name);
    if (index < 0) index = variables.Add({name, {}});
    if (index >= 0) variables[index].value.StrCpy(value);
}

const char* TextVariables_G::GetTextVariable(const Name_Z& name) const {
    const s32 index = Find(name);
    return index < 0 ? nullptr : variables[index].value.Get();
}

void TextVariables_G::RemoveTextVariable(const Name_Z& name) {
    if (const s32 index = Find(name); index >= 0) variables.Remove(index);
}

bool TextVariables_G::UpdateVariableInBuffer(const char* text, std::span<char> out) const {
    // The value of a variable may contain variables, too. With a Depth of 1, only the text's own variables are
    // replaced; with 2, also those in their values, and so on. Without a limit, a value that contains its own name
    // would never end.
    constexpr s32 Depth = 3;
    out[0] = 0;
    return AppendWithValues(text, out, Depth);
}

/// Appends a text to `out` and replaces its variables by their values. With a `depth` of 0, variables stay as they are.
bool TextVariables_G::AppendWithValues(const char* text, std::span<char> out, s32 depth) const {
    constexpr size_t LongestName = 256;
    bool replaced = false;
    while (const char* open = depth > 0 ? std::strchr(text, '{') : nullptr) {
        const char* close = std::strchr(open, '}');
        if (!close || size_t(close - open - 1) > LongestName) break;
        char name[LongestName + 1];
        CopyText(name, size_t(close - open), open + 1);
        const char* value = GetTextVariable(Name_Z(name));
        if (!value) break;
        AppendText(out.data(), std::min(out.size(), std::strlen(out.data()) + size_t(open - text) + 1), text);
        AppendWithValues(value, out, depth - 1);
        text = close + 1;
        replaced = true;
    }
    AppendText(out.data(), out.size(), text);
    return replaced;
}
