// Saving, and continuing from a save. While the card is busy, the box has no lines.
#include "DVXGameMgr_G.h"
#include "LevelAgent_G.h"
#include "MemoryCardManager_C.h"
#include "MenuLogicAgent_G.h"
#include "MenuManager_G.h"
#include "Phrase.h"
#include "ScriptManager_G.h"

namespace {

Phrase DescribeSave(SaveResult result) {
    switch (result) {
    case SaveResult::Ok: return Phrase::Saved;
    case SaveResult::NoCard: return Phrase::NoCard;
    case SaveResult::WrongDevice: return Phrase::NotACard;
    case SaveResult::Broken: return Phrase::DamagedCard;
    case SaveResult::NoSpace: return Phrase::FullCard;
    case SaveResult::NoMemory: return Phrase::NoMemory;
    default: return Phrase::LockedCard;
    }
}

} // namespace

// ---- Saving

void MenuManager_G::ShowSave() {
    NewPage(Say(Phrase::AskToSave));
    box.Add(Say(Phrase::Save), &MenuManager_G::AskSave);
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::KillMenu);
}

void MenuManager_G::AskSave() {
    MemoryCard().ReadCard();
    if (!MemoryCard().IsAnothersGame(OwnSlot)) return Save();
    Ask("", Phrase::AnothersGame, Phrase::ReplaceIt, &MenuManager_G::Save);
}

void MenuManager_G::Save() {
    NewPage("", Say(Phrase::Saving));
    cardWork = CardWork::Saving;
    MemoryCard().SaveGame(OwnSlot);
}

void MenuManager_G::EndSave(SaveResult result) {
    if (result != SaveResult::Ok) ScriptMgr().PlayMenuSound(HudSound::Invalid);
    NewPage("", Say(DescribeSave(result)));
    if (result == SaveResult::Broken) box.Add(Say(Phrase::FormatIt), &MenuManager_G::AskFormat);
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::LeaveSaving);
    quietTime = OpeningQuiet; // a second press on "Save" mustn't close this answer
}

void MenuManager_G::LeaveSaving() { kind == MENU_TYPE::Save ? KillMenu() : ShowPage(); }

void MenuManager_G::AskFormat() { Ask("", Phrase::LosesCard, Phrase::FormatIt, &MenuManager_G::Format); }

void MenuManager_G::Format() {
    NewPage("", Say(Phrase::Formatting));
    cardWork = CardWork::Formatting;
    MemoryCard().FormatMC(true);
}

// ---- Continuing a game

void MenuManager_G::Continue() { TakeGame(false); }

void MenuManager_G::LoadGame() {
    isForExtras = false;
    LoadCard();
}

/// Whether "Continue" loads the game on the card, and not the one in memory. It does so when there is no game in
/// memory. It also does so when nothing has been won or collected in the game in memory, and the card has another game:
/// the player may have started the game in memory by mistake.
bool MenuManager_G::GoesOnFromCard() const {
    const bool isOnCard = MemoryCard().GetSlot(OwnSlot).HoldsGame();
    // Compare tells whether a save has all of the player's progress. An empty save has it only if there is no progress.
    const bool hasWonNothing = Profile().Compare({}).isComplete;
    return isOnCard && (!Profile().HasPlace() || (hasWonNothing && MemoryCard().IsAnothersGame(OwnSlot)));
}

void MenuManager_G::TakeGame(bool forExtras) {
    isForExtras = forExtras;
    GoesOnFromCard() ? LoadCard() : AfterLoad(true);
}

void MenuManager_G::LoadCard() {
    NewPage("", Say(Phrase::Loading));
    cardWork = CardWork::Loading;
    MemoryCard().LoadGame(OwnSlot);
}

void MenuManager_G::AfterLoad(bool loaded) {
    const s32 level = Profile().GetProfile().levelId;
    if (loaded && isForExtras) return OpenPage(&MenuManager_G::ShowExtras);
    if (loaded && ScriptMgr().GetLevelData(level)) return FadeTo(&MenuManager_G::GoOn);
    ScriptMgr().PlayMenuSound(HudSound::Invalid);
    notice.StrCpy(Say(Phrase::UnreadableSave));
    ClosePage();
}

void MenuManager_G::GoOn() {
    LevelAgent().WakeAt(Profile().GetSavedPlace());
    GetMenuLevel()->LaunchGame(Profile().GetProfile().levelId);
}

// ---- The card

void MenuManager_G::FollowCard() {
    const SaveResult status = MemoryCard().GetInfoDirectory();
    const SaveSlot_G& slot = MemoryCard().GetSlot(OwnSlot);
    const bool canGoOn = slot.HoldsGame() || Profile().HasPlace();
    String_Z<96> trouble;
    const bool isUnreadable = status == SaveResult::IoError || (!slot.free && !slot.valid);
    if (isUnreadable) trouble.StrCpy(Say(Phrase::UnreadableSave));
    if (status == SaveResult::Broken) trouble.StrCpy(Say(Phrase::CardIsDamaged));
    if (slot.corrupt) trouble.StrCpy(Say(Phrase::SaveIsDamaged));
    if (slot.foreign) trouble.StrCpy(Say(Phrase::SaveIsForeign));
    if (canGoOn == canContinue && slot.HoldsGame() == isSaved && !cardTrouble.StrCmp(trouble)) return;
    const bool isNew = canGoOn && !canContinue;
    canContinue = canGoOn;
    isSaved = slot.HoldsGame();
    cardTrouble = trouble;
    // ShowPage selects the first line, which is "Continue" if that has just appeared. RefreshPage keeps the selection.
    isNew ? ShowPage() : RefreshPage();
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
        return AfterLoad(state == SaveState::Done && result == SaveResult::Ok && !MemoryCard().IsLoadCorrupt());
    }
}
