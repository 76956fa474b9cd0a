/*
 * Gives the game's actions ids in the input service, lets console scripts bind controls to them by
 * name, and replaces button words in texts. InitInputs walks ActionGroups to create one definition
 * and fill the ids; OpenContext and GetAction depend on these, so it has to run first. Scripts
 * reach actions through GetActionID and add words with AddRemap, which Remap later applies to a
 * text. All this state sits in the object that InputDef returns.
 */
#include "CInputDef_G.h"
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "GameHooks.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {
constexpr const char* PlayActions[] = {"LEFT_ACTION",
                                       "RIGHT_ACTION",
                                       "UP_ACTION",
                                       "DOWN_ACTION",
                                       "CAMERA_LEFT_ACTION",
                                       "CAMERA_RIGHT_ACTION",
                                       "CAMERA_UP_ACTION",
                                       "CAMERA_DOWN_ACTION",
                                       "CAMERA_RESET",
                                       "PAUSE_MODE",
                                       "INFOS",
                                       "CONTEXT",
                                       "JUMP",
                                       "FIGHT",
                                       "DASH",
                                       "SEARCH",
                                       "HUD"};
constexpr const char* MiniGameActions[] = {"MINIGAME_0", "MINIGAME_1",   "MINIGAME_2",   "MINIGAME_3", "MINIGAME_4",
                                           "MINIGAME_5", "MINIGAME_6",   "MINIGAME_7",   "WII_RACC_X", "WII_RACC_Y",
                                           "WII_RACC_Z", "WII_RPOINT_X", "WII_RPOINT_Y", "WII_RDIST",  "WII_LACC_X",
                                           "WII_LACC_Y", "WII_LACC_Z"};
constexpr const char* MenuActions[] = {"MENU_UP",    "MENU_DOWN",   "MENU_RIGHT", "MENU_LEFT",
                                       "MENU_VALID", "MENU_CANCEL", "MENU_BACK",  "MENU_VALI2",
                                       "MENU_L1",    "MENU_R1",     "MENU_START", "MENU_SELECT"};

// A run of consecutive action numbers; `end` is one past the last. names[i] belongs to the number
// first + i.
struct ActionGroup {
    Action first, end;
    std::span<const char* const> names;
};
constexpr ActionGroup ActionGroups[] = {{Action::Left, Action::PlayEnd, PlayActions},
                                        {Action::MiniGame0, Action::MiniGameEnd, MiniGameActions},
                                        {Action::MenuUp, Action::MenuEnd, MenuActions}};
// Compares only the counts. A missing name stops the build, but two swapped names don't, and
// scripts would then bind the wrong action.
static_assert(std::ranges::all_of(ActionGroups,
                                  [](const ActionGroup& group) {
                                      return s32(group.first) + std::ssize(group.names) == s32(group.end);
                                  }),
              "each action has a name for scripts, in the order of Action_G.h");

constexpr f32 StickDeadZone = 0.2f, FullPush = 0.9f;

bool LoadINPUT() {
    RunLine("BSource input\\input%s.GC", gData.Cons->GetParamStr(1));
    return true;
}

bool InputDefAdd() {
    const Console_Z& console = *gData.Cons;
    // An unknown name gives -1 and is skipped, so it never reaches SetControl; the command still
    // returns true.
    if (const s32 control = CInputDef_G::GetActionID(console.GetParamStr(1)); control >= 0)
        gData.InputMgr->SetControl(control, Name_Z(console.GetParamStr(2)), Name_Z(console.GetParamStr(3)));
    return true;
}

bool RESETTextAdd() {
    // AddRemap only appends, so without this the earlier words stay and are applied before the new
    // ones.
    InputDef().ResetRemaps();
    return true;
}

bool RemapTextAdd() {
    InputDef().AddRemap(gData.Cons->GetParamStr(1), gData.Cons->GetParamStr(2));
    return true;
}

constexpr CommandEntry_Z Commands[] = {
    {"LoadINPUT", LoadINPUT},
    {"InputDefAdd", InputDefAdd},
    {"RESETTextAdd", RESETTextAdd},
    {"RemapTextAdd", RemapTextAdd},
};
} // namespace

