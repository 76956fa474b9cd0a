/// A volume that acts when a condition holds.
#pragma once

class ConditionVolumeAgent_G {
public:
    static void CheckAllConditions() {}
    // To build: the volume.
};
