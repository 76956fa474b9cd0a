/// The heist of the STUDY, and its stations.
#pragma once

#include "MissionPlay.h"

/// Starts a station as MissionPlay::Start does, but by itself: its heist doesn't run.
inline bool StartStationAlone(MissionPlay& station, const Vec3f& way = VEC3F_FRONT) {
    station.Record().Now().Opened = true;
    station.Volume().GetNode().Get()->UnHide(true);
    return station.Start(way);
}
