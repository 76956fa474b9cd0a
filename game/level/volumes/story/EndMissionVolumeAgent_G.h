/// A place that matters to a mission: a finish, or where something must be brought. It only tells the missions who
/// has come.
#pragma once

#include "VolumeDelayedStart_G.h"

class WordList_G;

class EndMissionVolumeAgent_G : public VolumeDelayedStart_G {
    AGENT_Z(EndMissionVolumeAgent_G, VolumeDelayedStart_G);

public:
    /// Those of a chase, whose gates they are.
    static void TellWords(WordList_G& words);

    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;
};
