/// Something to collect.
#pragma once

class Player_G;
struct LevelBits_G;

class IT_COLLECT_G {
public:
    static void BeginFrame() {}
    static void ResetAllGotoPlayer(Player_G& player) {}
    static void SetCollectedFromSave(const LevelBits_G& collected) {}
    // To build: the collectable.
};
