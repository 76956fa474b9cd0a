/*
 * Turns a door's node into a way to another level. Registration reads the door's words and looks
 * up the level by the node's name; TargetLevel stays -1 if that fails, and the door then ignores
 * players. A player who comes in either leaves at once or is asked first. Leaving stores who
 * arrives and where, pauses the game, fades the screen and sends the delayed message that changes
 * the level.
 */
#include "ChangeLevelVolumeAgent_G.h"
#include "CharsData_G.h"
#include "CollisionVol_Z.h"
#include "Console_Z.h"
#include "EditorText_G.h"
#include "Game_Z.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "Log_Z.h"
#include "Message_G.h"
#include "Player_G.h"
#include "ProgramControl_Z.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"
#include "Visitors_G.h"

namespace {

constexpr Words_G DoorWords({
    {"WITHMENU"},
    {"LOCKED"},
    {"NOSMELLO"},
    {"CHARACTER", Takes::Character},
    {"START_BASE", Takes::Name},
});

const LevelData_G* FindLevel(const Name_Z& name) {
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        if (Name_Z(level->LevelName.Get()) == name) return level;
    return nullptr;
}

/// Whether the characters in the door's text exist. With an unknown one, the next level wouldn't start, and the screen
/// would stay black.
bool AreCharactersKnown(const Node_Z& door) {
    // A negative id means that the script doesn't know the character. The comma makes the return
    // statement log first and then give false.
    for (const EditorLine& line : EditorLines(door.GetUserDefine()))
        if (line.Is(DoorWords["CHARACTER"]) && ScriptMgr().GetIdCharacter(line.Name(1)) < 0)
            return LogLine("Door %s: there is no character %s", door.GetDebugName(), line.Word(1)), false;
    return true;
}

void Open(const Node_Z& door) {
    // Looks only at direct children. Child volumes with a name other than OPEN are left alone.
    for (Node_Z* son = door.GetHeadSon(); son; son = son->GetNext()) {
        CollisionVol_Z* volume = CollisionVol_Z::Of(son);
        if (!volume)
            son->Hide(false);
        else if (son->GetName() == Name_Z("OPEN"))
            volume->StartNodeAnims();
    }
}

} // namespace

void ChangeLevelVolumeAgent_G::TellWords(WordList_G& words) { words.Add(DoorWords); }

void ChangeLevelVolumeAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    VolumeDelayedStart_G::RegisterWithGame(newGame);
    const Node_Z* door = GetNode().Get();
    if (!door) return;
    instances.Add(this);
    withMenu = Says(door, DoorWords["WITHMENU"]);
    locked = Says(door, DoorWords["LOCKED"]);
    NoSmello = Says(door, DoorWords["NOSMELLO"]);

    const LevelData_G* level = FindLevel(door->GetName());
    // Set before the checks, so each early return below leaves a door that leads nowhere.
    TargetLevel = -1;
    if (ScriptMgr().GetNbLevels() == 0) return; // the script declares no levels
    if (!level) return LogLine("Door %s: there is no level of that name", door->GetDebugName());
    if (!AreCharactersKnown(*door)) return;
    TargetLevel = ScriptMgr().GetLevelDataId(level);
    // Must come after TargetLevel is set, because it looks up the level by that number.
    OpenIfLevelOpened();
}

void ChangeLevelVolumeAgent_G::OpenIfLevelOpened() const {
    const LevelData_G* level = ScriptMgr().GetLevelData(TargetLevel);
    const Node_Z* door = GetNode().Get();
    if (door && level && level->Advancement.LevelOpened) Open(*door);
}

void ChangeLevelVolumeAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    VolumeDelayedStart_G::UnRegisterFromGame(oldGame);
}

void ChangeLevelVolumeAgent_G::DelayedEntering(const Agent_ZHdl& agent) {
    if (!PlayerOf(agent) || TargetLevel < 0) return;
    // A door that an unlock rule still shuts goes on to the question too, even without WITHMENU.
    if (!withMenu && !FindWhatShuts()) return Leave();
    AskWhenHeStands();
}

bool ChangeLevelVolumeAgent_G::Ask(Player_G& player) {
    const MenuParams question = {.about = GetNumber(), .level = TargetLevel};
    return player.CallMenuPause(MENU_TYPE::Question, &question);
}

const UnlockInfo_G* ChangeLevelVolumeAgent_G::FindWhatShuts() const {
    return locked ? UnlockEvents().FindWhatShuts(TargetLevel) : nullptr;
}

void ChangeLevelVolumeAgent_G::Leave() {
    // Needs a valid TargetLevel, since the level data is used without a null test. DelayedEntering
    // returns earlier when it is below 0.
    const LevelData_G& level = *ScriptMgr().GetLevelData(TargetLevel);
    LevelAgent_G& levelAgent = LevelAgent();
    PrepareForNextLevel();
    ProgramPause();
    // The entry movie is only chosen when the level has no entry cutscene. A cutscene is handed to
    // SetNextLevel instead.
    if (level.EntryRtcName.IsEmpty() && !level.EntryMovieName.IsEmpty())
        RunLine("ChoosePlayMovie %s", level.EntryMovieName.Get());
    levelAgent.SetNextLevel(TargetLevel, level.EntryRtcName.Get());
    FadeOut(UsualFadeTime);
    // Waits as long as the fade takes, so that the level doesn't change while the picture is still
    // visible.
    SendTimed(msg_change_level, &levelAgent, UsualFadeTime);
}

void ChangeLevelVolumeAgent_G::PrepareForNextLevel() {
    auto& character = LevelAgent().characterName;
    const CharsData_G* first = ScriptMgr().GetCharacter(0);
    // The script's first character is the default, and a CHARACTER line below replaces it.
    character.StrCpy(first ? first->CharName.Get() : "");
    // Cleared first, or a door without START_BASE would keep the name that an earlier door has
    // set.
    Game_Z::m_AddStartBaseName[0] = 0;

    const Node_Z* door = GetNode().Get();
    for (const EditorLine& line : EditorLines(door ? door->GetUserDefine() : nullptr)) {
        if (line.Is(DoorWords["CHARACTER"])) character.StrCpy(line.Word(1));
        if (!line.Is(DoorWords["START_BASE"])) continue;
        // "START_BASE CAVE" gives "_CAVE". If there are several such lines, the last one counts.
        CopyText(Game_Z::m_AddStartBaseName, "_");
        AppendText(Game_Z::m_AddStartBaseName, line.Word(1));
    }
}
