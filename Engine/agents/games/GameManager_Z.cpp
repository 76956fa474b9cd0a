/*
 * Keeps the list of running games and divides the renderer's viewports among the active ones,
 * without gaps. The layout is not stored here: each game knows its own range, and the manager adds
 * these up whenever a game comes or goes. Activation checks the room, ends the free cameras,
 * resizes the renderer, moves the other games up and shows the new one behind them; deactivation
 * closes the gap that a game leaves. Removal deactivates a game first and deletes its world only
 * after its players and agents are gone. Each viewport also has camera helpers of its own, which
 * outlive the games shown in it.
 */
#include "GameManager_Z.h"
#include "ABC_ScriptManager.h"
#include "CameraAgent_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "LodAgent_Z.h"
#include "MaterialManager_Z.h"
#include "ParticlesManager_Z.h"
#include "Renderer_Z.h"
#include "SoundManager_Z.h"
#include "WorldManager_Z.h"

// The object is made from its class name, so the handle can come back null. Callers must test it
// before each use, as the constructor and SwitchCameraUser do.
template <class T>
static Handle_Z<T> NewFor(s32 viewport, const char* cls) {
    const Handle_Z<T> handle(gData.ClassMgr->NewObject(cls));
    if (T* manipulator = handle.Get()) manipulator->SetViewport(viewport);
    return handle;
}

GameManager_Z::GameManager_Z() {
    // Forget where the player was to start in an earlier run of the program. Tests run it several times in one process.
    Game_Z::m_AddStartBaseName[0] = 0;
    for (s32 i = 0; i < NbViewports; ++i) {
        View& view = views[i];
        view.occluder = NewFor<CameraOccluder_Z>(i, "CameraOccluder_Z");
        view.stream = NewFor<CameraStream_Z>(i, "CameraStream_Z");
        view.user = NewFor<CameraUser_Z>(i, "CameraUser_Z");
        // The occluder and the stream run from the start. The user camera stays off until
        // SwitchCameraUser turns it on.
        if (CameraOccluder_Z* occluder = view.occluder.Get()) occluder->Activate();
        if (CameraStream_Z* stream = view.stream.Get()) stream->Activate();
    }
}

// Names every object that the manager holds by handle. A handle added to View or to the manager
// has to be marked here too, or the collector doesn't learn of it from the manager.
void GameManager_Z::MarkHandles() {
    for (const Game_ZHdl& game : games) gData.ClassMgr->MarkHandles(game);
    for (const View& view : views) {
        gData.ClassMgr->MarkHandles(view.user);
        gData.ClassMgr->MarkHandles(view.occluder);
        gData.ClassMgr->MarkHandles(view.stream);
    }
}

void GameManager_Z::Update(f32 dt) {
    if (paused) return;
    gData.MaterialMgr->Update(dt);
    // Inactive games are updated as well: Game_Z::Update then leaves the world alone and only
    // delivers a waiting stream message.
    for (s32 i = 0; i < games.GetSize(); ++i)
        if (Game_Z* game = games[i].Get()) game->Update(dt);
}

// ---- Games

void GameManager_Z::AddGame(const World_ZHdl& handle, const char* name, s32 nbPlayers, GameScreen_Z screen,
                            const Name_Z& cameraClass) {
    const World_Z* world = handle.Get();
    // A game is found by its world, so a second game on the same world could never be told from
    // the first.
    if (!world || GetGameIdByWorld(handle) != NoGame) return;
    const Game_ZHdl added(gData.ClassMgr->NewObject(Name_Z("Game_Z"), world->GetName()));
    Game_Z* game = added.Get();
    if (!game) return;
    games.Add(added);
    // The world and the name must be set before the players. SetGamePlayerNb takes the start
    // position and the parent node of the cameras from the world, and puts the game's name into
    // theirs.
    game->SetGameWorld(handle, name);
    game->SetGamePlayerNb(nbPlayers, screen, cameraClass);
    gData.ScriptMgr->GameSet(added);
    game->InitAgent(world->GetRoot().Get());
    gData.ScriptMgr->GameAgentSet(added);
}

