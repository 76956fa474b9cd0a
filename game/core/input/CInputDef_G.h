/// Registers the game's actions with the input service, and replaces the words in texts that stand for buttons.
#pragma once

#include "Action_G.h"
#include "InputPlatForm_Z.h"
#include "String_Z.h"
#include <algorithm>

class CInputDef_G {
public:
    CInputDef_G() { std::ranges::fill(ids, InputPlatForm_Z::None); }
    /// Registers the game's actions. Called once, before any script runs.
    void InitInputs();
    /// The number of the action with that name, in upper or lower case; -1 when there is none.
    static s32 GetActionID(const char* name);
    /// Opens an action context for that pad, which also works while the game is paused.
    s32 OpenContext(s32 pad) const;
    /// The action's number for `GetInputAction`.
    s32 GetId(Action action) const { return ids[s32(action)]; }

    /// Adds a word that texts use for a button. `value` is what replaces it: the number of a text, or the name of a
    /// special character.
    void AddRemap(const char* pattern, const char* value);
    void ResetRemaps() { remaps.Flush(); }
    /// Replaces these words in a text, which is cut at `capacity` bytes.
    void Remap(char* text, size_t capacity) const;

private:
    struct TextRemap {
        String_Z<24> pattern;
        u8 character = 0;
        s32 text = -1;
    };

    s32 ids[InputDevice_Z::NbControls];
    s32 definition = InputPlatForm_Z::None;
    DynArray_Z<TextRemap> remaps;
};

CInputDef_G& InputDef();
const InputAction_Z& GetAction(s32 context, Action action);

/// Registers the commands "LoadINPUT", "InputDefAdd", "RESETTextAdd" and "RemapTextAdd".
void RegisterInputCommands();
