/// Brings enemies into the level where the hero comes.
#pragma once

#include "ObjectGame_Z.h"
#include <span>

class EnemyGenerator_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    void ParseHierarchy(Node_Z* top) {}
    void StreamRemoving(Node_Z& part) {}
    void SetEnemiesFromSave(std::span<const u8> killCounters) {}
    void Flush() {}
    // To build: the places where they come from.
};
