/// A door to another level. The door's node has the name of that level, and its text can say:
/// - WITHMENU: it asks the player first.
/// - LOCKED: while an unlock rule keeps the level shut, the door only says so.
/// - NOSMELLO: the smell trail never leads to it.
/// - CHARACTER name, START_BASE name: who arrives in the level, and where.
///
/// If the player has already opened the level, the door is open from the start: the animations of its child volume OPEN
/// play, and its children that aren't volumes are hidden.
#pragma once

#include "InstanceList.h"
#include "Numbered_G.h"
#include "VolumeDelayedStart_G.h"

struct UnlockInfo_G;

class ChangeLevelVolumeAgent_G : public VolumeDelayedStart_G, public Numbered_G<ChangeLevelVolumeAgent_G> {
    AGENT_Z(ChangeLevelVolumeAgent_G, VolumeDelayedStart_G);

public:
    static void TellWords(WordList_G& words);

    static inline constinit InstanceList<ChangeLevelVolumeAgent_G> instances;

    ~ChangeLevelVolumeAgent_G() override { instances.Remove(this); }
    // These do nothing, so the door ignores the message that resets the animations of other volumes.
    void Init() override {}
    void Reset() override {}
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override {}
    /// Opens the door if its level has been opened. Called when the door joins the game, and after a reset.
    void OpenIfLevelOpened() const;
    /// Sets which character arrives in the next level, and where.
    void PrepareForNextLevel();
    /// What the player must do before the door opens; null when there is nothing, or when the door isn't LOCKED.
    const UnlockInfo_G* FindWhatShuts() const;

    s32 TargetLevel = -1;  ///< -1 when it leads nowhere
    bool NoSmello = false; ///< the smell trail never leads to it

private:
    bool Ask(Player_G& player) override;
    void Leave();

    bool withMenu = false, locked = false;
};