void RegisterInputCommands() { gData.Cons->AddCommands(Commands); }

CInputDef_G& InputDef() { return Profile(); }

const InputAction_Z& GetAction(s32 context, Action action) {
    return gData.InputMgr->GetInputAction(context, InputDef().GetId(action));
}

void LanguageHandleSTR(char* text, unsigned capacity) { InputDef().Remap(text, capacity); }

void CInputDef_G::InitInputs() {
    definition = gData.InputMgr->CreateActionContext(InputPlatForm_Z::WhilePaused::Run);
    InputActionContext_Z& actions = gData.InputMgr->GetDefinition(definition);
    for (const ActionGroup& group : ActionGroups)
        for (s32 control = s32(group.first); control < s32(group.first) + std::ssize(group.names); ++control) {
            // Two numberings meet here: the control number, which SetControl takes, and the id
            // from AddAction, which GetInputAction needs.
            ids[control] = actions.AddAction(control);
            InputAction_Z& action = actions.GetAction(ids[control]);
            // Relies on the order of the actions: numbers up to CameraDown get the dead zone of
            // 0.2, later ones 0.
            action.threshold = action.low = control <= s32(Action::CameraDown) ? StickDeadZone : 0;
            action.high = FullPush;
        }
}

// For example, "MENU_DOWN" has index 1 in MenuActions, so the result is MenuUp + 1.
s32 CInputDef_G::GetActionID(const char* name) {
    const Name_Z wanted(name);
    for (const ActionGroup& group : ActionGroups)
        for (size_t i = 0; i < group.names.size(); ++i)
            if (Name_Z(group.names[i]) == wanted) return s32(group.first) + s32(i);
    return -1;
}

s32 CInputDef_G::OpenContext(s32 pad) const {
    InputPlatForm_Z& input = *gData.InputMgr;
    // The caller has to give the context back with ReleaseActionContext, as PaddleChecker_G does
    // when a player loses his pad.
    return input.UseActionContext(input.SetActionContext(definition, pad), InputPlatForm_Z::None, pad);
}

void CInputDef_G::AddRemap(const char* pattern, const char* value) {
    // strstr finds an empty pattern at every position, so the loop in Remap would never end.
    if (!*pattern) return;
    const long text = std::strtol(value, nullptr, 10);
    // A value that doesn't start with a number makes strtol return 0, which is stored as -1, so
    // Remap uses the character instead.
    remaps.Add({String_Z<24>(pattern), GetCharIdFromText(value), text > 0 && text <= INT32_MAX ? s32(text) : -1});
}

void CInputDef_G::Remap(char* text, size_t capacity) const {
    // The last byte is kept for the terminator, so `capacity` must be at least 1 and the text must
    // end within it.
    char* const last = text + capacity - 1;
    // Words are applied in the order in which they were added, and a later one also sees what an
    // earlier one inserted.
    for (const TextRemap& remap : remaps) {
        const char glyph[] = {char(remap.character), 0};
        // Continue the search after the replacement, because the replacement may contain the pattern, too.
        for (char* found = text; (found = std::strstr(found, remap.pattern.Get()));) {
            const String_Z<512> replacement(remap.text > 0 ? TT(remap.text) : glyph);
            const char* rest = found + std::strlen(remap.pattern.Get());
            const size_t length = Min(std::strlen(replacement.Get()), size_t(last - found));
            // The replacement has priority over the rest of the text. With capacity 14, replacing
            // "XX" by "START" in "Press XX now" leaves 7 bytes from the match: 5 for the
            // replacement and 2 of the rest, giving "Press START n".
            const size_t kept = Min(std::strlen(rest), size_t(last - found) - length);
            // Move the rest first, because a replacement longer than the pattern would overwrite
            // its beginning. The two ranges may overlap, hence memmove.
            std::memmove(found + length, rest, kept);
            std::memcpy(found, replacement.Get(), length);
            found += length;
            found[kept] = 0;
        }
    }
}
