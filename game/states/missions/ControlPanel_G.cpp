// The hero stands in front of a row of switches. The mission asks for each step to the side. After that he waits again.
// The mission works the switches itself, so nothing asks for the two states with ACTION in their names.
#include "IT_Switch.h"
#include "MissionManager_G.h"
#include "Mission_ControlPanel.h"
#include "StateTools_G.h"

namespace {

Mission_ControlPanel* GetPanel() { return Missions().GetActive<Mission_ControlPanel>(); }

/// Moves the hero to the next place. `step`: -1 for the place on his left, 1 for the one on his right.
bool Step(PlayerMove_G* c, f32 dt, s32 anim, s32 step) {
    if (c->StateEntered && !c->StateLeaving) PST_TOOLS_SetAnim(c, anim);
    Mission_ControlPanel* panel = GetPanel();
    if (!panel) return false;
    const s32 next = panel->CurrentPlace + step;
    const Node_Z* place = panel->GetPlace(next);
    if (c->StateLeaving) {
        if (!place) return false;
        panel->CurrentPlace = next;
        c->Node->SetFromWorldTrans(place->GetWorldTranslation());
        return false;
    }

    // The hero moves at an even speed. If that would take him past the place in this frame, he goes exactly to it.
    const Vec3f even = panel->GetStrafSpeed(next, PST_TOOLS_GetAnimLength(c, anim));
    const Vec3f rest = place && dt > 0 ? (place->GetWorldTranslation() - c->GetPos()) / dt : VEC3F_NULL;
    c->SetTotalSpeed(rest.GetNorm() < even.GetNorm() ? rest : even);
    return HasAnimEnded(c, anim) && c->Request(State::CONTROLPANEL_WAIT);
}

/// Makes the hero use a switch. `hand`: 0 for the left switch of his place, 1 for the right one.
bool Reach(PlayerMove_G* c, s32 anim, s32 hand) {
    Mission_ControlPanel* panel = GetPanel();
    if (!panel || c->StateLeaving) return false;
    if (c->StateEntered) PST_TOOLS_SetAnim(c, anim);
    if (c->HasEvent(CreatureEvent::GrabMoment)) {
        panel->ActionDone = true;
        if (IT_Switch* lever = panel->GetSwitch(2 * panel->CurrentPlace + hand)) lever->SwitchAction();
    }
    c->SetTotalSpeed(VEC3F_NULL);
    return HasAnimEnded(c, anim) && c->Request(State::CONTROLPANEL_WAIT);
}

} // namespace

bool PST_Func_ControlPanelWait(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    if (c->StateEntered && !c->StateLeaving) {
        PST_TOOLS_SetAnim(c, Anim::PanelWait);
        c->DisableFlag(MoverFlag::HitsWorld);
    }
    c->SetTotalSpeed(VEC3F_NULL);
    return false;
}

bool PST_Func_ControlPanelStrafLeft(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    return Step(c, dt, Anim::PanelStepLeft, -1);
}

bool PST_Func_ControlPanelStrafRight(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    return Step(c, dt, Anim::PanelStepRight, 1);
}

bool PST_Func_ControlPanelActionLeft(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    return Reach(c, Anim::PanelActLeft, 0);
}
bool PST_Func_ControlPanelActionRight(PlayerMove_G* c, f32 dt, PCommand_Z& command) {
    return Reach(c, Anim::PanelActRight, 1);
}
