/*
 * Moves the doors of an airlock when its occupancy changes, which CheckSwitch judges after enemies
 * have reported through Notice.
 */
#include "SASVolumeAgent_G.h"
#include "Enemies_G.h"
#include "Message_G.h"
#include "NodeTools_G.h"

void SASVolumeAgent_G::Reset() {
    VolumeAgent_Z::Reset();
    occupied = wasOccupied = false;
}

bool SASVolumeAgent_G::Notice(const Agent_ZHdl& agent) {
    const Enemies_G* enemy = AgentCast<Enemies_G>(agent.Get());
    if (!enemy || !enemy->OpenSas) return false;
    Send(msg_check_airlock, this);
    return true;
}

void SASVolumeAgent_G::Staying(const Agent_ZHdl& agent) {
    if (Notice(agent) && IsShown(agent.Get())) occupied = true;
}

void SASVolumeAgent_G::CheckSwitch() {
    if (!FlushEveryMessage(msg_check_airlock)) return;
    if (occupied != wasOccupied) SwitchAnim();
    // Clearing `occupied` makes visible enemies set it again through Staying, so an empty airlock
    // reads false at the next check.
    wasOccupied = std::exchange(occupied, false);
}

void SASVolumeAgent_G::SwitchAnim() {
    for (s32 i = 0; i < GetNbNodeAnim(); ++i) {
        AnimFrame_Z* door = GetNodeAnim(i).Get();
        if (!door) continue;
        if (door->IsRunning()) {
            // A door at 0.5 of a 2-second animation goes to 1.5, the matching point on the way
            // back.
            const f32 mirrored = door->GetDuration() - door->GetTime();
            door->Stop(0);
            door->DoStart(0, mirrored, mirrored);
        } else {
            door->DoStart(0, 0, -1);
        }
    }
}
