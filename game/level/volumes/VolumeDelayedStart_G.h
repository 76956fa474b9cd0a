/// A volume that can wait before it reacts to a player. With the line INACTIVEWHILEJUMPING in its text, it waits until
/// he is neither hurt nor dead nor high in the air. Subclasses react in DelayedEntering. A volume that asks a player
/// who comes in always waits for such a moment. So does a mission's volume into which a dying player is thrown, and a
/// checkpoint into which a cutscene puts a player. Otherwise, checkpoints never wait.
///
/// What holds for most volumes of the game:
/// - The mover of each visitor informs them: Entering once, Staying in every frame after that, Exiting once. For
///   visitors who are in a volume when the level starts or is reset, Inside comes instead of Entering, even if they
///   were there before.
/// - They notice a visitor with a model (Lod_Z) only if the model has a sphere named COLLECT. A hidden volume notices
///   nobody.
/// - Some have settings in the text of their node. If it names a mission that doesn't exist, the log usually says so.
/// - Some classes have a list of their volumes that are in a game: `instances`.
#pragma once

#include "Manipulator_Z.h"
#include "VolumeAgent_Z.h"
#include <bitset>

class Player_G;
class WordList_G;

class VolumeDelayedStart_G : public VolumeAgent_Z {
    AGENT_Z(VolumeDelayedStart_G, VolumeAgent_Z);

public:
    static void TellWords(WordList_G& words);

    bool MarkHandles() override;
    void Reset() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;

    void Entering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override { Entering(agent); }
    void Exiting(const Agent_ZHdl& agent) override;
    /// Reacts to a visitor. For visitors other than players, this is always called at once.
    virtual void DelayedEntering(const Agent_ZHdl& agent) {}

protected:
    /// Calls DelayedEntering at such a moment, unless the player leaves the volume before.
    void WaitFor(const Player_G& player);
    /// Asks the main player, who has just come in, as soon as he stands and a menu can open. He is asked only once on
    /// each visit. A jump on the spot doesn't start a new visit.
    void AskWhenHeStands();
    /// Opens the menu that asks the player. False when it can't be opened yet.
    virtual bool Ask(Player_G& player) { return true; }

private:
    friend class VolumeDelayedStartMove_G;
    static constexpr size_t MaxPlayers = 4;

    void Watch();
    void ForgetVisits();
    /// Checks on the players who wait or have been asked. False when there are none left.
    bool UpdateVisits();
    void UpdateVisit(Player_G& player, size_t slot);
    static bool IsFit(const Player_G& player);

    std::bitset<MaxPlayers> entering; ///< the players who wait for the volume to react
    bool asks = false;                ///< ask the main player as soon as he stands
    bool asked = false;               ///< the main player has been asked on this visit
    Manipulator_ZHdl watcher;         ///< made when it is needed
    bool inactiveWhileJumping = false;
};

/// Updates a volume in each frame in which players are waiting there or have been asked.
class VolumeDelayedStartMove_G : public Manipulator_Z {
public:
    void Update(f32 dt) override;

    Handle_Z<VolumeDelayedStart_G> volume;
};
