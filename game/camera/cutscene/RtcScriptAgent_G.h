/// A cutscene of the game's own: its messages steer creatures, cameras and texts.
#pragma once

#include "RtcAgent_Z.h"

class RtcScriptAgent_G : public RtcAgent_Z {
    AGENT_Z(RtcScriptAgent_G, RtcAgent_Z);

public:
    static inline constinit bool IsPlayingRtc = false;
    void InterpNextCommand(bool skipping) {}
    // To build: the script.
};
