/*
 * Finds resources by a pair of names and then a keyword. Load fills a pair's table with links,
 * UpdateLinks resolves them, and GetObjectInClass looks up a key in the table whose index
 * GetClassID gave. The methods that take a pair go through GetClassID, so they agree on which
 * table is meant.
 */
#include "ClassNameResManager_Z.h"

bool ClassNameResManager_Z::GetClassID(const Name_Z& first, const Name_Z& second, s32& index, bool create) {
    // A linear search over the tables. When no pair matches, it leaves `index` negative.
    for (index = classes.FindFirst(); index >= 0; index = classes.FindNext(index))
        if (classes[index].first == first && classes[index].second == second) return true;
    if (create) index = classes.Add({first, second, {}});
    return false;
}

/// A count, then for each keyword its key (a number or a name id) and the name of the resource.
void ClassNameResManager_Z::Load(const Name_Z& first, const Name_Z& second, DataReader_Z& in) {
    s32 index;
    GetClassID(first, second, index, true);
    // A negative index here means that no table could be added; the entries are then left unread.
    for (s32 left = in.Count(8); left > 0 && index >= 0; --left) {
        Word word{in.U32(), {}};
        // Read the link even if Insert will refuse the keyword: with keys 5, 5, 7, the second 5 is
        // dropped, but the reader must still reach 7.
        word.resource.Load(in);
        classes[index].words.Insert(word);
    }
}

void ClassNameResManager_Z::UpdateLinks(const Name_Z& first, const Name_Z& second) {
    s32 index;
    if (GetClassID(first, second, index, false))
        classes[index].words.ForEach([](Word& word) { word.resource.Update(); });
}

BaseObject_ZHdl ClassNameResManager_Z::GetObjectInClass(s32 index, u32 key) const {
    // The index may be negative, or its table removed since the caller got it.
    const Word* word = classes.IsUsed(index) ? classes[index].words.Find(key) : nullptr;
    if (!word) return {};
    return word->resource.GetHandle();
}

void ClassNameResManager_Z::ClassNameRes_Z::MarkHandles() {
    words.ForEach([](const Word& word) { word.resource.MarkHandles(); });
}

void ClassNameResManager_Z::MarkHandles() {
    for (s32 index = classes.FindFirst(); index >= 0; index = classes.FindNext(index)) classes[index].MarkHandles();
}

void ClassNameResManager_Z::MarkHandlesFromClass(const Name_Z& first, const Name_Z& second) {
    s32 index;
    // Without `create`, marking an unknown pair adds no empty table.
    if (GetClassID(first, second, index, false)) classes[index].MarkHandles();
}

void ClassNameResManager_Z::RemoveClassId(const Name_Z& first, const Name_Z& second) {
    s32 index;
    // When several objects share a pair, the later calls find no table and do nothing.
    if (GetClassID(first, second, index, false)) classes.Remove(index);
}

void ClassNameResManager_Z::Minimize() {
    classes.Minimize();
    for (s32 index = classes.FindFirst(); index >= 0; index = classes.FindNext(index)) classes[index].words.Minimize();
}

void ClassNameResManager_Z::Shut() { classes.Flush(); }
