#pragma once

/// Registers the classes of the game's volumes. VolumeDelayedStart_G.h tells what holds for all of them.
void RegisterVolumes();
