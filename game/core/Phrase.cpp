/*
 * Holds the program's own texts and picks the one for the current language. The table has one row
 * for each Phrase, in the order of the enumeration, so that Say can use the phrase as an index
 * without a search. Two checks at compile time guard that order. A text that has no translation is
 * shown in English, so languages can be filled in bit by bit.
 */
#include "Phrase.h"
#include "Language_Z.h"
#include <iterator>

namespace {

// The column of a language is its number minus LangEnglish, so English is column 0. Columns that a
// row leaves out are null, and Say takes null to mean that there is no translation.
struct PhraseRow {
    Phrase phrase;
    const char* said[LangDutch]; ///< from English on, by LanguageEnum_Z
};
// Each row must have its English text, because Say falls back on it without a test. Say returns
// the texts with their placeholders, such as %d and %s, still in them. A translation therefore
// needs the same placeholders in the same order as the English, and %% wherever a per cent sign
// should appear in a formatted text.
constexpr PhraseRow Phrases[] = {
    {Phrase::Yes, {"Yes"}},
    {Phrase::No, {"No"}},
    {Phrase::Back, {"Back"}},
    {Phrase::GoOn, {"Go on"}},
    {Phrase::More, {"More"}},
    {Phrase::Again, {"Again"}},
    {Phrase::Save, {"Save"}},
    {Phrase::Options, {"Options"}},
    {Phrase::Controls, {"Controls"}},

    {Phrase::TouchToPlay, {"Press Space or a button"}},
    {Phrase::Continue, {"Continue"}},
    {Phrase::NewGame, {"New game"}},
    {Phrase::LosesSinceSave, {"What you have done since the last save will be lost."}},
    {Phrase::NothingSaved, {"Nothing of your game is saved yet. All of it will be lost."}},
    {Phrase::BeginAnew, {"Begin anew"}},
    {Phrase::NothingToPlay, {"The disc has no level to play."}},
    {Phrase::LevelNotLoaded, {"%s could not be loaded."}},
    {Phrase::LeaveGame, {"Leave the game"}},
    {Phrase::AskToLeave, {"Leave the game?"}},

    {Phrase::Language, {"Language"}},
    {Phrase::Music, {"Music"}},
    {Phrase::Effects, {"Effects"}},
    {Phrase::Speech, {"Speech"}},
    {Phrase::Subtitles, {"Subtitles"}},
    {Phrase::LookSideways, {"Look left, right"}},
    {Phrase::LookUpDown, {"Look up, down"}},
    {Phrase::Rumble, {"Rumble"}},
    {Phrase::Difficulty, {"Difficulty"}},
    {Phrase::Picture, {"Picture"}},
    {Phrase::AsTheWindow, {"as the window"}},
    {Phrase::VolumeOf, {"%d of %d"}},
    {Phrase::On, {"on"}},
    {Phrase::Off, {"off"}},
    {Phrase::Reversed, {"reversed"}},
    {Phrase::Normal, {"normal"}},
    {Phrase::BabyMode, {"baby"}},
    {Phrase::EasyMode, {"easy"}},
    {Phrase::NormalMode, {"normal"}},
    {Phrase::DifficultMode, {"difficult"}},
    {Phrase::NightmareMode, {"nightmare"}},

    {Phrase::Keyboard, {"keyboard"}},
    {Phrase::Controller, {"controller"}},
    {Phrase::Run, {"run"}},
    {Phrase::Jump, {"jump, also in the air"}},
    {Phrase::Dash, {"dash, while held"}},
    {Phrase::Use, {"punch, pick up, climb"}},
    {Phrase::PutDown, {"put down"}},
    {Phrase::Sniff, {"sniff, while held"}},
    {Phrase::LookRound, {"look round"}},
    {Phrase::LookAhead, {"look ahead"}},
    {Phrase::HowHeIs, {"how he is"}},
    {Phrase::WhatIsToDo, {"what is to do"}},
    {Phrase::PauseControl, {"pause"}},
    {Phrase::ChooseInMenu, {"in menus: choose"}},
    {Phrase::BackInMenu, {"in menus: back"}},
    {Phrase::FillScreen, {"fill the screen"}},

    {Phrase::SpaceKey, {"Space"}},
    {Phrase::ShiftKey, {"left Shift"}},
    {Phrase::CtrlKey, {"left Ctrl"}},
    {Phrase::EnterKey, {"Enter or Escape"}},
    {Phrase::LetterKeys, {"WASD or arrows"}},
    {Phrase::LowerButton, {"lower button"}},
    {Phrase::LeftButton, {"left button"}},
    {Phrase::RightButton, {"right button"}},
    {Phrase::UpperButton, {"upper button"}},
    {Phrase::RightShoulder, {"right shoulder"}},
    {Phrase::LeftTrigger, {"left trigger"}},
    {Phrase::RightTrigger, {"right trigger"}},
    {Phrase::StartButton, {"Start"}},
    {Phrase::PadLeft, {"pad left"}},
    {Phrase::PadRight, {"pad right"}},
    {Phrase::PadUp, {"pad up"}},
    {Phrase::PadDown, {"pad down"}},
    {Phrase::LeftStick, {"left stick"}},
    {Phrase::RightStick, {"right stick"}},

    {Phrase::Pause, {"Pause"}},
    {Phrase::LeaveMission, {"Leave"}},
    {Phrase::GiveUp, {"Give up"}},
    {Phrase::Quit, {"Quit"}},
    {Phrase::StillToDo, {"Still to do:"}},
    {Phrase::AllDoneHere, {"All done here."}},
    {Phrase::StillToDoElsewhere, {"Still to do elsewhere:"}},
    {Phrase::Progress, {"Progress: %d%%"}},
    {Phrase::Points, {"Points: %d"}},

    {Phrase::OnFire, {"On fire"}},
    {Phrase::InAHurry, {"In a hurry"}},
    {Phrase::Wrath, {"Wrath"}},
    {Phrase::NoDamage, {"No damage"}},
    {Phrase::Shielded, {"Shielded"}},
    {Phrase::Stealth, {"Stealth"}},
    {Phrase::Windy, {"Windy"}},
    {Phrase::Torvek, {"Torvek"}},

    {Phrase::WellDone, {"Well done!"}},
    {Phrase::GameWon, {"You have done it all!"}},
    {Phrase::Finish, {"Finish!"}},
    {Phrase::PointsWon, {"%d points are yours."}},
    {Phrase::Failed, {"Not this time"}},

    {Phrase::AskToGo, {"Do you want to go there?"}},
    {Phrase::WayClosed, {"The way is still closed."}},
    {Phrase::WayClosedUntil, {"The way is still closed. There is something left to do:"}},

    {Phrase::AskToSave, {"Save the game?"}},
    {Phrase::Saving, {"Saving..."}},
    {Phrase::Loading, {"Loading..."}},
    {Phrase::Formatting, {"Formatting..."}},
    {Phrase::Saved, {"Saved."}},
    {Phrase::NoCard, {"Not saved: there is no memory card."}},
    {Phrase::NotACard, {"Not saved: that is no memory card."}},
    {Phrase::DamagedCard, {"Not saved: the memory card is damaged."}},
    {Phrase::FullCard, {"Not saved: the memory card is full."}},
    {Phrase::LockedCard, {"Not saved: the memory card can't be written."}},
    {Phrase::AnothersGame, {"Another game is saved on the memory card.~Do you want to replace it?"}},
    {Phrase::ReplaceIt, {"Replace it"}},
    {Phrase::FormatCard, {"Format the card"}},
    {Phrase::FormatIt, {"Format it"}},
    {Phrase::LosesCard, {"Everything on the memory card will be lost."}},
    {Phrase::UnreadableSave, {"The save can't be read."}},
    {Phrase::CardIsDamaged, {"The memory card is damaged."}},
    {Phrase::SaveIsDamaged, {"\"%s\" is damaged."}},
    {Phrase::SaveIsForeign, {"\"%s\" is of another disc."}},

    {Phrase::NeedsController, {"%s needs a controller:~plug it in and press A.~B leads back (key E)."}},
    {Phrase::PressA, {"Press A"}},
    {Phrase::Place, {"%s place"}},
    {Phrase::First, {"1st"}},
    {Phrase::Second, {"2nd"}},
    {Phrase::Third, {"3rd"}},
    {Phrase::Fourth, {"4th"}},
};
// The size of the table comes from its rows, so a phrase added to the enumeration without a row
// here stops the build. Otherwise Say would read past the end for the last phrase.
static_assert(std::size(Phrases) == size_t(Phrase::Count));
// The right number of rows isn't enough: two swapped rows, or one that is there twice while
// another is absent, would make Say return the wrong text. The lambda runs during compilation and
// costs nothing in the game.
static_assert(
    [] {
        for (size_t i = 0; i < std::size(Phrases); ++i)
            if (Phrases[i].phrase != Phrase(i)) return false;
        return true;
    }(),
    "the rows stand in the order of Phrase.h");

} // namespace

// `phrase` must be less than Phrase::Count, since the index isn't tested. The result is a string
// literal: it stays valid for the whole run, and nobody has to free it.
const char* Say(Phrase phrase) {
    const auto& said = Phrases[size_t(phrase)].said;
    const s32 column = GetLanguage(false) - LangEnglish;
    // The order of the tests matters: the column must be known to lie in the row before
    // said[column] is read. A language before English gives a negative column, and one after the
    // last column is too large; both get English. So does the language after English for
    // Phrase::Yes, as its column 1 is null. An empty string isn't null, so it would count as a
    // translation and be shown as nothing.
    const bool isTranslated = column >= 0 && column < s32(std::size(said)) && said[column];
    return said[isTranslated ? column : 0];
}
