// The pages over a level: the pause, the ends of missions, texts and questions.
#include "ChangeLevelVolumeAgent_G.h"
#include "DVXGameMgr_G.h"
#include "GameLogicAgent_G.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "LogicLevel_G.h"
#include "MaterialAnim_Z.h"
#include "MenuManager_G.h"
#include "Message_G.h"
#include "MissionManager_G.h"
#include "MissionTemplate_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "Mission_MultiTemplate_G.h"
#include "Phrase.h"
#include "Player_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "SystemDatas_Z.h"
#include "TextPieces_G.h"
#include "TextVariables_G.h"
#include "UnLockEvents_G.h"

namespace {

Shop& GetShop() { return Profile().GetShop(); }

// Stops at the first running mission that lets the player leave, so `out` holds that mission's
// destination. It may be read only after a result of true.
bool CanLeaveMission(MissionTemplate_G::Destination& out) {
    return std::ranges::any_of(Missions().GetMissions(), [&](const MissionTemplate_G* running) {
        return running->CanQuitMissionFromMenuPause(out);
    });
}

/// The mission that the player can give up: the latest of those that hold him. Null when he can simply walk away from
/// each.
MissionTemplate_G* GetMissionToGiveUp() {
    MissionTemplate_G* latest = nullptr;
    // There is no early exit, so the last match in the order of GetMissions counts. If the first
    // and second of three missions hold the hero, the result is the second.
    for (MissionTemplate_G* running : Missions().GetMissions())
        if (running->HoldsHero()) latest = running;
    return latest;
}

// Both ways out of a level question, PassDoor and LaunchMission, call this before they close the
// menu, so the screen is already getting dark when the game continues.
void FadeToLaunch() {
    constexpr f32 FadeTime = 0.2f;
    FadeOut(FadeTime);
    Missions().SetMissionLaunchedFrom(LAUNCHER::Level);
}

template <size_t N>
void AddNumber(String_Z<N>& text, Phrase phrase, s32 number) {
    // The number is written behind the text that is already there, and only the rest of the buffer
    // is offered: with 40 characters in a String_Z<256>, that is 216. The phrase itself is the
    // format, so it must take exactly one integer in each language.
    const s32 length = text.StrLen();
    FormatText(text.Get() + length, N - size_t(length), Say(phrase), number);
}

/// The running mission whose text tells the player what to do. Each station of a heist is a mission, too, and its
/// text comes before the heist's. Some missions keep running after their win; there is nothing left to do in them.
const MissionTemplate_G* GetMissionToExplain() {
    const MissionTemplate_G* first = Missions().GetHighestPriorityMission();
    // A text number below 0 means that there is no text. If the mission with the highest priority
    // is won, has no volume or has no text, the search goes on with GetMissionWithObjectif, which
    // may find nothing, so the caller must check for null.
    const bool isExplained = first && !first->Won && first->Volume && first->Volume->Options.ObjectiveText >= 0;
    return isExplained ? first : Missions().GetMissionWithObjectif();
}

/// Adds an entry to a list, or leaves it out when it doesn't fit.
template <size_t N>
void AddEntry(String_Z<N>& list, const char* entry) {
    const s32 length = list.StrLen();
    // A failed StrCat may leave part of the entry behind, so the list is cut back to its old
    // length. A shorter entry that comes later can still be added.
    if (!list.StrCat(entry)) list.Get()[length] = 0;
}

/// Adds a name after a comma. The spaces of a short name become non-breaking, so that it stays on one line.
template <size_t N>
void AddAfterComma(String_Z<N>& list, const char* name) {
    // This counts bytes. A name of 30 bytes is kept together; one of 31 keeps its normal spaces
    // and can be broken between words.
    constexpr size_t MostTogether = 30;
    const bool staysTogether = std::strlen(name) <= MostTogether;
    // The comma is part of the entry and not added to the list by itself. If the name doesn't fit,
    // AddEntry leaves out both, and no comma is left hanging at the end.
    String_Z<N> entry(list.IsEmpty() ? "" : ", ");
    for (; *name; ++name)
        if (*name == ' ' && staysTogether)
            entry.StrCat("²");
        else
            entry.SprintfCat("%c", *name);
    AddEntry(list, entry);
}

/// The missions of the level that have a name, are open and aren't won yet: one on each line, or, if there are many,
/// separated by commas.
String_Z<512> ListMissionsToWin() {
    constexpr s32 MostLines = 7; // with more lines, the letters would become too small
    // The count and the loop below share this test, so the layout is chosen for exactly the
    // missions that are listed.
    const auto isListed = [](const MissionVolumeAgent_G* volume) {
        return volume->IsToBeWon() && *volume->GetMissionDef()->GetShownName();
    };
    // Seven missions still get a line each; the eighth switches the whole list to commas. This
    // must be known before the first name is added.
    const bool areMany = std::ranges::count_if(MissionVolumeAgent_G::instances, isListed) > MostLines;
    String_Z<512> list;
    for (const MissionVolumeAgent_G* volume : MissionVolumeAgent_G::instances) {
        if (!isListed(volume)) continue;
        const char* name = volume->GetMissionDef()->GetShownName();
        if (areMany) {
            AddAfterComma(list, name);
            continue;
        }
        String_Z<128> line;
        line.Sprintf("%s~", name);
        AddEntry(list, line);
    }
    // The names between commas have no line end of their own. With this one, the list ends like
    // the other layout does, and ListWhatIsToDo can put its next heading straight after it.
    if (areMany) AddEntry(list, "~");
    return list;
}

/// The other levels that have missions to win, separated by commas. If there is a story, only its missions count.
String_Z<256> ListPlacesWithMissions() {
    String_Z<256> list;
    // The current level is skipped because ListMissionsToWin covers it. Without a story,
    // HasMissionsToWin alone decides for the others.
    const bool hasStory = !ScriptMgr().GetLogicLevels().empty();
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        if (level != CurrentLevel() && level->HasMissionsToWin() && (!hasStory || ScriptMgr().HasStoryToWin(*level)))
            AddAfterComma(list, level->GetShownName());
    return list;
}

// The size is the sum of both lists, 512 + 256, plus 128 for the headings and marks.
String_Z<896> ListWhatIsToDo() {
    const String_Z<512> missions = ListMissionsToWin();
    const String_Z<256> places = ListPlacesWithMissions();
    String_Z<896> list;
    // The first heading is there even when the list is empty, and then says that all is done here.
    // The missions bring their own line end, while the places below need one added.
    list.Sprintf("^963%s^000~%s", Say(missions.IsEmpty() ? Phrase::AllDoneHere : Phrase::StillToDo), missions.Get());
    if (!places.IsEmpty()) list.SprintfCat("^963%s^000~%s~", Say(Phrase::StillToDoElsewhere), places.Get());
    return list;
}

/// The text that told the player that the last mission of a chapter is open. It is repeated until he has won that
/// mission.
const char* RepeatCallToEnd() {
    for (const LogicLevel_G* chapter : ScriptMgr().GetLogicLevels()) {
        const MissionDef_G* end = chapter->EndMission;
        // A chapter is passed over if it has no end mission, if that mission is still closed or
        // already won, or if no text belongs to it. The first chapter that is left decides. The
        // result is never null, so ShowInfos can test its first character.
        const s32 call = end && end->IsOpened() && !end->IsWon() ? UnlockEvents().FindText(*end) : -1;
        if (call >= 0) return TT(call);
    }
    return "";
}

/// Null when the libraries have no picture with that name.
Handle_Z<Material_Z> FindPicture(const Name_Z& name) {
    const MaterialAnim_Z* found = gData.SystemDatas->GetMaterialByName(name).Get();
    return found ? found->GetMaterial() : Handle_Z<Material_Z>();
}

/// A line for each player, the winner first, with the player's time if he has one.
String_Z<256> ListRanks(const Mission_MultiTemplate_G& game) {
    const Mission_MultiTemplate_G::Ranks ranks = game.GetPlayersPosition();
    const Mission_MultiTemplate_G::Times times = game.GetPlayersTime();
    String_Z<256> list;
    // The ranks count from 1 and are stored by player slot, so each rank is searched for in all
    // slots. Players with equal ranks both appear, in the order of their slots: ranks 2, 1, 2 list
    // slot 1, then slot 0, then slot 2.
    for (s32 rank = 1; rank <= s32(ranks.size()); ++rank)
        for (size_t slot = 0; slot < ranks.size(); ++slot) {
            const Player_G* player = ranks[slot] == rank ? MainPlayer(s32(slot)) : nullptr;
            if (!player) continue;
            list.SprintfCat("%s%s  %s", list.IsEmpty() ? "" : "~", game.GetRankName(rank), player->namePerso());
            // A time of 0 counts as no time and isn't shown.
            if (game.HasTimeInMission() && times[slot] > 0)
                list.SprintfCat("  %s", MissionDef_G::DisplayTime(times[slot]).Get());
        }
    return list;
}

} // namespace

