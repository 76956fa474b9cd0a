/// The jets of a level: one for each node named LIQUID_FLOW, except in parts that are streamed in later. A thing with a
/// line "WASHED amount" fades while a jet hits it, and vanishes once it has received that amount of water. If all drops
/// of a jet hit the thing, it receives 100 in the lifetime of a drop (the jet's line LIFETIME).
#pragma once

#include "LevelService_G.h"
#include "LiquidStream.h"

class WordList_G;

class LiquidFlow_G : public LevelService_G {
public:
    static void TellWords(WordList_G& words);

    struct WashedLod {
        Handle_Z<Node_Z> node;
        f32 limit = 0, amount = 0;
    };

    void Init() override;
    void Reset() override { washed.Flush(); }
    void SharedDataInit(const Game_ZHdl& newGame) override;
    void Minimize() override;

    void Update(f32 dt) override;
    void Draw(const DrawInfo_Z& info) override;

    /// Adds water to a node. False when the node can't be washed away.
    bool Wash(Node_Z& node, f32 amount);

private:
    /// The node's record, which is made on first use; null for a node that can't be washed away.
    WashedLod* GetWashedLod(const Node_Z& node);

    Game_ZHdl game;
    DynArray_Z<LiquidStream, 4> streams;
    DynArray_Z<WashedLod, 4> washed;
};

/// The only instance, which exists for the whole run.
LiquidFlow_G& LiquidFlow();
