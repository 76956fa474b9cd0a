#include "MenuDefinitions_G.h"
#include <algorithm>

template <class Record>
static Record* FindNamed(DynArray_Z<Record>& records, const Name_Z& name) {
    Record* found = std::ranges::find(records, name, &Record::Name);
    return found == records.end() ? nullptr : found;
}

String_Z<128> LevelMenu_G::GetCommand() const {
    String_Z<128> line;
    line.Sprintf("%s %s", Characters[1].IsEmpty() ? "PlayLevel" : "PlayLevelMulti", Level.Get());
    for (const String_Z<9>& character : Characters)
        if (!character.IsEmpty()) line.SprintfCat(" %s", character.Get());
    return line;
}

Brief* MenuDefinitions_G::GetBriefFromName(const Name_Z& name) { return FindNamed(BriefData, name); }
const MultiGame* MenuDefinitions_G::GetMultiGame(const Name_Z& name) { return FindNamed(MultiGames, name); }
const Championship* MenuDefinitions_G::GetChampionship(const Name_Z& name) { return FindNamed(Championships, name); }
