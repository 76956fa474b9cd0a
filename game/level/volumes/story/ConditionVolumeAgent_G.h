/// Changes the look of the level as the player progresses. Its text has lines "OK condition" and "NOTOK condition",
/// written like the unlock rules. If every OK condition holds and no NOTOK condition does, its child volume OK_HIDE
/// hides the nodes that it links to, OK_UNHIDE shows them, and OK_START starts its animations. Otherwise NOTOK_HIDE,
/// NOTOK_UNHIDE and NOTOK_START do the same. The conditions are checked when the level starts and after each win,
/// except that of a CHECK mission. Each time, the animations start again.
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
    /// Called after each check of the unlock rules, and when the level starts or is reset. Without `animates`, only
    /// hides and shows things.
    static void CheckAllConditions(bool animates = true);

    ~ConditionVolumeAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Entering(const Agent_ZHdl& agent) override {}

private:
    // Whether the conditions in the volume's text are met. No value when a line names something that doesn't exist; the
    // log then says so.
    std::optional<bool> IsConditionOK() const;
    // Changes the level accordingly. False when IsConditionOK has no value.
    bool CheckConditions(bool animates = true);
};