MissionDef_G* MenuManager_G::GetMission() const { return MissionDef_G::FromNumber(params.about); }
// The mission is looked up again on each call, and no pointer is kept while the menu is open. The
// result is null when the mission is gone or isn't running, so callers have to check it.
MissionTemplate_G* MenuManager_G::GetRunningMission() const { return Missions().GetMissionTemplate(GetMission()); }

// ---- The pause

void MenuManager_G::ShowPause() {
    // The index is the value of Cheat, so the labels must stay in the order of that enum. A new
    // cheat needs its label at the matching place.
    constexpr Phrase CheatLabels[Shop::NbCheats] = {Phrase::OnFire,   Phrase::InAHurry, Phrase::Wrath, Phrase::NoDamage,
                                                    Phrase::Shielded, Phrase::Stealth,  Phrase::Windy, Phrase::Torvek};
    NewPage(Say(Phrase::Pause));
    box.AddWayBack(Say(Phrase::BackToGame), &MenuManager_G::KillMenu);
    // Only the answer matters here. The line stores no destination, so LeaveMission asks again
    // when it is chosen.
    if (MissionTemplate_G::Destination to; CanLeaveMission(to))
        box.Add(Say(Phrase::LeaveMission), &MenuManager_G::LeaveMission);
    if (GetMissionToGiveUp()) box.Add(Say(Phrase::GiveUp), &MenuManager_G::GiveUp);
    box.Add(Say(Phrase::Options), &MenuManager_G::OpenOptions);
    box.Add(Say(Phrase::Controls), &MenuManager_G::OpenControls);
    for (s32 cheat = 0; cheat < Shop::NbCheats; ++cheat) {
        if (!GetShop().IsOwned(Cheat(cheat))) continue;
        // The cheat's number is stored as the value of the line. SwitchCheat gets it back through
        // GetChosen, so gaps left by cheats that the player doesn't own do no harm.
        box.AddSetting(Say(CheatLabels[cheat]), Say(GetShop().IsActive(Cheat(cheat)) ? Phrase::On : Phrase::Off),
                       &MenuManager_G::SwitchCheat, cheat);
    }
    box.Add(Say(Phrase::Quit), &MenuManager_G::Quit);
}

