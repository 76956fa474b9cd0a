// Commands that start a level, change its character, or put him somewhere.
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "GameCommands.h"
#include "Game_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "LodMove_Z.h"
#include "LogicAgent_G.h"
#include "MissionManager_G.h"
#include "Missions_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScreenFade_G.h"
#include "ScriptManager_G.h"

namespace {

using namespace Words;
using Characters = StaticArray_Z<s32, Game_Z::MaxPlayers>;

/// Reads the characters from word 2 on.
bool ReadCharacters(s32 count, Characters& ids) {
    // Stops after `count` characters or at the end of the line, whichever comes first. Naming
    // fewer, or none, is no error.
    for (s32 word = 2; count > 0 && Has(word); --count, ++word) {
        ids.Add(ScriptMgr().GetIdCharacter(Name(word)));
        // The id is stored before it is tested, so after a refusal the list ends with a negative
        // id. Both callers stop at their `&&` and do not use it.
        if (ids[ids.GetSize() - 1] < 0) return RefuseUnknown("character", word);
    }
    return true;
}

bool PlayLevel() {
    Characters ids;
    // Reads one character only, because words 3 and 4 are the start and the cutscene. Each of
    // these is passed as null when the line leaves it out.
    return ReadCharacters(1, ids) &&
           ScriptMgr().PlayLevel(Upper(1), {ids.begin(), ids.end()}, TextIfAny(3), TextIfAny(4));
}

bool PlayLevelMulti() {
    Characters ids;
    // While `IsBigFileWrite` is set, only the first character is read, and the other words are not
    // even looked up.
    return ReadCharacters(gData.ClassMgr->IsBigFileWrite ? 1 : Game_Z::MaxPlayers, ids) &&
           ScriptMgr().PlayLevel(Upper(1), {ids.begin(), ids.end()});
}

// The upper-case copy of word 2 is a temporary that lives until the call returns.
bool ChangeCurrentPerso() { return ScriptMgr().ChangePerso(Upper(1), Has(2) ? Upper(2).Get() : nullptr); }

bool ChangeStartBase() {
    // Only a line with exactly one word after the name sets the start base. With none, or with
    // more than one, it is cleared.
    CopyText(Game_Z::m_AddStartBaseName, Count() == 2 ? Text(1) : "");
    return true;
}

bool SetGameLogicAgent() {
    const Game_Z* game = Game(1);
    // The world is checked before the agent is created, so an unknown world leaves no agent
    // without a game.
    if (!game) return false;
    LogicAgent_G* agent = ScriptMgr().NewAgentOf<LogicAgent_G>(Name(2)).Get();
    if (!agent) return RefuseUnknown("class of logic agents", 2);
    ScriptMgr().AddLogicAgent(*agent, Game_ZHdl(game->GetHandle()));
    return true;
}

bool BackToMenu() { return LevelAgent().BackToMenu(); }

bool PlayLevelMUSIC() {
    LogicAgent_G::PlayLevelMusic();
    return true;
}

/// Resets a player and his camera, and puts him at the level agent's `replacementPosition`.
void PutBack(LodAgent_Z& player, LodMove_Z& mover, CameraAgent_Z& camera) {
    // Read before the resets below and given to the player after them, so that he ends up with his
    // camera's viewport.
    const s32 viewport = camera.GetViewport();
    player.Reset();
    mover.Reset();
    // Must follow `Reset`, so that the reset cannot undo the new position.
    mover.SetPos(LevelAgent().replacementPosition);
    if (Node_Z* node = player.GetNode().Get()) {
        // Brings the node up to date at once, before the camera is reset, so that the later steps
        // do not work from the old place.
        node->Changed();
        node->Update();
    }
    camera.Reset();
    camera.Restore();
    if (CameraEngine_Z* manipulator = camera.GetCameraManipulator().Get()) {
        manipulator->Reset();
        manipulator->Activate();
    }
    player.SetViewportId(viewport);
    player.Restore();
    if (Player_G* hero = AgentCast<Player_G>(&player)) hero->ActivatePlayerInterface();
    if (GlobalInGameDatas_G* hud = Hud()) {
        // The block is lifted before the fade is asked for, so that it cannot hold the fade back.
        hud->SetBlockFader(false);
        hud->StartFadeFromBlack(UsualFadeTime);
    }
}

bool ReplacePLayer() {
    const Game_Z* game = Game(1);
    // An unknown world makes the loop end at once, and the command answers false. All players of
    // the game are put at the same position. A slot without a player, mover or camera is skipped,
    // and the command still answers true.
    for (s32 slot = 0; game && slot < game->GetNbPlayers(); ++slot) {
        LodAgent_Z* player = game->GetPlayer(slot).Get();
        LodMove_Z* mover = game->GetPlayerMove(slot).Get();
        CameraAgent_Z* camera = game->GetCameraAgent(slot).Get();
        if (player && mover && camera) PutBack(*player, *mover, *camera);
    }
    return game != nullptr;
}

/// Puts the hero at a node. The screen has been faded out for this, so it is faded in even when there is no such node.
bool GotoDummyName() {
    Player_G* player = MainPlayer();
    PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr;
    const World_Z* world = mover ? mover->GetWorld() : nullptr;
    // Without a hero in a world there is nobody to move. The command then counts as done, and
    // neither the fade nor the unfreezing below takes place.
    if (!world) return true;

    const Node_Z* place = world->GetNodeByName(Name(1)).Get();
    if (place) {
        mover->PutAt(place->GetWorldTranslation(), place->GetRotation());
        if (!Missions().GetActiveMission(MISSION_TYPE::CHASE)) // otherwise he might always wake behind the chaser
            player->SetLastCheckPointPosAndRot(place->GetWorldTranslation(), place->GetRotation());
        const Game_Z* game = player->GetGame().Get();
        // The camera is reset after the move, and it is the one of the hero's own viewport.
        if (CameraAgent_Z* camera = game ? game->GetCameraAgent(player->GetViewportId()).Get() : nullptr)
            camera->Reset();
    }
    FadeIn(UsualFadeTime);
    // Also reached when the node is unknown, so a wrong name does not leave the interactions
    // frozen.
    Missions().UnfreezeInteractions();
    return place || RefuseUnknown("node", 1);
}

// Serves commands that only need their world to exist. Further words on the line are not used.
bool HasGame() { return Game(1) != nullptr; }

// `ChangeStartBase` keeps the default "...", so its function sees lines of any length and none is
// logged as too long. The "..." of `ReplacePLayer` likewise lets further words pass unused.
// `PlayLevelMulti` takes 1 to 5 words; a sixth is logged, but the line still runs.
constexpr GameCommand LevelCommands[] = {
    {"PlayLevel", PlayLevel, "level [character] [start] [cutscene]", Exactly},
    {"PlayLevelMulti", PlayLevelMulti, "level [character] [character] [character] [character]"},
    {"ChangeCurrentPerso", ChangeCurrentPerso, "character [start]"},
    {"ChangeStartBase", ChangeStartBase},
    {"SetGameLogicAgent", SetGameLogicAgent, "world class", Exactly},
    {"BackToMenu", BackToMenu},
    {"PlayLevelMUSIC", PlayLevelMUSIC},
    {"ReplacePLayer", ReplacePLayer, "world ..."},
    {"GotoDummyName", GotoDummyName, "node"},
    {"LoadMissionData", HasGame, "world data ..."},
    {"SayStartingDiaLoG", HasGame, "world"},
};

} // namespace

void RegisterLevelCommands() { AddGameCommands<LevelCommands>(); }
