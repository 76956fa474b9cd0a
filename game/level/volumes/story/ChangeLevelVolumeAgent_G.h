/// A door to the level after which its node is named. Its text may say WITHMENU (ask first), LOCKED (while an unlock
/// rule keeps that level shut, it leads nowhere and says so), NOSMELLO, CHARACTER name and START_BASE name. If that
/// level has been visited, the door is open from the start: its son volume OPEN plays, and its sons that are no volumes
/// are hidden.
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
    // No message shuts it again.
    void Init() override {}
    void Reset() override {}
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override {}
    /// When the level begins, and after a reset.
    void OpenIfVisited() const;
    /// Says who arrives over there, and where.
    void PrepareForNextLevel();
    /// What has to be done first; null when nothing has, and for a door that isn't LOCKED.
    const UnlockInfo_G* FindWhatShuts() const;

    s32 TargetLevel = -1;  ///< -1: it leads nowhere
    bool NoSmello = false; ///< the smell trail never leads here

private:
    bool Ask(Player_G& player) override;
    void Leave();

    bool withMenu = false, locked = false;
};
