/*
 * Builds the console command that starts a menu's level, and finds briefings by name.
 */
#include "MenuDefinitions_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

MenuDefinitions_G& MenuDefinitions() { return ScriptMgr().GetMenuDefinitions(); }

String_Z<128> LevelMenu_G::GetCommand() const {
    String_Z<128> line;
    // Only the second character decides between the commands.
    line.Sprintf("%s %s", Characters[1].IsEmpty() ? "PlayLevel" : "PlayLevelMulti", Level.Get());
    for (const String_Z<9>& character : Characters)
        if (!character.IsEmpty()) line.SprintfCat(" %s", character.Get());
    return line;
}

// Returns null if no briefing has this name, and the first one if several do.
Brief* MenuDefinitions_G::GetBriefFromName(const Name_Z& name) {
    Brief* found = std::ranges::find(BriefData, name, &Brief::Name);
    return found == BriefData.end() ? nullptr : found;
}
