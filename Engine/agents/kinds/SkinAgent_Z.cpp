/*
 * Switches between acting and standing by a timed message to itself; a new msg_act first drops the
 * pending one, so that the restarted animation isn't cut short.
 */
#include "SkinAgent_Z.h"
#include "ABC_ScriptManager.h"
#include "Globals_Z.h"

void SkinAgent_Z::Act() {
    if (Message(msg_act)) {
        gData.ScriptMgr->FlushTimedMessagesTo(this, msg_act_played);
        SetAnim(ActAnim, 0);
        if (const Animation_Z* act = GetAnimation(ActAnim).Get()) SendTimed(msg_act_played, this, act->GetDuration());
    } else if (Message(msg_act_played)) {
        SetAnim(StandAnim, 0);
    }
}