void MenuManager_G::LeaveMission() {
    MissionTemplate_G::Destination to;
    if (!CanLeaveMission(to)) return KillMenu();
    CloseAndRun("PlayLevel %s %s %s", to.level.Get(), WhoGoesOn(to.character), to.startBase.Get());
}

void MenuManager_G::GiveUp() {
    const MissionTemplate_G* running = GetMissionToGiveUp();
    // The number is kept across KillMenu instead of the pointer, because the game continues when
    // the menu closes and the mission may not outlast that. It is looked up again afterwards.
    const s32 number = running ? running->GetNumber() : 0;
    KillMenu();
    if (MissionTemplate_G* mission = MissionTemplate_G::FromNumber(number)) mission->GiveUp();
}

void MenuManager_G::SwitchCheat() {
    const Cheat cheat = Cheat(GetChosen());
    GetShop().SetActive(cheat, !GetShop().IsActive(cheat));
    LogicAgent_G::SetPace();
    // On and Off were written into the line when the page was built, so only building it again
    // shows the new state.
    RefreshPage();
}

// Needs a GameLogicAgent_G as the logic agent. With any other agent there is nobody to send the
// message to, and the menu just closes.
void MenuManager_G::Quit() {
    auto* level = AgentCast<GameLogicAgent_G>(GetLogicAgent());
    if (!level) return KillMenu();
    level->ActivateBehavior(&GameLogicAgent_G::StopPauseGameBhv);
    Send(msg_to_menu, level);
}

