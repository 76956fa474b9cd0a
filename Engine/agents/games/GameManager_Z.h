/// Manages the running games, each on a world of its own, and the four viewports that they share. A game's id is its
/// index in the list: it changes when an earlier game is removed.
#pragma once

#include "Game_Z.h"
#include "ViewportCameras_Z.h"

class GameManager_Z : public HeapObject_Z {
public:
    static constexpr s32 NbViewports = 4, NoGame = -1;

    GameManager_Z();
    void MarkHandles();
    /// Animates the materials and runs the games; not while paused.
    void Update(f32 dt);
    void SetPaused(bool on) { paused = on; }
    /// While ProgramFlag::PosPerso is set, shows the players' positions in their viewports.
    void DebugDisplay() const;

    // ---- Games
    /// Creates a game on a loaded world. Does nothing when the world has one already.
    void AddGame(const World_ZHdl& world, const char* name, s32 nbPlayers, GameScreen_Z screen,
                 const Name_Z& cameraClass);
    /// Removes the game and its world. `collect`: also deletes at once what only this world kept alive.
    void RemoveGame(s32 id, bool collect);
    /// Shows the game in `nbViewports` viewports, after those of all other games; -1: its number of viewports stays the
    /// same. False, without a change, when there aren't enough viewports.
    bool ActivateGame(s32 id, s32 nbViewports = -1);
    /// Takes the game off the screen. Later games move up into its viewports.
    void DeactivateGame(s32 id);
    void ResetGame(s32 id);

    // ---- Searches. Those for an id answer NoGame when there is none.
    s32 GetNbGames() const { return games.GetSize(); }
    Game_Z* GetGame(s32 id) const { return id >= 0 && id < games.GetSize() ? games[id].Get() : nullptr; }
    s32 GetGameId(const Game_ZHdl& game) const { return games.Contains(game); }
    s32 GetGameIdByWorld(const World_ZHdl& world) const;
    s32 GetGameFromViewPort(s32 viewport) const;

    // ---- The free camera of each viewport
    bool IsCameraUser(s32 viewport) const { return viewport >= 0 && viewport < NbViewports && views[viewport].isFree; }
    /// Switches the free camera on or off. False when the viewport shows no game.
    bool SwitchCameraUser(s32 viewport);

private:
    struct View {
        Handle_Z<CameraUser_Z> user; ///< null when no such class is registered
        Handle_Z<CameraOccluder_Z> occluder;
        Handle_Z<CameraStream_Z> stream;
        bool isFree = false;
    };

    s32 CountUsedViewports(const Game_Z* except) const;
    void Show(Game_Z& game, s32 first, s32 count);
    void MoveUp(const Game_Z* except);
    void EndFreeCameras();

    View views[NbViewports];
    DynArray_Z<Game_ZHdl, 8> games;
    bool paused = false;
};

void RegisterGameMgrCommand();
