/// The jets of a level: one for each node named LIQUID_FLOW, but not in parts that are streamed in later. A thing whose
/// text says WASHED fades while a jet hits it, and is gone when it has had that much; a jet's whole ring of drops
/// brings 100.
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

    /// So much water reaches the node. False when it is nothing to wash away.
    bool Wash(Node_Z& node, f32 amount);

private:
    /// Made on first use; null for what can't be washed.
    WashedLod* GetWashedLod(const Node_Z& node);

    Game_ZHdl game;
    DynArray_Z<LiquidStream, 4> streams;
    DynArray_Z<WashedLod, 4> washed;
};

/// There is one for the whole run.
LiquidFlow_G& LiquidFlow();