void GameManager_Z::RemoveGame(s32 id, bool collect) {
    Game_Z* game = GetGame(id);
    if (!game) return;
    // Finish everything that draws or plays parts of the game.
    gData.MainRdr->WaitEndFrame();
    gData.MainRdr->CleanAllDatas();
    gData.ParticlesMgr->Minimize();
    gData.SoundMgr->Clean();

    // Keep both handles before anything is taken apart: the world is still needed once the game
    // has left the list, and the game's index is looked up again from `removed` just before that.
    const Game_ZHdl removed = games[id];
    const World_ZHdl world = game->GetWorld();
    // This works by id, so it has to happen while the game is still in the list. It also lets the
    // remaining games take over the viewports.
    if (game->IsActive()) DeactivateGame(id);
    gData.ScriptMgr->RemoveGame(removed);
    for (s32 slot = 0; slot < game->GetNbPlayers(); ++slot) game->RemoveGamePlayer(slot);
    game->ReleaseAllAgents();
    games.Remove(GetGameId(removed));
    // The world goes last, because the players' bodies and the camera nodes hang below its root.
    gData.WorldMgr->RemoveWorld(world, collect);
    gData.ScriptMgr->GameRemoved();
}

// Adds up the viewports of the active games. ActivateGame leaves out the game that it is about to
// show, since that one gets a new range; null leaves out none.
s32 GameManager_Z::CountUsedViewports(const Game_Z* except) const {
    s32 used = 0;
    for (const Game_ZHdl& handle : games)
        if (const Game_Z* game = handle.Get(); game && game != except && game->IsActive()) used += game->GetNbVp();
    return used;
}

bool GameManager_Z::ActivateGame(s32 id, s32 nbViewports) {
    Game_Z* game = GetGame(id);
    if (!game) return false;
    // The new game starts where the others end. If they use 1 and 2 viewports, `first` is 3: a
    // game with one viewport still fits, while one with two would need 5 and is refused. A game
    // that is active already moves behind the others.
    const s32 first = CountUsedViewports(game);
    const s32 count = nbViewports == -1 ? game->GetNbVp() : nbViewports;
    if (count < 1 || first + count > NbViewports) return false;
    // Do this only after the check, so that a refusal changes nothing, and before the layout
    // changes, because SwitchCameraUser finds the game through the viewport that its camera has
    // now.
    EndFreeCameras();
    gData.MainRdr->InitViewport(u32(first + count));
    MoveUp(game);
    Show(*game, first, count);
    return true;
}

void GameManager_Z::DeactivateGame(s32 id) {
    Game_Z* game = GetGame(id);
    if (!game) return;
    EndFreeCameras();
    // The game must be off before the count, or its own viewports would still be included. For a
    // game that is already off this does nothing, and the others are merely laid out again.
    game->Deactivate();
    const s32 used = CountUsedViewports(nullptr);
    // The renderer keeps at least one viewport. When no game is left to fill it, its world is
    // cleared, so that it doesn't go on showing the old one.
    gData.MainRdr->InitViewport(u32(Max(used, 1)));
    if (used == 0) gData.MainRdr->SetWorldToVp(0, {});
    MoveUp(nullptr);
}

void GameManager_Z::Show(Game_Z& game, s32 first, s32 count) {
    for (s32 i = first; i < first + count; ++i) gData.MainRdr->SetWorldToVp(i, game.GetWorld());
    gData.MainRdr->EnableEffectFlag(EffectFlag::ImagesOff);
    game.Activate(first, count);
}

/// Moves the active games up into the first viewports, in their order. Skips `except`, which the caller shows
/// afterwards. Null means that a game has just left the screen: then all games are shown again, because their viewports
/// may have grown.
void GameManager_Z::MoveUp(const Game_Z* except) {
    s32 next = 0;
    for (s32 i = 0; i < games.GetSize(); ++i) {
        Game_Z* game = GetGame(i);
        if (!game || game == except || !game->IsActive()) continue;
        // Activating a game that is active already sends its agents no msg_game_activated; its
        // scripts only hear ViewportDone. Moving up is therefore no restart. If a game with one
        // viewport leaves, a game with two at viewport 1 is shown again from viewport 0.
        if (!except || game->GetFirstVp() != next) Show(*game, next, game->GetNbVp());
        next += game->GetNbVp();
    }
}

void GameManager_Z::ResetGame(s32 id) {
    if (Game_Z* game = GetGame(id)) game->Reset();
}

// ---- Searches

s32 GameManager_Z::GetGameIdByWorld(const World_ZHdl& world) const {
    // The test for a valid world keeps a null handle from matching a game that has no world.
    for (s32 i = 0; i < games.GetSize(); ++i)
        if (const Game_Z* game = games[i].Get(); game && world.IsValid() && game->GetWorld() == world) return i;
    return NoGame;
}

