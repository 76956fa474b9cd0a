/// A volume whose answer can wait until the player is fit for it: with the line INACTIVEWHILEJUMPING, until he is
/// neither hurt nor dead nor high in the air. Subclasses answer in DelayedEntering. One that asks him something waits,
/// too.
///
/// What holds for all volumes of the game:
/// - The mover of each visitor tells them: Entering once, Staying in every frame after that, Exiting once. Who is put
///   down in one is told as Inside instead of Entering, also when he was in it before.
/// - Only what has a sphere named COLLECT is noticed, and a hidden volume notices nobody.
/// - They read their node's text when they join the game. What it names wrongly is logged once, and does nothing.
/// - A list of instances holds those that are in a game.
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
    /// Only players ever wait for it.
    virtual void DelayedEntering(const Agent_ZHdl& agent) {}

protected:
    /// Asks the main player, who has come in, as soon as he stands and a menu can open. Who has been asked isn't asked
    /// again before he stands outside: a jump on the spot leads out of a volume and into it again.
    void AskWhenHeStands();
    /// Opens the question; false when that can't be done yet.
    virtual bool Ask(Player_G& player) { return true; }

private:
    friend class VolumeDelayedStartMove_G;
    static constexpr size_t MaxPlayers = 4;

    void Watch();
    void ForgetVisits();
    /// False when nobody is left to look at.
    bool UpdateVisits();
    void UpdateVisit(Player_G& player, size_t slot);
    static bool IsFit(const Player_G& player);

    std::bitset<MaxPlayers> entering; ///< who waits to be fit for its answer
    bool asks = false;                ///< as soon as the main player stands
    bool asked = false;               ///< on this visit
    Manipulator_ZHdl watcher;         ///< made when it is needed
    bool inactiveWhileJumping = false;
};

/// Looks at the players who wait in a volume or have been asked there, in each frame in which there are any.
class VolumeDelayedStartMove_G : public Manipulator_Z {
public:
    void Update(f32 dt) override;

    Handle_Z<VolumeDelayedStart_G> volume;
};
