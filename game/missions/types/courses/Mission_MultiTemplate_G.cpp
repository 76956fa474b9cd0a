/*
 * Names the ranks and stores the starting places for games with several players; NbPlayers must be
 * set before RecupStartPos, which loops up to it.
 */
#include "Mission_MultiTemplate_G.h"
#include "Phrase.h"
#include "PlayerMove_G.h"
#include "Player_G.h"

const char* Mission_MultiTemplate_G::GetRankName(s32 rank) {
    constexpr Phrase Names[MaxPlayers] = {Phrase::First, Phrase::Second, Phrase::Third, Phrase::Fourth};
    // Rank 1 reads Names[0]; 0, negative ranks and 5 give an empty text.
    return rank > 0 && size_t(rank) <= MaxPlayers ? Say(Names[rank - 1]) : "";
}

void Mission_MultiTemplate_G::RecupStartPos() {
    for (s32 slot = 0; slot < Min(NbPlayers, s32(MaxPlayers)); ++slot) {
        const Player_G* player = MainPlayer(slot);
        const PlayerMove_G* mover = player ? player->GetPlayerMove() : nullptr;
        if (!mover) continue;
        String_Z<8> name;
        name.Sprintf("PLOT%d", slot + 1);
        const Node_Z* plot = GetNodeInMap(Name_Z(name));
        Starts[slot] = {plot ? plot->GetWorldTranslation() : mover->GetPos(), mover->GetRot()};
    }
}