void MenuManager_G::ShowInfos() {
    const LevelData_G* level = CurrentLevel();
    const MissionTemplate_G* mission = GetMissionToExplain();
    String_Z<1536> text;
    // Sprintf starts the text, and everything after it is appended, so this part has to come
    // first.
    if (mission && mission->Volume) text.Sprintf("%s~", TT(mission->Volume->Options.ObjectiveText));
    if (const char* call = RepeatCallToEnd(); *call) text.SprintfCat("%s~", call);
    if (!GetMissionToGiveUp()) text.StrCat(ListWhatIsToDo()); // not while a mission holds him
    // The fraction is cut off, not rounded: 0.999 gives 99, so 100 appears only when the story is
    // complete.
    if (!ScriptMgr().GetLogicLevels().empty())                // without a story, progress is always 100 %
        AddNumber(text, Phrase::Progress, TruncToS32(ScriptMgr().GetLogicAdvancement() * 100)), text.StrCat("~");
    if (GetShop().GetMoney() > 0) AddNumber(text, Phrase::Points, GetShop().GetMoney());
    NewPage(level ? level->GetShownName() : "", text);
    if (mission && mission->Volume) box.picture = FindPicture(mission->Volume->Options.ObjectiveTexture);
    box.AddWayBack(Say(Phrase::Back), &MenuManager_G::KillMenu);
}

// ---- The end of a mission

bool MenuManager_G::IsAboutSuccess() const {
    using enum MENU_TYPE;
    // CountWin, IsResultForSeveral and GetMissionForAgain all rely on this list. A new kind of
    // success page that is missing here would show no points and would be treated like a failure.
    return kind == MissionSuccess || kind == MiniGameSuccess || kind == LevelSuccess || kind == GameWon ||
           kind == CollectEnd;
}

bool MenuManager_G::IsResultForSeveral() const {
    const MissionTemplate_G* running = IsAboutSuccess() ? GetRunningMission() : nullptr;
    return running && running->IsMultiPlayerMission();
}

void MenuManager_G::CountWin() {
    // Cleared first, so that a page about another mission can't show the points of the one before.
    pointsWon = 0;
    MissionDef_G* mission = IsAboutSuccess() ? GetMission() : nullptr;
    const MissionTemplate_G* running = GetRunningMission();
    // A mission that is still running counts only if the hero won it; one that has ended is taken
    // as won. ShowSuccess merely reads the result, because its page can be built several times for
    // one win, and counting there would repeat it.
    if (mission && (!running || running->IsWonByHero())) pointsWon = mission->CountWin();
}

void MenuManager_G::ShowSuccess() {
    const MissionDef_G* mission = GetMission();
    const MissionTemplate_G* running = GetRunningMission();
    const bool isForSeveral = IsResultForSeveral();
    String_Z<256> text;
    // The cast relies on IsResultForSeveral, which is true only when there is a running mission
    // and it is one for several players.
    if (isForSeveral)
        text = ListRanks(static_cast<const Mission_MultiTemplate_G&>(*running));
    else if (mission)
        text.StrCpy(mission->GetShownName());
    // The separator is needed only after a name or a ranking. Without either, the points are the
    // whole text.
    if (pointsWon > 0) {
        if (!text.IsEmpty()) text.StrCat("~");
        AddNumber(text, Phrase::PointsWon, pointsWon);
    }
    using enum Phrase;
    NewPage(Say(isForSeveral ? Finish : kind == MENU_TYPE::GameWon ? GameWon : WellDone), text);
    // After a game for several players, "Continue" leads to the main menu, where they started it. There is nothing else
    // to do in the level of such a game.
    box.Add(Say(Phrase::GoOn), isForSeveral ? &MenuManager_G::Quit : &MenuManager_G::GoOnAfterSuccess);
    if (!running || running->DoMissionAskToSave()) box.Add(Say(Phrase::Save), &MenuManager_G::AskSave);
    if (GetMissionForAgain()) box.Add(Say(Phrase::Again), &MenuManager_G::Again);
}

