// Saving, and going on from a save. While the card works the box has no lines.
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "MenuLogicAgent_G.h"
#include "MenuManager_G.h"
#include "ScriptManager_G.h"

namespace {

constexpr s32 OwnSlot = 0;

MemoryCardManager_C& Card() { return ScriptMgr().GetMemoryCardMgr(); }

const char* DescribeSave(SaveResult result) {
    switch (result) {
    case SaveResult::Ok: return "Saved.";
    case SaveResult::NoCard: return "Not saved: there is no memory card.";
    case SaveResult::WrongDevice: return "Not saved: that is no memory card.";
    case SaveResult::Broken: return "Not saved: the memory card is damaged.";
    case SaveResult::NoSpace: return "Not saved: the memory card is full.";
    default: return "Not saved: the memory card can't be written.";
    }
}

} // namespace

void MenuManager_G::ShowSave() {
    NewPage("Save the game?");
    box.Add("Save", &MenuManager_G::Save);
    box.AddWayBack("Back", &MenuManager_G::KillMenu);
}

void MenuManager_G::Save() {
    NewPage("", "Saving...");
    cardWork = CardWork::Saving;
    Card().SaveGame(OwnSlot);
}

void MenuManager_G::Continue() {
    NewPage("", "Loading...");
    cardWork = CardWork::Loading;
    Card().LoadGame(OwnSlot);
}

void MenuManager_G::EndLoad(bool loaded) {
    const s32 level = ScriptMgr().GetDVXGameMgr().GetProfile().levelId;
    if (loaded && ScriptMgr().GetLevelData(level)) return GetMenuLevel()->LaunchGame(level);
    notice.StrCpy("The save can't be read.");
    ShowPage();
}

void MenuManager_G::WatchCard() {
    SaveState state = SaveState::Idle;
    SaveResult result = SaveResult::Ok;
    switch (cardWork) {
    case CardWork::None:
        if (!box.isTitleScreen) return;
        Card().GetInfoDirectory();
        if (canContinue == Card().GetSlot(OwnSlot).HoldsGame()) return;
        canContinue = !canContinue;
        return RefreshPage();
    case CardWork::Saving:
        Card().GetSaveSync(state, result);
        if (state == SaveState::Running) return;
        cardWork = CardWork::None;
        NewPage("", DescribeSave(result));
        if (kind == MENU_TYPE::Save) return box.AddWayBack("Back", &MenuManager_G::KillMenu);
        return box.AddWayBack("Back", &MenuManager_G::ShowPage);
    case CardWork::Loading:
        Card().GetLoadSync(state, result);
        if (state == SaveState::Running) return;
        cardWork = CardWork::None;
        return EndLoad(state == SaveState::Done && result == SaveResult::Ok && !Card().IsLoadCorrupt());
    }
}
