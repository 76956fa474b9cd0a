#include "LinkMoves_G.h"
#include "CreaturesMove_G.h"

static f32 Progress(const CreaturesMove_G* c) { return c->LinkTime > 0 ? Min(c->TimeInState / c->LinkTime, 1.0f) : 1; }

void PST_TOOLS_CalcTimeForLinkNoUp(CreaturesMove_G* c, const Vec3f& target) {
    c->LinkStart = c->GetPos();
    c->LinkTarget = target;
    const f32 speed = c->GetRunSpeed();
    c->LinkTime = (target - c->LinkStart).HGetNorm() / (speed > 1e-6f ? speed : 1);
}

void PST_TOOLS_UpdateTimeForLinkNoUp(CreaturesMove_G* c, const Vec3f& target) {
    c->LinkTarget = target;
    c->SetMyPos(c->LinkStart + (target - c->LinkStart) * Progress(c), true, true);
}
