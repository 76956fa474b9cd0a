/// A place that matters to a mission, such as a finish or a place to which something must be brought. It only informs
/// the missions about who comes in, and about players who leave.
#pragma once

#include "VolumeDelayedStart_G.h"

class WordList_G;

class EndMissionVolumeAgent_G : public VolumeDelayedStart_G {
    AGENT_Z(EndMissionVolumeAgent_G, VolumeDelayedStart_G);

public:
    /// Adds the words that a chase mission reads from the text of such a volume, if the volume is one of its gates.
    static void TellWords(WordList_G& words);

    void DelayedEntering(const Agent_ZHdl& agent) override;
    void Exiting(const Agent_ZHdl& agent) override;
};
