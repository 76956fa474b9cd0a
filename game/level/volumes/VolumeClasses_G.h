#pragma once

/// Registers the classes of the game's volumes. VolumeDelayedStart_G.h tells what holds for most of them.
void RegisterVolumes();
