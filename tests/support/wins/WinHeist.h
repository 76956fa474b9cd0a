/// The heist of the STUDY, and its stations.
#pragma once

#include "MissionPlay.h"

/// Starts a station as MissionPlay::Start does, but by itself: its heist doesn't run.
inline bool StartStationAlone(MissionPlay& station, const Vec3f& way = VEC3F_FRONT) {
    station.Record().Now().Opened = true;
    station.Volume().GetNode().Get()->UnHide(true);
    return station.Start(way);
}

// With the controller alone, from the hall before the cat, in this order. The win leads on to the RIDGE (WinChase.h).
bool EnterHeist(LevelPlay& play, Hero& nib);
bool WinHeistGallery(LevelPlay& play, Hero& nib);
bool WinHeistStrongbox(LevelPlay& play, Hero& nib);
inline bool WinHeist(LevelPlay& play, Hero& nib) {
    return EnterHeist(play, nib) && WinHeistGallery(play, nib) && WinHeistStrongbox(play, nib);
}
