/*
 * Takes a thing out of play and brings it back, for callers such as IT_Carrying. SetThingPresent
 * switches what the world and the player notice of it, and ReturnToStart moves it and says whether
 * it may reappear.
 */
#include "ReturnToStart_G.h"
#include "ActionHelper_G.h"
#include "Game_Z.h"
#include "Message_G.h"
#include "MovingAgent_Z.h"
#include "PlayerMove_G.h"
#include "ScriptManager_G.h"
#include "ThingTools_G.h"

void ShowMarkerOf(const Node_Z* thing, bool shown) {
    if (ActionHelperInfos* marker = ActionHelper().GetActionHelper(thing)) marker->hidden = !shown;
}

void SetThingPresent(ObjectMove_Z& thing, bool present) {
    const Node_Z* node = thing.GetNode().Get();
    ObjectDatas_Z* look = LookOf(node);
    if (present) {
        thing.EnableNodeFlag(NodeFlag::Collides);
        thing.EnableFlag(MoverFlag::HitsWorld);
        if (look) look->DisableFlag(ObjectDataFlag::NoShadow);
    } else {
        thing.DisableNodeFlag(NodeFlag::Collides);
        thing.DisableFlag(MoverFlag::HitsWorld);
        if (look) look->EnableFlag(ObjectDataFlag::NoShadow);
    }
    ShowMarkerOf(node, present);
}

bool ReturnToStart(MovingAgent_Z& thing, f32 clearance) {
    constexpr f32 RetryAfter = 0.2f; // seconds
    ObjectMove_Z* mover = thing.GetObjectMove().Get();
    const Game_Z* game = thing.GetGame().Get();
    if (!mover || !game) return false;
    // Must come first, because the player's distance is measured from the starting place. So the
    // thing has moved even when the result is false, and the caller keeps it unseen until then.
    mover->RestoreStartingPos();
    // Leaves at most the one retry sent below pending.
    ScriptMgr().FlushTimedMessagesTo(&thing, msg_respawn);

    const PlayerMove_G* player = FirstPlayerOf(*game);
    if (player && (player->GetPos() - mover->GetPos()).GetNorm() > clearance) return true;
    thing.SendTimed(msg_respawn, &thing, RetryAfter);
    return false;
}