// Asks the cameras for their viewports instead of using the games' ranges. Deactivate gives
// cameras the viewport -1, so a negative number is refused at once; otherwise it would find a game
// that is off the screen.
s32 GameManager_Z::GetGameFromViewPort(s32 viewport) const {
    for (s32 i = 0; viewport >= 0 && i < games.GetSize(); ++i) {
        const Game_Z* game = games[i].Get();
        for (s32 slot = 0; game && slot < game->GetNbPlayers(); ++slot)
            if (const CameraAgent_Z* camera = game->GetCameraAgent(slot).Get();
                camera && camera->GetViewport() == viewport)
                return i;
    }
    return NoGame;
}

void GameManager_Z::DebugDisplay() const {
    if (!gData.HasProgramFlag(ProgramFlag::PosPerso)) return;
    constexpr Color White = {1, 1, 1, 1};
    constexpr f32 Left = 40, Top = 10, NextBlock = 10, NextLine = 16, Near = 0.1f, Scale = 1.5f;
    s32 nbBlocks[NbViewports] = {};
    for (const Game_ZHdl& handle : games) {
        const Game_Z* game = handle.Get();
        if (!game || !game->IsActive()) continue;
        for (s32 slot = 0; slot < game->GetNbPlayers(); ++slot) {
            Vec3f place;
            if (!game->GetPlayerPos(place, slot)) continue;
            // The clamp keeps the number within `nbBlocks` even if the game answers -1.
            const s32 viewport = Clamp(game->GetViewportOf(slot), 0, NbViewports - 1);
            const Viewport_Z& view = gData.MainRdr->GetViewport(viewport);
            const Vec2f at = {f32(view.GetPosX()) + Left,
                              f32(view.GetPosY()) + Top + NextBlock * f32(nbBlocks[viewport]++)};
            String_Z<64> line;
            line.Sprintf("(%.02f,%.02f,%.02f)", place.x, place.y, place.z);
            gData.MainRdr->DrawString(at, line, White, Near, Scale);
            const Camera_Z* lens = view.GetCameraObject();
            if (!lens) continue;
            line.Sprintf("Cam (N=%.02f,F=%.02f)", lens->GetNearClip(), lens->GetFarClip());
            gData.MainRdr->DrawString(at + Vec2f(0, NextLine), line, White, Near, Scale);
        }
    }
}

// ---- The free cameras

void GameManager_Z::EndFreeCameras() {
    for (s32 i = 0; i < NbViewports; ++i)
        if (views[i].isFree) SwitchCameraUser(i);
}

// A slot without a player still has a camera, which is then found by its viewport and suspended
// alone. Otherwise DeactivatePlayer stops the player together with his camera.
static void TakeAway(Game_Z& game, s32 slot, s32 viewport) {
    if (!game.GetPlayer(slot).IsValid()) return game.SuspendVpCamera(viewport);
    game.DeactivatePlayer(slot);
}

// The reverse of TakeAway. RestoreVpCamera also gives the viewport its camera node and world back;
// a player's camera is reset after it has been restored.
static void GiveBack(Game_Z& game, s32 slot, s32 viewport) {
    if (!game.GetPlayer(slot).IsValid()) return game.RestoreVpCamera(viewport);
    game.ActivatePlayer(slot);
    if (CameraAgent_Z* camera = game.GetCameraAgent(slot).Get()) camera->Reset();
}

bool GameManager_Z::SwitchCameraUser(s32 viewport) {
    Game_Z* game = GetGame(GetGameFromViewPort(viewport));
    // GetGameFromViewPort refuses negative numbers only, so the upper limit is tested here, before
    // `views` is indexed.
    if (!game || viewport >= NbViewports) return false;
    View& view = views[viewport];
    // Flips the flag and keeps the old value, which decides the direction: from false to true the
    // game's cameras are taken away and the user camera starts. The flag changes even if there is
    // no user camera, and the answer is still true.
    const bool wasFree = std::exchange(view.isFree, !view.isFree);
    for (s32 slot = 0; slot < game->GetNbPlayers(); ++slot)
        wasFree ? GiveBack(*game, slot, viewport) : TakeAway(*game, slot, viewport);
    CameraUser_Z* user = view.user.Get();
    if (!user) return true;
    if (wasFree)
        user->Deactivate();
    else
        user->Activate();
    return true;
}
