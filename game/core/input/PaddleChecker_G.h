/// Gives controllers to players and notices when one is gone. The menus decide who waits for one; he gets the first
/// free one that somebody touches. Players and ports both count from 0 to 3.
#pragma once

#include "Manipulator_Z.h"

struct playerPadInfo {
    s32 pad = -1;
    bool lost = false;   ///< it is unplugged, and stays his
    f32 idleTime = -1;   ///< seconds; below 0 until he has touched it
    bool wanted = false; ///< he takes part, and has to keep a controller
    bool waiting = false;
    s32 lastPad = -1;       ///< only kept
    bool startOnly = false; ///< only START claims a controller for him
};

class PaddleChecker_G : public Manipulator_Z {
public:
    static constexpr s32 NbPads = 4;

    PaddleChecker_G() : Manipulator_Z(GroupMenu) {}
    void Update(f32 dt) override;

    /// The first two players get the first two ports.
    void SetBasicInputs();
    void SetPlayerWaitingForPad(s32 player);
    /// Who has a controller has to keep it: when it is unplugged, he is told.
    void SetPlayerWanted(s32 player, bool wanted) { GetPlayer(player).wanted = wanted; }
    void PlayerNotWanted(s32 player) { GetPlayer(player) = {}; }

    /// For a number that is no player's: a record that counts for nothing.
    playerPadInfo& GetPlayer(s32 player);
    /// -1 without one.
    s32 GetPlayerPad(s32 player) { return GetPlayer(player).pad; }
    /// -1 when it is nobody's.
    s32 PlayerForPhysicalPad(s32 pad) const;
    static s32 GetNbPadConnected();

    bool padActive[NbPads] = {}; ///< by port: somebody touches it in this frame
    bool padStart[NbPads] = {};
    f32 globalIdleTime = 0; ///< seconds since anybody did; movies don't count

private:
    void WatchPort(s32 port, f32 dt);
    void FreeControllerForGuest() const;
    void FindPadFor(s32 player);

    playerPadInfo players[NbPads];
    playerPadInfo nobody;
};

/// The one of the whole run.
PaddleChecker_G& PaddleChecker();
