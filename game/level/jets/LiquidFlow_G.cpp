/*
 * Keeps the level's jets, and a record of the water that each washable node has received.
 * SharedDataInit can run again, since it adds only nozzles that have no stream yet. Update moves
 * the jets, which call Wash for the nodes that their drops hit. Minimize deletes the splashes
 * before it drops the streams, because these hold the only handles to them here.
 */
#include "LiquidFlow_G.h"
#include "EditorText_G.h"
#include "Game_Z.h"
#include "LevelWalk_G.h"
#include "Lod_Z.h"
#include "ScriptManager_G.h"
#include <algorithm>

LiquidFlow_G& LiquidFlow() { return ScriptMgr().GetLiquidFlow(); }

static constexpr Words_G DirtWords({{"WASHED", Takes::Number}});

void LiquidFlow_G::TellWords(WordList_G& words) { words.Add(DirtWords); }

void LiquidFlow_G::Init() {
    LevelService_G::Init();
    SetGroup(GroupDefault);
}

void LiquidFlow_G::SharedDataInit(const Game_ZHdl& newGame) {
    game = newGame;
    const Node_Z* root = RootOf(game);
    if (!root) return;
    const s32 known = streams.GetSize();
    WalkBelow(*root, [this](Node_Z& node) {
        const auto isIts = [&](const LiquidStream& stream) { return stream.GetNode() == &node; };
        if (node.GetName() != Name_Z("LIQUID_FLOW") || std::ranges::any_of(streams, isIts)) return;
        if (const s32 index = streams.Add(LiquidStream()); index >= 0) streams[index].InitFromUserDefine(node);
    });
    // Creating the splashes adds nodes to the level's tree. So do it only after WalkBelow has gone through the tree.
    for (s32 i = known; i < streams.GetSize(); ++i) streams[i].CreateParticles(*game.Get());
}

void LiquidFlow_G::Minimize() {
    if (Game_Z* played = game.Get())
        for (LiquidStream& stream : streams) stream.DeleteSplashes(*played);
    streams.Flush();
    washed.Flush();
}

void LiquidFlow_G::Update(f32 dt) {
    for (LiquidStream& stream : streams) stream.Update(dt, *this);
}

void LiquidFlow_G::Draw(const DrawInfo_Z& info) {
    for (const LiquidStream& stream : streams) stream.Draw(info);
}

LiquidFlow_G::WashedLod* LiquidFlow_G::GetWashedLod(const Node_Z& node) {
    // Only a node with a Lod_Z can be washed away, so others are turned down before their text is
    // searched.
    if (!Lod_Z::Of(&node)) return nullptr;
    for (WashedLod& known : washed)
        if (known.node.Get() == &node) return &known;
    const auto line = EXT_Getparameter(&node, DirtWords["WASHED"]);
    if (!line || washed.Add({Node_ZHdl(node.GetHandle()), line->Number(1)}) < 0) return nullptr;
    return &washed.Last();
}

bool LiquidFlow_G::Wash(Node_Z& node, f32 amount) {
    constexpr f32 FaintestAlpha = 0.1f;
    WashedLod* dirt = GetWashedLod(node);
    if (!dirt) return false;
    dirt->amount += amount;
    // With a limit of 50, an amount of 20 gives alpha 0.6, and 47 gives 0.1 instead of 0.06. When
    // water is added to a limit of 0, this branch is taken, so nothing is divided by 0.
    if (dirt->amount >= dirt->limit)
        node.Hide(false);
    else if (ObjectDatas_Z* looks = node.GetObjectDatas())
        looks->SetDfltColorAlpha(Max(FaintestAlpha, 1 - dirt->amount / dirt->limit));
    return true;
}