void MenuManager_G::GoOnAfterSuccess() {
    const MissionTemplate_G* running = GetRunningMission();
    // With this option the menu only closes. ContinueAfterMission isn't run, since the mission has
    // gone on already.
    const bool hasGoneOn = running && running->Volume && running->Volume->Options.AskForSaveAfter;
    if (hasGoneOn) return KillMenu();
    ContinueMission();
}

void MenuManager_G::ContinueMission() {
    if (!GetMission()) return KillMenu();
    // Passes on the number, since the line runs after the menu has closed.
    CloseAndRun("ContinueAfterMission %d", params.about);
}

void MenuManager_G::ShowFailure() {
    NewPage(Say(Phrase::Failed));
    if (!GetRunningMission() || GetRunningMission()->ContinueWhenFailureAvailable())
        box.Add(Say(Phrase::GoOn), &MenuManager_G::GoOnAfterFailure);
    if (GetMissionForAgain()) box.Add(Say(Phrase::Again), &MenuManager_G::Again);
    box.Add(Say(Phrase::Quit), &MenuManager_G::Quit);
}

void MenuManager_G::GoOnAfterFailure() {
    MissionTemplate_G* running = GetRunningMission();
    // Going on normally means ContinueMission, also when the mission is no longer running. Only a
    // mission with this option is removed here instead, and then no console line follows.
    // `running` must not be used after the removal.
    if (!running || !running->Volume || !running->Volume->Options.FailureAfterContinue) return ContinueMission();
    Missions().RemoveMission(running, false);
    KillMenu();
}

MissionDef_G* MenuManager_G::GetMissionForAgain() const {
    const MissionTemplate_G* running = GetRunningMission();
    // A running mission names its own successor for a restart after a win; after a failure it is
    // simply played again. If the menu's mission exists but isn't running, there is no line
    // "Again". If the menu is about no mission at all, the manager is asked for one.
    if (running) return IsAboutSuccess() ? running->GetMissionForRestart() : running->MissionDef;
    return GetMission() ? nullptr : Missions().GetMissionToRestart();
}

void MenuManager_G::Again() {
    // The mission is found before KillMenu, because GetMissionForAgain works from the kind and the
    // number of the open menu.
    if (MissionDef_G* mission = GetMissionForAgain()) Missions().RestartMissionAfterMenu(*mission);
    KillMenu();
}

// ---- Texts of several pages

void MenuManager_G::ShowTextPage() {
    // The pages are either pieces of one long text or the tutorial texts of a mission. If that
    // mission is gone, there are no pages, and an empty box remains that the player can close.
    String_Z<1024> text;
    s32 nbPages = 0;
    if (kind == MENU_TYPE::TextInfos) {
        const TextPieces pieces = PrecalcDecoupage(TT(params.text));
        nbPages = pieces.GetSize();
        // A piece is a pointer and a length within the whole text, with no null at its end, so the
        // length has to limit what is copied.
        if (page < nbPages) text.Sprintf("%.*s", int(pieces[page].size()), pieces[page].data());
    } else if (const MissionTemplate_G* mission = MissionTemplate_G::FromNumber(params.about)) {
        nbPages = mission->GetNbTutorial();
        if (page < nbPages) text.StrCpy(TT(mission->GetTutorial(page)));
    }
    NewPage("", text);
    box.isOverhead = kind == MENU_TYPE::TextInfos;
    // Pages count from 0. Of three pages, 0 and 1 offer "More" and page 2 closes the menu, so
    // TurnPage can't go past the last one.
    const bool hasMore = page + 1 < nbPages;
    box.AddWayBack(Say(hasMore ? Phrase::More : Phrase::GoOn),
                   hasMore ? &MenuManager_G::TurnPage : &MenuManager_G::KillMenu);
}

