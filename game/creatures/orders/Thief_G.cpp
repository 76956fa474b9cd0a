// The order of thieves. When a player carries a thing into the thief's volume, the thief runs to it, and the state
// ATTACKTHIEF takes it. If the thief's text says SEE_VOL_OBJECT, it then runs away from a hero who comes into the
// volume.
#include "CollisionVol_Z.h"
#include "CommandFuncs_G.h"
#include "CreaturesMove_G.h"
#include "DetectVolumeAgent_G.h"
#include "Enemies_G.h"
#include "IT_Carrying.h"
#include "OverlapTests.h"
#include "PlayerQueries_G.h"

namespace {

/// Where it would leave the volume if it ran directly away from the hero; the middle of the volume if there is no such
/// point.
Vec3f FarSide(const CreaturesMove_G* c, const CollisionVol_Z& volume, const Node_Z& place) {
    constexpr f32 Farthest = 10, Waist = 0.1f;
    Vec3f hero = c->Position;
    GetPlayerPos(hero);
    Vec3f away = c->Position - hero;
    Box_Z box;
    if (!away.CHNormalize() || volume.GetVolumeBox(&place, 0, box) <= 0) return place.GetWorldTranslation();
    const Vec3f start = c->Position + VEC3F_UP * Waist;
    CollisionReport_Z exit;
    return SegmentVsBox(Segment_Z::Along(start, away, Farthest), box, exit) ? start + away * exit.Dist
                                                                            : place.GetWorldTranslation();
}

void KeepLoot(const CreaturesMove_G* c, PCom_Z& going, const DetectVolumeAgent_G& lair, const Node_Z& place) {
    constexpr f32 AtLair = 0.3f, FleeingPace = 0.7f;
    going.pos = place.GetWorldTranslation();
    if (!lair.GetVolume()) {
        going.radius = AtLair;
    } else if (lair.IsPlayerInside()) {
        going.pos = FarSide(c, *lair.GetVolume(), place);
        going.speed = FleeingPace;
    }
}

} // namespace

bool Thief(CreaturesMove_G* c, f32, PCommand_Z& pad, PCom_Z& order) {
    constexpr f32 StopsShort = 0.05f;
    Enemies_G* enemy = AsEnemy(c);
    if (!enemy) return false;
    if (c->NewCommand) enemy->RestoreDefaultRunningGravity();
    if (!ComputeEnemy(c)) return false;
    EnemyPerception(c);
    const Node_Z* home = c->MoveRef.Get();
    if (!home) return false;
    const DetectVolumeAgent_G* lair = DetectVolumeAgent_G::Of(home);

    PCom_Z going = order;
    going.pos = home->GetWorldTranslation();
    IT_Carrying* loot = IT_Carrying::CarriedBy(*c);
    if (loot && lair && enemy->SeeVolObject) {
        if (lair->GetLastCarryingObject() == loot)
            KeepLoot(c, going, *lair, *home->GetHeadSon());
        else // the thing has left the volume, or a player has carried another one in since: let go of it
            std::exchange(loot, nullptr)->StopCarryObject(false, false);
    }
    if (!loot) {
        if (!lair || !lair->GetLastCarryingObjectPos(going.pos)) return false;
        if (Vec3f direction = going.pos - c->Position; direction.CNormalize()) going.pos -= direction * StopsShort;
    }
    SteerToPos(c, pad, going);
    return false;
}
