/*
 * Turns the entries that the start-up script has defined into shown labels and commands, and finds
 * them by name.
 */
#include "MenuDefinitions_G.h"
#include "Language_Z.h"
#include "ScriptManager_G.h"
#include <algorithm>
#include <cstdlib>

MenuDefinitions_G& MenuDefinitions() { return ScriptMgr().GetMenuDefinitions(); }

const char* MenuLabel_G::GetShown() const {
    char* end;
    const char* text = TT(s32(std::strtol(Get(), &end, 10)));
    // The label is a number only if strtol has read it to its end: "12" shows text 12, but "12
    // mice" shows itself. A number whose text is empty shows the number.
    return *end == 0 && *text ? text : Get();
}

String_Z<128> LevelMenu_G::GetCommand() const {
    String_Z<128> line;
    // The second character decides: "Attic" with "Nib" and "Zed" gives "PlayLevelMulti Attic Nib
    // Zed".
    line.Sprintf("%s %s", Characters[1].IsEmpty() ? "PlayLevel" : "PlayLevelMulti", Level.Get());
    for (const String_Z<9>& character : Characters)
        if (!character.IsEmpty()) line.SprintfCat(" %s", character.Get());
    return line;
}

template <class Definitions>
static auto* FindNamed(Definitions& all, const Name_Z& name) {
    auto* found = std::ranges::find_if(all, [&](const auto& one) { return one.Name == name; });
    return found == all.end() ? nullptr : found;
}

Brief* MenuDefinitions_G::GetBriefFromName(const Name_Z& name) { return FindNamed(BriefData, name); }
const MultiGame* MenuDefinitions_G::GetMultiGame(const Name_Z& name) { return FindNamed(MultiGames, name); }
const Championship* MenuDefinitions_G::GetChampionship(const Name_Z& name) { return FindNamed(Championships, name); }
