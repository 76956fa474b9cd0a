/// A cutscene of the game's own: its messages steer creatures, cameras and texts.
#pragma once

#include "RtcAgent_Z.h"

class RtcScriptAgent_G : public RtcAgent_Z {
    AGENT_Z(RtcScriptAgent_G, RtcAgent_Z);

public:
    static inline constinit bool IsPlayingRtc = false, IsRtcReallyStarted = false;
    /// Whether one plays that runs to its full length; only a script ends one earlier.
    static bool IsPlayingAMaxRtc() { return IsPlayingRtc; }
    /// The node on which the next cutscene stands; empty for none.
    static inline constinit String_Z<32> dummyRtcStart;

    /// One that goes with its level holds nobody any longer.
    ~RtcScriptAgent_G() override { StopPlaying(); }
    void Start(s32 onViewport) override;
    /// Scripts go on, and missions and the level hear of it.
    void End() override;
    void InterpNextCommand(bool skipping) {}

    bool ShutAtEnd = true; ///< else it stays loaded
    // To build: the script.

private:
    /// False when it didn't play.
    bool StopPlaying();
    void PushShut(const Game_Z& game) const;

    bool playing = false;
};
