// Saving, and continuing from a save. While the card is busy, the box has no lines.
#include "DVXGameMgr_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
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

/// The text of the slot's line in a menu, such as "1: The shed, 5%, 0:42" or "2: free".
String_Z<48> DescribeSlot(s32 slot) {
    const ProfileInfo_G& game = MemoryCard().GetSlot(slot).info.profile;
    const LevelData_G* level = ScriptMgr().GetLevelData(game.levelId);
    String_Z<48> line;
    if (MemoryCard().GetSlot(slot).HoldsGame())
        FormatText(line.Get(), line.Capacity(), Say(Phrase::SavedGame), slot + 1, level ? level->GetShownName() : "",
                   TruncToS32(game.advancement * 100), TruncToS32(game.hours), TruncToS32(game.seconds / 60));
    else
        FormatText(line.Get(), line.Capacity(), Say(Phrase::FreeSlot), slot + 1);
    return line;
}

} // namespace

// ---- Saving

void MenuManager_G::ShowSave() {
    NewPage(Say(Phrase::AskToSave));
    box.Add(Say(Phrase::Save), &MenuManager_G::AskSave);
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::KillMenu);
}

void MenuManager_G::AskSave() {
    afterSave = nullptr;
    MemoryCard().ReadCard();
    const s32 own = MemoryCard().FindOwnGame();
    if (own < 0 && MemoryCard().HoldsAnothersGame()) return ShowSlots();
    slotToSave = Max(own, 0);
    Save();
}

/// Lets the player choose a slot for a new game. Selects the first free one or, if there is none, the way back.
void MenuManager_G::ShowSlots() {
    NewPage(Say(Phrase::Save));
    for (s32 slot = 0; slot < MemoryCardManager_C::NbSlots; ++slot)
        box.Add(DescribeSlot(slot), &MenuManager_G::ChooseSlot, slot);
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::ClosePage);
    while (box.selected < box.wayBack && MemoryCard().GetSlot(box.selected).HoldsGame()) ++box.selected;
    quietTime = OpeningQuiet;
}

void MenuManager_G::ChooseSlot() {
    slotToSave = GetChosen();
    MemoryCard().ReadCard(); // the slot may have got a game since the page opened
    if (!MemoryCard().GetSlot(slotToSave).HoldsGame()) return Save();
    Ask(DescribeSlot(slotToSave), Phrase::AnothersGame, Phrase::ReplaceIt, &MenuManager_G::Save,
        &MenuManager_G::ShowSlots);
}

void MenuManager_G::Save() {
    NewPage("", Say(Phrase::Saving));
    cardWork = CardWork::Saving;
    MemoryCard().SaveGame(slotToSave);
}

void MenuManager_G::EndSave(SaveResult result) {
    if (result == SaveResult::Ok && afterSave) return (this->*afterSave)();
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
    MemoryCard().GetInfoDirectory(); // reads the card again if the player has just saved
    ChooseGame();
}

/// Whether "Continue" loads a game on the card, and not the one in memory. It does so when there is no game in memory.
/// It also does so when nothing has been won or collected in the game in memory, it isn't saved, and the card has
/// another game: the player may have started the game in memory by mistake.
bool MenuManager_G::GoesOnFromCard() const {
    // Compare tells whether a save has all of the player's progress. An empty save has it only if there is no progress.
    const bool hasWonNothing = Profile().Compare({}).isComplete;
    return MemoryCard().HoldsAnothersGame() &&
           (!Profile().HasPlace() || (hasWonNothing && MemoryCard().FindOwnGame() < 0));
}

void MenuManager_G::TakeGame(bool forExtras) {
    isForExtras = forExtras;
    GoesOnFromCard() ? ChooseGame() : AfterLoad(true);
}

/// Loads a game from the card. If there are several, the player chooses one. Selects the game that was saved last, but
/// never the one in memory, because "Continue" leads there.
void MenuManager_G::ChooseGame() {
    NewPage(Say(Phrase::LoadGame));
    const SaveSlot_G* last = nullptr;
    for (s32 slot = 0; slot < MemoryCardManager_C::NbSlots; ++slot) {
        const SaveSlot_G& game = MemoryCard().GetSlot(slot);
        if (!game.HoldsGame()) continue;
        if (MemoryCard().IsAnothersGame(slot) && (!last || game.changed > last->changed)) {
            last = &game;
            box.selected = box.lines.GetSize();
        }
        box.Add(DescribeSlot(slot), &MenuManager_G::LoadCard, slot);
    }
    if (box.lines.GetSize() == 1) return LoadCard();
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::ClosePage);
    quietTime = OpeningQuiet;
}

void MenuManager_G::LoadCard() {
    const s32 chosen = GetChosen();
    NewPage("", Say(Phrase::Loading));
    cardWork = CardWork::Loading;
    MemoryCard().LoadGame(chosen);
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
    String_Z<96> trouble;
    if (status == SaveResult::IoError) trouble.StrCpy(Say(Phrase::UnreadableSave));
    if (status == SaveResult::Broken) trouble.StrCpy(Say(Phrase::CardIsDamaged));
    s32 nbGames = 0;
    bool isForeign = false;
    for (s32 i = 0; i < MemoryCardManager_C::NbSlots; ++i) {
        const SaveSlot_G& slot = MemoryCard().GetSlot(i);
        nbGames += slot.HoldsGame();
        isForeign |= slot.foreign;
        if (!slot.free && !slot.valid && !slot.foreign)
            trouble.StrCpy(Say(slot.corrupt ? Phrase::SaveIsDamaged : Phrase::UnreadableSave));
    }
    const bool canGoOn = nbGames > 0 || Profile().HasPlace();
    if (isForeign && !canGoOn && trouble.IsEmpty()) trouble.StrCpy(Say(Phrase::SaveIsForeign));
    if (canGoOn == canContinue && nbGames == nbSaved && !cardTrouble.StrCmp(trouble)) return;
    const bool isNew = canGoOn && !canContinue;
    canContinue = canGoOn;
    nbSaved = nbGames;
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
