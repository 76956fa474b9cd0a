/// Changes the look of the level with the player's progress. Its text has lines "OK condition" and "NOTOK condition",
/// in the words of the unlock rules. If all of them hold, its son volume OK_HIDE hides the nodes that it links to,
/// OK_UNHIDE shows them, and OK_START starts its animations. Otherwise NOTOK_HIDE, NOTOK_UNHIDE and NOTOK_START do the
/// same.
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
    /// Called after each check of the unlock rules, and after a reset.
    static void CheckAllConditions();

    ~ConditionVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Entering(const Agent_ZHdl& agent) override {}

private:
    // No value, and false, when a line names something that doesn't exist. That is logged.
    std::optional<bool> IsConditionOK() const;
    bool CheckConditions();
};
