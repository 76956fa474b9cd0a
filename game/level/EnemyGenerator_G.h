/// Brings enemies into the level where the hero comes.
#pragma once

#include "Math_Z.h"
#include "ObjectGame_Z.h"
#include <span>

class Enemies_G;

class EnemyGenerator_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    void ParseHierarchy(Node_Z* top) {}
    void StreamRemoving(Node_Z& part) {}
    void SetEnemiesFromSave(std::span<const u8> killCounters) {}
    void Flush() {}
    /// The next collectable of the enemy's place appears there, is kept so in the level's progress, and can be taken
    /// after 0.7 seconds.
    void DropCollectableOf(const Enemies_G& enemy, const Vec3f& place) {}

    bool Enabled = true;
    // To build: the places where they come from.
};
