#pragma once

/// Makes the game's volumes known by their names. VolumeDelayedStart_G.h says what holds for all of them.
void RegisterVolumes();
