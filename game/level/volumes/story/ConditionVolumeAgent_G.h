/// Dresses the level by the progress of the player. Its lines are "OK condition" and "NOTOK condition" in the words of
/// the unlock rules. Its son volumes are named for what is done with their links and animations: OK_HIDE, OK_UNHIDE,
/// OK_START when all lines hold, NOTOK_HIDE, NOTOK_UNHIDE, NOTOK_START when one doesn't.
#pragma once

#include "InstanceList.h"
#include "VolumeAgent_Z.h"
#include <optional>

class WordList_G;

class ConditionVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(ConditionVolumeAgent_G, VolumeAgent_Z);

public:
    static void TellWords(WordList_G& words);

    static inline constinit InstanceList<ConditionVolumeAgent_G> instances;
    /// Whenever the unlock rules have been checked.
    static void CheckAllConditions();

    ~ConditionVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Entering(const Agent_ZHdl& agent) override {}

private:
    // Nothing, and false, when a line names what doesn't exist; that is logged.
    std::optional<bool> IsConditionOK() const;
    bool CheckConditions();
};
