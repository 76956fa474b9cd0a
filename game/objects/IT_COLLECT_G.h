/// Something to collect.
#pragma once

#include "BaseAgent_G.h"
#include "InstanceList.h"

class Player_G;
struct LevelBits_G;

class IT_COLLECT_G : public BaseAgent_G {
    AGENT_Z(IT_COLLECT_G, BaseAgent_G);

public:
    static inline constinit InstanceList<IT_COLLECT_G> instances;
    static void BeginFrame() {}
    static void ResetAllGotoPlayer(Player_G& player) {}
    static void SetCollectedFromSave(const LevelBits_G& collected) {}
    /// Within it, it flies to a player; below 0: never.
    f32 GetAttractionRadius() const { return -1; }
    bool CollectFarFormCamera() const { return true; }
    bool CanTakeThisCollect(const Player_G& player, bool tell) const { return false; }
    void GotoPlayer(Player_G& player) {}
    void Collected(Player_G& player) {}
    // To build: the collectable.
};
