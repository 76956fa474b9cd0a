/// The game's actions as the input service knows them, and the words in texts that stand for buttons.
///
///     if (GetAction(PaddleChecker().GetPlayerContext(player), Action::MenuValid).justPressed) ...
#pragma once

#include "Action_G.h"
#include "InputPlatForm_Z.h"
#include "String_Z.h"
#include <algorithm>

class CInputDef_G {
public:
    CInputDef_G() { std::ranges::fill(ids, InputPlatForm_Z::None); }
    /// Once, before any script runs.
    void InitInputs();
    /// The binding of the action with that name, in whichever case; -1 when there is none.
    static s32 GetActionID(const char* name);
    /// A context that follows that pad, also in a pause.
    s32 OpenContext(s32 pad) const;
    /// What `GetInputAction` knows the action by.
    s32 GetId(Action action) const { return ids[s32(action)]; }

    /// `value`: the number of a text, or the name of a special character.
    void AddRemap(const char* pattern, const char* value);
    void ResetRemaps() { remaps.Flush(); }
    /// Puts the buttons into a text, which is cut at `capacity` bytes.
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

/// "LoadINPUT", "InputDefAdd", "RESETTextAdd" and "RemapTextAdd".
void RegisterInputCommands();
