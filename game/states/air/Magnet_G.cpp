// Pulls a creature onto a springboard or a thing to carry that its jump would just miss.
#include "IT_Bumper.h"
#include "IT_Carrying.h"
#include "Smooth_Z.h"
#include "StateTools_G.h"

/// Pulls the creature towards a point. False when the point is out of range or almost straight below.
static bool PullTowards(CreaturesMove_G* c, const Vec3f& point) {
    const f32 height = c->Agent->GetPersoHeight(), range = c->GetPlayerPP(Slot::MagnetRange) * height;
    Vec3f way = point - c->GetPos();
    const f32 miss = way.HGetNorm();
    if (way.GetNorm2() >= range * range || miss <= c->GetPlayerPP(Slot::MagnetDeadZone) * height) return false;
    way.CHNormalize();
    c->SetTotalSpeed(c->TotalSpeed + way * (miss * c->GetPlayerPP(Slot::MagnetStrength) / TunedFrame));
    return true;
}

void PST_TOOLS_CheckMagnet(CreaturesMove_G* c) {
    Vec3f point;
    IT_Bumper* spring = IT_Bumper::GetNearestBumper(c->GetPos());
    if (spring && spring->GetMagnetPos(point) && PullTowards(c, point)) return;
    const IT_Carrying* thing = IT_Carrying::GetNearestCarrying(c->GetPos());
    if (thing && thing->GetMagnetPoint(point)) PullTowards(c, point);
}
