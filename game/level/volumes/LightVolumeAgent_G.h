/// A volume that lends its light to who is in it.
#pragma once

#include "Agent_Z.h"

class SeadZone_Z;

class LightVolumeAgent_G {
public:
    /// Null when the sphere is in none.
    static Agent_ZHdl GetSmallestLightVolume(SeadZone_Z& zone, const Sphere_Z& sphere) { return {}; }
    static Agent_ZHdl GetSmallestLightVolume(const World_Z& world, const Sphere_Z& sphere) { return {}; }
    // To build: the volume.
};
