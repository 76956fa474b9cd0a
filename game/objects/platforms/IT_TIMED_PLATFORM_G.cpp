/*
 * Alternates between two behaviours: CheckPlayer handles the step and both timed messages, then
 * CheckRespawn takes over until the closing animation has ended.
 */
#include "IT_TIMED_PLATFORM_G.h"
#include "Anim_G.h"
#include "Message_G.h"

// Seconds after a player has stepped on the platform: until it gives way, and until it closes again.
constexpr f32 GivesWayAfter = 1, ClosesAfter = 5;

void IT_TIMED_PLATFORM_G::Reset() {
    AnimatedAgent_Z::Reset();
    SetSolid(true);
}

void IT_TIMED_PLATFORM_G::CheckPlayer() {
    if (Starting()) {
        if (!Message(msg_contact_in)) return StartOver();
        SetAnim(Anim::PlatformOpen, 0);
        // Both times count from the step, so the platform stays open for 5 - 1 = 4 seconds.
        SendTimed(msg_vanish, this, GivesWayAfter);
        SendTimed(msg_tick, this, ClosesAfter);
    }
    if (Message(msg_vanish)) SetSolid(false);
    if (!Message(msg_tick)) return;
    // When this animation ends, its message lets CheckRespawn hand back to CheckPlayer.
    SetAnimAndMsg(Anim::PlatformClose, msg_anim_ended);
    SetSolid(true);
    DeactivateBehavior(&IT_TIMED_PLATFORM_G::CheckPlayer);
    ActivateBehavior(&IT_TIMED_PLATFORM_G::CheckRespawn);
}

void IT_TIMED_PLATFORM_G::CheckRespawn() {
    if (!Message(msg_anim_ended)) return;
    DeactivateBehavior(&IT_TIMED_PLATFORM_G::CheckRespawn);
    ActivateBehavior(&IT_TIMED_PLATFORM_G::CheckPlayer);
}

void IT_TIMED_PLATFORM_G::SetSolid(bool solid) {
    if (Node_Z* own = GetNode().Get())
        solid ? own->EnableFlag(NodeFlag::Collides) : own->DisableFlag(NodeFlag::Collides);
}
