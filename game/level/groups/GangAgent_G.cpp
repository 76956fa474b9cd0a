/*
 * Keeps a figure moving through a chain of messages: BeginIdling sends the first msg_tick, and
 * CheckPlayerDist answers it with a random animation that brings the next msg_tick when it ends.
 * The agent of the parent node is looked up on registration, and later decides between idle and
 * agitated animations.
 */
#include "GangAgent_G.h"
#include "ActiveMissions_G.h"
#include "Anim_G.h"
#include "Game_Z.h"
#include "Message_G.h"
#include "MissionVolumeAgent_G.h"
#include "Random_Z.h"

void GangAgent_G::RegisterWithGame(const Game_ZHdl& newGame) {
    LightVolAnimatedAgent_Z::RegisterWithGame(newGame);
    instances.Add(this);
    BeginIdling();
    const Node_Z* above = GetNode().IsValid() ? GetNode().Get()->GetParent() : nullptr;
    father = above ? above->GetAgent() : Agent_ZHdl();
}

void GangAgent_G::UnRegisterFromGame(const Game_ZHdl& oldGame) {
    instances.Remove(this);
    LightVolAnimatedAgent_Z::UnRegisterFromGame(oldGame);
}

void GangAgent_G::Reset() {
    LightVolAnimatedAgent_Z::Reset();
    BeginIdling();
}

void GangAgent_G::BeginIdling() {
    Send(msg_tick, this);
    if (Node_Z* own = GetNode().Get()) own->EnableFlag(NodeFlag::Highlighted);
}

bool GangAgent_G::IsMissionRunning() const {
    const MissionVolumeAgent_G* volume = AgentCast<MissionVolumeAgent_G>(father.Get());
    return volume && IsMissionActive(*volume);
}

void GangAgent_G::CheckPlayerDist() {
    constexpr f32 LookAgain = 1; // seconds until it looks for a player again, if there was none
    const bool missionStarts = Message(msg_mission_started);
    const Game_Z* played = GetGame().Get();
    if ((!missionStarts && !Message(msg_tick)) || !played) return;
    // The delayed tick keeps the chain going. Without it, the figure would stand still after a
    // player appears, until a mission start or a reset.
    if (!played->GetPlayer(0).IsValid()) return SendTimed(msg_tick, this, LookAgain);

    SetAnimPeriodByCamera(*this);
    // The start message is enough by itself, whether or not the volume's mission already counts as
    // active.
    const s32 next = missionStarts || IsMissionRunning() ? Alea(Anim::GangAgitatedFirst, Anim::GangAgitatedLast)
                                                         : Alea(Anim::GangIdleFirst, Anim::GangIdleLast);
    SetAnimAndMsg(next, msg_tick);
}
