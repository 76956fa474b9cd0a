#include "Mission_MultiTemplate_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"

const char* Mission_MultiTemplate_G::GetRankName(s32 rank) {
    constexpr const char* Names[MaxPlayers + 1] = {"", "1st", "2nd", "3rd", "4th"};
    return size_t(rank) < std::size(Names) ? Names[rank] : "";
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
