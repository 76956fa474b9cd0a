/// The groups of small creatures in the GARDEN, and how a test rebuilds one with other settings.
#pragma once

#include "CollisionVol_Z.h"
#include "CreaturesGroupMove_G.h"
#include "Game_Z.h"
#include "GroupTriggerZone_G.h"
#include "Hero.h"
#include "Records.h"
#include "VolumeWriter.h"

template <class Zone = GroupTriggerZone_G>
Zone& ZoneOf(const char* node) {
    return *AgentCast<Zone>(FindNode(node)->GetAgent().Get());
}

/// Builds a group of small creatures again, with other settings. `name` is the node of its zone, the volume in which
/// the creatures live.
/// - `cls`: the class of the zone.
/// - `link`: the node in the garden that is the first creature of the group. The others are copies of it.
/// - `numbers`: the numbers of the volume. The first is usually the number of creatures.
/// - `size`: the size of the volume.
inline GroupTriggerZone_G& Regroup(const char* name, const char* cls, const std::string& link,
                                   const std::vector<f32>& numbers, const Vec3f& size = VEC3F_ONE) {
    Game_Z& game = *ZoneOf(name).GetGame().Get();
    CollisionVol_Z& volume = *ZoneOf(name).GetVolume();
    game.ReleaseAgent(FindNode(name));
    LoadRecord(volume, VolumeWriter{.boxes = {VolumeWriter::Box(VEC3F_NULL, size)},
                                    .nodes = {link.empty() ? link : "GARDEN>" + link},
                                    .numbers = numbers,
                                    .agent = cls});
    volume.EndLoad();
    game.InitAgent(FindNode(name));
    return ZoneOf(name);
}
