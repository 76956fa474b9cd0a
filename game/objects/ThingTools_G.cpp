/*
 * Small helpers for the things in a level: they play effects, tell whether a thing has been
 * collected or broken, detach what hangs on it, mark it for the vision, and find the first
 * player's mover.
 */
#include "ThingTools_G.h"
#include "EditorText_G.h"
#include "GameParticleMgr_G.h"
#include "Game_Z.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "MovingAgent_Z.h"
#include "Player_G.h"
#include "Random_Z.h"

void PlayEffectOn(Node_Z* node, const Name_Z& effect, const Vec3f* place) {
    if (GameParticleMgr_G* particles = ParticleMgr()) particles->PlayParticle(effect, node, true, place);
}

// A thing that is neither collectable nor breakable counts as still there.
bool IsGone(const Node_Z& thing) {
    const IT_COLLECT_G* item = AgentOf<IT_COLLECT_G>(&thing);
    const IT_Break* breakable = AgentOf<IT_Break>(&thing);
    return (item && item->IsCollected()) || (breakable && breakable->IsGone());
}

void ClearOff(const Node_Z& thing) {
    for (const Node_Z* next = thing.GetHeadSon(); const Node_Z* son = next;) {
        // Read before ParentLink, so that the loop doesn't depend on the links of a son that has
        // been detached.
        next = son->GetNext();
        if (ObjectMove_Z* mover = MovingAgent_Z::MoverOf(son->GetAgent().Get())) mover->ParentLink();
    }
}

static constexpr Words_G VisionWords({{"VISION"}});

void TellVisionWords(WordList_G& words) { words.Add(VisionWords); }

void MarkForVision(Node_Z& node, const UserDefine_Z* text) {
    if (FindLine(text, VisionWords["VISION"])) node.EnableFlag(NodeFlag::Highlighted);
}

Pulse_G Pulse_G::AtRandom() {
    constexpr f32 Turn = 6.28f, Slowest = 4, Spread = 2;
    // If Random() gives 0.5, the phase is 3.14 and the speed 5.
    return {.phase = Turn * Random(), .speed = Slowest + Spread * Random()};
}

PlayerMove_G* FirstPlayerOf(const Game_Z& game) {
    const Player_G* player = AgentCast<Player_G>(game.GetPlayer(0).Get());
    return player ? player->GetPlayerMove() : nullptr;
}
