/*
 * Registers the volume classes of the game through RegisterVolumes, in groups of related classes.
 */
#include "VolumeClasses_G.h"
#include "BehindCameraAgent_G.h"
#include "CameraFxVolumeAgent_G.h"
#include "ChangeLevelVolumeAgent_G.h"
#include "CheckpointVolAgent_G.h"
#include "ConditionVolumeAgent_G.h"
#include "DetectVolumeAgent_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "EvenementVolAgent_G.h"
#include "FXVolumeAgent_G.h"
#include "FallVolumeAgent_G.h"
#include "FlyUpVolumeAgent_G.h"
#include "HumanSeenVolumeAgent_G.h"
#include "ImpactVolumeAgent_G.h"
#include "LightVolumeAgent_G.h"
#include "MissionVolumeAgent_G.h"
#include "NodeVolumeAgent_G.h"
#include "PlatformCameraAgent_G.h"
#include "RaftHideAgent_G.h"
#include "RaftImmobileAgent_G.h"
#include "RaftMoveJumpAgent_G.h"
#include "RaftTourbillonAgent_G.h"
#include "SASVolumeAgent_G.h"
#include "SaveVolumeAgent_G.h"
#include "TextReaders_G.h"
#include "VolumeDelayedStart_G.h"
#include "WakeUpDynVolAgent_G.h"

// A new volume class needs its header above and its name in one of these lists. ZoneVolume_G is
// absent because it is abstract: its Mark is pure virtual, so only subclasses such as
// BehindCameraAgent_G can be created. VolumeDelayedStart_G is listed as a class of its own, usable
// without a subclass, since its DelayedEntering and Ask have default bodies.
void RegisterVolumes() {
    RegisterGameAgents<VolumeDelayedStart_G, CheckpointVolAgent_G, EndMissionVolumeAgent_G, SaveVolumeAgent_G,
                       EvenementVolAgent_G, MissionVolumeAgent_G>();
    RegisterGameAgents<ChangeLevelVolumeAgent_G, ConditionVolumeAgent_G, NodeVolumeAgent_G, SASVolumeAgent_G>();
    RegisterGameAgents<FallVolumeAgent_G, ImpactVolumeAgent_G, FlyUpVolumeAgent_G>();
    RegisterGameAgents<LightVolumeAgent_G, FXVolumeAgent_G, CameraFxVolumeAgent_G>();
    RegisterGameAgents<DetectVolumeAgent_G, HumanSeenVolumeAgent_G>();
    RegisterGameAgents<PlatformCameraAgent_G, BehindCameraAgent_G>();
    RegisterGameAgents<WakeUpDynVolAgent_G, RaftMoveJumpAgent_G, RaftImmobileAgent_G, RaftTourbillonAgent_G,
                       RaftHideAgent_G>();
}
