/// The games being played, each on a world of its own, and the four viewports that they share. A game's id is its place
/// in the list: it changes when an earlier game is removed.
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
    /// While ProgramFlag::PosPerso is set: where the players are, in their viewports.
    void DebugDisplay() const;

    // ---- Games
    /// A world has one game: for a second one nothing happens.
    void AddGame(const World_ZHdl& world, const char* name, s32 nbPlayers, GameScreen_Z screen,
                 const Name_Z& cameraClass);
    /// The world goes with its game. `collect`: at once, and all that only it kept alive.
    void RemoveGame(s32 id, bool collect);
    /// Shows it in the viewports behind those of the other games, also when it is shown already. Without a number it
    /// takes as many as before. False, and no change, when there are not so many left.
    bool ActivateGame(s32 id, s32 nbViewports = -1);
    /// The others move up.
    void DeactivateGame(s32 id);
    void ResetGame(s32 id);

    // ---- Searches. A game's id, or NoGame.
    s32 GetNbGames() const { return games.GetSize(); }
    Game_Z* GetGame(s32 id) const { return id >= 0 && id < games.GetSize() ? games[id].Get() : nullptr; }
    s32 GetGameId(const Game_ZHdl& game) const { return games.Contains(game); }
    s32 GetGameIdByWorld(const World_ZHdl& world) const;
    s32 GetGameFromViewPort(s32 viewport) const;

    // ---- The free camera of each viewport
    bool IsCameraUser(s32 viewport) const { return viewport >= 0 && viewport < NbViewports && views[viewport].isFree; }
    /// Takes the viewport from its game, or gives it back. False when it shows no game.
    bool SwitchCameraUser(s32 viewport);

private:
    struct View {
        Handle_Z<CameraUser_Z> user; ///< null when there is no such class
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
