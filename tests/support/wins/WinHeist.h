/// The heist of the STUDY, and its stations.
#pragma once

#include "MissionPlay.h"

/// Starts one station of the heist on its own, while the heist isn't running. The hero walks into its volume along
/// `way`. True when the station's mission is active.
inline bool StartStationAlone(MissionPlay& station, const Vec3f& way = VEC3F_FRONT) {
    station.Record().Now().Opened = true;
    station.Volume().GetNode().Get()->UnHide(true);
    return station.Start(way);
}

// These functions play the heist with the controller alone. The first one begins in the hall, in front of the cat. Each
// of the next two begins where the one before it ends. WinHeist calls all three. The win leads on to the RIDGE
// (WinChase.h).
bool EnterHeist(LevelPlay& play, Hero& nib);
bool WinHeistGallery(LevelPlay& play, Hero& nib);
bool WinHeistStrongbox(LevelPlay& play, Hero& nib);
inline bool WinHeist(LevelPlay& play, Hero& nib) {
    return EnterHeist(play, nib) && WinHeistGallery(play, nib) && WinHeistStrongbox(play, nib);
}