void MenuManager_G::TurnPage() {
    ++page;
    ShowPage();
}

// ---- Before a door or a mission

void MenuManager_G::ShowQuestion() {
    // A level below 0 marks a question about a mission, with its own text. Otherwise the question
    // is about a door to that level.
    if (params.level < 0) {
        NewPage("", TT(params.text));
        box.Add(Say(Phrase::Yes), &MenuManager_G::LaunchMission);
    } else {
        const LevelData_G* level = ScriptMgr().GetLevelData(params.level);
        // Must be set before NewPage, which replaces {level} by this value. ShowShutDoor uses it
        // as well.
        TextVariables().AddTextVariable(Name_Z("level"), level ? level->GetShownName() : "");
        const auto* door = ChangeLevelVolumeAgent_G::FromNumber(params.about);
        // A shut door gets a page of its own without "Yes", so PassDoor can't be reached from it.
        if (const UnlockInfo_G* needed = door ? door->FindWhatShuts() : nullptr) return ShowShutDoor(*needed);
        String_Z<128> text("{level}~");
        text.StrCat(Say(Phrase::AskToGo));
        NewPage("", text);
        box.Add(Say(Phrase::Yes), &MenuManager_G::PassDoor);
    }
    box.AddWayBack(Say(Phrase::No), &MenuManager_G::KillMenu);
}

void MenuManager_G::ShowShutDoor(const UnlockInfo_G& needed) {
    const bool isInLevel = needed.kind == UnlockInfo_G::Kind::Mission;
    // `value` is a level number only for this kind of condition; for others, no place is named.
    const LevelData_G* place = isInLevel ? ScriptMgr().GetLevelData(needed.value) : nullptr;
    const char* mission = needed.GetMission() ? needed.GetMission()->GetShownName() : "";
    TextVariables().AddTextVariable(Name_Z("place"), place ? place->GetShownName() : "");
    TextVariables().AddTextVariable(Name_Z("mission"), mission);
    String_Z<256> text("{level}~");
    text.StrCat(Say(place ? Phrase::WayClosedUntil : Phrase::WayClosed));
    // The place is left out when it would tell the player nothing new: the mission is in this
    // level and has a name. For another level, both are shown; for a mission here without a name,
    // only the place is.
    if (place && (place != CurrentLevel() || !*mission)) text.StrCat("~{place}");
    if (*mission) text.StrCat("~{mission}");
    NewPage("", text);
    box.AddWayBack(Say(Phrase::GoOn), &MenuManager_G::KillMenu);
    ScriptMgr().PlayMenuSound(HudSound::Invalid);
}

void MenuManager_G::PassDoor() {
    const LevelData_G* level = ScriptMgr().GetLevelData(params.level);
    if (!level) return KillMenu();
    // The door belongs to the level that is about to be left, so it has to prepare before
    // PlayLevel runs. If it no longer exists, the player still gets to the level.
    if (auto* door = ChangeLevelVolumeAgent_G::FromNumber(params.about)) door->PrepareForNextLevel();
    FadeToLaunch();
    CloseAndRun("PlayLevel %s %s", level->BigFileName.Get(), LevelAgent().characterName.Get());
}

void MenuManager_G::LaunchMission() {
    if (!MissionVolumeAgent_G::FromNumber(params.about)) return KillMenu();
    FadeToLaunch();
    String_Z<32> launch;
    // The longest line has 25 characters, 14 for the command with its space and 11 for the lowest
    // number, so 32 are enough.
    launch.Sprintf("LaunchMission %d", params.about);
    LevelAgent().afterMenu.Add(launch);
    // FadeToLaunch has darkened the screen, and no new level is loaded here, so the picture has to
    // be brought back. The launch itself waits in `afterMenu`.
    CloseAndRun("StartFadeFromBlack");
}
