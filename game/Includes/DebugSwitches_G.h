/// What the game's debug commands switch. All are off when the program starts; many are only kept for scripts that set
/// them.
#pragma once

struct DebugSwitches_G {
    bool PlayerInvincible = false;
    bool PlayerInvisible = false;
    bool FreezeTheCons = false; ///< enemies decide nothing
    bool CheatNoRtc = false;    ///< cutscenes are left out
    bool DebugCreatureState = false;
    bool DebugFIRE = false; ///< burning footprints
    // To build: the switches of the other debug commands.
};

inline constinit DebugSwitches_G gDebug;
