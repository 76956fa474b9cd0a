// Saving, and going on from a save. While the card works the box has no lines.
#include "DVXGameMgr_G.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "MenuLogicAgent_G.h"
#include "MenuManager_G.h"
#include "ScriptManager_G.h"

namespace {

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

// ---- Saving

void MenuManager_G::ShowSave() {
    NewPage("Save the game?");
    box.Add("Save", &MenuManager_G::AskSave);
    box.AddWayBack("Back", &MenuManager_G::KillMenu);
}

void MenuManager_G::AskSave() {
    MemoryCard().GetInfoDirectory();
    if (!MemoryCard().IsAnothersGame(OwnSlot)) return Save();
    NewPage("", "Another game is saved on the memory card.~Do you want to replace it?");
    box.AddWayBack("Back", &MenuManager_G::LeaveSaving);
    box.Add("Replace it", &MenuManager_G::Save);
}

void MenuManager_G::Save() {
    NewPage("", "Saving...");
    cardWork = CardWork::Saving;
    MemoryCard().SaveGame(OwnSlot);
}

void MenuManager_G::EndSave(SaveResult result) {
    NewPage("", DescribeSave(result));
    if (result == SaveResult::Broken) box.Add("Format it", &MenuManager_G::AskFormat);
    box.AddWayBack("Back", &MenuManager_G::LeaveSaving);
}

void MenuManager_G::LeaveSaving() { kind == MENU_TYPE::Save ? KillMenu() : ShowPage(); }

void MenuManager_G::AskFormat() {
    NewPage("", "Everything on the memory card will be lost.");
    box.AddWayBack("Back", &MenuManager_G::ShowPage);
    box.Add("Format it", &MenuManager_G::Format);
}

void MenuManager_G::Format() {
    NewPage("", "Formatting...");
    cardWork = CardWork::Formatting;
    MemoryCard().FormatMC(true);
}

// ---- Going on

/// The last save of this run is nearer than the card, and keeps what was won since.
void MenuManager_G::Continue() {
    listedLevel = -1;
    const bool isOnCard = MemoryCard().GetSlot(OwnSlot).HoldsGame() && !MemoryCard().IsPlayed(OwnSlot);
    isOnCard ? LoadCard() : EndLoad(Profile().LoadLastSavedBuffer());
}

void MenuManager_G::LoadCard() {
    NewPage("", "Loading...");
    cardWork = CardWork::Loading;
    MemoryCard().LoadGame(OwnSlot);
}

void MenuManager_G::EndLoad(bool loaded) {
    const s32 level = Profile().GetProfile().levelId;
    if (loaded && listedLevel >= 0) return PlayListedLevel();
    if (loaded && ScriptMgr().GetLevelData(level)) return GetMenuLevel()->LaunchGame(level);
    notice.StrCpy("The save can't be read.");
    ShowPage();
}

// ---- The card

void MenuManager_G::FollowCard() {
    const SaveResult status = MemoryCard().GetInfoDirectory();
    const SaveSlot_G& slot = MemoryCard().GetSlot(OwnSlot);
    const bool canGoOn = slot.HoldsGame() || Profile().HasLastSaved();
    String_Z<96> trouble;
    if (status == SaveResult::Broken) trouble.StrCpy("The memory card is damaged.");
    if (slot.corrupt) trouble.Sprintf("\"%s\" is damaged.", slot.fileName.Get());
    if (slot.foreign) trouble.Sprintf("\"%s\" is of another disc.", slot.fileName.Get());
    if (canGoOn == canContinue && !cardTrouble.StrCmp(trouble)) return;
    const bool isNew = canGoOn && !canContinue;
    canContinue = canGoOn;
    cardTrouble = trouble;
    isNew ? ShowPage() : RefreshPage(); // "Continue" is lit when it appears
}

void MenuManager_G::WatchCard() {
    if (cardWork == CardWork::None) {
        if (box.isTitleScreen) FollowCard();
        return;
    }
    SaveState state = SaveState::Idle;
    SaveResult result = SaveResult::Ok;
    cardWork == CardWork::Loading ? MemoryCard().GetLoadSync(state, result) : MemoryCard().GetSaveSync(state, result);
    if (state == SaveState::Running) return;
    switch (std::exchange(cardWork, CardWork::None)) {
    case CardWork::None: return;
    case CardWork::Saving: return EndSave(result);
    case CardWork::Formatting: return ShowPage();
    case CardWork::Loading:
        return EndLoad(state == SaveState::Done && result == SaveResult::Ok && !MemoryCard().IsLoadCorrupt());
    }
}
