/// The switches that the game's debug commands set. Those that no comment explains have no effect; they exist for
/// scripts that set them.
#pragma once

#include "String_Z.h"

struct DebugSwitches_G {
    // ---- Cheats
    bool PlayerInvincible = false; ///< the hero loses no health, and guards don't see him
    bool PlayerInvisible = false;  ///< the hero isn't drawn
    bool FreezeTheCons = false;    ///< enemies make no decisions
    bool CheatNoRtc = false;       ///< cutscenes don't play
    bool InfiniteVision = false, PlayerUnlimWeapons = false, DebugAllWeapons = false;

    /// Moves the hero to the place that DummyToGo or the command "MovePlayerTo" names.
    bool ActiveTeleport = false;
    static constexpr s32 NoDummy = -1, DummyByName = 65535;
    s32 DummyToGo = NoDummy;
    String_Z<16> DummyToGoName;

    // ---- What is drawn, and what moves
    bool CameraMouseControl = true; ///< the mouse turns the camera
    bool PauseDynamics = false;     ///< rigid bodies don't move
    bool PersoSpeed = false;        ///< shows the hero's speed and position
    bool DebugWhiteFade = false;    ///< fades outside cutscenes are white
    bool NoFadeAndStrip = false;    ///< fades and black bars aren't drawn
    bool NoInterface = false;       ///< the player's HUD draws nothing
    bool NoBackOmniInRtc = false;   ///< figures get no lights of their own, in cutscenes or elsewhere
    f32 BorderMargin = 0.05f;       ///< the fraction of the screen that the HUD keeps free at each edge
    f32 LightLevels[2] = {};

    // For debug displays. These have no effect, except for DebugFIRE. Only one of the first three can be on at a time.
    bool DebugCreatureState = false, DebugCreatureUD = false, DebugCreatureUDLod = false;
    bool DebugFIRE = false; ///< the hero leaves burning footprints
    bool TestDurLow = false, DebugDynamicInfo = false, DebugEnnemies = false, DebugWaitAnim = false;
    bool DebugPlayerLight = false, DebugPlayerHead = false, DebugPlayerPos = false, DebugCreatureGotoPos = false;
    bool DebugActionSphere = false, DebugSightGuard = false, DebugSmell = false, DebugWandering = false;
    bool DebugFollowPath = false, DebugContextualMusic = false;
    bool LevelMusicA = false, LevelMusicB = false, LevelMusicC = false;
};

inline constinit DebugSwitches_G gDebug;
