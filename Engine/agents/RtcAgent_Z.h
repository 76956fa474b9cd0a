/// Plays a cutscene in its game, on one viewport.
#pragma once

#include "AnimatedAgent_Z.h"

class Rtc_Z;
using Rtc_ZHdl = Handle_Z<Rtc_Z>;

class RtcAgent_Z : public AnimatedMsgAgent_Z {
    AGENT_Z(RtcAgent_Z, AnimatedMsgAgent_Z);

public:
    void SetRtc(const Rtc_ZHdl& shown) { cutscene = shown; }
    virtual void Start(s32 viewport) {}
    /// Lets go of all that it had to have.
    virtual void Shut() {}
    virtual bool IsPlaying() const { return false; }
    // To build: the player of cutscenes.

private:
    Rtc_ZHdl cutscene;
};
using RtcAgent_ZHdl = Handle_Z<RtcAgent_Z>;
