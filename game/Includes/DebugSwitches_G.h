/// What the game's debug commands switch. Those without a word of explanation are only kept for scripts that set them.
#pragma once

#include "String_Z.h"

struct DebugSwitches_G {
    // ---- Cheats
    bool PlayerInvincible = false; ///< nothing hits him, and nobody sees him
    bool PlayerInvisible = false;  ///< nothing bumps into him
    bool FreezeTheCons = false;    ///< enemies decide nothing
    bool CheatNoRtc = false;       ///< cutscenes are left out
    bool InfiniteVision = false, PlayerUnlimWeapons = false, DebugAllWeapons = false;

    /// The hero goes where DummyToGo or "MovePlayerTo" say.
    bool ActiveTeleport = false;
    static constexpr s32 NoDummy = -1, DummyByName = 65535;
    s32 DummyToGo = NoDummy;
    String_Z<16> DummyToGoName;

    // ---- What is drawn and stepped
    bool CameraMouseControl = true; ///< a pointer would turn the camera; this machine has none
    bool PauseDynamics = false;     ///< rigid bodies stand still
    bool PersoSpeed = false;        ///< the hero's speed and place are shown
    bool DebugWhiteFade = false;    ///< fades outside cutscenes are white
    bool NoFadeAndStrip = false;
    bool NoInterface = false;     ///< the player's HUD draws nothing
    bool NoBackOmniInRtc = false; ///< figures get no lights of their own
    f32 BorderMargin = 0.05f;     ///< the share of the screen's edge that the HUD keeps clear
    f32 LightLevels[2] = {};

    // ---- Traces. Of the first three only one is on at a time.
    bool DebugCreatureState = false, DebugCreatureUD = false, DebugCreatureUDLod = false;
    bool DebugFIRE = false; ///< burning footprints
    bool TestDurLow = false, DebugDynamicInfo = false, DebugEnnemies = false, DebugWaitAnim = false;
    bool DebugPlayerLight = false, DebugPlayerHead = false, DebugPlayerPos = false, DebugCreatureGotoPos = false;
    bool DebugActionSphere = false, DebugSightGuard = false, DebugSmell = false, DebugWandering = false;
    bool DebugFollowPath = false, DebugContextualMusic = false;
    bool LevelMusicA = false, LevelMusicB = false, LevelMusicC = false;
};

inline constinit DebugSwitches_G gDebug;
